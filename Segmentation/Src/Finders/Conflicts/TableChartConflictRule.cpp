/*
 * Decides whether a table or a chart is preferred when both were found in the same place.
 * PreferTableToChart bundles the two into a CPair and first asks whether one can be explained as a
 * misreading of the other, such as bars as filled cells, or axes and bars as cuts. Pairs still
 * open go on to containment, how completely the table is ruled, size, emptiness and finally
 * quality. The first decisive test returns, so the order of the tests is part of the rule. Most
 * ratings are combined as qualities and compared with a fixed limit at the end of the helper that
 * builds them.
 */
#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/ConflictRules.h"
#include "Finders/Conflicts/TableChartMeasures.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Charts/GraphicChart.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// A single bar gives too little regularity to explain the cuts of a table, so
// doesBarChartExplainTable gives up below this count.
constexpr int MinBarsOfExplanation = 2;
constexpr int SideOfSureTable = 8; // cells
const CQuality ChartExplainsTableQuality = 682;
const CQuality TableExplainsBarChartQuality = 716;

// What the rule knows of one pair.
struct CPair {
    // The first four members are references, so a pair must not outlive the objects it was built
    // from. It is built positionally in PreferTableToChart, so the order of the members matters.
    const CConflictContext& Context;
    const CTableDocumentModelObject& TableObject;
    const CTableStructure& Table;
    const CChartDocumentModelObject& ChartObject;
    // Both flags are worked out once when the pair is built, because several helpers choose their
    // limits by them.
    bool AreRowsDrawn;
    bool AreColumnsDrawn;

    const CChart& GetChart() const { return ChartObject.GetChart(); }
    int GetDistance() const { return Context.Distance; }
    int GetPoint() const { return ConvertPointsToPixels(1, Context.Resolution); }
    // The height of the table's text, or something like it.
    int GetTextHeight() const { return Table.GetTextHeight() == -1 ? GetDistance() : Table.GetTextHeight(); }
};

// Mirrors a rating on the scale up to 1024, so 300 becomes 724.
CQuality invert(CQuality quality) {
    return 1024 - quality.GetValue();
}

int getDrawnLength(const CTableSplitPoint& split) {
    return GetSplitPointLengthByKinds(split.GetSplitPoint(), ExplicitKinds);
}

// The plot of a bar chart without a frame lies between its axes.
CSRect getPlotRect(const CBarChart& chart) {
    if (chart.GetFrame().Type != BCF_None)
        return chart.GetFrame().Box.Rect;
    // The array is ordered left, top, right, bottom. A side without an axis stays at the edge of
    // the chart's rectangle, and the caller must be ready for an empty result where axes leave no
    // room between them.
    const CChartAxis* axes = chart.GetAxes().Axes;
    CSRect rect = chart.GetRect();
    if (axes[0].IsPresent())
        rect.Left = axes[0].Rect.Right;
    if (axes[1].IsPresent())
        rect.Top = axes[1].Rect.Bottom;
    if (axes[2].IsPresent())
        rect.Right = axes[2].Rect.Left;
    if (axes[3].IsPresent())
        rect.Bottom = axes[3].Rect.Top;
    return rect;
}

// How completely cuts of the table frame the labels of an axis on both sides.
CQuality rateFramingOfLabels(const CPair& pair, const CChartAxis& axis, bool withBorders) {
    const CSRect& labels = axis.Labels.Rect;
    Kst::Check(!labels.IsEmpty());
    const CShortInterval across = CSplitPoint::GetExtentAcross(axis.IsVertical, labels);
    const CShortInterval along = CSplitPoint::GetExtentAlong(axis.IsVertical, labels);
    const int middle = (across.Begin + across.End) / 2;
    const CTableSplitPoint* before = nullptr;
    const CTableSplitPoint* after = nullptr;
    // Keeps the nearest cut on either side of the middle of the labels. Borders may be missing,
    // hence the test for null.
    const auto trySplit = [&](const CTableSplitPoint* split) {
        if (split == nullptr)
            return;
        const int position = split->GetPosition();
        // A cut through the labels does not frame them, but one within a point of their edge does.
        // For labels from 100 to 140 and a point of 4 pixels, positions 104 to 135 are ignored.
        if (position >= across.Begin + pair.GetPoint() && position < across.End - pair.GetPoint())
            return;
        if (position < middle) {
            if (before == nullptr || position > before->GetPosition())
                before = split;
        } else if (after == nullptr || position < after->GetPosition()) {
            after = split;
        }
    };
    for (const CTableSplitPoint* split : GetSplits(pair.Table, !axis.IsVertical))
        trySplit(split);
    // Borders compete with the inner cuts on equal terms, so a border counts just where no inner
    // cut is nearer to the labels.
    if (withBorders) {
        trySplit(pair.Table.GetGrid().GetBorder(axis.IsVertical ? TCS_Left : TCS_Top));
        trySplit(pair.Table.GetGrid().GetBorder(axis.IsVertical ? TCS_Right : TCS_Bottom));
    }
    int drawnLength = 0;
    for (const CTableSplitPoint* split : {before, after}) {
        if (split != nullptr)
            drawnLength += GetSplitPointLengthByKindsInInterval(split->GetSplitPoint(), ExplicitKinds, along);
    }
    // Half of the result comes from each side: labels 200 long with one side fully drawn and no
    // cut on the other give 200 / 400. The labels must have a length along the axis, or the
    // denominator is zero.
    return CQuality(drawnLength, 2 * along.Length());
}

