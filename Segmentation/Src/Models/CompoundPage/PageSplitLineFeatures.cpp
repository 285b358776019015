/*
 * Measures how the text lines on both sides of a straight split relate: colons, gaps, amounts of
 * text, pairs of lines across the split, and rules that may be blanks of a form. The table at the
 * end gives each function a name, most of them through OfStraightSplit, which answers 0 for splits
 * of the wrong type or orientation. The functions take the lines of the sides from the split and
 * everything else from the shared context, and they change neither. Gaps are measured against the
 * text height or other gaps, which makes the numbers comparable between resolutions.
 */
#include "Objects/Text/LineTools.h"
#include "PageSplitFeatures.h"
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <TextLayer.h>
#include <XObjectInfo.h>
#include <XTools.h>

// Features of a split by the text lines around it: do those on both sides belong together?
namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CContext = CPageSplitFeaturesContext;
using CLines = Kst::CArray<const CLineFragment*>;
using CIntervals = Kst::CArray<CShortInterval>;

constexpr CQuality MaxDirtQuality = 101;
constexpr CQuality MinWordGapsQuality = 410;
constexpr CQuality MinLabelQuality = 409;
constexpr CQuality MinPunctuationQuality = 769;
constexpr CQuality MinPairQuality = 341;

// Projects the lines on one axis, x if isHorizontal, and merges extents that are as near as maxGap
// allows. What remains are blocks of text with space between them that is white through all the
// given lines.
CIntervals mergeExtents(const CLines& lines, bool isHorizontal, int maxGap) {
    CIntervals extents;
    for (const CLineFragment* line : lines)
        extents.Add(GetExtent(line->GetRect(), isHorizontal));
    MergeIntervals(extents, maxGap);
    return extents;
}

CLines getAreaLines(const CContext& context, const CSRect& rect) {
    CLines lines;
    context.Area.GetObjectsContainer().GetLineFragments(rect, lines);
    return lines;
}

// Leaves out dirt and what reaches out of the area.
CLines getCleanAreaLines(const CContext& context) {
    CLines lines;
    for (const CLineFragment* line : getAreaLines(context, context.Area.GetRect())) {
        const auto& words = line->GetWordFragments();
        // Low quality alone doesn't make a line dirt: it must also be a single word whose second
        // quality is no lower than its first. A line of several words is kept however poor it is.
        const bool isDirt = line->GetTextQuality() <= MaxDirtQuality && words.Size() == 1 &&
            words[0]->GetSecondQuality() >= words[0]->GetQuality();
        if (!isDirt && context.Area.GetRegion().ContainsRect(line->GetRect()))
            lines.Add(line);
    }
    return lines;
}

bool hasLinesOnBothSides(const CPageSimpleSplit& split) {
    return !split.GetFirstSideLines().IsEmpty() && !split.GetSecondSideLines().IsEmpty();
}

// Finds the widest white gap between the lines along one axis. Lines of low text quality are left
// out first, as a speck inside a gap would divide it and hide its width. Without a gap the result
// is 0.
int getLargestGap(const CLines& lines, bool isHorizontal) {
    CLines sureLines;
    for (const CLineFragment* line : lines) {
        if (line->GetTextQuality() >= MinWordGapsQuality)
            sureLines.Add(line);
    }
    CIntervals gaps;
    GetIntervalGaps(mergeExtents(sureLines, isHorizontal, 0), gaps);
    int largest = 0;
    for (const CShortInterval& gap : gaps)
        largest = std::max(largest, gap.Length());
    return largest;
}

// Weights the area of each line with its text quality, so that a doubtful line adds less than a
// sure one of the same size.
double getTextArea(const CLines& lines) {
    std::int64_t area = 0;
    for (const CLineFragment* line : lines)
        area += line->GetTextQuality().Scale(line->GetRect().Area());
    return static_cast<double>(area);
}

// Divides the larger amount by the smaller, so the order of the sides doesn't matter: 2 and 6 give
// 3, and so do 6 and 2. If either is 0, the result is -1, which can't be taken for a real
// proportion, as those are at least 1.
double getProportion(double a, double b) {
    return std::min(a, b) == 0 ? -1 : std::max(a, b) / std::min(a, b);
}

// Colons

