#include "Finders/Pictures/CaptionsFinder.h"

#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <RectangularArea.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxCaptionLines = 3;
constexpr int MaxOverhang = 2; // text heights beyond the object
constexpr int MaxTopCaptionDistance = 4; // text heights
constexpr int MaxBottomCaptionDistance = 3;

using CParagraph = CParagraphDocumentModelObject;

int getMiddle(const CLineDocumentModelObject& line) {
    return (line.GetTop() + line.GetBottom()) / 2;
}
bool isLineAbove(const CLineDocumentModelObject& line, int y) {
    return getMiddle(line) < y && line.GetUpperLine() < y;
}
bool isLineBelow(const CLineDocumentModelObject& line, int y) {
    return getMiddle(line) > y && line.GetBaseLine() > y;
}

bool isAbove(const CParagraph& paragraph, const CSRect& rect) {
    if (paragraph.GetBottom() <= rect.Top)
        return true;
    const auto& lines = paragraph.GetLines();
    return !paragraph.IsVertical() &&
        std::ranges::all_of(lines, [&rect](const auto& line) { return isLineAbove(*line, rect.Top); });
}
bool isBelow(const CParagraph& paragraph, const CSRect& rect) {
    if (rect.Bottom <= paragraph.GetTop())
        return true;
    const auto& lines = paragraph.GetLines();
    return !paragraph.IsVertical() &&
        std::ranges::all_of(lines, [&rect](const auto& line) { return isLineBelow(*line, rect.Bottom); });
}
bool runsInto(const CParagraph& paragraph, const CSRect& rect) {
    return OverlapHorizontally(paragraph.GetRect(), rect) && !isAbove(paragraph, rect) && !isBelow(paragraph, rect);
}

// Answers how far a caption may be from the object. Text that was set as one block with its neighbours belongs to them,
// a block of its own rather to the object.
int getMaxDistance(const CParagraph& paragraph, int usualDistance) {
    if (paragraph.GetKind() == PK_Regular)
        return usualDistance - 1;
    return paragraph.GetKind() == PK_WholeBlock ? usualDistance + 1 : usualDistance;
}

}

CCaptionsFinder::CCaptionsFinder(const CRectangularArea& object, const CParagraphs& paragraphs, int textHeight)
    : objectRect(object.GetRect()), paragraphs(paragraphs), textHeight(textHeight) {
}

void CCaptionsFinder::FindCaptions(const CParagraphs& candidates, CParagraphs& above, CParagraphs& below) const {
    above.DeleteAll();
    below.DeleteAll();
    if (canHaveTopCaption())
        findTopCaption(candidates, above);
    if (canHaveBottomCaption())
        findBottomCaption(candidates, below);
}

void CCaptionsFinder::SelectCaptionCandidates(
    const Kst::CArray<const CRectangularArea*>& objects, const CParagraphs& paragraphs, CParagraphs& candidates) {
    candidates.DeleteAll();
    for (const Kst::CPtr<CParagraph>& paragraph : paragraphs) {
        const auto isInColumnOf = [&paragraph](const CRectangularArea* object) {
            return OverlapHorizontally(paragraph->GetRect(), object->GetRect());
        };
        const auto isRunInto = [&paragraph](
                                   const CRectangularArea* object) { return runsInto(*paragraph, object->GetRect()); };
        if (std::ranges::any_of(objects, isInColumnOf) && std::ranges::none_of(objects, isRunInto))
            candidates.Add(paragraph);
    }
}

// Whether there is room for a caption above the object, as no text runs from above into it.
bool CCaptionsFinder::canHaveTopCaption() const {
    return std::ranges::none_of(paragraphs, [this](const Kst::CPtr<CParagraph>& paragraph) {
        if (!runsInto(*paragraph, objectRect))
            return false;
        bool isAnyAbove = false;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines()) {
            const bool isThisAbove = isLineAbove(*line, objectRect.Top);
            if (isAnyAbove && !isThisAbove)
                return true;
            isAnyAbove |= isThisAbove;
        }
        return false;
    });
}