bool areLabelsOutsideTable(const CPair& pair, const CChartAxis& axis) {
    const CSRect& labels = axis.Labels.Rect;
    Kst::Check(!labels.IsEmpty());
    const CShortInterval extent = CSplitPoint::GetExtentAcross(axis.IsVertical, labels);
    const CShortInterval tableExtent = CSplitPoint::GetExtentAcross(axis.IsVertical, pair.Table.GetRect());
    // Measures how far the labels reach out of the table across the axis. Labels from 100 to 160
    // beside a table that begins at 130 have 30 pixels outside, which is enough at a distance of
    // 10.
    return extent.Length() - GetCommonLength(extent, tableExtent) > pair.GetDistance();
}

// Rates how little the cuts run along the bars. Such cuts make a table, unless they only run within the chart.
CQuality rateBarsAgainstSplits(const CPair& pair, const CBarChart& chart, const CTableChartMeasures& measures) {
    const Kst::CArray<CSRect>& bars = chart.GetBars();
    const int count = bars.Size();
    const int continuedCount = measures.CountBarsContinuedBySplits(bars, 3 * pair.GetDistance(), chart.IsHorizontal());
    const int borderCount =
        measures.CountBarsAtTableBorder(bars, pair.GetTextHeight(), !chart.IsHorizontal(), !chart.IsBaseAtStart());
    // Both conditions must hold, so the ratings are multiplied. With 10 bars the first falls
    // between 2 and 3 bars at the border, the second between 1 and 5 continued bars.
    const CQuality quality = RateSmall(borderCount, count / 5, count / 3) * RateSmall(continuedCount, 1, count / 2);
    if (chart.GetFrame().Type == BCF_None)
        return quality;
    const CSRect& frame = chart.GetFrame().Box.Rect;
    int columnsCount = 0;
    int rowsCount = 0;
    // A cut counts here when it spans at least about 80 percent of the frame, a column by the
    // height and a row by the width.
    measures.CountDrawnSplitsAcross(frame, 8 * frame.Height() / 10, 8 * frame.Width() / 10, columnsCount, rowsCount);
    // Rows and columns are multiplied before the inversion, so the rating drops when long cuts run
    // in both directions; grid lines in one direction are normal for a chart.
    return invert(RateLarge(rowsCount, 1, 4) * RateLarge(columnsCount, 1, 4)) * quality;
}

// Rates whether nothing of the table lies outside the axes of a chart without a frame.
CQuality rateTableOutsideAxes(const CBarChart& chart, const CTableChartMeasures& measures) {
    // The minimum makes one axis that the table does not continue enough for a high result. With
    // no axis present the start value remains, and its inverse is the lowest result possible.
    CQuality lowest = CQuality::BestQuality;
    for (const CChartAxis& axis : chart.GetAxes().Axes) {
        if (axis.IsPresent())
            lowest = std::min(lowest, measures.RateContinuationOfAxis(axis));
    }
    return invert(lowest);
}

CQuality rateFramingOfAllLabels(const CPair& pair, const CBarChart& chart, bool withBorders) {
    CQuality qualities[CS_Count];
    for (int side = 0; side < CS_Count; side++) {
        const CChartAxis& axis = chart.GetAxes().Axes[side];
        // A missing axis gets the best rating so that it does not pull down the product below.
        qualities[side] = axis.IsPresent() ? rateFramingOfLabels(pair, axis, withBorders) : CQuality::BestQuality;
    }
    return qualities[CS_Right] * qualities[CS_Left] * qualities[CS_Top] * qualities[CS_Bottom];
}