int countColons(const CWordFragment& word) {
    int count = 0;
    ForEachTextRun(word.GetXObjectInfo(), [&count](const CXTextRunObjectInfo& run) {
        ForEachCharacter(run, [&count](const CXCharacter& character) { count += character.Char == u':'; });
    });
    return count;
}

// Counts the colons at the ends of the lines. The source text knows best, if there is one.
int countColons(const CContext& context, const CLines& lines) {
    const CWordFragments& sourceWords = context.ExtractedObjects.GetXWords();
    const bool hasSourceText = context.Page.IsSourceImageSynthetic() && !sourceWords.IsEmpty();
    int count = 0;
    for (const CLineFragment* line : lines) {
        if (!hasSourceText) {
            count += LineEndsWithColon(*line);
            continue;
        }
        // The search below takes the right edge for the end of the line, which doesn't hold for
        // vertical lines.
        Kst::Check(!line->IsVertical());
        CSRect endRect = line->GetRect();
        // Only the last text height of the line is searched, but never more than the line itself.
        // With a text height of 20, a line from 100 to 400 is searched from 380, and one from 100
        // to 110 from 100.
        endRect.Left = std::max<short>(endRect.Left, static_cast<short>(endRect.Right - context.Area.GetTextHeight()));
        auto words = sourceWords.FindInRect(endRect);
        for (const CWordFragment* word : words)
            count += countColons(*word);
    }
    return count;
}

double countColonsBeforeSplit(const CContext& context, const CPageSimpleSplit& split) {
    if (!hasLinesOnBothSides(split))
        return 0;
    const CSRect& strip = split.GetRect();
    // A high text block on the left speaks for running text rather than labels, so colons there
    // say nothing about the split. With a text height of 20, the block must share more than 300
    // pixels of height with the strip.
    for (const CAdditionalTextBlock* block : context.TextBlocks) {
        const int commonHeight = GetCommonLength(GetExtent(block->GetRect(), false), GetExtent(strip, false));
        if (block->GetRect().Right <= strip.Right && commonHeight > 15 * context.Area.GetTextHeight())
            return 0;
    }
    return countColons(context, split.GetFirstSideLines());
}

// Counts the colons of labels that go on below the split: there is one white way from top to bottom behind them.
double countColonsAboveAndBelowSplit(const CContext& context, const CPageSimpleSplit& split) {
    const int textHeight = context.Area.GetTextHeight();
    const CSRect& strip = split.GetRect();
    // A strip lower than two line spacings is too low to show a white way through it.
    if (strip.Height() < 2 * context.Area.GetLineSpacing() || !hasLinesOnBothSides(split))
        return 0;
    auto separators = context.ExtractedObjects.GetVertWhiteSeparators().FindInRect(strip);
    CIntervals extents;
    const CWhiteSeparator* longest = nullptr;
    const auto getLength = [](const CWhiteSeparator* separator) {
        return std::max(separator->GetRect().Width(), separator->GetRect().Height());
    };
    for (const CWhiteSeparator* separator : separators) {
        extents.Add(GetExtent(separator->GetRect(), true));
        if (longest == nullptr || getLength(separator) > getLength(longest))
            longest = separator;
    }
    // The white separators must form one group across the page. A second group, more than three
    // text heights away, would mean several columns. One group also implies at least one
    // separator, so longest isn't null below.
    MergeIntervals(extents, 3 * textHeight);
    if (extents.Size() != 1)
        return 0;

    // Labels have to end before the longest separator begins. Lines that reach past its left edge
    // are ignored when the labels nearest to the split are located.
    const int right = longest->GetRect().Left;
    const auto getLabelsRect = [right](const CLines& lines) {
        CSRect rect;
        for (const CLineFragment* line : lines) {
            if (line->GetRight() <= right)
                rect.UnionRect(line->GetRect());
        }
        return rect;
    };
    const CSRect above = getLabelsRect(split.GetFirstSideLines());
    const CSRect below = getLabelsRect(split.GetSecondSideLines());
    if (above.IsEmpty() || below.IsEmpty())
        return 0;
    const int reach = 10 * textHeight;
    const int left = context.Area.GetRect().Left;
    // Searches up to ten text heights beyond the nearest label of each side. With a text height of
    // 20, a strip that begins at 500 and labels above it that end at 480, the upper window goes
    // from 280 to 500. The bounds are clamped because the rect holds short coordinates.
    const auto countLabelColons = [&](int top, int bottom) {
        CLines labels;
        for (const CLineFragment* line :
            getAreaLines(context, CSRect(left, std::max(top, SHRT_MIN), right, std::min(bottom, SHRT_MAX)))) {
            // Labels are sure text and clearly wider than high; other fragments could bring in
            // stray colons.
            if (line->GetTextQuality() >= MinLabelQuality && line->GetRect().Width() >= 3 * line->GetRect().Height())
                labels.Add(line);
        }
        return countColons(context, labels);
    };
    // The smaller count decides, because the labels have to go on below: 3 colons above and 1
    // below give 1, and labels on one side only give 0.
    return std::min(countLabelColons(std::min(above.Bottom, strip.Top) - reach, strip.Top),
        countLabelColons(strip.Bottom, std::max(strip.Bottom, below.Top) + reach));
}

