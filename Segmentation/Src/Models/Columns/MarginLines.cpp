#include "Models/Columns/MarginLines.h"

#include "Models/Framework/DocumentModelContext.h"
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <Separators.h>

namespace Folian {

Kst::CPtr<CLineFragments> BuildMarginLines(
    const CDocumentModelContext& context, const CWords& words, const CSRect& rect, const Kst::rational& maxWordGap) {
    IExtractedObjects* const extractedObjects = context.GetPageObjects()->GetExtractedObjects();
    Kst::CArray<const CBlackSeparator*> rules;
    extractedObjects->GetVertBlackSeparators().GetObjectsIntersectingRect(rect, rules);
    CAreas obstacles;
    for (const CBlackSeparator* const rule : rules)
        obstacles.Add(rule);

    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    Scrivo::IPageInfo* const pageInfo = context.GetPageObjects()->GetPageInfo();
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    params->SetRatioA(maxWordGap);
    return extraction->CreateSession(pageInfo)->BuildLines(words, obstacles, extractedObjects, params.Ptr(), nullptr);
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