CQuality rateBarsFilling(
    const CPair& pair, const CBarChart& chart, const CTableChartMeasures& measures, const Image::IRegion& graphics) {
    constexpr int OutsideLabelsQuality = 204;
    if (chart.GetFrame().Type == BCF_None)
        return OutsideLabelsQuality;
    // The share needs at least one bar, which the caller has checked. With 8 of 10 bars filled it
    // is 0.8, two thirds of the way up the ramp from 0.6 to 0.9.
    const Kst::rational filledShare(measures.CountFilledRects(chart.GetBars(), graphics), chart.GetBars().Size());
    const CQuality filledQuality = RisingQuality(filledShare, {Kst::rational(6, 10), Kst::rational(9, 10)});
    const CQuality widthQuality = RateLarge(chart.GetBarWidth(), pair.GetDistance() / 3, pair.GetDistance());
    return filledQuality * widthQuality | OutsideLabelsQuality;
}

// Whether the bars and axes account for what was taken for cuts and cells.
bool doesBarChartExplainTable(const CPair& pair) {
    if (pair.GetChart().GetType() != CT_Bar)
        return false;
    const CBarChart& chart = Kst::ClassCast<const CBarChart>(&pair.GetChart());
    const CSRect plot = getPlotRect(chart);
    // Besides requiring enough bars, this rejects an empty plot, whose area would make the ramps
    // below meaningless.
    if (chart.GetBars().Size() < MinBarsOfExplanation || plot.IsEmpty())
        return false;
    const CTableChartMeasures measures(pair.Context, pair.Table);
    const CTableChartMeasures::CContent content = measures.MeasureContent(plot);
    const bool isExplicitTable = pair.Table.IsExplicitSeparatorsTable();
    const bool hasFrame = chart.GetFrame().Type != BCF_None;

    CQuality score = rateBarsAgainstSplits(pair, chart, measures) |
        RateLarge(content.Graphics->GetArea(), plot.Area() / 10, plot.Area() / 3);
    // Much text in the cells speaks for a table, so the rating falls as text grows from a tenth to
    // a third of the area of the cells.
    score = score * RateSmall(content.TextPixels, content.CellsArea / 10, content.CellsArea / 3);
    // Without a frame the evidence is weaker. The rating is cut down by what the table has outside
    // the axes, and more strongly when the table has explicit separators.
    if (!hasFrame)
        score = rateTableOutsideAxes(chart, measures) * (isExplicitTable ? 716 : 921) * score;
    const bool isFrameInside = measures.DoesTableExceedFrame(chart);
    if (isFrameInside)
        score = score | (isExplicitTable ? 204 : 512);

    const int axesCount = chart.GetAxes().GetAxesCount();
    // When an explicit table reaches beyond the frame, its borders belong to something larger than
    // the chart and are left out of the framing.
    const CQuality framingQuality = rateFramingOfAllLabels(pair, chart, !(isFrameInside && isExplicitTable));
    // Labels neatly framed by cuts look like cells, so framing lowers this term. The tolerance
    // grows with the axes: the ramp ends at 170 for one axis and at 256 for two.
    score = RateSmall(framingQuality.GetValue(), 0, 1024 * (axesCount + 1) / 12) | score;
    const CQuality fillingQuality = rateBarsFilling(pair, chart, measures, *content.Graphics);
    for (const CChartAxis& axis : chart.GetAxes().Axes) {
        // Labels beyond the table cannot be its cells, so they support the chart, once for each
        // such axis.
        if (axis.IsPresent() && areLabelsOutsideTable(pair, axis))
            score = score | fillingQuality;
    }
    return score > ChartExplainsTableQuality;
}

// Whether all four borders are there and nearly all of them is drawn.
bool isFramedTable(const CTableStructure& table) {
    long long drawnLength = 0;
    for (TTableCellSide side : TableCellSides) {
        const CTableSplitPoint* border = table.GetGrid().GetBorder(side);
        if (border == nullptr)
            return false;
        drawnLength += getDrawnLength(*border);
    }
    // The limit is 90 percent of the perimeter, written without fractions. A table of 300 by 200
    // has a perimeter of 1000 and needs more than 900 drawn. Since the sides are summed, a gap in
    // one may be made up for by the others.
    return 10 * drawnLength > 18LL * (table.GetRect().Width() + table.GetRect().Height());
}

