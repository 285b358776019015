#include "Models/Text/TextExtractionConflictsResolver.h"

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Text/TextExtractionObjects.h"
#include "Models/Text/TextExtractionTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const Kst::rational MaxCheckmarkProbabilityOfText(93, 100);

// Whether objects cover too much of a text; a fifth of it may lie on them.
bool isTooMuch(long long covered, const CSRect& kernel) {
    return 5 * covered > kernel.Area();
}

bool liesOn(const CSRect& kernel, const CSRect& rect) {
    return isTooMuch(IntersectRects(kernel, rect).Area(), kernel);
}

bool liesOnPicture(const CSRect& kernel, const CPictureDocumentModelObject& picture) {
    return kernel.Intersects(picture.GetRect()) &&
        isTooMuch(picture.GetPictureRect().Region->GetPixelCountInRect(kernel), kernel);
}

bool liesOnScreenshot(const CSRect& kernel, const CScreenshotDocumentModelObject& screenshot) {
    const auto isUnderText = [&kernel](const auto& object) { return liesOn(kernel, object->GetRect()); };
    const auto& callouts = screenshot.GetInnerObjects();
    const auto& connectors = screenshot.GetCalloutConnectors();
    return liesOn(kernel, screenshot.GetScreenshotRect()) || std::ranges::any_of(callouts, isUnderText) ||
        std::ranges::any_of(connectors, isUnderText);
}

// Whether handwriting covers half of the text. Signatures do not count, as they may run over it. What several marks
// cover counts once.
bool isHalfHandwritten(const CSRect& rect, const Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks) {
    Kst::CPtr<Image::IRegion> rest;
    for (const Kst::CPtr<CHandwrittenMarkDocumentModelObject>& mark : marks) {
        if (mark->GetKind() == HMK_Signature || mark->GetKind() == HMK_BackwardCompatibleSignature ||
            !rect.Intersects(mark->GetRect()) || !mark->GetRegion()->IntersectsRect(rect))
            continue;
        if (rest == nullptr)
            rest = CreateRegion(rect);
        rest->SubtractRegion(*mark->GetRegion());
    }
    return rest != nullptr && 2 * rest->GetArea() < rect.Area();
}

bool isCentreInside(const CSRect& rect, const CSRect& outer) {
    const int x = (rect.Left + rect.Right) / 2;
    const int y = (rect.Top + rect.Bottom) / 2;
    return outer.Left <= x && x < outer.Right && outer.Top <= y && y < outer.Bottom;
}

// Whether the inner half of the checkmark looks like one on the image.
bool isSureCheckmark(const CSRect& checkmark, const CProbabilityImage& image) {
    Kst::CRect rect = checkmark;
    rect.DeflateRect(rect.Width() / 4, rect.Height() / 4);
    image.ConvertFromExtractedObjectsToProbImage(rect, false);
    return Kst::rational::FromDouble(image.CalculateMeanPixelValue(rect)) > MaxCheckmarkProbabilityOfText;
}

void removeWordsOnTables(
    const Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables, Kst::CArray<Kst::CPtr<CWordFragment>>& words) {
    if (tables.IsEmpty())
        return;
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables)
        rects.Add(table->GetRect());
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(rects);
    RemoveIf(words, [&](const auto& word) { return DoesObjectIntersectRegion(*word, *region); });
}

}

CTextExtractionConflictsResolver::CTextExtractionConflictsResolver(
    const CDocumentModelContext& context, const unsigned& objectTypes)
    : objectTypes(objectTypes) {
    if (context.HasAnalysisFlag(AF_ThoroughMode) && !context.HasAnalysisFlag(AF_ProhibitCheckmarks))
        checkmarksImage = context.GetPageObjects()->GetExtractedObjects()->GetProbabilityImage(PIT_Checkmark);
}

CTextExtractionConflictsResolver::~CTextExtractionConflictsResolver() = default;

void CTextExtractionConflictsResolver::Resolve(
    CTextExtractionObjects& objects, Kst::CArray<Kst::CPtr<CLineFragment>>& lines, CWordRefs& freedWords) const {
    Kst::CArray<Kst::CPtr<CLineFragment>> removedLines;
    for (int i = lines.Size() - 1; i >= 0; i--) {
        if (!isInConflict(lines[i]->GetRect(), lines[i]->CalculateRoughKernelRect(), objects))
            continue;
        removedLines.Add(lines[i]);
        lines.DeleteAt(i);
    }

    CWordRefs wordsWithCheckmark;
    for (const Kst::CPtr<CLineFragment>& line : removedLines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (!isInConflict(word->GetRect(), word->CalculateRoughKernelRect(), objects))
                freedWords.Add(word);
            else if (checkmarksImage != nullptr && (objectTypes & 1u << MOT_Checkmark) != 0)
                weighCheckmarks(*word, objects, wordsWithCheckmark, freedWords);
        }
    }
    CWordRefs parts;
    ExcludeObjectsFromWords(wordsWithCheckmark, objects.Checkmarks, parts);
    freedWords.Append(parts);
    removeWordsOnTables(objects.Tables, freedWords);
}

bool CTextExtractionConflictsResolver::isInConflict(
    const CSRect& rect, const CSRect& kernel, const CTextExtractionObjects& objects) const {
    Kst::Check(!kernel.IsEmpty());
    const auto hasConflict = [this](TDocumentModelObjectType type, const auto& list, const auto& isUnderText) {
        return (objectTypes & 1u << type) != 0 && std::ranges::any_of(list, isUnderText);
    };
    return hasConflict(
               MOT_Picture, objects.Pictures, [&](const auto& picture) { return liesOnPicture(kernel, *picture); }) ||
        hasConflict(
            MOT_Table, objects.Tables, [&](const auto& table) { return liesOn(kernel, table->GetTableInfo().Rect); }) ||
        hasConflict(
            MOT_Chart, objects.Charts, [&](const auto& chart) { return liesOn(kernel, chart->GetChartRect()); }) ||
        ((objectTypes & 1u << MOT_HandwrittenMark) != 0 && isHalfHandwritten(rect, objects.HandwrittenMarks)) ||
        hasConflict(MOT_Screenshot, objects.Screenshots,
            [&](const auto& screenshot) { return liesOnScreenshot(kernel, *screenshot); }) ||
        hasConflict(MOT_Checkmark, objects.Checkmarks, [&](const auto& checkmark) {
            return isCentreInside(checkmark->GetRect(), kernel) || checkmark->GetRect().IncludesRect(kernel);
        });
}

// Sorts the word by the checkmarks in its middle: with a sure one, or with doubtful ones, which are dropped. A word
// without any lies on something else.
void CTextExtractionConflictsResolver::weighCheckmarks(
    CWordFragment& word, CTextExtractionObjects& objects, CWordRefs& wordsWithCheckmark, CWordRefs& freedWords) const {
    const CSRect kernel = word.CalculateRoughKernelRect();
    bool hasCheckmark = false;
    bool hasSureCheckmark = false;
    for (int i = objects.Checkmarks.Size() - 1; i >= 0; i--) {
        const CSRect& rect = objects.Checkmarks[i]->GetRect();
        if (!isCentreInside(rect, kernel))
            continue;
        hasCheckmark = true;
        if (isSureCheckmark(rect, *checkmarksImage))
            hasSureCheckmark = true;
        else
            objects.Checkmarks.DeleteAt(i);
    }
    if (hasSureCheckmark)
        wordsWithCheckmark.Add(&word);
    else if (hasCheckmark)
        freedWords.Add(&word);
}

}
