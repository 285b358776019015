/*
 * Finds the text that labels one axis of a bar chart. FindLabels searches beside a drawn axis line
 * in one pass, or in a strip by trying bands of changing length, and both ways hand each band to
 * collectLabels. The text found is completed with the lines it touches, must cover enough of the
 * bars, and is then limited in width at a vertical axis or extended sideways at a horizontal one.
 * What chart and page have in common for all these steps is worked out once, in the constructors.
 */
#include "Finders/Charts/Bars/AxisScaleFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 512; // of a text line that belongs to the labels

// Breaks ties between bands that cover the bars equally, and shows whether a round of extending
// has added anything.
int getObjectsCount(const CChartAxisText& text) {
    return text.Lines.Size() + text.Words.Size();
}

// A band without labels has an empty rectangle, which becomes an empty interval here and so covers
// nothing.
CShortInterval projectAlong(const CSRect& rect, bool isVertical) {
    return rect.IsEmpty() ? CShortInterval() : GetExtentAlong(rect, isVertical);
}

}

// `pageObjects` and `area` are dereferenced here and must not be null. `lines` may be null: then
// no axis gets line labels, and no words are turned down as running text.
CBarChartPlace::CBarChartPlace(const CBarChart& chart, const Scrivo::IPageObjects* pageObjects,
    const Image::IRegion* area, int textHeight, const CLineFragments* lines)
    : chart(chart),
      pageObjects(pageObjects),
      objects(pageObjects->GetExtractedObjects()),
      area(area),
      areaRect(area->GetBoundingRect()),
      textHeight(textHeight),
      lines(lines),
      barsRect(chart.GetBarsRect()),
      resolution(objects->GetResolution()) {
}

CAxisScaleFinder::CAxisScaleFinder(const CBarChartPlace& place)
    : CBarChartPlace(place),
      isDigitalPage(IsDigitalPage(*pageObjects->GetPageInfo())),
      isCjkPage(IsCjkLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind())) {
}

// Can return false after text has already been put into `labels`, so the caller has to go by the
// return value and not by the content.
bool CAxisScaleFinder::FindLabels(const CAxisHypothesis& axis, CChartAxisText& labels) const {
    if (!(axis.HasLine ? findLabelsBesideLine(axis, labels) : findLabelsInStrip(axis, labels)))
        return false;
    if (lines != nullptr) {
        CLines found;
        // The list is fetched before the loop, so lines that enlarge the rectangle do not draw in
        // further ones.
        lines->GetObjectsIntersectingRect(labels.Rect, found);
        for (CLineFragment* line : found) {
            if (areaRect.IncludesRect(line->GetRect()) && line->GetTextQuality() >= MinLineQuality)
                labels.AddLine(line);
        }
    }
    if (!doLabelsCoverBars(axis, labels.Rect))
        return false;
    if (!axis.IsVertical()) {
        extendHorizontalLabels(labels);
        return true;
    }
    // Wide text beside a vertical axis is unlikely to be labels. At a text height of 12, values
    // may take 120 pixels and names beside horizontal bars 192; names collected as whole lines
    // have no limit.
    if (axis.IsValueAxis)
        return labels.Rect.Width() <= 10 * textHeight;
    return !chart.IsHorizontal() || hasLineLabels(axis) || labels.Rect.Width() <= 16 * textHeight;
}

// Whether the labels are whole lines of text, as the names of bars that grow to the right.
bool CAxisScaleFinder::hasLineLabels(const CAxisHypothesis& axis) const {
    return chart.IsHorizontal() && chart.IsBaseAtStart() && axis.Side == CS_Left;
}

bool CAxisScaleFinder::collectLabels(const CAxisHypothesis& axis, const CSRect& band, CChartAxisText& labels) const {
    return hasLineLabels(axis) ? collectLineLabels(axis, band, labels) : collectWordLabels(axis, band, labels);
}

bool CAxisScaleFinder::findLabelsBesideLine(const CAxisHypothesis& axis, CChartAxisText& labels) const {
    // A text height of 12 gives a depth of 30 pixels beside a vertical line and 18 at a horizontal
    // one, counted from the outer edge of the line.
    const int depth = (axis.IsVertical() ? 5 : 3) * textHeight / 2;
    const CShortInterval& line = axis.GetAcross();
    CAxisHypothesis band = axis;
    Kst::Check(!axis.GetAlong().IsEmpty());
    band.SetAcross(
        axis.IsLowSide() ? CShortInterval(line.Begin - depth, line.Begin) : CShortInterval(line.End, line.End + depth));
    // Passes the axis itself and not the band, as the tests on the labels need the true position
    // of the line.
    return collectLabels(axis, IntersectRects(band.GetRect(), areaRect), labels);
}

