/*
 * Decides whether the text inside a bar chart can be accounted for, at three levels: the chart, a
 * text block and a single word. Chart factors weigh the text in bars, between them and outside the
 * structure, and calculateTextWeight turns found lines into a letter count for the first two.
 * Block and word ratings start from the general one of special charts and can only be raised by
 * what is known about bars. Blocks are compared with axis labels and bar positions, words with
 * bars, base line and frame. Two of the methods walk through the bars in order and need them
 * sorted across.
 */
#include "Finders/Charts/Bars/BarChartsExtractor.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Objects/Text/AlignmentCalculator.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

// How well a bar chart explains the text in it. Text speaks against a chart unless it is a label or, as a word, a piece of
// the drawing.
namespace Folian {

namespace {

using CLines = Kst::CArray<Kst::CPtr<CLineFragment>>;

// Order by top edge matters to both users: calculateLabelsBlockQuality measures gaps between
// neighbours, and calculateLinesAlongBarsQuality never steps back to an earlier bar.
CLines getSortedLines(const CAdditionalTextBlock& block) {
    CLines lines = block.GetLines();
    lines.QuickSort(
        [](const Kst::CPtr<CLineFragment>& a, const Kst::CPtr<CLineFragment>& b) { return a->GetTop() < b->GetTop(); });
    return lines;
}

}

// Estimates how many letters of text the rectangle holds; badly read ones count less.
int CBarChartsExtractor::calculateTextWeight(const CSRect& rect) const {
    // With no lines or an empty rectangle the weight is 0. Past this test and the one on the
    // line's rectangle, neither area below is 0, so both can be divisors.
    if (rect.IsEmpty() || lines == nullptr)
        return 0;
    auto found = lines->FindInRect(rect);
    int weight = 0;
    for (const CLineFragment* line : found) {
        const CSRect lineRect = isDigitalPage ? line->CalculateRoughKernelRect() : line->GetRect();
        if (lineRect.IsEmpty())
            continue;
        const long long common = IntersectRects(lineRect, rect).Area();
        // The larger share counts, so a line fully inside the rectangle gets full cover, and so
        // does a long line that fills a small rectangle.
        const CQuality cover = std::max(CQuality(common, lineRect.Area()), CQuality(common, rect.Area()));
        // A letter is taken to be about as wide as the text height; even the shortest line counts
        // as one.
        const int lettersCount = std::max(GetSizeAlong(lineRect, line->IsVertical()) / (textHeight + 1), 1);
        const int inside = static_cast<int>(cover.Scale(lettersCount));
        // Quality is stretched over twice the count and the count taken off again, so a line read
        // with less than about half quality adds nothing. Ten letters of the best quality give 21
        // - 10 = 11.
        weight += std::max(static_cast<int>(line->GetTextQuality().Scale(2 * inside + 1)) - inside, 0);
    }
    return weight;
}

// Each bar is rated by itself, so a value printed in a bar costs nothing up to a weight of 4, but
// longer text in several bars lowers the result for each of them.
CQuality CBarChartsExtractor::calculateTextInBarsQuality(const CBarChart& chart) const {
    CQuality quality = CQuality::BestQuality;
    for (const CSRect& bar : chart.GetBars())
        quality = quality * FallingQuality(calculateTextWeight(bar), {4, isStandardPage ? 25 : 16});
    return quality;
}

// Looks between two bars up to the end of the shorter one.
CQuality CBarChartsExtractor::calculateTextBetweenBarsQuality(const CBarChart& chart) const {
    const CBarsBase& base = chart.GetBase();
    const Kst::CArray<CSRect>& bars = chart.GetBars();
    int weight = 0;
    for (int i = 1; i < bars.Size(); i++) {
        const CShortInterval first = GetExtentAlong(bars[i - 1], base.IsVertical);
        const CShortInterval second = GetExtentAlong(bars[i], base.IsVertical);
        // The gap runs from the end of the previous bar to the begin of this one, which holds only
        // for bars sorted across.
        const CSRect gap = ReplaceExtentAcross(bars[i], base.IsVertical,
            GetExtentAcross(bars[i - 1], base.IsVertical).End, GetExtentAcross(bars[i], base.IsVertical).Begin);
        // The gap reaches from the base line to the nearer of the two value ends: the smaller End
        // if the bars grow towards larger coordinates, otherwise the larger Begin. Text beyond a
        // short bar, such as its value, is thus not counted.
        weight += calculateTextWeight(base.IsBaseAtStart
                ? ReplaceExtentAlong(gap, base.IsVertical, base.BaseLine, std::min(first.End, second.End))
                : ReplaceExtentAlong(gap, base.IsVertical, std::max(first.Begin, second.Begin), base.BaseLine));
    }
    // The allowance grows with the number of bars: five bars accept a weight of 9, and 21 is the
    // worst.
    return FallingQuality(weight, {2 * bars.Size() - 1, 4 * bars.Size() + 1});
}

// Rates how much text of the chart belongs to none of its parts. The more bars and axes a chart has, the more surely
// the text at them is its own.
CQuality CBarChartsExtractor::calculateUnexplainedTextQuality(const CBarChart& chart) const {
    if (!chart.IsTextBuilt())
        return CQuality::BestQuality;
    const CSRect& rect = chart.GetRect();
    Kst::CArray<CSRect> textRects;
    for (const CAdditionalTextBlock* block : chart.GetTextBlocks()) {
        for (const Kst::CPtr<CLineFragment>& line : block->GetLines())
            textRects.Add(line->GetRect());
    }
    // Lines that no block includes are added, so text left out of the blocks still counts against
    // the chart.
    if (lines != nullptr) {
        auto found = lines->FindInRect(rect);
        for (const CLineFragment* line : found) {
            if (std::ranges::none_of(chart.GetTextBlocks(), [line](const CAdditionalTextBlock* block) {
                    return block->GetRect().IncludesRect(line->GetRect());
                }))
                textRects.Add(line->GetRect());
        }
    }
    const CChartAxes& axes = chart.GetAxes();
    Kst::CArray<CSRect> structureRects = chart.GetBars();
    for (const CChartAxis& axis : axes.Axes) {
        if (axis.IsPresent())
            structureRects.Add(axis.GetBoundingRect());
    }
    const Kst::CPtr<Image::IRegion> text = CreateRegionFromRects(textRects);
    const Kst::CPtr<Image::IRegion> structure = CreateRegionFromRects(structureRects);

    constexpr int AxisBonus = 102;
    // Two bars or fewer give no trust, six give 512 and ten the full 1024. Axes and a frame add a
    // little to that below.
    CQuality trust = std::clamp((chart.GetBars().Size() - 2) * 128, 0, 1024);
    if (axes.HasAnyAxis())
        trust = trust | AxisBonus;
    if (chart.HasFrame())
        trust = trust | AxisBonus;
    if (chart.IsHorizontal() && axes.Axes[chart.IsBaseAtStart() ? CS_Left : CS_Right].IsPresent()) {
        const int labelsWidth = axes.Axes[axes.Axes[CS_Right].IsPresent() ? CS_Right : CS_Left].Labels.Rect.Width();
        // Names of bars may take a lot of room, so their axis brings at least half trust, and full
        // trust from a width of 150 points.
        const CQuality wideLabels = RisingQuality(
            labelsWidth, {ConvertPointsToPixels(100, resolution), ConvertPointsToPixels(150, resolution)});
        trust = trust | std::max(wideLabels, CQuality(512));
    }
    // Only the trusted share of the text on bars and axes is forgiven. With 10000 pixels of text,
    // 6000 of them on the structure, and a trust of 512, 3000 are taken off and 7000 remain.
    const long long unexplained = text->GetArea() - trust.Scale(text->GetCommonArea(*structure));

    CSRect plot = rect;
    // The limit is taken from the side where the bars grow, so a wide column of names does not
    // raise it. The text of the whole chart is still held against it. If the base line leaves
    // nothing of the rectangle on that side, the whole rectangle is used.
    if (chart.IsHorizontal() && axes.HasFirstPairAxis()) {
        const CSRect side = chart.IsBaseAtStart() ? CSRect(chart.GetBaseLine(), rect.Top, rect.Right, rect.Bottom)
                                                  : CSRect(rect.Left, rect.Top, chart.GetBaseLine(), rect.Bottom);
        if (!side.IsEmpty())
            plot = side;
    }
    const int area = static_cast<int>(plot.Area());
    // An eighth of the plot may be unexplained and a quarter is the worst: 10000 and 20000 pixels
    // for a plot of 80000. The sum is cut to the area so that it fits an int.
    return FallingQuality(static_cast<int>(std::min<long long>(unexplained, area)), {area / 8, area / 4});
}

// Rates a text block of the chart. Names beside horizontal bars look like a paragraph, but do no harm.
CQuality CBarChartsExtractor::CalculateTextBlockQuality(
    const CChart& baseChart, const CAdditionalTextBlock& block) const {
    // The cast is not checked, so the caller must pass a bar chart.
    const CBarChart& chart = static_cast<const CBarChart&>(baseChart);
    const CQuality quality = CSpecialChartsExtractor::CalculateTextBlockQuality(chart, block);
    const int middle = (block.GetLeft() + block.GetRight()) / 2;
    // The middle is an x coordinate, so the comparison has a meaning only for horizontal bars,
    // whose base line is an x coordinate too; the condition below drops the others.
    const bool isBehindBase = chart.IsBaseAtStart() ? middle < chart.GetBaseLine() : middle > chart.GetBaseLine();
    if (!chart.IsHorizontal() || !isBehindBase)
        return quality;
    return std::max(quality, calculateLabelsQuality(chart, block) * calculateLinesAlongBarsQuality(chart, block));
}

// Looks for the axis whose labels include the whole block. If neither side does, the answer is the
// best quality, which leaves the decision to calculateLinesAlongBarsQuality.
CQuality CBarChartsExtractor::calculateLabelsQuality(const CBarChart& chart, const CAdditionalTextBlock& block) const {
    for (const int side : {CS_Right, CS_Left}) {
        const CChartAxis& axis = chart.GetAxes().Axes[side];
        if (axis.IsPresent() && axis.Labels.Rect.IncludesRect(block.GetRect()))
            return calculateLabelsBlockQuality(axis.Labels.Rect, block, chart.GetBarWidth(), side == CS_Left);
    }
    return CQuality::BestQuality;
}

// Rates a block as the names of bars. Narrow labels are good, and so are those with wide gaps. Others must be in line
// at the side of the axis rather than at the outer one.
CQuality CBarChartsExtractor::calculateLabelsBlockQuality(
    const CSRect& labelsRect, const CAdditionalTextBlock& block, int barWidth, bool isFirstSide) const {
    const CQuality narrowness = FallingQuality(labelsRect.Width(), {3 * textHeight, 8 * textHeight + 1});
    const CLines blockLines = getSortedLines(block);
    // A block up to two and a half bars high, or one of a single line, shows no pattern of names
    // to rate. The test on the line count also ensures that there is a gap for the quantile.
    if (block.GetRect().Height() <= barWidth * 5 / 2 || narrowness == CQuality::BestQuality || blockLines.Size() < 2)
        return CQuality::BestQuality;
    Kst::CArray<int> gaps;
    for (int i = 1; i < blockLines.Size(); i++)
        gaps.Add(std::max(0, blockLines[i]->GetTop() - blockLines[i - 1]->GetBottom()));
    // The quantile lies above the median, so small gaps inside names that run over two lines weigh
    // less than the gaps between names.
    const int gap = CalculateQuantile(gaps, Kst::rational(2, 3));
    const int wideGap = std::min(barWidth / 8, textHeight / 4);
    // Gaps are never negative here, so even touching lines start past the middle of this ramp.
    // With bars 40 wide and a text height of 20, wideGap is 5 and a gap of 0 lies 6 of 11 steps
    // up.
    const CQuality spacing = RisingQuality(gap, {-wideGap - 1, wideGap});
    // Looseness is full from twice wideGap. The test for a gap above 0 matters where wideGap
    // rounds down to 0, since touching lines would otherwise pass as loose. Below that, 896 gives
    // even tight lines a high start, so poor alignment costs them little.
    const CQuality looseness =
        gap > 0 && gap >= 2 * wideGap ? CQuality::BestQuality : RisingQuality(gap, {0, 2 * wideGap}) | CQuality(896);
    if (looseness == CQuality::BestQuality)
        return spacing | narrowness;

    CAlignmentCalculator calculator(false);
    for (const Kst::CPtr<CLineFragment>& line : blockLines)
        calculator.AddRectangle(*line);
    calculator.Calculate();
    int outer = calculator.GetAlignmentQuality(PA_Left).GetValue();
    int inner = calculator.GetAlignmentQuality(PA_Right).GetValue();
    // For labels on the left the outer edge is the left one; on the right it is the other way
    // round.
    if (!isFirstSide)
        std::swap(outer, inner);
    // Names aligned at the outer edge look like a common paragraph, so good alignment there counts
    // against them.
    const CQuality raggedness = FallingQuality(outer, {256, 1024});
    // If the outer edge is the better aligned one, the misses of both edges are compared: outer
    // 768 and inner 512 give 256 / 512, a half. In the last case inner < outer < 1024, so the
    // divisor is above 0.
    const CQuality preference = inner >= outer ? CQuality::BestQuality
        : outer >= 1024                        ? CQuality::WorstQuality
                                               : CQuality(1024 - outer, 1024 - inner);
    return ((preference | looseness) * ((raggedness | looseness) * spacing)) | narrowness;
}

// Walks down the lines and the bars together and rates how well each line stands at the height of
// a bar. The bars must be sorted from top to bottom, because nearest only moves forward.
CQuality CBarChartsExtractor::calculateLinesAlongBarsQuality(
    const CBarChart& chart, const CAdditionalTextBlock& block) const {
    const Kst::CArray<CSRect>& bars = chart.GetBars();
    const CQuality minFactor = 768;
    const int tolerance = 3 * textHeight;
    const CLines blockLines = getSortedLines(block);
    // Two lines for each bar are fine; ten for each make the block a paragraph.
    CQuality quality = FallingQuality(blockLines.Size(), {2 * bars.Size(), 10 * bars.Size()});
    int nearest = 0;
    for (const Kst::CPtr<CLineFragment>& line : blockLines) {
        const CSRect& rect = line->GetRect();
        // Passes over bars that end more than three text heights above the line; later lines do
        // not start higher, so these bars are not needed again.
        while (nearest < bars.Size() && bars[nearest].Bottom < rect.Top - tolerance)
            nearest++;
        CQuality best = CQuality::WorstQuality;
        if (nearest < bars.Size())
            best = calculateVerticalFitQuality(bars[nearest], rect);
        // Goes on to the next bar only while it fits better than the last. The first one that does
        // not ends the search, and the best stays the start for the next line.
        for (int i = nearest + 1; i < bars.Size() && bars[i].Top < rect.Bottom + tolerance; i++) {
            const CQuality fit = calculateVerticalFitQuality(bars[i], rect);
            if (fit <= best)
                break;
            best = fit;
            nearest = i;
        }
        // The floor of 768 limits the loss for one misplaced line to a quarter, also when no bar
        // is left for it.
        quality = quality * std::max(best, minFactor);
    }
    return quality;
}

// Rates how little the rectangle sticks out above or below the bar.
CQuality CBarChartsExtractor::calculateVerticalFitQuality(const CSRect& bar, const CSRect& rect) const {
    const int distance = 3 * textHeight;
    // With a text height of 20, sticking out by 15 pixels costs nothing and by 60 gives the worst
    // rating, on either side.
    return FallingQuality(rect.Bottom, {bar.Bottom + distance / 4, bar.Bottom + distance}) *
        RisingQuality(rect.Top, {bar.Top - distance, bar.Top - distance / 4});
}

// Rates whether a word is really a piece of the drawing. The general rating is tried first, then
// the bars, and the costlier placement only if neither is already the best. The highest of the
// three wins, so the tests for bars never lower a word.
CQuality CBarChartsExtractor::CalculateWordQuality(const CWordFragment& word, const CChart& baseChart) const {
    const CBarChart& chart = static_cast<const CBarChart&>(baseChart);
    const CSRect& rect = word.GetRect();
    const CQuality quality = CSpecialChartsExtractor::CalculateWordQuality(word, chart);
    if (quality >= CQuality::BestQuality)
        return CQuality::BestQuality;
    CQuality barQuality = CQuality::WorstQuality;
    if (chart.GetFrame().Type == BCF_ThreeDimensional) {
        barQuality = calculateThreeDimensionalWordQuality(rect, chart);
    } else {
        // A word clearly thicker than a bar is not tested against the bars. Charts found by raster
        // skip this limit, as overlap alone decides for them in isWordOnBar.
        const int maxThickness = textHeight / 4 + 1 + chart.GetBarWidth();
        if ((chart.IsFoundByRaster() || GetSizeAcross(rect, chart.GetBase().IsVertical) <= maxThickness) &&
            isWordOnBar(rect, chart))
            barQuality = CQuality::BestQuality;
    }
    if (barQuality >= CQuality::BestQuality)
        return CQuality::BestQuality;
    return std::min(CQuality::BestQuality, std::max({quality, barQuality, calculateWordPlacementQuality(rect, chart)}));
}

// Whether the word stands in a bar, or in line with both of its sides.
bool CBarChartsExtractor::isWordOnBar(const CSRect& rect, const CBarChart& chart) const {
    const bool isVertical = chart.GetBase().IsVertical;
    // More play is given along a bar than across it: with a text height of 32, 6 pixels against 3.
    // The ends of a bar may be off by more than its sides.
    const int playAlong = textHeight / 6 + 1;
    const int playAcross = textHeight / 16 + 1;
    const CShortInterval across = GetExtentAcross(rect, isVertical);
    return std::ranges::any_of(chart.GetBars(), [&](const CSRect& bar) {
        if (chart.IsFoundByRaster())
            return DoRectsOverlap(bar, rect);
        const CShortInterval barAcross = GetExtentAcross(bar, isVertical);
        const CSRect longBar = InflatedRect(bar, isVertical ? 1 : playAlong, isVertical ? playAlong : 1);
        const CSRect longWord = InflatedRect(rect, isVertical ? 0 : playAlong, isVertical ? playAlong : 0);
        // The second case takes a word as wide as the bar that overlaps its length or comes within
        // playAlong of its end, such as a part cut off from the bar.
        return longBar.IncludesRect(rect) ||
            (std::abs(across.Begin - barAcross.Begin) <= playAcross &&
                std::abs(across.End - barAcross.End) <= playAcross &&
                GetCommonLengthAlong(longWord, bar, isVertical) > 0);
    });
}

// Rates where a word stands among the bars: within their rectangle, or on the base line as thick as they are or across
// some of them.
CQuality CBarChartsExtractor::calculateWordPlacementQuality(const CSRect& rect, const CBarChart& chart) const {
    const bool isVertical = chart.GetBase().IsVertical;
    const bool isInChart = chart.GetRect().IncludesRect(rect);
    CQuality barsTexture = CQuality::BestQuality;
    for (const CSRect& bar : chart.GetBars())
        barsTexture = barsTexture * calculateTextureQuality(bar);
    // If the bars look like texture themselves and the axes cover more than 70 percent of the
    // chart, the word's own texture says more than its position, so it decides alone.
    if (barsTexture > CQuality(921) && isInChart && chart.GetAxes().HasAnyAxis() &&
        10 * IntersectRects(chart.GetAxes().GetBoundingRect(), chart.GetRect()).Area() > 7 * chart.GetRect().Area())
        return calculateTextureQuality(rect);

    const CSRect barsRect = chart.GetBarsRect();
    CQuality inBars = CQuality::WorstQuality;
    if (isInChart && !barsRect.IsEmpty()) {
        // A depth is negative where the word sticks out of the bars' rectangle. With a text height
        // of 20, up to 41 pixels outside cost nothing and 161 give the worst rating.
        const CQualityRange<long long> range{-8 * textHeight - 1, -2 * textHeight - 1};
        const auto rateSide = [&range](int depth) { return RisingQuality(depth, range); };
        inBars = rateSide(barsRect.Bottom - rect.Bottom) *
            ((rateSide(rect.Left - barsRect.Left) * rateSide(barsRect.Right - rect.Right)) *
                rateSide(rect.Top - barsRect.Top));
    }
    if (inBars >= CQuality::BestQuality)
        return inBars;

    const int play = 3 * textHeight / 5 + 1;
    const int base = chart.GetBaseLine();
    const CShortInterval length = GetExtentAlong(rect, isVertical);
    // The edge of the word nearer to the base line is rated. With a play of 13, a begin from 13
    // before the line to 1 after it is fully good, and it fades out at 26 before and 13 after. For
    // the end the limits are mirrored.
    const CQuality onBase = std::abs(base - length.Begin) < std::abs(base - length.End)
        ? FallingQuality(length.Begin, {base + 1, base + play}) *
            RisingQuality(length.Begin, {base - 2 * play, base - play})
        : FallingQuality(length.End, {base + play, base + 2 * play}) *
            RisingQuality(length.End, {base - play, base - 1});

    const CShortInterval across = GetExtentAcross(rect, isVertical);
    const int barsCount = chart.GetBars().Size();
    const int crossingCount = static_cast<int>(std::ranges::count_if(chart.GetBars(), [&](const CSRect& bar) {
        const CShortInterval barAcross = GetExtentAcross(bar, isVertical);
        // A bar counts as crossed if the word covers its whole thickness, less the play at either
        // side, and shares some of its length.
        return across.Begin <= barAcross.Begin + play && barAcross.End - play <= across.End &&
            GetCommonLengthAlong(bar, rect, isVertical) > 0;
    }));
    // A word that crosses no bar must be about as thick as one. Otherwise two crossed bars are
    // better than one, but nearly all of them are suspicious: with ten bars, four still cost
    // nothing and eleven would be the worst.
    const CQuality asBars = crossingCount == 0
        ? FallingQuality(std::abs(chart.GetBarWidth() - across.Length()), {play, 2 * play + 1})
        : FallingQuality(crossingCount, {barsCount / 2 - 1, barsCount + 1}) * RisingQuality(crossingCount, {-1, 2});
    return std::max(inBars, asBars * onBase) | calculateSeparatorClusterQuality(rect, chart);
}

// Rates whether the word is a group of thin bars beside the others, which may be read as one word.
CQuality CBarChartsExtractor::calculateSeparatorClusterQuality(const CSRect& rect, const CBarChart& chart) const {
    const bool isVertical = chart.GetBase().IsVertical;
    const CChartAxes& axes = chart.GetAxes();
    const int width = GetSizeAcross(rect, isVertical);
    // Bars outside the known group are believed only inside a frame or between axes of both pairs,
    // and the word must be wide enough for more than two bars.
    if ((!chart.HasFrame() && !(axes.HasFirstPairAxis() && axes.HasSecondPairAxis())) ||
        width <= 2 * chart.GetBarWidth())
        return CQuality::WorstQuality;
    const CSRect barsRect = chart.GetBarsRect();
    const CSRect box = chart.HasFrame() ? chart.GetFrame().Box.Rect : axes.GetBoundingRect();
    const CShortInterval barsLength = GetExtentAlong(barsRect, isVertical);
    const CShortInterval length = GetExtentAlong(rect, isVertical);
    // The word must keep within the length of the known bars and yet not touch their rectangle, so
    // it lies beside them across.
    if (length.Begin < barsLength.Begin || length.End > barsLength.End || DoRectsOverlap(rect, barsRect) ||
        !box.IncludesRect(rect))
        return CQuality::WorstQuality;

    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(*extractedObjects, rect, isVertical, true, separators);
    Kst::CArray<CShortInterval> places;
    for (const CSeparatorVariant& separator : separators)
        places.Add(GetExtentAcross(separator.GetRect(), isVertical));
    if (!places.IsEmpty())
        MergeIntervals(places, 0);
    // There must be more lines than bars of the usual width would have room for: a word 90 wide
    // with bars of 10 expects 10, and only 15 places give the full rating.
    const int expectedCount = width / chart.GetBarWidth() + 1;
    return RisingQuality(places.Size(), {expectedCount, 3 * expectedCount / 2});
}

// Rates whether the word is a piece of a drawing in perspective: it covers a bar, is the slanting edge between the
// front and the back wall, or lies over the bars.
CQuality CBarChartsExtractor::calculateThreeDimensionalWordQuality(const CSRect& rect, const CBarChart& chart) const {
    // The width is a divisor in the last line, so an empty word is not allowed.
    Kst::Check(!rect.IsEmpty());
    const CSRect& left = chart.GetFrame().Box.GetLeftSide().Rect;
    const CSRect& top = chart.GetFrame().Box.GetTopSide().Rect;
    const int play = textHeight / 5;
    // The word must reach, within the play, from the left edge of the left side to the left end of
    // the top side, and from the top of the one to the top of the other. That is the span of the
    // slanting line between them.
    const bool isSlantingEdge = left.Left >= rect.Left - play && top.Left <= rect.Right + play &&
        top.Top >= rect.Top - play && left.Top <= rect.Bottom + play;
    if (isSlantingEdge)
        return CQuality::BestQuality;
    int common = 0;
    for (const CSRect& bar : chart.GetBars()) {
        if (rect.IncludesRect(bar))
            return CQuality::BestQuality;
        // The overlap is measured horizontally whatever the direction of the bars. Bars over one
        // another add up, so the sum is cut to the word's width below.
        if (DoRectsOverlap(bar, rect))
            common += GetCommonLengthAcross(bar, rect, true);
    }
    return CQuality(std::min(common, rect.Width()), rect.Width()) | calculateTextureQuality(rect);
}

}