CQuality rateDrawnGrid(const CTableStructure& table) {
    if (!isFramedTable(table))
        return CQuality::WorstQuality;
    long long drawnLength = 0;
    long long length = 0;
    // Rows and columns are summed before the division, so long cuts weigh more than short ones.
    for (bool areRows : {true, false}) {
        int splitsDrawnLength = 0;
        int splitsLength = 0;
        SumSplitPointLengths(GetSplits(table, areRows), ExplicitKinds, splitsDrawnLength, splitsLength);
        drawnLength += splitsDrawnLength;
        length += splitsLength;
    }
    Kst::Check(drawnLength <= length);
    // A table with a frame but no inner cuts has no length to divide by and gets a share of zero.
    const Kst::rational share = length == 0 ? Kst::rational() : Kst::rational(drawnLength, length);
    return RisingQuality(share, {Kst::rational(8, 10), 1});
}

// Whether the bars are cells that were filled with colour.
bool doesTableExplainBarChart(const CPair& pair) {
    if (pair.GetChart().GetType() != CT_Bar)
        return false;
    const CBarChart& chart = Kst::ClassCast<const CBarChart>(&pair.GetChart());
    const Kst::CArray<CSRect>& bars = chart.GetBars();
    const CSRect& tableRect = pair.Table.GetRect();
    const int distance = pair.GetDistance();
    const CSRect widenedTable = InflateWithinPage(tableRect, distance, distance);
    // Counts the bars that fit into the table with some slack. This count, and not the number of
    // all bars, sets the limits of the ramps below, and zero ends the test at once.
    const int count = static_cast<int>(std::ranges::count_if(
        bars, [&](const CSRect& bar) { return bar.IsEmpty() || widenedTable.IncludesRect(bar); }));
    if (count == 0)
        return false;
    const CTableChartMeasures measures(pair.Context, pair.Table);
    const bool isHorizontal = chart.IsHorizontal();
    const CQuality betweenQuality =
        RateLarge(measures.CountBarsBetweenSplits(bars, distance / 4, isHorizontal), count / 2, count);

    const CSRect barsRect = UniteRects(bars);
    const int minLength = std::max(pair.GetPoint(), 3 * distance / 2);
    const long long textInTable = measures.MeasureTextInThinLines({}, minLength, 2 * distance);
    const long long textAtBars =
        measures.MeasureTextInThinLines(InflateWithinPage(barsRect, distance, distance), minLength, 2 * distance);
    // The table must hold more thin text than lies around the bars alone. With 100 at the bars,
    // the rating rises from 100 to 500 in the table.
    const CQuality textQuality = RisingQuality(textInTable, {textAtBars, 5 * textAtBars});
    // Either text beyond the bars or a drawn grid will do, but the bars must also lie between
    // cuts, as filled cells would.
    const CQuality quality = std::max(textQuality, rateDrawnGrid(pair.Table)) * betweenQuality;

    const int continuedCount = measures.CountBarsContinuedBySplits(bars, 3 * distance, isHorizontal);
    // Bars continued by cuts count half. With 8 bars, 5 at the border and 4 continued give 5 + 2 =
    // 7, the middle of the ramp from 6 to 8.
    const int borderCount =
        measures.CountBarsAtTableBorder(bars, pair.GetTextHeight(), !isHorizontal, !chart.IsBaseAtStart()) +
        continuedCount / 2;
    const CQuality borderQuality = RateLarge(borderCount, 3 * count / 4, count);

    // The part of the table left beside the bars, in the direction in which they follow one
    // another. Overlapping bars are subtracted more than once, so the result may fall below zero.
    int freeLength = CSplitPoint::GetExtentAlong(isHorizontal, tableRect).Length();
    for (const CSRect& bar : bars) {
        freeLength -= GetCommonLength(
            CSplitPoint::GetExtentAlong(isHorizontal, bar), CSplitPoint::GetExtentAlong(isHorizontal, tableRect));
    }
    const CQuality freeQuality = RateLarge(freeLength, pair.GetTextHeight() / 4, pair.GetTextHeight() / 2);
    // A lone bar starts lower, and free room beside it can make up for that; with more bars the
    // count alone gives 1024.
    const CQuality countQuality = count == 1 ? 682 : 1024;
    return (countQuality | freeQuality) * (borderQuality * quality) > TableExplainsBarChartQuality;
}