double countPunctuationBehindSplit(const CContext&, const CPageSimpleSplit& split) {
    int count = 0;
    for (const CLineFragment* line : split.GetSecondSideLines()) {
        const auto& words = line->GetWordFragments();
        // The size is tested first, so words[0] is read only for lines of exactly one word.
        count += words.Size() == 1 && words[0]->GetSecondQuality() >= MinPunctuationQuality;
    }
    return count;
}

// Gaps and amounts of text

template <bool isHorizontal> double compareLargestGaps(const CContext& context, const CPageSimpleSplit& split) {
    // Vertical splits need lines on both sides. For horizontal ones an empty side has a largest
    // gap of 0, so the result is then the gap of the other side.
    if (!isHorizontal && !hasLinesOnBothSides(split))
        return 0;
    const int first = getLargestGap(split.GetFirstSideLines(), isHorizontal);
    const int second = getLargestGap(split.GetSecondSideLines(), isHorizontal);
    // Gaps of 60 and 20 pixels with a text height of 20 give 2, whichever side has the wider one.
    return static_cast<double>(std::abs(first - second)) / context.Area.GetTextHeight();
}

// Fragments that stand side by side overlap in height and merge, so a row broken into several
// lines counts once.
int countRows(const CLines& lines) {
    return mergeExtents(lines, false, 0).Size();
}
double getMaxRowsCount(const CContext&, const CPageSimpleSplit& split) {
    return std::max(countRows(split.GetFirstSideLines()), countRows(split.GetSecondSideLines()));
}
double getRowsProportion(const CContext&, const CPageSimpleSplit& split) {
    return getProportion(countRows(split.GetFirstSideLines()), countRows(split.GetSecondSideLines()));
}
double getTextAreaProportion(const CContext&, const CPageSimpleSplit& split) {
    return getProportion(getTextArea(split.GetFirstSideLines()), getTextArea(split.GetSecondSideLines()));
}
// Doesn't look at the split, so the value is the same for all splits of an area. Lines may overlap
// or reach beyond the content; the cap keeps the share from exceeding 1.
double getTextAreaShare(const CPageSplitInContext& calculator) {
    const CContext& context = calculator.Context;
    const auto contentArea = static_cast<double>(context.ContentRect.Area());
    return contentArea == 0
        ? 0
        : std::min(getTextArea(getAreaLines(context, context.Area.GetRect())), contentArea) / contentArea;
}

