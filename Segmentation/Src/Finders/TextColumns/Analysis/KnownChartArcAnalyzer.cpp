/*
 * Explains a strip by a chart that was already found in the area. doAnalyze multiplies cheap a
 * priori qualities of the strip, without asking for the charts. createResult then looks up the
 * chart, and may settle the strip's rows so that other analyzers can skip them.
 */
#include "Finders/TextColumns/Analysis/KnownChartArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Finders/TextColumns/Analysis/ObjectsInStrip.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include <algorithm>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality MinSettledQuality = 921; // 0.9

bool isFoundBySeparators(const CChart& chart) {
    return chart.GetType() == CT_Bar && Kst::ClassCast<const CBarChart>(&chart).IsFoundBySeparators();
}

}

void CKnownChartArcAnalyzer::doAnalyze() {
    const CMixinOptionGuard guard(getContext().PageObjects->GetExtractedObjects(), 0);
    quality = CQuality::BestQuality;
    for (const TApriorQualityKind kind :
        {AQK_ChartMarks, AQK_NoInnerWhiteGap, AQK_NotMostlyText, AQK_NoJustifiedParagraphs})
        quality = quality * getAprioriQuality(kind, getStrip());
}

Kst::CPtr<CArcAnalysisResult> CKnownChartArcAnalyzer::createResult() {
    const CMixinOptionGuard guard(getContext().PageObjects->GetExtractedObjects(), 0);
    // This comes before the search, so a strip without a fitting chart is not tried again either.
    setExhausted();
    const CChartDocumentModelObject* const found =
        FindOnlyObjectInStrip(getContext().GetObjects().GetCharts(), getStrip());
    if (found == nullptr)
        return nullptr;
    // The found chart belongs to the list that all strips of the area share, so the result gets a
    // clone.
    const Kst::CPtr<CChartDocumentModelObject> chart = found->Clone();
    // The strip's own quality is an upper limit here and not a further factor: 800 for the strip
    // and 900 for the chart give 800.
    const CQuality resultQuality =
        std::min(quality, calculateUncoveredObjectsQuality(chart->GetRect()) * chart->GetQuality());
    // Only strips with exactly these rows are settled; larger or smaller ones stay open. Bar
    // charts found by separators never settle anything, however good they are.
    if (resultQuality >= MinSettledQuality && !isFoundBySeparators(chart->GetChart()))
        cutOffStrip(COM_Equal);
    return new CSingleObjectArcAnalysisResult(chart.Ptr(), resultQuality);
}

}
