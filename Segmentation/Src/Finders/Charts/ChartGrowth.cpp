/*
 * A chart grows here round by round until its rectangle stays the same. Each round widens the
 * rectangle a little, takes text lines and then loose words from the strips beyond the searched
 * part, and takes separators from the whole widened rectangle. Lines go first because the words of
 * candidate lines must not be added singly. A line outside the chart has to stand beside one of
 * its objects and must not belong to a paragraph; whatever is added has to lie in the area. The
 * steps share the chart, so later checks see what earlier ones added.
 */
#include "Finders/Charts/ChartGrowth.h"

#include "Finders/Charts/SpecialChartsExtractor.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr CQuality MinLineQuality = 512;
constexpr CQuality MinForeignTextQuality = 768;
constexpr int MaxStackedLines = 3;

// Answers the sides by which the widened rectangle reaches out of the one that was searched.
Kst::CArray<CSRect> calculateNewStrips(const CSRect& searched, const CSRect& widened) {
    if (searched.IsEmpty())
        return {widened};
    Kst::Check(DoRectsOverlap(searched, widened));
    // The top and bottom strips span the full width and the side strips the full height, so a
    // corner lies in two strips. If only the sides move, from 10 and 50 to 5 and 60, the strips
    // are 5 to 10 and 50 to 60.
    const CSRect whole = UniteRects(searched, widened);
    Kst::CArray<CSRect> strips;
    if (whole.Top != searched.Top)
        strips.Add({whole.Left, whole.Top, whole.Right, searched.Top});
    if (whole.Bottom != searched.Bottom)
        strips.Add({whole.Left, searched.Bottom, whole.Right, whole.Bottom});
    if (whole.Left != searched.Left)
        strips.Add({whole.Left, whole.Top, searched.Left, whole.Bottom});
    if (whole.Right != searched.Right)
        strips.Add({searched.Right, whole.Top, whole.Right, whole.Bottom});
    return strips;
}

template <class TObjects, class TPredicate> bool hasObject(const TObjects& objects, const TPredicate& predicate) {
    return std::ranges::any_of(
        objects, [&predicate](const CRectangularArea* object) { return predicate(object->GetRect()); });
}

}

bool CSpecialChartsExtractor::GrowChart(CChart& chart) {
    // The callbacks hold the chart by reference and so judge by its size at the time of each call.
    // The pointer to the lines may be null; then only words and separators are added.
    const CChartGrowth::CParams params{*area, areaRect, *extractedObjects, lines.Ptr(), textHeight, isStandardPage,
        [&](const CLineFragment& line) { return CanAddLine(line, chart); },
        [&](const CSRect& rect) { return IsNearChart(chart, rect); }};
    return CChartGrowth(chart, params).Grow();
}

// Members are initialised in the order of their declaration, so `resolution` has to be declared
// before `stackDistance`, which needs it.
CChartGrowth::CChartGrowth(CChart& chart, const CParams& params)
    : chart(chart),
      params(params),
      resolution(params.ExtractedObjects.GetResolution()),
      stackDistance(std::max(ConvertPointsToPixels(16, resolution), 2 * params.TextHeight)) {
}

bool CChartGrowth::Grow() {
    const int step = ConvertPointsToPixels(1, resolution) + 1;
    CSRect searchedRect;
    bool hasChanged = false;
    for (;;) {
        const CSRect oldRect = chart.GetRect();
        const CSRect widenedRect = InflatedRect(oldRect, step);
        const CStrips strips = calculateNewStrips(searchedRect, widenedRect);
        CLines candidates;
        collectLines(strips, candidates);
        addLines(candidates);
        addWords(strips, candidates);
        const IExtractedObjects& objects = params.ExtractedObjects;
        // Separators are looked for in the whole rectangle in each round, as one that was refused
        // earlier may be near the larger chart.
        chart.AddBlackSeparators(findSeparators(objects.GetHorzBlackSeparators(), objects.GetVertBlackSeparators(),
            widenedRect, chart.GetBlackSeparators()));
        chart.AddDottedSeparators(findSeparators(objects.GetHorzDottedSeparators(), objects.GetVertDottedSeparators(),
            widenedRect, chart.GetDottedSeparators()));
        searchedRect = UniteRects(widenedRect, chart.GetRect());
        // Only a changed rectangle counts. What was added within the old one starts no new round
        // and does not make the result true.
        if (chart.GetRect() == oldRect)
            return hasChanged;
        hasChanged = true;
    }
}

bool CChartGrowth::isInArea(const CSRect& rect) const {
    return params.AreaRect.IncludesRect(rect) && params.Area.ContainsRect(rect);
}

void CChartGrowth::collectLines(const CStrips& strips, CLines& candidates) const {
    if (params.Lines == nullptr)
        return;
    for (const CSRect& strip : strips)
        params.Lines->GetObjectsIntersectingRect(strip, candidates);
    // The words of lines dropped here stay open to addWords, which holds back only the words of
    // the remaining candidates.
    RemoveIf(candidates, [this](const CLineFragment* line) { return calculateLineQuality(*line) < MinLineQuality; });
}

