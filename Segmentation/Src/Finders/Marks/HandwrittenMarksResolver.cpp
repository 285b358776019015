#include "Finders/Marks/HandwrittenMarksResolver.h"

#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <climits>
#include <HostChecks.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

int getVertOverlap(const CSRect& a, const CSRect& b) {
    return std::max(0, std::min(a.Bottom, b.Bottom) - std::max(a.Top, b.Top));
}
int getHorzOverlap(const CSRect& a, const CSRect& b) {
    return std::max(0, std::min(a.Right, b.Right) - std::max(a.Left, b.Left));
}

// Whether the rows of one of the rectangles lie within those of the other.
bool isWholeHeight(int overlap, const CSRect& a, const CSRect& b) {
    return overlap == std::min(a.Height(), b.Height());
}

// Counts the pixels that mark and text have in common, or would have as rectangles.
std::int64_t getCommonArea(const CHandwrittenMarkDocumentModelObject& mark, const CUnconstrainedText& text) {
    const Image::IRegion* const textRegion = text.GetOwnRegion();
    if (mark.IsRectangular()) {
        return textRegion != nullptr ? textRegion->GetPixelCountInRect(mark.GetRect())
                                     : IntersectRects(mark.GetRect(), text.GetRect()).Area();
    }
    return textRegion != nullptr ? mark.GetRegion()->GetCommonArea(*textRegion)
                                 : mark.GetRegion()->GetPixelCountInRect(text.GetRect());
}

int getVertOverlap(const CSRect& rect, const CUnconstrainedText& text) {
    if (text.GetOwnRegion() == nullptr)
        return getVertOverlap(rect, text.GetRect());
    Kst::CArray<Kst::CRect> parts;
    text.GetOwnRegion()->GetRects(parts);
    int overlap = 0;
    for (Kst::CRect part : parts) {
        part.IntersectRect(rect);
        overlap += part.Height();
    }
    return overlap;
}

// Hands each mark of handwritten text to the taker, which answers whether it took it. What a text has taken can hold the
// next mark.
template <class TTake>
void takeMarks(Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks, const TTake& take) {
    for (int i = 0; i < marks.Size();) {
        if (marks[i]->GetKind() == HMK_HandwrittenText && take(*marks[i]))
            marks.DeleteAt(i);
        else
            i++;
    }
}

}

CHandwrittenMarksResolver::CHandwrittenMarksResolver(int maxDistance, TLanguageKind languageKind, int)
    : maxDistance(maxDistance), languageKind(languageKind) {
    Kst::Check(maxDistance >= 1 && CheckValueWithValidationServices(languageKind));
}

CHandwrittenMarksResolver::~CHandwrittenMarksResolver() = default;

void CHandwrittenMarksResolver::ResolveInParagraphs(Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks,
    const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs) const {
    Kst::CArray<bool> areChanged;
    areChanged.SetSize(paragraphs.Size());
    takeMarks(marks, [&](CHandwrittenMarkDocumentModelObject& mark) {
        const int index = findParagraph(mark.GetRect(), paragraphs);
        if (index == -1)
            return false;
        paragraphs[index]->AddAttachedObject(&mark);
        areChanged[index] = true;
        return true;
    });
    for (int i = 0; i < paragraphs.Size(); i++) {
        if (areChanged[i])
            paragraphs[i]->Calculate(languageKind);
    }
}

// Finds the paragraph in whose rows the mark stands, else a near one above, below or beside it.
int CHandwrittenMarksResolver::findParagraph(
    const CSRect& rect, const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs) const {
    int best = -1;
    int bestOverlap = 0;
    int nearest = -1;
    int smallestGap = SHRT_MAX;
    for (int i = 0; i < paragraphs.Size(); i++) {
        const CSRect& paragraph = paragraphs[i]->GetRect();
        if (DoRectsOverlap(paragraph, rect)) {
            const int overlap = getVertOverlap(paragraph, rect);
            if (isWholeHeight(overlap, paragraph, rect))
                return i;
            if (overlap > bestOverlap) {
                bestOverlap = overlap;
                best = i;
            }
        }
        const int gap = CalculateVertGap(paragraph, rect);
        if (gap < smallestGap) {
            smallestGap = gap;
            nearest = i;
        }
    }
    if (best != -1 || nearest == -1)
        return best;
    const CSRect& paragraph = paragraphs[nearest]->GetRect();
    const bool isNear = smallestGap > 0
        ? smallestGap < maxDistance &&
            getHorzOverlap(paragraph, rect) > 3 * std::min(paragraph.Width(), rect.Width()) / 4
        : getVertOverlap(paragraph, rect) > 2 * std::min(paragraph.Height(), rect.Height()) / 3;
    return isNear ? nearest : -1;
}

// Hands each mark to the table that holds more than half of it.
void CHandwrittenMarksResolver::ResolveInTables(Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks,
    const Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables) const {
    takeMarks(marks, [&tables](CHandwrittenMarkDocumentModelObject& mark) {
        const Image::IRegion& region = *mark.GetRegion();
        CTableDocumentModelObject* best = nullptr;
        std::int64_t bestArea = region.GetArea() / 2;
        for (const Kst::CPtr<CTableDocumentModelObject>& table : tables) {
            const std::int64_t area = region.GetPixelCountInRect(table->GetRect());
            if (area > bestArea) {
                best = table.Ptr();
                bestArea = area;
            }
        }
        if (best != nullptr)
            best->AddHandwrittenMarkRegion(region.Copy().Ptr());
        return best != nullptr;
    });
}

void CHandwrittenMarksResolver::ResolveInFreeTexts(Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks,
    const Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts) const {
    takeMarks(marks, [&texts](CHandwrittenMarkDocumentModelObject& mark) {
        const CSRect& rect = mark.GetRect();
        CUnconstrainedText* best = nullptr;
        int bestOverlap = rect.Height() / 2;
        for (const Kst::CPtr<CUnconstrainedText>& text : texts) {
            if (!DoRectsOverlap(text->GetRect(), rect) || getCommonArea(mark, *text) < 1)
                continue;
            const int overlap = getVertOverlap(rect, *text);
            const bool isSure = isWholeHeight(overlap, text->GetRect(), rect);
            if (isSure || overlap > bestOverlap) {
                best = text.Ptr();
                bestOverlap = overlap;
            }
            if (isSure)
                break;
        }
        if (best != nullptr)
            best->AddObject(&mark);
        return best != nullptr;
    });
}

}