// Looks in the outer half of the strip and behind it. How far the labels reach along the bars is tried out.
bool CAxisScaleFinder::findLabelsInStrip(const CAxisHypothesis& axis, CChartAxisText& labels) const {
    const CShortInterval& strip = axis.GetAcross();
    const int middle = (strip.Begin + strip.End) / 2;
    // For a low-side strip at 100-140 and a text height of 12, the band runs from 94 to 120, or
    // from 52 when whole lines are collected.
    const int depth = strip.Length() / 2 + (hasLineLabels(axis) ? 4 * textHeight : textHeight / 2);
    CAxisHypothesis bandAxis = axis;
    bandAxis.SetAcross(
        axis.IsLowSide() ? CShortInterval(middle - depth, middle) : CShortInterval(middle, middle + depth));
    const CShortInterval bars = GetExtentAlong(barsRect, axis.IsVertical());
    const CShortInterval whole = GetExtentAlong(chart.GetRect(), axis.IsVertical());
    bandAxis.SetAlong({std::min(bars.Begin, whole.Begin), std::max(bars.End, whole.End)});
    const CSRect band = IntersectRects(bandAxis.GetRect(), areaRect);

    // Both directions start from the same band and fill a text of their own, so the search one way
    // does not affect the other. The results are merged afterwards.
    for (const bool isTowardLowEnd : {true, false}) {
        if (axis.IsValueAxis && isTowardLowEnd == chart.IsBaseAtStart())
            continue; // no values behind the base line
        CChartAxisText text;
        growLabelsBand(axis, band, isTowardLowEnd, text);
        labels.MergeText(text);
    }
    return !labels.Rect.IsEmpty();
}

// Moves one end of the band outward as long as the labels cover more of the bars, then back and forth by smaller and
// smaller steps.
void CAxisScaleFinder::growLabelsBand(
    const CAxisHypothesis& axis, const CSRect& band, bool isTowardLowEnd, CChartAxisText& labels) const {
    const bool isVertical = axis.IsVertical();
    const int minStep = ConvertPointsToPixels(1, resolution);
    // The starting length is also the first step, so the first successful move doubles the band.
    // The band is never tried at less than this length: if the start yields nothing, the first
    // step back ends the loop.
    const int minLength = GetSizeAlong(band, isVertical);
    const CShortInterval bars = projectAlong(barsRect, isVertical);
    int step = minLength;
    int bestCover = 0;
    bool isHalving = false;
    for (CSRect current = band; GetSizeAlong(current, isVertical) >= minLength && !current.IsEmpty();) {
        CChartAxisText text;
        collectLabels(axis, current, text);
        const int cover = GetCommonLength(projectAlong(text.Rect, isVertical), bars);
        const int count = getObjectsCount(text);
        const int bestCount = getObjectsCount(labels);
        const bool isBetter = cover > bestCover || (cover == bestCover && count > bestCount);
        if (isBetter) {
            // `labels` holds the best text so far, so the loop may end on a worse band without
            // losing it.
            text.MoveTo(labels);
            bestCover = cover;
        } else {
            // The larger or smaller band gave just as much as the best one, so trying on would
            // gain nothing.
            if (count > 0 && cover == bestCover && count == bestCount)
                break;
            isHalving = true;
        }
        // From the first failure on, the step is halved each time, also after a success, which
        // makes the search end. Starting at 400 it may try 800, fall back to 600, go up to 700 and
        // back to 650.
        if (isHalving) {
            step /= 2;
            if (step <= minStep)
                break;
        }

        const int move = isBetter ? step : -step;
        const CShortInterval extent = GetExtentAlong(current, isVertical);
        // Coordinates are held to the range of 16 bits before they go back into a rectangle.
        const int begin = isTowardLowEnd ? std::max(extent.Begin - move, -32768) : extent.Begin;
        const int end = isTowardLowEnd ? extent.End : std::min(extent.End + move, 32767);
        const CSRect next = IntersectRects(ReplaceExtentAlong(current, isVertical, begin, end), areaRect);
        // The band has reached the edge of the area and would be tried again unchanged.
        if (next == current)
            break;
        current = next;
    }
}