double compareWithOtherGaps(const CContext& context, const CPageSimpleSplit& split) {
    if (!hasLinesOnBothSides(split))
        return 0;
    CIntervals gaps;
    GetIntervalGaps(mergeExtents(getCleanAreaLines(context), false, 0), gaps);
    // With a single gap there are no others to compare the split with. A split of 30 pixels among
    // gaps with a median of 10 gives 3.
    if (gaps.Size() < 2)
        return 0;
    return static_cast<double>(split.GetInterval().Length()) / MedianOf(gaps, &CShortInterval::Length);
}
double countWhiteColumns(const CContext& context, const CPageSimpleSplit& split) {
    if (!hasLinesOnBothSides(split))
        return 0;
    // Between 4 blocks of text lie 3 white columns. Without any clean line the difference would be
    // -1, which the maximum turns into 0.
    return std::max(mergeExtents(getCleanAreaLines(context), true, context.Area.GetTextHeight()).Size() - 1, 0);
}
// Puts the lines of both sides together, so a gap counts only if it is white on the left and on
// the right of the split. With a text height of 20 and a line spacing of 12, it must be longer
// than 24 pixels.
double countWhiteRows(const CContext& context, const CPageSimpleSplit& split) {
    CIntervals extents;
    for (const CLines* lines : {&split.GetFirstSideLines(), &split.GetSecondSideLines()}) {
        for (const CLineFragment* line : *lines)
            extents.Add(GetExtent(line->CalculateRoughKernelRect(), false));
    }
    MergeIntervals(extents, 0);
    CIntervals gaps;
    GetIntervalGaps(extents, gaps);
    const int maxLength = 2 * std::min(context.Area.GetTextHeight(), context.Area.GetLineSpacing());
    return static_cast<double>(
        std::ranges::count_if(gaps, [maxLength](const CShortInterval& gap) { return gap.Length() > maxLength; }));
}

// Counts the white columns above the split that go on below it.
double countCommonWhiteColumns(const CContext& context, const CPageSimpleSplit& split) {
    const int minWidth = std::max(3 * context.Area.GetTextHeight() / 4, 1);
    CIntervals first, second;
    GetIntervalGaps(mergeExtents(split.GetFirstSideLines(), true, minWidth), first);
    GetIntervalGaps(mergeExtents(split.GetSecondSideLines(), true, minWidth), second);
    int count = 0;
    // Walks both lists from left to right and moves on in the one whose gap ends first, which
    // relies on ascending order. With a text height of 20 the minimum is 15: a gap from 100 to 140
    // above and one from 120 to 150 below share 20 and count. A wide gap can count several times,
    // once for each gap that it shares enough with.
    for (int i = 0, j = 0; i < first.Size() && j < second.Size();) {
        count += GetCommonLength(first[i], second[j]) >= minWidth;
        if (second[j].End <= first[i].End)
            j++;
        else
            i++;
    }
    return count;
}

// Lines that belong together

bool isInsideObject(const CContext& context, unsigned kinds, const CSRect& rect, const CSRect* outsideRect) {
    Kst::CArray<const CPageAreaObject*> objects;
    context.Area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest(kinds, rect), objects);
    // Touching the rect isn't enough, the object has to hold all of it. With outsideRect it must
    // also keep clear of that one, so that it tells the two rects apart; null drops this
    // condition.
    return std::ranges::any_of(objects, [&](const CPageAreaObject* object) {
        return object->GetRect().IncludesRect(rect) &&
            (outsideRect == nullptr || !object->GetRect().Intersects(*outsideRect));
    });
}

// A line above the split and one below it that have columns in common.
class CLinesPair {
public:
    // The kernels come first, because the heights and the distance derive from them and members
    // are initialised in the order of their declaration. The distance is negative if the kernels
    // overlap. At 300 dots per inch precision is 3 pixels, and a line spacing of 12 with a text
    // height of 20 makes spacing 3/5. The pair keeps references to its arguments, so it must not
    // outlive them.
    CLinesPair(
        const CContext& context, const CPageSimpleSplit& split, const CLineFragment& above, const CLineFragment& below)
        : context(context),
          split(split),
          above(above),
          below(below),
          kernelAbove(getKernel(above)),
          kernelBelow(getKernel(below)),
          minKernelHeight(std::min(kernelAbove.Length(), kernelBelow.Length())),
          maxKernelHeight(std::max(kernelAbove.Length(), kernelBelow.Length())),
          kernelDistance(kernelBelow.Begin - kernelAbove.End),
          gap(CalculateVertGap(above.GetRect(), below.GetRect())),
          precision(context.Resolution, 100),
          spacing(context.Area.GetLineSpacing(), context.Area.GetTextHeight()) {}

