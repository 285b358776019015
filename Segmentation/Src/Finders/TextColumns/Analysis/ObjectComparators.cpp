/*
 * Compares two readings of the same column by their charts, tables of contents and conflicting
 * objects. Each score goes through objects of the first column, looks at what the second one has
 * beside them, and speaks for the first column only. To weigh both sides, a caller has to ask
 * again with the pair reversed. Lost objects and won conflicts are measured in percent of the
 * column's height, whereas the scores for charts of a wrong extent add up percentages of quality,
 * one chart after the other, and may exceed 100.
 */
#include "Finders/TextColumns/Analysis/ObjectComparators.h"
#include "Finders/Conflicts/DocumentObjectsConflictsResolver.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/ObjectParts.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <Rational.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

int toPercent(CQuality quality) {
    return static_cast<int>(quality.Scale(100));
}

int getKernelHeight(const CColumnsPair& pair) {
    return pair.First.Context.GetObjects().GetMedianKernelHeight();
}

CShortInterval getRows(const CSRect& rect) {
    return {rect.Top, rect.Bottom};
}

CQuality rateGoodObject(CQuality quality) {
    // A quality of 512 or less counts nothing, 768 counts half, and only the best counts fully.
    return RisingQuality(quality.GetValue(), {512, 1024});
}

// Sums score(chart, larger chart) over the charts of the first column and those of the second one that hold them.
template <class TScore> int sumOverOverbuiltCharts(const CColumnsPair& pair, TScore score) {
    int sum = 0;
    ForEachObject<CChartDocumentModelObject>(pair.First, MOT_Chart, [&](const CChartDocumentModelObject& chart) {
        const CSRect& rect = chart.GetChart().GetRect();
        for (const CDocumentModelObject* object : pair.Second.GetObjectsBeside(chart)) {
            if (object->GetType() != MOT_Chart)
                continue;
            const CSRect& largerRect = Kst::ClassCast<const CChartDocumentModelObject>(object).GetChart().GetRect();
            // Charts of equal extent need no exclusion here, as both scores give 0 for them: there
            // is no excess of area, and no paragraph that only one of them touches.
            if (largerRect.IncludesRect(rect))
                sum += score(rect, largerRect);
        }
    });
    return sum;
}

// How much the outer rectangle holds the inner one, with a tolerance.
CQuality calculateInclusion(const CSRect& outer, const CSRect& inner, int tolerance) {
    // The excess is how far the inner rectangle sticks out on one side; zero or less is perfect.
    // With a tolerance of 20, sticking out by 10 on one side gives a half, by 10 on two sides a
    // quarter, and by 20 on any side nothing.
    const auto rate = [tolerance](int excess) { return FallingQuality(excess, {0, tolerance}); };
    return (rate(inner.Right - outer.Right) * rate(outer.Left - inner.Left)) *
        (rate(inner.Bottom - outer.Bottom) * rate(outer.Top - inner.Top));
}

// Sums over the charts of the first column the best score(chart, smaller object) of the second one.
template <class TScore> int sumOverUnderbuiltCharts(const CColumnsPair& pair, TScore score) {
    int sum = 0;
    ForEachObject<CChartDocumentModelObject>(pair.First, MOT_Chart, [&](const CChartDocumentModelObject& chart) {
        CSRect outerRect = chart.GetRect();
        // The margin lets a smaller reading count although it sticks out a little. It widens only
        // this test; the score gets the chart's rectangle as it is.
        const int margin = getKernelHeight(pair) / 2;
        outerRect.InflateRect(margin, margin);
        int maxScore = 0;
        for (const CDocumentModelObject* object : pair.Second.GetObjectsBeside(chart)) {
            CSRect rect;
            // The type does not matter, so a picture counts as a smaller reading just as a chart
            // does.
            if (GetObjectRectWithoutCaptions(*object, rect) && outerRect.IncludesRect(rect))
                maxScore = std::max(maxScore, score(chart.GetChart().GetRect(), rect));
        }
        // Several smaller objects beside one chart count once, by the best of them; a sum would
        // reward a second column that is merely split up more.
        sum += maxScore;
    });
    return sum;
}

// Whether a line stands inside the chart and below its smaller reading.
bool isBelow(const CSRect& line, const CSRect& chart, const CSRect& smaller) {
    return chart.Left <= line.Left && line.Right <= chart.Right && smaller.Bottom <= line.Top &&
        line.Bottom <= chart.Bottom;
}