bool hasEnoughDrawnSplits(const CTableStructure& table, bool areRows, int limit) {
    // The border lookups below may yield null, so the test accepts null and counts it as not
    // drawn.
    const auto isDrawn = [limit](const CTableSplitPoint* split) {
        return split != nullptr && getDrawnLength(*split) > 2 * limit;
    };
    const CTableSplits& splits = GetSplits(table, areRows);
    int count = static_cast<int>(std::ranges::count_if(splits, isDrawn));
    count += isDrawn(table.GetGrid().GetBorder(areRows ? TCS_Top : TCS_Left));
    count += isDrawn(table.GetGrid().GetBorder(areRows ? TCS_Bottom : TCS_Right));
    // Borders count as well, so two drawn borders and one inner cut are enough, which already
    // means two rows or two columns.
    return count > 2;
}

bool isInsideWidened(const CSRect& rect, const CSRect& outer, int tolerance) {
    // The tolerance applies to left and right alone; top and bottom must fit exactly.
    return outer.Left - tolerance <= rect.Left && rect.Right <= outer.Right + tolerance && outer.Top <= rect.Top &&
        rect.Bottom <= outer.Bottom;
}

bool isElementInCell(const CTableStructure& table, const CSRect& rect, int tolerance) {
    Kst::Check(tolerance >= 0);
    // Rejects whatever lies outside the table before the walk over all cells.
    if (!isInsideWidened(rect, table.GetRect(), tolerance))
        return false;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (isInsideWidened(rect, cell->GetRect(), tolerance))
            return true;
    }
    return false;
}

// Whether the coloured box lies in one row of the table, as the rows of a table may alternate in colour.
bool isZoneInRow(const CPair& pair, const CSRect& rect) {
    const int point = pair.GetPoint();
    if (!isInsideWidened(rect, pair.Table.GetRect(), point))
        return false;
    // The upper limit moves from cut to cut, which relies on the cuts coming from top to bottom.
    // With cuts centred at 50 and 80 and a point of 4 pixels, a zone from 47 to 83 lies in the row
    // between them.
    int top = pair.Table.GetTop();
    for (const CTableSplitPoint* split : pair.Table.GetGrid().GetHorzSplits()) {
        const CSRect& splitRect = split->GetSplitPoint().GetRect();
        const int bottom = (splitRect.Top + splitRect.Bottom) / 2;
        if (top - point <= rect.Top && rect.Bottom <= bottom + point)
            return true;
        top = bottom;
    }
    return false;
}

// Whether the table draws a grid inside the box.
bool isBoxWithGrid(const CPair& pair, const CSRect& rect) {
    int drawnLength = 0;
    int drawnCount = 0;
    for (bool areRows : {true, false}) {
        int splitsDrawnLength = 0;
        int length = 0;
        int longCount = 0;
        int count = 0;
        GetSplitPointsLengthsInRect(pair.Table, ExplicitKinds, rect, areRows, pair.GetPoint(), false, splitsDrawnLength,
            length, longCount, count);
        drawnLength += splitsDrawnLength;
        drawnCount += longCount;
    }
    // Length and number must both suffice, so one long line or a few short strokes do not make a
    // grid. At a distance of 10 more than 400 pixels must be drawn.
    return drawnLength > 40 * pair.GetDistance() && drawnCount > 2;
}