    // Do the lines stand one below the other as in running text?
    bool IsSuspicious() const {
        if (!areBothText() || areSeparated())
            return false;
        const Kst::rational minRatio(9, 10);
        if (areSimilar(kernelAbove.Length(), kernelBelow.Length(), minRatio)) {
            // With kernels of 20 pixels and a spacing of 3/5, a distance of 12 is expected. At 300
            // dots per inch, 14 passes because it is below 14.4, and 15 still passes by the
            // precision of 3 pixels.
            const Kst::rational expectedDistance = spacing * minKernelHeight;
            if (Kst::rational(kernelDistance) < Kst::rational(12, 10) * expectedDistance ||
                Kst::rational(kernelDistance) - expectedDistance <= precision)
                return true;
        }
        // The full heights get a chance if the kernels differ or lie too far apart. The white gap
        // must then stay below two thirds of the expected distance, which is 8 pixels in the
        // example above.
        return areSimilar(above.GetRect().Height(), below.GetRect().Height(), minRatio) &&
            Kst::rational(3 * gap) < spacing * (2 * minKernelHeight);
    }

    // Are the lines so near that only a clear difference speaks against their belonging together?
    bool IsVeryLikely() const {
        const Kst::rational distance(kernelDistance);
        const Kst::rational factor = areSeparated() ? Kst::rational(2, 3) : Kst::rational(1);
        // The kernels of doubtful text say little, so the measures of the area set the limit. A
        // text height of 20 and a line spacing of 12 allow less than 44 pixels, or about 29 if
        // something separates the lines.
        if (!areBothText())
            return distance < factor * (context.Area.GetTextHeight() + 2 * context.Area.GetLineSpacing());
        const Kst::rational minRatio(8, 10);
        const bool areKernelsSimilar = areSimilar(kernelAbove.Length(), kernelBelow.Length(), minRatio);
        if (areKernelsSimilar) {
            // Taking the lowest of the heights keeps a single overestimated one from raising the
            // limit. A height of 20 and a spacing of 3/5 allow less than 44 pixels on scans; on
            // digital pages the spacing is capped at 1/2, which leaves 40.
            const int height = std::min({minKernelHeight, above.GetWordsHeight(), below.GetWordsHeight()});
            const Kst::rational share = context.IsDigitalPage ? std::min(spacing, Kst::rational(1, 2)) : spacing;
            if (distance < height + share * (2 * height))
                return true;
        }
        if (areSimilar(above.GetRect().Height(), below.GetRect().Height(), minRatio)) {
            // Lines of similar full height get a wider limit: 64 pixels for the same numbers, or
            // about 43 if they are separated. The answer is final here, and the cases below are
            // for lines of different height.
            const Kst::rational expectedDistance = spacing * minKernelHeight;
            return distance < factor * (expectedDistance * 2 + 2 * minKernelHeight) ||
                (!areSeparated() && Kst::rational(3 * gap) < expectedDistance * 2);
        }
        // Similar kernels have already failed their own distance test, so the looser rules below
        // must not let them through.
        if (areKernelsSimilar)
            return false;
        // If one kernel is more than twice as high as the other, the gap between the rects is
        // measured instead of the kernel distance. Below a higher line the gap must be less than
        // the height of that line; otherwise it must be less than one and a half times the height
        // of the lower line, which is 60 pixels for 40.
        if (2 * minKernelHeight < maxKernelHeight) {
            const int heightAbove = above.GetRect().Height();
            const int heightBelow = below.GetRect().Height();
            return !areSeparated() && (heightBelow < heightAbove ? gap < heightAbove : 2 * gap < 3 * heightBelow);
        }
        // For moderately different kernels the higher one sets the limit. With 30 pixels and a
        // spacing of 3/5, that is 78 on scans and 48 on digital pages.
        return distance < spacing * maxKernelHeight + (context.IsDigitalPage ? 1 : 2) * maxKernelHeight;
    }

private:
    const CContext& context;
    const CPageSimpleSplit& split;
    const CLineFragment& above;
    const CLineFragment& below;
    const CShortInterval kernelAbove;
    const CShortInterval kernelBelow;
    const int minKernelHeight;
    const int maxKernelHeight;
    const int kernelDistance;
    const int gap;
    const Kst::rational precision; // pixels
    const Kst::rational spacing; // of the lines, in text heights

    static CShortInterval getKernel(const CLineFragment& line) {
        // A kernel height of -1 means that none is known; a rough kernel is calculated then.
        const CSRect rect = line.GetKernelHeight() != -1 ? line.GetKernelRect() : line.CalculateRoughKernelRect();
        return {rect.Top, rect.Bottom};
    }