// How much a line looks like the numbers below an axis: several groups of words at equal distances.
CQuality calculateTicksQuality(const CLineDocumentModelObject& line, int kernelHeight) {
    Kst::CArray<CShortInterval> groups;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
        groups.Add({word->GetLeft(), word->GetRight()});
    RemoveEmptyIntervals(groups);
    // Words closer than a kernel height become one group, so a label of several words is a single
    // tick.
    MergeIntervals(groups, kernelHeight);
    const int count = groups.Size();
    // Two groups have only one step, which equals the mean and would look perfectly regular.
    // Leaving here also keeps the divisor below from being zero.
    if (count <= 2)
        return CQuality::WorstQuality;
    const auto getStep = [&groups](int i) {
        // Steps run from centre to centre, as labels of different width, such as 5 and 100, are
        // centred below their ticks.
        return (groups[i].Begin + groups[i].End) / 2 - (groups[i - 1].Begin + groups[i - 1].End) / 2;
    };
    int stepsSum = 0;
    for (int i = 1; i < count; i++)
        stepsSum += getStep(i);
    const int meanStep = stepsSum / (count - 1);
    int maxDeviation = 0;
    for (int i = 1; i < count; i++)
        maxDeviation = std::max(maxDeviation, std::abs(getStep(i) - meanStep));
    // For a kernel height of 20 and centres at 100, 200, 310 and 400, the steps are 100, 110 and
    // 90, with a mean of 100 and a deviation of 10. Four groups give 2/3, the mean step 3/4, and
    // the deviation costs nothing, so the quality is about a half.
    return RisingQuality(count, {2, 5}) * RisingQuality(meanStep, {2 * kernelHeight, 6 * kernelHeight}) *
        FallingQuality(maxDeviation, {kernelHeight / 2, 3 * kernelHeight / 2});
}

// How much a line looks like the title below such numbers: short, and centred below them or the chart.
CQuality calculateTitleQuality(const CLineDocumentModelObject& title, const CLineDocumentModelObject& ticks,
    const CSRect& chart, int kernelHeight) {
    const auto getCentre = [](const CSRect& rect) { return (rect.Left + rect.Right) / 2; };
    const auto rateCentre = [&](const CSRect& rect) {
        return FallingQuality(std::abs(getCentre(rect) - getCentre(title.GetRect())), {0, 2 * kernelHeight});
    };
    // The line above must itself look like ticks, or a centred line proves nothing. In a chart 300
    // wide, a title up to 100 wide keeps its full quality, one of 200 half of it, and one of 300
    // none.
    return (rateCentre(ticks.GetRect()) | rateCentre(chart)) *
        (calculateTicksQuality(ticks, kernelHeight) *
            FallingQuality(title.GetRect().Width(), {chart.Width() / 3, chart.Width()}));
}

}

int ScoreLostCharts(const CColumnsPair& pair) {
    std::int64_t height = 0;
    ForEachObject<CChartDocumentModelObject>(pair.First, MOT_Chart, [&](const CChartDocumentModelObject& chart) {
        const CSRect& chartRect = chart.GetChart().GetRect();
        int lostHeight = chartRect.Height();
        for (const CDocumentModelObject* object : pair.Second.GetObjectsBeside(chart)) {
            CSRect rect;
            // Any object with such a rectangle covers the rows, whatever its type: the chart is
            // lost only where nothing stands in its place.
            if (GetObjectRectWithoutCaptions(*object, rect))
                lostHeight -= GetCommonLength(getRows(chartRect), getRows(rect));
        }
        // Objects that stand side by side are each subtracted in full, so the rest can fall below
        // zero.
        lostHeight = std::max(lostHeight, 0);
        // Losses up to half of the chart count nothing. If 150 of 200 rows of a perfect chart are
        // lost, the ramp gives a half and 75 rows are added; in a column 1500 high that scores 5.
        height += (RisingQuality(lostHeight, {chartRect.Height() / 2, chartRect.Height()}) *
            rateGoodObject(chart.GetQuality()))
                      .Scale(lostHeight);
    });
    return Kst::MulDiv(static_cast<int>(height), 100, pair.First.GetHeight());
}

int ScoreLostTablesOfContents(const CColumnsPair& pair) {
    std::int64_t height = 0;
    ForEachObject<CTableOfContentsDocumentModelObject>(
        pair.First, MOT_TableOfContents, [&](const CTableOfContentsDocumentModelObject& table) {
            int lostHeight = table.GetRect().Height();
            for (const CDocumentModelObject* object : pair.Second.GetObjectsBeside(table)) {
                // Unlike with charts, only an object of the same type makes up for the loss, so a
                // table read as plain paragraphs is lost completely. There is also no ramp on the
                // height: small losses count too.
                if (object->GetType() == MOT_TableOfContents)
                    lostHeight -= GetCommonLength(getRows(table.GetRect()), getRows(object->GetRect()));
            }
            height += rateGoodObject(table.GetQuality()).Scale(std::max(lostHeight, 0));
        });
    return Kst::MulDiv(static_cast<int>(height), 100, pair.First.GetHeight());
}