bool CCaptionsFinder::canHaveBottomCaption() const {
    return std::ranges::none_of(paragraphs, [this](const Kst::CPtr<CParagraph>& paragraph) {
        if (!runsInto(*paragraph, objectRect))
            return false;
        const auto& lines = paragraph->GetLines();
        bool isAnyBelow = false;
        for (int i = lines.Size() - 1; i >= 0; i--) {
            const bool isThisBelow = isLineBelow(*lines[i], objectRect.Bottom);
            if (isAnyBelow && !isThisBelow)
                return true;
            isAnyBelow |= isThisBelow;
        }
        return false;
    });
}

void CCaptionsFinder::findTopCaption(const CParagraphs& candidates, CParagraphs& caption) const {
    CParagraphs sorted;
    for (const Kst::CPtr<CParagraph>& paragraph : candidates) {
        if (!paragraph->IsVertical() && OverlapHorizontally(paragraph->GetRect(), objectRect) &&
            isAbove(*paragraph, objectRect))
            sorted.Add(paragraph);
    }
    sorted.QuickSort([](const auto& a, const auto& b) { return a->GetBottom() < b->GetBottom(); });
    std::reverse(sorted.begin(), sorted.end());
    const int count = countCaptionParagraphs(sorted, MaxTopCaptionDistance,
        [](const CSRect& paragraph, const CSRect& below) { return std::max(below.Top - paragraph.Bottom, 0); });
    for (int i = count - 1; i >= 0; i--)
        caption.Add(sorted[i]);
}

void CCaptionsFinder::findBottomCaption(const CParagraphs& candidates, CParagraphs& caption) const {
    CParagraphs sorted;
    for (const Kst::CPtr<CParagraph>& paragraph : candidates) {
        if (!paragraph->IsVertical() && OverlapHorizontally(paragraph->GetRect(), objectRect) &&
            isBelow(*paragraph, objectRect))
            sorted.Add(paragraph);
    }
    sorted.QuickSort([](const auto& a, const auto& b) { return a->GetTop() < b->GetTop(); });
    const int count = countCaptionParagraphs(sorted, MaxBottomCaptionDistance,
        [](const CSRect& paragraph, const CSRect& above) { return std::max(paragraph.Top - above.Bottom, 0); });
    for (int i = 0; i < count; i++)
        caption.Add(sorted[i]);
}

bool CCaptionsFinder::fitsCaption(const CParagraph& paragraph) const {
    return paragraph.GetKernelHeight() >= textHeight / 2 &&
        paragraph.GetLeft() >= objectRect.Left - MaxOverhang * textHeight &&
        paragraph.GetRight() <= objectRect.Right + MaxOverhang * textHeight;
}

// How many of the paragraphs are the caption, beginning with the nearest. The others may be no farther from each other
// than it is from the object. Text that goes on beyond three lines is no caption at all.
template <class TGetGap>
int CCaptionsFinder::countCaptionParagraphs(
    const CParagraphs& nearestFirst, int maxDistance, const TGetGap& getGap) const {
    if (nearestFirst.IsEmpty())
        return 0;
    const CParagraph& nearest = *nearestFirst.First();
    int linesCount = nearest.GetLines().Size();
    const int gap = getGap(nearest.GetRect(), objectRect);
    if (!fitsCaption(nearest) || linesCount > MaxCaptionLines ||
        gap > getMaxDistance(nearest, maxDistance) * textHeight)
        return 0;
    int count = 1;
    for (; count < nearestFirst.Size(); count++) {
        const CParagraph& paragraph = *nearestFirst[count];
        if (paragraph.IsInverted() != nearest.IsInverted() ||
            getGap(paragraph.GetRect(), nearestFirst[count - 1]->GetRect()) > gap)
            break;
        linesCount += paragraph.GetLines().Size();
        if (!fitsCaption(paragraph) || linesCount > MaxCaptionLines)
            return 0;
    }
    return count;
}

}