bool doesTableExplainFlowChart(const CPair& pair) {
    if (pair.GetChart().GetType() != CT_Flow)
        return false;
    const CFlowChart& chart = Kst::ClassCast<const CFlowChart>(&pair.GetChart());
    Kst::Check(!chart.GetElements().IsEmpty());
    const CSRect& tableRect = pair.Table.GetRect();
    const int tolerance = pair.GetDistance() / 2;
    long long unexplainedSize = 0;
    int explainedCount = 0;
    for (const CFlowChartElement* element : chart.GetElements()) {
        const CSRect& rect = element->GetRect();
        bool isExplained = false;
        // The order of the branches tells the kinds of elements apart: one with neither an
        // inverted zone nor a word is treated as a box of separators.
        if (element->GetInvertedZone() != nullptr) {
            isExplained = isZoneInRow(pair, rect);
        } else if (element->GetWordFragment() != nullptr) {
            isExplained = isElementInCell(pair.Table, rect, pair.GetPoint());
        } else {
            // Inclusion is tested both ways with slack, so the box and the table have nearly the
            // same outline. If the table is also ruled in both directions, that box is its border
            // and the remaining elements need no test.
            const bool isTableItself = InflateWithinPage(rect, tolerance, tolerance).IncludesRect(tableRect) &&
                InflateWithinPage(tableRect, tolerance, tolerance).IncludesRect(rect);
            if (isTableItself && hasEnoughDrawnSplits(pair.Table, true, pair.GetDistance()) &&
                hasEnoughDrawnSplits(pair.Table, false, pair.GetDistance()))
                return true;
            isExplained = isBoxWithGrid(pair, element->GetSeparatorsBox().GetInnerRect());
        }
        explainedCount += isExplained;
        if (!isExplained)
            unexplainedSize += element->GetSize();
    }
    // At least one element must be explained; otherwise a chart of a few tiny elements would pass
    // by size alone. If the scaled area of the chart is 70000, the unexplained elements must stay
    // below 10000.
    return explainedCount > 0 &&
        7 * unexplainedSize < pair.ChartObject.GetQuality().Scale(pair.ChartObject.GetRect().Area());
}

// Line art of a graphic chart that no cell holds: its area inside and outside the table.
struct CFreeGraphics {
    long long InsideArea = 0;
    long long OutsideArea = 0;
    // The flags record that something was found, apart from how large it is.
    bool IsAnyInside = false;
    bool IsAnyOutside = false;
};

CFreeGraphics measureFreeGraphics(const CPair& pair) {
    CFreeGraphics graphics;
    for (const CWordFragment* word : pair.GetChart().GetWordFragments()) {
        if (!IsGraphicWordFragment(*word, pair.GetDistance()) ||
            isElementInCell(pair.Table, word->GetRect(), pair.GetPoint()))
            continue;
        // Overlap is enough to count as inside, and the whole area of the word is then added
        // there, even the part beyond the table.
        const bool isInside = DoRectsOverlap(word->GetRect(), pair.Table.GetRect());
        (isInside ? graphics.InsideArea : graphics.OutsideArea) += word->GetRect().Area();
        (isInside ? graphics.IsAnyInside : graphics.IsAnyOutside) = true;
    }
    return graphics;
}

bool areBordersMostlyDrawn(const CTableStructure& table) {
    return std::all_of(std::begin(TableCellSides), std::end(TableCellSides), [&table](TTableCellSide side) {
        const CTableSplitPoint* border = table.GetGrid().GetBorder(side);
        // Unlike in isFramedTable, every side must pass alone with more than three quarters of its
        // own length drawn, and a missing border fails the test.
        return border != nullptr &&
            4 * getDrawnLength(*border) >
            3 * CSplitPoint::GetExtentAlong(border->IsVertical(), border->GetSplitPoint().GetRect()).Length();
    });
}

bool doesTableExplainGraphicChart(const CPair& pair) {
    if (pair.GetChart().GetType() != CT_Graphic)
        return false;
    const int distance = pair.GetDistance();
    const CTableChartMeasures measures(pair.Context, pair.Table);
    const long long textArea = pair.TableObject.GetQuality().Scale(
        measures.MeasureTextInThinLines({}, std::max(pair.GetPoint(), 3 * distance / 2), 2 * distance));
    const long long tableArea = pair.Table.GetRect().Area();
    const CFreeGraphics graphics = measureFreeGraphics(pair);
    // All free line art lies beside the table, so it says nothing against the cells. Borders and
    // text in more than a sixth of the area are then required.
    if (!graphics.IsAnyInside && graphics.IsAnyOutside)
        return areBordersMostlyDrawn(pair.Table) && 6 * textArea > tableArea;
    // Cuts drawn in both directions make text in more than a twentieth of the table enough;
    // otherwise it takes more than a fifth.
    const int minShare = pair.AreColumnsDrawn && pair.AreRowsDrawn ? 20 : 5; // the area of the table over that of text
    // The text must also exceed one and a half times the free line art inside the table, after
    // both are scaled by the quality of their own object.
    return minShare * textArea > tableArea && (pair.AreColumnsDrawn || pair.AreRowsDrawn) &&
        hasEnoughDrawnSplits(pair.Table, true, distance) && hasEnoughDrawnSplits(pair.Table, false, distance) &&
        2 * textArea > 3 * pair.ChartObject.GetQuality().Scale(graphics.InsideArea);
}

