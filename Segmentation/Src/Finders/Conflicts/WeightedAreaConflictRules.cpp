/*
 * Settles conflicts between two overlapping interpretations of a page area, each rule answering
 * true when the object named first should win. The rules against agglomerates mostly compare areas
 * scaled by quality, so a large but doubtful object can lose to a smaller one that is more
 * certain. Screenshot against chart is a chain of tests in which the first that applies decides,
 * and plain quality is the last resort.
 */
#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/ConflictRules.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <QualityRamps.h>

namespace Folian {

namespace {

constexpr int MinSureBars = 5;
const CQuality MinWideObjectsQuality = 716;

// The area of an object, as much of it as its quality is worth.
template <class TObject> long long getWeightedArea(const TObject& object) {
    return object.GetQuality().Scale(object.GetRect().Area());
}

// The width ratings are multiplied over all inner objects, so a single narrow one can spoil the
// result. At a distance of 10 the ramp runs from 40 to 70, and an object 40 wide or less brings
// the product down to the worst quality.
bool doInnerObjectsLookWide(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot) {
    if (screenshot.GetInnerObjects().IsEmpty())
        return false;
    CQuality widthQuality = CQuality::BestQuality;
    for (const Kst::CPtr<CDocumentModelObject>& object : screenshot.GetInnerObjects()) {
        widthQuality =
            widthQuality * RisingQuality(object->GetRect().Width(), {4 * context.Distance, 7 * context.Distance});
    }
    return screenshot.GetTextQuality() * widthQuality > MinWideObjectsQuality;
}

// Whether the chart was found among the callouts of a screenshot. The first of them that reaches into the chart
// decides.
bool isChartAmongInnerObjects(
    const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot, const CSRect& chartRect) {
    for (const Kst::CPtr<CDocumentModelObject>& object : screenshot.GetInnerObjects()) {
        // The answer rests on all inner objects together, not on the one that was hit, so looking
        // for further hits would not change it.
        if (object->GetRect().Intersects(chartRect))
            return doInnerObjectsLookWide(context, screenshot);
    }
    return false;
}

bool doBarsExplainScreenshot(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot,
    const CChartDocumentModelObject& chart) {
    if (chart.GetChart().GetType() != CT_Bar)
        return false;
    const CBarChart& barChart = Kst::ClassCast<const CBarChart>(&chart.GetChart());
    const int barWidth = barChart.GetBarWidth();
    // At a distance of 10 only bars from 6 to 39 wide pass, and there must be at least five of
    // them.
    if (barChart.GetBars().Size() < MinSureBars || barWidth <= context.Distance / 2 || barWidth >= 4 * context.Distance)
        return false;
    long long barsArea = 0;
    for (const CSRect& bar : barChart.GetBars())
        barsArea += bar.Area();
    return barsArea > screenshot.GetRect().Area() / 4 && screenshot.GetQuality() * 614 < barChart.GetQuality();
}

}

// The table wins even when its weighted area is up to a quarter smaller: against 100 a table of 76
// wins, as 304 > 300, while one of 75 does not.
bool PreferTableToAgglomerate(
    const CConflictContext&, const CTableDocumentModelObject& table, const CIndependentCellsAgglomerate& agglomerate) {
    return 4 * getWeightedArea(table) > 3 * getWeightedArea(agglomerate);
}

// Quality plays no part here: the picture loses only when it lies wholly within the agglomerate.
bool PreferPictureToAgglomerate(
    const CConflictContext&, const CDocumentModelObject& picture, const CDocumentModelObject& agglomerate) {
    return !agglomerate.GetRect().IncludesRect(picture.GetRect());
}

bool PreferPictureToHandwrittenMark(const CConflictContext&, const CPictureDocumentModelObject& picture,
    const CHandwrittenMarkDocumentModelObject& mark) {
    return picture.GetRect().Area() > 2 * mark.GetPictureQuality().Scale(mark.GetRect().Area());
}

bool PreferScreenshotToAgglomerate(const CConflictContext&, const CScreenshotDocumentModelObject& screenshot,
    const CIndependentCellsAgglomerate& agglomerate) {
    return getWeightedArea(screenshot) > getWeightedArea(agglomerate);
}

bool PreferChartToAgglomerate(
    const CConflictContext&, const CChartDocumentModelObject& chart, const CIndependentCellsAgglomerate& agglomerate) {
    return getWeightedArea(chart) > getWeightedArea(agglomerate);
}

bool PreferScreenshotToChart(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot,
    const CChartDocumentModelObject& chart) {
    const CSRect& screenshotRect = screenshot.GetRect();
    const CSRect& chartRect = chart.GetRect();
    const bool hasSign =
        screenshot.HasConfidentHeader() || screenshot.GetDocumentImage() != nullptr || screenshot.IsHeaderFound();
    // The tone is examined only when there is a header with some height and a sign that confirms
    // it. Tone and buttons together outweigh everything that speaks for the chart, so they are
    // tested first.
    const bool isToned = screenshot.GetHeaderHeight() > 0 && hasSign && IsScreenshotToned(context, screenshot);
    if (isToned && !screenshot.GetButtons().IsEmpty())
        return true;
    if (!IsAreaMuchLarger(chartRect.Area(), screenshotRect.Area()) &&
        isChartAmongInnerObjects(context, screenshot, chartRect))
        return true;
    if (IsInsideMuchLarger(screenshotRect, chartRect) &&
        !IsQualityClearlyLower(screenshot.GetQuality(), chart.GetQuality()))
        return false;
    // This must come before the next test, as a toned screenshot without buttons can still lose to
    // convincing bars.
    if (chartRect.IncludesRect(screenshotRect) && doBarsExplainScreenshot(context, screenshot, chart))
        return false;
    if (isToned || IsInsideMuchLarger(chartRect, screenshotRect))
        return true;
    // Equal qualities leave the area to the chart.
    return chart.GetQuality() < screenshot.GetQuality();
}

}