// Rates whether the line is text: read well and of the usual height. A filled bar has as many runs as it is wide,
// letters have more.
CQuality CChartGrowth::calculateLineQuality(const CLineFragment& line) const {
    const int height = line.GetRect().Height();
    // The rating is full from half the text height to twice that height, then falls to zero at
    // eight times: for a text height of 20, full from 10 to 40 and zero at 160.
    const CQuality sizeQuality = RisingQuality(height, {0, params.TextHeight / 2}) *
        FallingQuality(height, {2 * params.TextHeight, 8 * params.TextHeight});
    int width = 0;
    int runs = 0;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        if (word->GetRasterInfo() == nullptr)
            continue;
        width += word->GetRect().Width();
        runs += word->GetRasterInfo()->ColumnRuns;
    }
    const CQuality inkQuality = RisingQuality(runs, {width, 5 * width / 4});
    // The floor of 896 lets an odd height lower the rating only a little, and the ink adds at most
    // an eighth of its scale. For a width of 80, 80 runs add nothing and 100 add the most.
    return line.GetTextQuality() * line.GetWordFragmentsPositionQuality() * (sizeQuality | 896) |
        inkQuality.GetValue() / 8;
}

void CChartGrowth::addLines(const CLines& candidates) {
    for (CLineFragment* line : candidates) {
        // The chart is asked anew for each line: once a line is added, the next may overlap the
        // grown chart and skip the stricter checks.
        const bool isInChart = DoRectsOverlap(line->GetRect(), chart.GetRect());
        if (!isInChart && (isLineOfParagraph(*line) || !isLineBesideObject(*line)))
            continue;
        if (isInArea(line->GetRect()) && params.CanAddLine(*line))
            chart.AddLine(line);
    }
}

bool CChartGrowth::isLineOfParagraph(const CLineFragment& line) const {
    const int linesBefore = countStackedLines(line, true);
    // The line itself is not counted. Two lines before and two after make a paragraph, one and two
    // do not; the second count is spared if the first is enough.
    return linesBefore > MaxStackedLines || linesBefore + countStackedLines(line, false) > MaxStackedLines;
}

// Counts the lines that follow each other above or below, or at the left or right of a vertical line, as long as they
// are close.
int CChartGrowth::countStackedLines(const CLineFragment& line, bool isBefore) const {
    const bool isVertical = line.IsVertical();
    const CShortInterval limits = GetExtentAcross(params.AreaRect, isVertical);
    CSRect rect = line.GetRect();
    int count = 0;
    for (;;) {
        const CShortInterval extent = GetExtentAcross(rect, isVertical);
        const int begin = isBefore ? extent.Begin - stackDistance : extent.End;
        const int end = begin + stackDistance;
        if (isBefore ? begin <= limits.Begin : end >= limits.End)
            return count;
        const CSRect probe =
            isVertical ? CSRect(begin, rect.Top, end, rect.Bottom) : CSRect(rect.Left, begin, rect.Right, end);
        const CLines stackedLines = findStackedLines(probe, line, isBefore);
        if (stackedLines.IsEmpty())
            return count;
        count += stackedLines.Size();
        // The next probe starts beyond the lines just found, so none of them is counted twice.
        rect = UniteRects(stackedLines);
    }
}

CChartGrowth::CLines CChartGrowth::findStackedLines(
    const CSRect& probe, const CLineFragment& line, bool isBefore) const {
    CLines found;
    if (params.Lines == nullptr)
        return found;
    const bool isVertical = line.IsVertical();
    const auto getExtent = [isVertical](
                               const CRectangularArea& area) { return GetExtentAcross(area.GetRect(), isVertical); };
    params.Lines->GetObjectsIntersectingRect(probe, found);
    RemoveIf(found, [&](const CLineFragment* other) {
        const CShortInterval along = GetExtentAlong(other->GetRect(), isVertical);
        const CShortInterval lineAlong = GetExtentAlong(line.GetRect(), isVertical);
        return DoRectsOverlap(other->GetRect(), chart.GetRect()) || other == &line ||
            other->IsVertical() != isVertical || along.Begin >= lineAlong.End || lineAlong.Begin >= along.End;
    });
    // The nearest one is the last.
    found.QuickSort([&](const CLineFragment* a, const CLineFragment* b) {
        return isBefore ? getExtent(*a).Begin < getExtent(*b).Begin : getExtent(*b).Begin < getExtent(*a).Begin;
    });
    const CShortInterval probeExtent = GetExtentAcross(probe, isVertical);
    const CShortInterval lineExtent = getExtent(line);
    int reach = isBefore ? probeExtent.Begin : probeExtent.End;
    for (int i = found.Size() - 1; i >= 0; i--) {
        const CShortInterval extent = getExtent(*found[i]);
        // The middle of a line is measured from the farthest point reached so far. With a stack
        // distance of 80 and a probe from 100 to 180 after the line, one from 170 to 210 stays and
        // moves the reach to 210. One from 150 to 400 has its middle at 275, which is too far, and
        // goes with all that sort behind it.
        if (std::abs(reach - (extent.Begin + extent.End) / 2) > stackDistance) {
            found.DeleteAt(0, i + 1);
            break;
        }
        reach = isBefore ? std::min<int>(reach, extent.Begin) : std::max<int>(reach, extent.End);
        const int third = extent.Length() / 3;
        // Drops a line that overlaps the given one across by more than a third of its own size, as
        // it lies beside it and not in the stack. For a line from 100 to 130, one from 115 to 145
        // goes and one from 125 to 155 stays.
        if (lineExtent.Begin + third < extent.End && extent.Begin < lineExtent.End - third)
            found.DeleteAt(i);
    }
    return found;
}