bool doesGraphicChartOutweighTable(const CPair& pair) {
    if (pair.GetChart().GetType() != CT_Graphic)
        return false;
    const CFreeGraphics graphics = measureFreeGraphics(pair);
    // A table drawn in both directions resists longer: the line art must exceed a third of its
    // scaled area, against a seventh otherwise.
    const int minShare = pair.AreColumnsDrawn && pair.AreRowsDrawn ? 3 : 7;
    return minShare * (graphics.InsideArea + graphics.OutsideArea) >
        pair.TableObject.GetQuality().Scale(pair.Table.GetRect().Area());
}

// Counts the rows, or columns, whose cells are mostly empty.
int countMostlyEmptyBands(const CTableStructure& table, bool areRows) {
    const CTableSplits& splits = GetSplits(table, areRows);
    if (splits.IsEmpty())
        return 0;
    // The cells before the first cut are the first band, and each cut adds the band after it, so
    // no band is counted twice.
    int count = AreMostlyEmptyCells(splits.First()->GetSegments().CellsBefore);
    for (const CTableSplitPoint* split : splits)
        count += AreMostlyEmptyCells(split->GetSegments().CellsAfter);
    return count;
}
bool hasManyEmptyColumns(const CTableStructure& table) {
    // True when more than a quarter of the columns are mostly empty: 1 of 4 is not enough, 2 of 4
    // are. For rows the limit below is a third.
    return table.GetColumnsCount() < 4 * countMostlyEmptyBands(table, false);
}
bool hasManyEmptyRows(const CTableStructure& table) {
    return table.GetRowsCount() < 3 * countMostlyEmptyBands(table, true);
}

// Counts the cells that the drawn parts of the cut leave open.
int countOpenCells(const CTableSplitPoint& split, const Kst::CArray<const CTableCell*>& cells) {
    // A cut that is not drawn leaves all its cells open. Otherwise a cell counts as open when less
    // than four fifths of its side is drawn, below 80 for a side of 100.
    if (!split.IsDrawn())
        return cells.Size();
    return static_cast<int>(std::ranges::count_if(cells, [&split](const CTableCell* cell) {
        const CShortInterval extent = CSplitPoint::GetExtentAlong(split.IsVertical(), cell->GetRect());
        return GetSplitPointLengthByKindsInInterval(split.GetSplitPoint(), ExplicitKinds, extent) <
            4 * extent.Length() / 5;
    }));
}

bool isFullyRuledTable(const CPair& pair) {
    const CTableStructure& table = pair.Table;
    if (!table.IsExplicitSeparatorsTable())
        return false;
    int openCount = 0;
    for (TTableCellSide side : TableCellSides) {
        const CTableSplitPoint* border = table.GetGrid().GetBorder(side);
        // A border that is missing or not drawn is skipped and costs nothing, whereas an undrawn
        // inner cut counts all its cells as open.
        if (!IsDrawn(border))
            continue;
        const CTableSplitSegments& segments = border->GetSegments();
        // Left and top borders have the table after them, right and bottom borders before them.
        const bool isFirst = side == TCS_Left || side == TCS_Top;
        openCount += countOpenCells(*border, isFirst ? segments.CellsAfter : segments.CellsBefore);
    }
    for (bool areRows : {true, false}) {
        for (const CTableSplitPoint* split : GetSplits(table, areRows)) {
            // An inner cut is checked against the cells on both sides, so one gap between two
            // cells can count twice.
            openCount += countOpenCells(*split, split->GetSegments().CellsBefore);
            openCount += countOpenCells(*split, split->GetSegments().CellsAfter);
        }
    }
    const CTableCellsStructure& cells = table.GetCells();
    int wideCount = 0;
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        wideCount += cell->GetRect().Width() > 3 * pair.GetDistance() + 1;
    const int cellsCount = cells.GetCellsCount();
    // With 40 cells, fewer than 11 may be open; from 64 cells on the limit stays at 17. Open cells
    // must also stay below half of the wide ones, so a table with fewer than two wide cells fails.
    return openCount < std::min(cellsCount / 4, 16) + 1 &&
        wideCount >= std::min(cellsCount / 16 + 1, table.GetGrid().GetHorzSplits().Size()) && openCount < wideCount / 2;
}

}

