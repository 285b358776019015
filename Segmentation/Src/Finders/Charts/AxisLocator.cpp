/*
 * Looks for words just outside one side of a chart and adds them to it as labels. Both searches
 * run the same course: a band next to the side gives the candidate words, the nearest of them give
 * a typical distance, and words that stray from it are dropped. The rest are refused together when
 * they seem to belong to a line of running text, and only after that is the chart changed. Without
 * text lines that last test refuses nothing. The separators gathered by the constructor serve the
 * search for drawn axes, not the one for labels.
 */
#include "Finders/Charts/AxisLocator.h"

#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartAxes.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr CQuality MinLabelQuality = 128;
// A line read worse than this does not count as running text in isDenseTextLine, so its words may
// still become labels.
constexpr CQuality MinTextLineQuality = 716;

// How far the edges of a word lie from the side of a chart.
struct CDistances {
    // Zero or less when the word touches the side or reaches over it into the chart.
    int Near;
    int Far;
};
CDistances getDistances(const CSRect& chartRect, const CSRect& rect, int side) {
    switch (side) {
    case CS_Left:
        return {chartRect.Left - rect.Right, chartRect.Left - rect.Left};
    case CS_Top:
        return {chartRect.Top - rect.Bottom, chartRect.Top - rect.Top};
    case CS_Right:
        return {rect.Left - chartRect.Right, rect.Right - chartRect.Right};
    default:
        return {rect.Top - chartRect.Bottom, rect.Bottom - chartRect.Bottom};
    }
}

// Words that touch or overlap the side are passed over. With no word left the answer is 32767,
// which the callers' limits on the distance are there to turn down before an average is taken.
int getMinPositiveDistance(const Kst::CArray<CWordFragment*>& words, const CSRect& chartRect, int side) {
    int minDistance = 32767;
    for (const CWordFragment* word : words) {
        const int distance = getDistances(chartRect, word->GetRect(), side).Near;
        if (distance > 0)
            minDistance = std::min(minDistance, distance);
    }
    return minDistance;
}

// The cut is made before the conversion to CSRect, so coordinates outside the area are gone by
// then. The result may be empty, and the callers check for that.
CSRect clipToArea(Kst::CRect rect, const CSRect& areaRect) {
    rect.IntersectRect(areaRect);
    return CSRect(rect);
}

bool addWordsAsLines(const Kst::CArray<CWordFragment*>& words, CChart& chart) {
    bool isAnyAdded = false;
    // The operator |= does not stop at the first success, so each word is offered to the chart.
    for (CWordFragment* word : words)
        isAnyAdded |= chart.AddWordFragmentAsLine(word);
    return isAnyAdded;
}

template <class T>
Kst::CArray<const T*> findInside(const CRectangularObjectsContainer<T>& container, const CSRect& areaRect) {
    Kst::CArray<const T*> objects;
    CollectObjectsIntersectingRect(container, areaRect, objects);
    // The collecting step also yields objects that merely cross the border of the area, so these
    // are removed here.
    RemoveIf(objects, [&areaRect](const T* object) { return !areaRect.IncludesRect(object->GetRect()); });
    return objects;
}

}

// Both pointers to the area and the extracted objects are used at once and must not be null. The
// separators are picked with areaRect, so that member has to stay declared before them in the
// class.
CAxisLocator::CAxisLocator(
    const Image::IRegion* area, const IExtractedObjects* extractedObjects, const CLineFragments* lines, int textHeight)
    : area(area),
      areaRect(area->GetBoundingRect()),
      extractedObjects(extractedObjects),
      lines(lines),
      textHeight(textHeight),
      resolution(extractedObjects->GetResolution()),
      horizontalSeparators(findInside(extractedObjects->GetHorzBlackSeparators(), areaRect)),
      verticalSeparators(findInside(extractedObjects->GetVertBlackSeparators(), areaRect)) {
}

bool CAxisLocator::canBeLabel(const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    // A word can lie within the bounding rectangle and still outside the region, so both are
    // tested. The longer side is measured, which lets a narrow digit pass by its height.
    return word.GetQuality() >= MinLabelQuality && std::max(rect.Width(), rect.Height()) >= textHeight / 4 &&
        areaRect.IncludesRect(rect) && IsObjectInsideRegion(word, *area);
}