    bool areBothText() const {
        return above.GetTextQuality() >= MinPairQuality && below.GetTextQuality() >= MinPairQuality;
    }
    // The ratio suits high lines, the precision low ones, where a pixel or two is already a large
    // share. 18 and 20 fail a ratio of 9/10, as the comparison is strict, but at 300 dots per inch
    // they pass because they differ by less than 3 pixels.
    bool areSimilar(int a, int b, const Kst::rational& minRatio) const {
        return Kst::rational(std::min(a, b)) > minRatio * std::max(a, b) || Kst::rational(std::abs(a - b)) <= precision;
    }

    bool areSeparated() const {
        const CSRect& aboveRect = above.GetRect();
        const CSRect& belowRect = below.GetRect();
        if (OverlapVertically(aboveRect, belowRect))
            return false;
        // These are the columns that both lines share. There are some, because hasLinesPair tests
        // only lines that overlap horizontally.
        const int begin = std::max(aboveRect.Left, belowRect.Left);
        const int end = std::min(aboveRect.Right, belowRect.Right);
        for (const CSeparatorVariant& separator : split.GetParallelSeparators()) {
            const CSRect& rect = separator.GetRect();
            // A rule that touches the lower line isn't taken as a border between the two. On scans
            // the same goes for the upper line, while on digital pages a rule that touches it
            // still counts.
            if (rect.Intersects(belowRect) || (!context.IsDigitalPage && rect.Intersects(aboveRect)))
                continue;
            // The separator may fall short at each end by a quarter of the smaller width. For
            // common columns from 200 to 600 and a rule from 250 to 580, the margin is 82, so the
            // rule counts as reaching from 168 to 662 and separates the lines.
            const int margin = std::min(end - begin, rect.Width()) / 4;
            const bool isSure = (separator.IsDotted() && separator.GetQuality() > 819) ||
                (separator.IsBlack() && separator.GetQuality() > 716);
            if (isSure && rect.Left - margin <= begin && end <= rect.Right + margin)
                return true;
        }
        constexpr unsigned Kinds =
            1u << PAOT_Table | 1u << PAOT_Chart | 1u << PAOT_SeparatorsBox | 1u << PAOT_InvertedZone;
        // An object around one line also separates the two, as long as it doesn't touch the other
        // line.
        return isInsideObject(context, Kinds, aboveRect, &belowRect) ||
            isInsideObject(context, Kinds, belowRect, &aboveRect);
    }
};

template <bool (CLinesPair::*test)() const>
double hasLinesPair(const CContext& context, const CPageSimpleSplit& split) {
    // Lines in boxes and inverted zones are left out beforehand, so they never form a pair. Tables
    // and charts are not in this mask; areSeparated deals with them for each pair.
    constexpr unsigned Kinds = 1u << PAOT_SeparatorsBox | 1u << PAOT_InvertedZone;
    const auto getFreeLines = [&](const CLines& lines) {
        CLines freeLines;
        for (const CLineFragment* line : lines) {
            if (!isInsideObject(context, Kinds, line->GetRect(), nullptr))
                freeLines.Add(line);
        }
        return freeLines;
    };
    const CLines linesBelow = getFreeLines(split.GetSecondSideLines());
    for (const CLineFragment* above : getFreeLines(split.GetFirstSideLines())) {
        for (const CLineFragment* below : linesBelow) {
            if (OverlapHorizontally(above->GetRect(), below->GetRect()) &&
                (CLinesPair(context, split, *above, *below).*test)())
                return 1;
        }
    }
    return 0;
}

// Blanks of a form

CUnderlineExpert::CLineInfo getLineInfo(const CLineFragment& line) {
    return CUnderlineExpert::CLineInfo(line.GetRect(), line.GetWordFragments());
}