bool PreferTableToChart(
    const CConflictContext& context, const CTableDocumentModelObject& table, const CChartDocumentModelObject& chart) {
    const CTableStructure& structure = GetTableStructure(table);
    const CPair pair{context, table, structure, chart, AreSplitsDrawn(GetSplits(structure, true), ExplicitKinds),
        AreSplitsDrawn(GetSplits(structure, false), ExplicitKinds)};
    const CQuality tableQuality = table.GetQuality();
    const CQuality chartQuality = chart.GetQuality();
    // This must come first: when bars and axes explain the cuts, the tests below would take those
    // same cuts as evidence for the table.
    if (doesBarChartExplainTable(pair))
        return false;
    if (doesTableExplainFlowChart(pair))
        return true;
    if (!IsQualityClearlyLower(chartQuality, tableQuality) && doesTableExplainBarChart(pair))
        return true;
    if (doesTableExplainGraphicChart(pair))
        return true;

    const CSRect& structureRect = structure.GetRect();
    const CSRect& chartRect = chart.GetRect();
    // Something found inside a much larger rival is taken as a part of it, so the larger one wins
    // in both directions.
    if (IsInsideMuchLarger(chartRect, structureRect))
        return true;
    if (IsInsideMuchLarger(structureRect, chartRect))
        return false;

    const TChartType type = chart.GetChart().GetType();
    if (type == CT_Flow) {
        // Complete ruling is tested before the size, so a fully ruled table wins even inside a
        // larger flow chart.
        if (isFullyRuledTable(pair))
            return true;
        if (chartRect.IncludesRect(structureRect) && chartQuality > table.GetTableInfo().Quality * 768 &&
            2 * chartRect.Area() > 3 * structureRect.Area())
            return false;
    }
    const CQuality cellsQuality = RateLarge(structure.GetCells().GetCellsCount(), 1, SideOfSureTable);
    if (IsQualityClearlyLower(tableQuality * cellsQuality, chartQuality))
        return true;

    const CSRect& tableRect = table.GetTableInfo().Rect;
    const CSRect& plainChartRect = chart.GetChart().GetRect();
    const int distance = context.Distance;
    // The rectangles here come from the table info and the chart itself, not from the structure
    // and the chart object used above. A table that keeps the distance from all four sides of the
    // chart is taken as its content.
    if (plainChartRect.Left + distance <= tableRect.Left && tableRect.Right <= plainChartRect.Right - distance &&
        plainChartRect.Top + distance <= tableRect.Top && tableRect.Bottom <= plainChartRect.Bottom - distance)
        return false;
    // The cast is reached just for bar charts, since the type is tested first.
    const bool isHorizontal = type == CT_Bar && Kst::ClassCast<const CBarChart>(&chart.GetChart()).IsHorizontal();
    if (type == CT_Bar) {
        if (isFullyRuledTable(pair))
            return true;
        // These are the cuts that run across the bars, rows for vertical bars. Black lines there
        // support the table as long as few of its columns and rows are empty.
        if (AreSplitsDrawn(GetSplits(structure, !isHorizontal), SPK_BlackSeparator) &&
            !hasManyEmptyColumns(structure) && !hasManyEmptyRows(structure))
            return true;
    }
    if (IsQualityClearlyLower(chartQuality, tableQuality))
        return false;
    // Longer means more than one and a half times in at least one direction: beside a chart 100
    // high, a table of 151 passes.
    const bool isTableLonger =
        tableRect.Height() > 3 * plainChartRect.Height() / 2 || tableRect.Width() > 3 * plainChartRect.Width() / 2;
    if (InflateWithinPage(tableRect, distance, distance).IncludesRect(plainChartRect) && isTableLonger &&
        (pair.AreRowsDrawn || pair.AreColumnsDrawn))
        return true;
    if (doesGraphicChartOutweighTable(pair))
        return false;
    // Now the cuts along the bars are asked for, which is weaker evidence since they may be the
    // sides of the bars, and so it comes after the tests for the chart.
    if (type == CT_Bar && AreSplitsDrawn(GetSplits(structure, isHorizontal), SPK_BlackSeparator) &&
        !hasManyEmptyColumns(structure))
        return true;
    if (HasManyEmptyCells(structure, distance))
        return false;
    // A graphic chart that got here did not outweigh the table, so the table wins without a look
    // at quality. For the other types quality decides, and a tie goes to the table.
    return type == CT_Graphic || tableQuality >= chartQuality;
}

}