int ScoreWonConflicts(const CColumnsPair& pair, TDocumentModelObjectType type) {
    const auto isGroupOfCells = [](TDocumentModelObjectType objectType) {
        return objectType == MOT_Table || objectType == MOT_IndependentCellsAgglomerate;
    };
    const CContext& context = pair.First.Context;
    const CDocumentObjectsConflictsResolver resolver(
        context.PageObjects.Ptr(), context.Recognizer.Ptr(), getKernelHeight(pair));
    Kst::CArray<CShortInterval> rows;
    ForEachObject<CDocumentModelObject>(pair.First, type, [&](const CDocumentModelObject& object) {
        for (const CDocumentModelObject* rival : pair.Second.GetObjectsBeside(object)) {
            const TDocumentModelObjectType rivalType = rival->GetType();
            // Only pairs that the resolver can decide are conflicts. Tables and agglomerates of
            // cells are never set against each other here, even if there is a rule for them.
            if (rivalType == type || !resolver.HasPairRule(type, rivalType) ||
                (isGroupOfCells(type) && isGroupOfCells(rivalType)) || !resolver.IsFirstPreferred(object, *rival))
                continue;
            rows.Add({std::max(object.GetTop(), rival->GetTop()), std::min(object.GetBottom(), rival->GetBottom())});
        }
    });
    // An object may win against several rivals in the same rows, and these must count once. Wins
    // in rows 100 to 200 and 150 to 250 make 150 rows, which is 15 in a column 1000 high.
    MergeIntervals(rows, 0);
    return Kst::MulDiv(CalculateIntervalsLength(rows), 100, pair.First.GetHeight());
}

int ScoreOverbuiltChartsByBoxes(const CColumnsPair& pair) {
    const int kernelHeight = getKernelHeight(pair);
    const auto& boxes = pair.First.Context.GetObjects().GetSeparatorsBoxes();
    return sumOverOverbuiltCharts(pair, [&boxes, kernelHeight](const CSRect& chart, const CSRect& larger) {
        const int area = static_cast<int>(chart.Area());
        // A larger chart counts fully from a quarter more area on: for 10000 pixels, 11250 give a
        // half and 12500 the whole.
        const CQuality excess = RisingQuality(static_cast<int>(larger.Area()) - area, {0, area / 4});
        int score = 0;
        for (const CSeparatorsBox& box : boxes) {
            // The box must lie between the two charts, inside the larger one and around the
            // smaller one, each within a kernel height. Then the larger chart has run over the
            // frame.
            score += toPercent(calculateInclusion(larger, box.Rect, kernelHeight) *
                calculateInclusion(box.Rect, chart, kernelHeight) * excess);
        }
        return score;
    });
}

int ScoreOverbuiltChartsByParagraphs(const CColumnsPair& pair) {
    const auto& paragraphs = pair.First.Context.GetObjects().GetParagraphs();
    return sumOverOverbuiltCharts(pair, [&paragraphs](const CSRect& chart, const CSRect& larger) {
        int maxScore = 0;
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
            const CSRect& rect = paragraph->GetRect();
            // A paragraph that the first chart touches as well says nothing about which extent is
            // right.
            if (chart.Intersects(rect) || !larger.Intersects(rect))
                continue;
            // The paragraph needs at least 3 lines to count. With 3 lines, half of its area in the
            // larger chart and the best quality, the score is a third of a half, about 16.
            maxScore = std::max(maxScore,
                toPercent(RisingQuality(paragraph->GetLines().Size(), {2, 5}) *
                    CQuality(IntersectRects(rect, larger).Area(), rect.Area()) * paragraph->GetQuality()));
        }
        return maxScore;
    });
}

int ScoreUnderbuiltChartsByTicks(const CColumnsPair& pair) {
    const int kernelHeight = getKernelHeight(pair);
    const auto& lines = pair.First.Context.GetObjects().GetInitialLines().Lines;
    return sumOverUnderbuiltCharts(pair, [&lines, kernelHeight](const CSRect& chart, const CSRect& smaller) {
        CQuality quality = CQuality::WorstQuality;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
            if (isBelow(line->GetRect(), chart, smaller)) {
                // The line must also span much of the chart, as an axis does: in a chart 300 wide,
                // it counts nothing up to 100 and fully from 225 on.
                quality = std::max(quality,
                    calculateTicksQuality(*line, kernelHeight) *
                        RisingQuality(line->GetRect().Width(), {chart.Width() / 3, 3 * chart.Width() / 4}));
            }
        }
        return toPercent(quality);
    });
}

int ScoreUnderbuiltChartsByTitles(const CColumnsPair& pair) {
    const int kernelHeight = getKernelHeight(pair);
    const auto& lines = pair.First.Context.GetObjects().GetInitialLines().Lines;
    return sumOverUnderbuiltCharts(pair, [&lines, kernelHeight](const CSRect& chart, const CSRect& smaller) {
        CQuality quality = CQuality::WorstQuality;
        // Neighbours in the list are taken as ticks and title, so the order of the lines matters.
        // Only the title must stand below the smaller reading; the ticks may lie within it, which
        // covers a reading that ends just above the title.
        for (int i = 1; i < lines.Size(); i++) {
            if (chart.IncludesRect(lines[i - 1]->GetRect()) && isBelow(lines[i]->GetRect(), chart, smaller))
                quality = std::max(quality, calculateTitleQuality(*lines[i], *lines[i - 1], chart, kernelHeight));
        }
        return toPercent(quality);
    });
}

}