// Answers the mean over the nearest words; well read ones count more.
int CAxisLocator::calculateLabelsDistance(
    const CWords& words, const CSRect& chartRect, int side, int minDistance) const {
    long long weightsSum = 0;
    long long distancesSum = 0;
    for (const CWordFragment* word : words) {
        const int distance = getDistances(chartRect, word->GetRect(), side).Near;
        // Only words less than about one text height farther than the nearest one count. Words
        // over the chart's side have negative distances, pass this test and pull the mean down.
        if (distance >= textHeight + 1 + minDistance)
            continue;
        // A quality of 1024 weighs 5 and one of 512 weighs 3, so distances of 5 and 13 give (25 +
        // 39) / 8 = 8. The added 1 keeps the sum of weights above zero once any word counts.
        const int weight = DivideRounded(4LL * word->GetQuality().ToInt(), 1024) + 1;
        weightsSum += weight;
        distancesSum += static_cast<long long>(weight) * distance;
    }
    return DivideRounded(distancesSum, weightsSum);
}

bool CAxisLocator::LocateHorizontalAxisLabels(CChart& chart, bool isAbove) const {
    const int side = isAbove ? CS_Top : CS_Bottom;
    const CSRect chartRect = chart.GetRect();
    // A median of -1 means the chart has none, and the text height of the locator stands in.
    const int chartTextHeight = chart.GetMedianTextHeight() != -1 ? chart.GetMedianTextHeight() : textHeight;
    const int top = isAbove ? chartRect.Top - 2 * chartTextHeight : chartRect.Bottom;
    CSRect band = clipToArea(
        {chartRect.Left - textHeight, top, chartRect.Right + textHeight, top + 2 * chartTextHeight}, areaRect);
    if (isClippedBySeparators)
        clipBySeparators(isAbove, band);
    if (band.IsEmpty())
        return false;

    CWords words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), band, words);
    RemoveIf(words, [this](const CWordFragment* word) { return !canBeLabel(*word); });
    const int minDistance = getMinPositiveDistance(words, chartRect, side);
    // This also catches the 32767 of an empty list, for which the mean below would divide by zero.
    if (minDistance >= 2 * chartTextHeight)
        return false;
    const int distance = calculateLabelsDistance(words, chartRect, side, minDistance);
    RemoveIf(words, [&](const CWordFragment* word) {
        const CDistances distances = getDistances(chartRect, word->GetRect(), side);
        // With a text height of 20 and a distance of 8, a label must start within 18 pixels of the
        // chart and end within 28. The second limit drops tall words that start close but reach
        // far out.
        return distances.Near > textHeight / 2 + distance || distances.Far > textHeight + distance;
    });
    return !areWordsOfLineBeside(words, chart, isAbove, distance) && addWordsAsLines(words, chart);
}

// Shrinks the band from its outer edge to the separator, so that the part next to the chart
// remains.
void CAxisLocator::clipBySeparators(bool isAbove, CSRect& band) const {
    Kst::CArray<const CPageSeparator*> separators;
    CollectObjectsIntersectingRect(extractedObjects->GetHorzBlackSeparators(), band, separators);
    CollectObjectsIntersectingRect(extractedObjects->GetHorzDottedSeparators(), band, separators);
    CollectObjectsIntersectingRect(extractedObjects->GetHorzGradientSeparators(), band, separators);
    // Only the top or bottom of the band moves below, so its width and this limit hold for the
    // entire loop.
    const int minOverlap = 2 * band.Width() / 3;
    for (const CPageSeparator* separator : separators) {
        const CSRect& rect = separator->GetRect();
        if (band.IsEmpty())
            return;
        // The test uses the band as already cut, so a separator beyond an earlier cut is skipped
        // and the band can only shrink towards the chart.
        if (rect.Top < band.Top || rect.Bottom > band.Bottom ||
            std::min(rect.Right, band.Right) - std::max(rect.Left, band.Left) < minOverlap)
            continue;
        (isAbove ? band.Top : band.Bottom) = isAbove ? rect.Bottom : rect.Top;
    }
}