// Two lines of the lowest rows above the split.
CLines getLastLabels(const CContext& context, const CPageSimpleSplit& split) {
    const CLines& lines = split.GetFirstSideLines();
    if (lines.Size() < 3)
        return lines;
    const CIntervals rows = mergeExtents(lines, false, -1);
    const int textHeight = context.Area.GetTextHeight();
    // A row of more than two and a half text heights, 50 pixels for a height of 20, suggests that
    // several rows have run together. The last two lines of the list are taken then.
    if (std::ranges::any_of(
            rows, [textHeight](const CShortInterval& row) { return 2 * row.Length() > 5 * textHeight; }))
        return {lines[lines.Size() - 1], lines[lines.Size() - 2]};
    CLines labels;
    // Goes up from the lowest row and takes the lines of each row from the left until there are
    // two.
    for (int i = rows.Size() - 1; i >= 0 && labels.Size() < 2; i--) {
        CLines rowLines;
        for (const CLineFragment* line : lines) {
            const CShortInterval extent = GetExtent(line->GetRect(), false);
            if (extent.IsEmpty() || (rows[i].Begin <= extent.Begin && extent.End <= rows[i].End))
                rowLines.Add(line);
        }
        rowLines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return a->GetLeft() < b->GetLeft(); });
        for (int j = 0; j < rowLines.Size() && labels.Size() < 2; j++)
            labels.Add(rowLines[j]);
    }
    return labels;
}

// The rules at the split, if they can be blanks: nothing stands or crosses there, and all are of one kind and thickness.
Kst::CArray<CSeparatorVariant> findBlankCandidates(const CContext& context, const CPageSimpleSplit& split) {
    const int margin = ConvertPointsToPixels(1, context.Resolution) + 1;
    // Widening the strip on all sides also finds crossing rules that end just outside it. For
    // rules along the split, the strip grows only downwards.
    const CSRect widerStrip = InflatedRect(split.GetRect(), margin);
    CSRect lowerStrip = split.GetRect();
    lowerStrip.Bottom = widerStrip.Bottom;
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(context.ExtractedObjects, widerStrip, {SK_Black, SK_Dotted}, separators);
    if (!split.GetCrossingSeparators().IsEmpty() || !hasLinesOnBothSides(split) || !separators.IsEmpty())
        return {};
    const auto& parallel = split.GetParallelSeparators();
    CollectSeparatorVariantsOfFirstSet(context.ExtractedObjects, lowerStrip, {SK_Black, SK_Dotted}, separators);
    if (parallel.IsEmpty() && separators.IsEmpty())
        return {};
    int width = 0;
    for (const CSeparatorVariant& separator : parallel)
        width += separator.GetWidth();
    // Several rules must together be at least as wide as the strip; a single one isn't held to
    // that.
    if (parallel.Size() > 1 && width < split.GetRect().Width())
        return {};

    // The second search reaches up over all lines above the split, since blanks may also stand
    // beside labels higher up. The first one only showed that there is a rule at the split at all.
    for (const CLineFragment* line : split.GetFirstSideLines())
        lowerStrip.UnionRect(line->GetRect());
    separators.DeleteAll();
    CollectSeparatorVariantsOfFirstSet(context.ExtractedObjects, lowerStrip, {SK_Black, SK_Dotted}, separators);
    Kst::CArray<CSeparatorVariant> candidates;
    for (const CSeparatorVariant& separator : separators) {
        Kst::CArray<const CPageAreaObject*> boxes;
        context.Area.GetObjectsContainer().GetObjects(
            CPageAreaObjectRequest(1u << PAOT_SeparatorsBox, separator.GetRect()), boxes);
        // Rules that belong to a separators box are more likely its sides than blanks.
        if (boxes.IsEmpty())
            candidates.Add(separator);
    }
    if (candidates.IsEmpty())
        return {};
    int minHeight = INT_MAX;
    int maxHeight = 0;
    for (const CSeparatorVariant& candidate : candidates) {
        if (candidate.GetKind() != candidates[0].GetKind())
            return {};
        minHeight = std::min(minHeight, candidate.GetHeight());
        maxHeight = std::max(maxHeight, candidate.GetHeight());
    }
    // Rules of 1 or 2 pixels are too thin to compare. Otherwise thin rules may differ by twice the
    // smallest height, so 2 and 6 pass and 2 and 7 don't. Rules of more than 3 points may differ
    // by half of it: at 300 dots per inch, 16 and 24 pass and 16 and 25 don't.
    const int difference = maxHeight - minHeight;
    const bool isThick = minHeight > ConvertPointsToPixels(3, context.Resolution);
    if (maxHeight >= 3 && (isThick ? 2 * difference > minHeight : difference > 2 * minHeight))
        return {};
    return candidates;
}

