#include "Models/Columns/MarginLines.h"

#include "Models/Framework/DocumentModelContext.h"
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <Separators.h>
#include <WordsJoining.h>

namespace Folian {

namespace {

const Kst::rational MaxCloseWordGap(6, 10); // text heights
const Kst::rational MaxWordGap(3, 2);

}

Kst::CPtr<CLineFragments> BuildMarginLines(
    const CDocumentModelContext& context, const CWords& words, const CSRect& rect, bool mustWordsBeClose) {
    IExtractedObjects* const extractedObjects = context.GetPageObjects()->GetExtractedObjects();
    CAreas obstacles;
    extractedObjects->GetVertBlackSeparators().GetObjectsIntersectingRect(rect, obstacles);
    extractedObjects->GetCheckmarks().GetObjectsIntersectingRect(rect, obstacles);

    Scrivo::IPageInfo* const pageInfo = context.GetPageObjects()->GetPageInfo();
    return JoinWords(words, obstacles, *extractedObjects, *pageInfo, mustWordsBeClose ? MaxCloseWordGap : MaxWordGap);
}

int CalculateTypicalLineHeight(const CLineFragments& lines, const CSRect& rect) {
    Kst::CArray<const CLineFragment*> found;
    lines.GetObjectsIntersectingRect(rect, found);
    Kst::CFastArray<CWeightedValue, 64> heights;
    for (const CLineFragment* const line : found)
        heights.Add({line->GetRect().Height(), line->GetRect().Width()});
    return heights.IsEmpty() ? -1 : CalculateWeightedMedian(heights);
}

}