// Whether the words above or below the chart belong to its surrounding text, and so are no labels.
bool CAxisLocator::areWordsOfLineBeside(const CWords& words, const CChart& chart, bool isAbove, int distance) const {
    if (lines == nullptr)
        return false;
    const CSRect& chartRect = chart.GetRect();
    // Looks up to three label distances away, within the area. A distance of zero or less leaves
    // no height, and the answer is then no.
    const int top = isAbove ? std::max<int>(chartRect.Top - 3 * distance, areaRect.Top) : chartRect.Bottom;
    const int bottom = isAbove ? chartRect.Top : std::min<int>(chartRect.Bottom + 3 * distance, areaRect.Bottom);
    if (top >= bottom)
        return false;
    CLines linesBeside;
    CollectObjectsIntersectingRect(*lines, {chartRect.Left, top, chartRect.Right, bottom}, linesBeside);
    RemoveIf(
        linesBeside, [](const CLineFragment* line) { return line->GetRect().Width() < 3 * line->GetRect().Height(); });
    const auto getGap = [&chartRect](
                            const CLineFragment* line) { return CalculateVertGap(line->GetRect(), chartRect); };
    // Only the line closest to the chart is judged. If even that one is farther away than the
    // labels, the words are not part of it.
    const auto nearest = std::ranges::min_element(
        linesBeside, [&getGap](const CLineFragment* a, const CLineFragment* b) { return getGap(a) < getGap(b); });
    if (nearest == linesBeside.end() || getGap(*nearest) > distance)
        return false;

    const CLineFragment& line = **nearest;
    const CSRect& lineRect = line.GetRect();
    // A line that sticks out more than three text heights past either end of the chart is taken as
    // surrounding text.
    if (lineRect.Left + 3 * textHeight < chartRect.Left || chartRect.Right < lineRect.Right - 3 * textHeight)
        return true;
    const int gap = getGap(&line);
    // Another line that is closer to this one than the chart is makes the two a paragraph. Lines
    // at the same height are left out, since they may be pieces of one row.
    const bool isInParagraph = std::ranges::any_of(linesBeside, [&](const CLineFragment* other) {
        return other != &line && !OverlapVertically(other->GetRect(), lineRect) &&
            CalculateVertGap(other->GetRect(), lineRect) < gap;
    });
    if (isInParagraph)
        return true;
    // The last case needs all the words to lie in this single line, give or take a point at its
    // ends, and the line to be dense.
    const CSRect lineReach = InflatedRect(lineRect, ConvertPointsToPixels(1, resolution), 0);
    return lineReach.IncludesRect(UniteRects(words)) && isDenseTextLine(line, chartRect);
}

// Whether the line is running text, which has narrow gaps between its words; labels have wide ones.
bool CAxisLocator::isDenseTextLine(const CLineFragment& line, const CSRect& chartRect) const {
    const CSRect& rect = line.GetRect();
    // The line must also be at least two thirds as long as the chart and less than one text height
    // away from it.
    if (3 * std::max(rect.Width(), rect.Height()) < 2 * std::max(chartRect.Width(), chartRect.Height()) ||
        line.GetTextQuality() < MinTextLineQuality || CalculateVertGap(rect, chartRect) >= textHeight)
        return false;
    long long proportionsSum = 0;
    // Whole division rounds each word down, so one of 90 by 20 adds 4. The lower bound of 1 guards
    // against a height of zero.
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
        proportionsSum += word->GetRect().Width() / std::max(1, word->GetRect().Height());
    const int height = line.GetKernelHeight() != -1 ? line.GetKernelHeight() : rect.Height();
    return proportionsSum == 0 || 6 * proportionsSum * height > 5 * rect.Width();
}

// Works like the horizontal search, but the band is exactly as high as the chart, separators do
// not clip it, and the limits on the distance are wider.
bool CAxisLocator::LocateVerticalAxisLabels(CChart& chart, bool isLeft) const {
    const int side = isLeft ? CS_Left : CS_Right;
    const CSRect chartRect = chart.GetRect();
    const int left = isLeft ? chartRect.Left - 2 * textHeight : chartRect.Right;
    const CSRect band = clipToArea({left, chartRect.Top, left + 2 * textHeight, chartRect.Bottom}, areaRect);
    if (band.IsEmpty())
        return false;

    CWords words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), band, words);
    RemoveIf(words, [&](const CWordFragment* word) {
        // A word that lies mostly outside the band is dropped, such as a long one that only ends
        // there.
        return IntersectRects(word->GetRect(), band).Area() < word->GetRect().Area() / 2 || !canBeLabel(*word);
    });
    const int minDistance = getMinPositiveDistance(words, chartRect, side);
    if (minDistance > band.Width())
        return false;
    const int distance = calculateLabelsDistance(words, chartRect, side, minDistance);
    RemoveIf(words, [&](const CWordFragment* word) {
        const CDistances distances = getDistances(chartRect, word->GetRect(), side);
        return distances.Near > textHeight + distance || distances.Far > 2 * textHeight + distance;
    });
    return !areWordsOfLongLine(words, chartRect) && addWordsAsLines(words, chart);
}

// Refuses words crossed by a horizontal line at least ten times as wide as high that leaves the
// common rectangle of words and chart, as a line of body text beside the chart would.
bool CAxisLocator::areWordsOfLongLine(const CWords& words, const CSRect& chartRect) const {
    if (lines == nullptr || words.IsEmpty())
        return false;
    const CSRect wordsRect = UniteRects(words);
    const CSRect wholeRect = UniteRects(wordsRect, chartRect);
    CLines linesBeside;
    CollectObjectsIntersectingRect(*lines, wordsRect, linesBeside);
    return std::ranges::any_of(linesBeside, [&wholeRect](const CLineFragment* line) {
        const CSRect& rect = line->GetRect();
        return !line->IsVertical() && !wholeRect.IncludesRect(rect) && rect.Width() >= 10 * rect.Height();
    });
}

}