double hasBlank(const CContext& context, const CPageSimpleSplit& split) {
    const Kst::CArray<CSeparatorVariant> candidates = findBlankCandidates(context, split);
    const int middle = (split.GetFreeInterval().Begin + split.GetFreeInterval().End) / 2;
    for (const CLines* lines : {&split.GetFirstSideLines(), &split.GetSecondSideLines()}) {
        for (const CSeparatorVariant& candidate : candidates) {
            // For the first sign, a single rule is enough if it lies below the middle of the free
            // space, is at least half as wide as the area and stands just above a line.
            if (candidate.GetCenterY() <= middle || 2 * candidate.GetWidth() < context.Area.GetRect().Width())
                continue;
            for (const CLineFragment* line : *lines) {
                if (context.UnderlineExpert.IsSeparatorJustAboveLine(
                        candidate, getLineInfo(*line), context.Area.GetTextHeight()))
                    return 1;
            }
        }
    }
    if (candidates.Size() < 2)
        return 0;

    // Some of them only just reach under a label, the others don't belong to a label or underline all of it.
    const CLines labels = getLastLabels(context, split);
    int shortCount = 0;
    for (const CSeparatorVariant& candidate : candidates) {
        shortCount += std::ranges::any_of(labels, [&](const CLineFragment* label) {
            // A label of 100 pixels must share fewer than 20 with the rule at its bottom for the
            // rule to count as short.
            const int common = GetCommonLength(GetExtent(label->GetRect(), true), GetExtent(candidate.GetRect(), true));
            return 10 * common < 2 * label->GetRect().Width() &&
                context.UnderlineExpert.IsUnderlineOrNearLineBottom(candidate, getLineInfo(*label));
        });
    }
    // Both sorts have to occur: of three rules, 1 or 2 short ones give 1, while none or all three
    // give 0.
    return shortCount > 0 && shortCount < candidates.Size();
}

// The orientation given to OfStraightSplit must fit the function. Those for one orientation assume
// that the first side is above or on the left, and would measure along the wrong axis for the
// other.
const CPageSplitFeatures features(PageSplitFeaturesGroup,
    {
        {u"PunctuationCountsRightToVertSplit", OfStraightSplit<countPunctuationBehindSplit, SS_Vertical>},
        {u"ScoreByColonsFromLeftOfVertSplit", OfStraightSplit<countColonsBeforeSplit, SS_Vertical>},
        {u"ScoreByColonFromTopAndBottomOfHorzSplit", OfStraightSplit<countColonsAboveAndBelowSplit, SS_Horizontal>},
        {u"ScoreByInterWordGap", OfStraightSplit<compareLargestGaps<true>, SS_Horizontal>},
        {u"ScoreByLinesVertGapLengths", OfStraightSplit<compareLargestGaps<false>, SS_Vertical>},
        {u"ScoreByMaxLinesCountFromLeftOrRightOfVertSplit", OfStraightSplit<getMaxRowsCount, SS_Vertical>},
        {u"ScoreByTextLinesCountProportion", OfStraightSplit<getRowsProportion, SS_Vertical>},
        {u"ScoreByTextLinesAreaProportion", OfStraightSplit<getTextAreaProportion>},
        {u"ScoreByTextLinesArea", getTextAreaShare},
        {u"ScoreByHorzSplitWidthAgainstOtherSplitsWidth", OfStraightSplit<compareWithOtherGaps, SS_Horizontal>},
        {u"ScoreByTableLikeWhiteHorzGap", OfStraightSplit<countWhiteColumns>},
        {u"ScoreByTableLikeWhiteGaps", OfStraightSplit<countWhiteRows, SS_Vertical>},
        {u"ScoreByLocalWhiteSeparatorsCount", OfStraightSplit<countCommonWhiteColumns, SS_Horizontal>},
        {u"ScoreBySuspiciousLinesPair", OfStraightSplit<hasLinesPair<&CLinesPair::IsSuspicious>, SS_Horizontal>},
        {u"ScoreBySuspiciousLinesPairBySure", OfStraightSplit<hasLinesPair<&CLinesPair::IsVeryLikely>, SS_Horizontal>},
        {u"ScoreByBlankSeparator", OfStraightSplit<hasBlank, SS_Horizontal>},
    });

}

}