// Whether the labels reach along half of the bars, or further than all of them.
bool CAxisScaleFinder::doLabelsCoverBars(const CAxisHypothesis& axis, const CSRect& labelsRect) const {
    // With bars 400 long in all and 40 wide each, 200 pixels in common are enough, or labels at
    // least 440 long wherever they lie.
    const CShortInterval bars = projectAlong(barsRect, axis.IsVertical());
    const CShortInterval extent = GetExtentAlong(labelsRect, axis.IsVertical());
    return 2 * GetCommonLength(extent, bars) >= bars.Length() || bars.Length() + chart.GetBarWidth() <= extent.Length();
}

// Takes the words that go on with a row of labels to the left and to the right.
void CAxisScaleFinder::extendHorizontalLabels(CChartAxisText& labels) const {
    CWords words;
    while (findContinuingWords(labels, words)) {
        const CSRect rect = labels.Rect;
        const int count = getObjectsCount(labels);
        for (CWordFragment* word : words)
            labels.AddWord(word);
        // The same words would be found again in the next round, so without this test the loop
        // might not end.
        if (labels.Rect == rect && getObjectsCount(labels) == count)
            break;
        // findContinuingWords appends to the list and expects it empty.
        words.DeleteAll();
    }
}

bool CAxisScaleFinder::findContinuingWords(const CChartAxisText& labels, CWords& accepted) const {
    const CSRect& rect = labels.Rect;
    // Taller text is more than a simple row, and the search beside it would pick up unrelated
    // words.
    if (rect.Height() > 3 * textHeight)
        return false;
    CIntervals pieces;
    for (const Kst::CPtr<CWordFragment>& word : labels.Words)
        pieces.Add(GetExtentAcross(word->GetRect(), true));
    for (const Kst::CPtr<CLineFragment>& line : labels.Lines)
        pieces.Add(GetExtentAcross(line->GetRect(), true));
    ClipIntervals(GetExtentAcross(rect, true), pieces);
    MergeIntervals(pieces, 0);
    const int count = pieces.Size();
    if (count < 2)
        return false;
    const int covered = CalculateIntervalsLength(pieces);
    // Averages over the merged pieces. For 300-330, 380-410 and 460-490 the size is 30, the gap 50
    // and the pitch 80, so the search reaches 110 pixels to each side, from 190 to 600. At least
    // two pieces are needed for a gap.
    const int gap = (pieces.Last().End - pieces.First().Begin - covered) / (count - 1);
    const int size = covered / count;
    const int pitch = gap + size;

    CSRect search = IntersectRects(InflatedRect(rect, gap + 2 * size, textHeight / 2), areaRect);
    const auto isInSearchRows = [&search](const CSRect& word) {
        return search.Top <= word.Top && word.Bottom <= search.Bottom;
    };
    CWords words;
    CollectWords(*objects, search, words);
    for (CWordFragment* word : words) {
        const CSRect& wordRect = word->GetRect();
        // Words that share less than half a text height with the search band only graze it; they
        // neither continue the row nor speak against it.
        if (!areaRect.IncludesRect(wordRect) || !IsObjectInsideRegion(*word, *area) || rect.IncludesRect(wordRect) ||
            2 * GetCommonLengthAlong(wordRect, search, true) < textHeight)
            continue;
        if (isInSearchRows(wordRect)) {
            accepted.Add(word);
            continue;
        }
        // Another row begins: only the nearest words may still belong to this one.
        accepted.DeleteAll();
        // Text of another row within one pitch means that the labels do not stand free, and
        // nothing is added.
        if (CalculateHorzGap(rect, wordRect) <= pitch)
            return false;
        // Tries again with a single pitch on each side. This time one word that sticks out of the
        // rows refuses them all.
        search =
            ReplaceExtentAcross(search, true, std::max(rect.Left - pitch, -32768), std::min(rect.Right + pitch, 32767));
        CollectWords(*objects, search, accepted);
        RemoveIf(accepted, [&](const CWordFragment* other) {
            return !areaRect.IncludesRect(other->GetRect()) || rect.IncludesRect(other->GetRect());
        });
        return !accepted.IsEmpty() &&
            std::ranges::all_of(accepted, [&](const CWordFragment* other) { return isInSearchRows(other->GetRect()); });
    }
    return !accepted.IsEmpty();
}

}
