/*
 * Joins given words into lines for the search for margins, with vertical rules and checkmarks as
 * obstacles, and measures how high such lines typically are. The two functions share no state; the
 * lines from the first can be handed to the second.
 */
#include "Models/Columns/MarginLines.h"

#include "Models/Framework/DocumentModelContext.h"
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ObjectFactory.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <Separators.h>

namespace Folian {

namespace {

const Kst::rational MaxCloseWordGap(6, 10); // text heights

}

Kst::CPtr<CLineFragments> BuildMarginLines(
    const CDocumentModelContext& context, const CWords& words, const CSRect& rect, bool mustWordsBeClose) {
    IExtractedObjects* const extractedObjects = context.GetPageObjects()->GetExtractedObjects();
    CAreas obstacles;
    // Only obstacles that touch the rectangle are collected, so it should cover all the words
    // given.
    extractedObjects->GetVertBlackSeparators().GetObjectsIntersectingRect(rect, obstacles);
    extractedObjects->GetCheckmarks().GetObjectsIntersectingRect(rect, obstacles);

    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    Scrivo::IPageInfo* const pageInfo = context.GetPageObjects()->GetPageInfo();
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    if (mustWordsBeClose) {
        params->SetRatioA(MaxCloseWordGap);
        params->SetFlagB(true);
    }
    const Kst::CPtr<IObjectsExtractionOptions> options = extraction->CreateOptions();
    options->SetFlagA(true);
    return extraction->CreateSession(pageInfo)->BuildLines(
        words, obstacles, extractedObjects, params.Ptr(), options.Ptr());
}

int CalculateTypicalLineHeight(const CLineFragments& lines, const CSRect& rect) {
    auto found = lines.FindInRect(rect);
    Kst::CFastArray<CWeightedValue, 64> heights;
    // The width is the weight, so a few long lines outweigh many short scraps. Heights 20, 20 and
    // 30 with widths 10, 10 and 200 give 30.
    for (const CLineFragment* const line : found)
        heights.Add({line->GetRect().Height(), line->GetRect().Width()});
    // Callers that multiply by the height must rule out the -1 first.
    return heights.IsEmpty() ? -1 : CalculateWeightedMedian(heights);
}

}