bool CChartGrowth::isLineBesideObject(const CLineFragment& line) const {
    const int distance = std::max(ConvertPointsToPixels(12, resolution), 2 * params.TextHeight);
    // Widened to the left and right only, so the object must share some height with the line.
    const CSRect reach = InflatedRect(line.GetRect(), distance, 0);
    const auto isBeside = [&reach](const CSRect& rect) { return DoRectsOverlap(rect, reach); };
    return hasObject(chart.GetBlackSeparators(), isBeside) || hasObject(chart.GetWordFragments(), isBeside) ||
        hasObject(chart.GetDottedSeparators(), isBeside);
}

// Adds only what was not read as text.
void CChartGrowth::addWords(const CStrips& strips, const CLines& candidates) {
    const CQuality textQuality = params.IsStandardPage ? 943 : 682;
    // This includes candidates that addLines refused: their words are text all the same and must
    // not enter the chart as single pieces.
    Kst::CHashTable<const CWordFragment*> wordsOfLines;
    for (const CLineFragment* line : candidates) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
            wordsOfLines.Add(word.Ptr());
    }
    for (const CSRect& strip : strips) {
        Kst::CArray<const CWordFragment*> words;
        CollectObjectsIntersectingRect(params.ExtractedObjects.GetWordFragments(), strip, words);
        RemoveIf(words, [&](const CWordFragment* word) {
            return chart.GetWordFragments().Has(word) || word->IsVertical() || word->GetQuality() >= textQuality ||
                wordsOfLines.Has(word) || !params.AreaRect.IncludesRect(word->GetRect()) || !canAddWord(strip, *word) ||
                !params.Area.ContainsRect(word->GetRect());
        });
        // Adding after each strip lets the next one see the new words, so a word in a corner is
        // not taken twice.
        chart.AddWordFragments(words);
    }
}

bool CChartGrowth::canAddWord(const CSRect& strip, const CWordFragment& word) const {
    // The rectangle of such a word may reach into the strip while its shape does not.
    if (word.HasFreeShape() && !word.GetOwnRegion()->IntersectsRect(strip))
        return false;
    // The null test has to come first, because holdsForeignText uses the lines unchecked.
    if (word.IsXPicture() && chart.GetType() == CT_Bar && (params.Lines == nullptr || holdsForeignText(word)))
        return false;
    return isCandidateNearChart(strip, word.GetRect());
}

bool CChartGrowth::holdsForeignText(const CWordFragment& picture) const {
    CLines linesOfPicture;
    params.Lines->GetObjectsIntersectingRect(picture.GetRect(), linesOfPicture);
    // Text is foreign if it was read well, lies wholly in the picture and does not overlap the
    // chart so far.
    return std::ranges::any_of(linesOfPicture, [&](const CLineFragment* line) {
        return line->GetTextQuality() >= MinForeignTextQuality && picture.GetRect().IncludesRect(line->GetRect()) &&
            !DoRectsOverlap(line->GetRect(), chart.GetRect());
    });
}

bool CChartGrowth::isCandidateNearChart(const CSRect& searchedRect, const CSRect& rect) const {
    if (!DoRectsOverlap(rect, searchedRect))
        return false;
    // An eighth of the text height bridges small gaps, 5 pixels for a height of 40; beyond that
    // the caller's own rule decides.
    return DoRectsOverlap(InflatedRect(rect, params.TextHeight / 8), chart.GetRect()) || params.IsNearChart(rect);
}

template <class T, class THeld>
Kst::CArray<const T*> CChartGrowth::findSeparators(const CRectangularObjectsContainer<T>& horizontal,
    const CRectangularObjectsContainer<T>& vertical, const CSRect& searchedRect, const THeld& held) const {
    Kst::CArray<const T*> separators;
    CollectObjectsIntersectingRect(horizontal, searchedRect, separators);
    CollectObjectsIntersectingRect(vertical, searchedRect, separators);
    RemoveIf(separators, [&](const T* separator) {
        return held.Has(separator) || !params.AreaRect.IncludesRect(separator->GetRect()) ||
            !isCandidateNearChart(searchedRect, separator->GetRect()) ||
            !params.Area.ContainsRect(separator->GetRect());
    });
    return separators;
}

}
