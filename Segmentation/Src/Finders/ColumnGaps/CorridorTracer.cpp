/*
 * Follows a strip of white between words up and down a rectangle, near a given x, and records it
 * as a line of points. Tracing starts either from a white separator or from the best gap found by
 * probing the top, middle and bottom words. Each step gathers the words around a row, sums their
 * weights per column of pixels and looks for white that continues the last gap. The words must be
 * sorted by their tops, as both the search and the windows rely on it. Traces add their points to
 * the shared line, which runs from top to bottom, and pull in the shared top or bottom where the
 * white closes.
 */
#include "CorridorTracer.h"

#include <algorithm>
#include <Histogram.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// The weight from which coverage is taken as sure text that white cannot pass.
constexpr int MaxWeight = 4;
constexpr CQuality GoodTextQuality = 921;

}

// The window holds three lines of text with the gaps between them: a text height of 30 and a line
// gap of 10 give 110. At least two words are needed, because TraceFromWhiteSeparator starts from
// two different ones.
CCorridorTracer::CCorridorTracer(const CSRect& rect, int x, const Kst::CArray<CWordFragment*>& words,
    const CPageTextMeasures& measures, bool hasWideSpacing)
    : rect(rect),
      x(x),
      words(words),
      wordGap(measures.WordGap),
      hasWideSpacing(hasWideSpacing),
      windowHeight(3 * measures.TextHeight + 2 * measures.LineGap),
      minGap(measures.WordGap / 4),
      top(rect.Top),
      bottom(rect.Bottom) {
    Kst::Check(words.Size() >= 2);
}

void CCorridorTracer::TraceFromWhiteSeparator(const CWhiteSeparator& separator) {
    const int margin = hasWideSpacing ? 3 * wordGap / 2 : wordGap;
    const int left = separator.GetLeft();
    const int right = separator.GetRight();
    // The white may stray past the separator by the margin and past x by twice that, but not out
    // of the rectangle. For a separator from 500 to 540, x at 510 and a margin of 20, the bounds
    // are 470 and 560.
    const CShortInterval bounds(std::max<int>(rect.Left, std::min(left - margin, x - 2 * margin)),
        std::min<int>(rect.Right, std::max(right + margin, x + 2 * margin)));
    const CShortInterval start(std::max<int>(left, bounds.Begin), std::min<int>(right, bounds.End));

    int last = findWord(std::min<int>(separator.GetBottom(), bottom));
    int first = std::min(findWord(std::max<int>(separator.GetTop(), top)), last);
    // The separator begins and ends at the same word, so a neighbour is taken as the other start:
    // the word before if the separator's middle lies above this word or no word follows, else the
    // one after. As there are at least two words, the neighbour exists.
    if (first == last) {
        const int middle = (separator.GetTop() + separator.GetBottom()) / 2;
        if (last == words.Size() - 1 || (last >= 1 && middle < getWordTop(last)))
            first = last - 1;
        else
            last = first + 1;
    }
    // One trace goes up from the first word, the other down from the last. The stretch between
    // them is not examined, as the separator itself covers it.
    trace(first, start, bounds, false);
    trace(last, start, bounds, true);
}

// Looks for the gap in the middle, at the top and at the bottom, and follows the widest one up and down.
void CCorridorTracer::TraceFromWidestGap() {
    const int lastWord = words.Size() - 1;
    const CProbe topProbe = probe(0);
    const CProbe middleProbe = probe(words.Size() / 2);
    const CProbe bottomProbe = probe(lastWord);
    const CProbe& outerProbe = chooseOuterProbe(topProbe, bottomProbe);

    const auto containsX = [this](const CShortInterval& gap) { return gap.Begin <= x && x < gap.End; };
    // Every pixel of distance from x costs two pixels of width: a gap of 40 that begins 10 to the
    // right of x scores 20, no better than one of 20 right beside x.
    const auto getScore = [this](const CShortInterval& gap) { return gap.Length() - 2 * getDistance(gap); };
    const CShortInterval& middleGap = middleProbe.Gap;
    const CShortInterval& outerGap = outerProbe.Gap;
    // A middle gap that holds x wins outright. Otherwise it wins if there is no outer gap, or if
    // the outer one does not hold x either and scores no higher.
    const bool isMiddleBest = !middleGap.IsEmpty() &&
        (containsX(middleGap) || outerGap.IsEmpty() ||
            (!containsX(outerGap) && getScore(middleGap) >= getScore(outerGap)));

    if (isMiddleBest) {
        const int index = (middleProbe.Window.First + middleProbe.Window.Last) / 2;
        const CShortInterval upperBounds = getBounds(middleGap, topProbe.Gap);
        // The start has to lie inside the bounds of both traces, or the check in findGapNear
        // fails. The lower bounds are therefore built around the fitted start.
        const CShortInterval start = fitGap(middleGap, upperBounds);
        trace(index, start, upperBounds, false);
        trace(index, start, getBounds(start, bottomProbe.Gap), true);
    } else if (!outerGap.IsEmpty() && &outerProbe == &topProbe) {
        const CShortInterval bounds = getBounds(topProbe.Gap, bottomProbe.Gap);
        trace(0, fitGap(topProbe.Gap, bounds), bounds, true);
    } else if (!outerGap.IsEmpty()) {
        const CShortInterval bounds = getBounds(bottomProbe.Gap, topProbe.Gap);
        trace(lastWord, fitGap(bottomProbe.Gap, bounds), bounds, false);
        // The trace begins at the top of the last word; this stretches the line to the bottom of
        // that word.
        if (line.Size() >= 2)
            line.Last().Y = std::max<short>(line.Last().Y, words.Last()->GetBottom());
    }
}

int CCorridorTracer::getWordTop(int index) const {
    return words[index]->GetTop();
}

// Answers the first word at or below the row, else the last one; of several words at the row itself any.
int CCorridorTracer::findWord(int y) const {
    // The search needs words sorted by top. `high` begins at the last index and not past it, so
    // the answer is a valid index even when all words lie above the row.
    int low = 0;
    int high = words.Size() - 1;
    while (low < high) {
        const int middle = (low + high) / 2;
        if (getWordTop(middle) == y)
            return middle;
        if (getWordTop(middle) < y)
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

CCorridorTracer::CWindow CCorridorTracer::getWindow(int index) const {
    const int lastWord = words.Size() - 1;
    CWindow window = {index, index};
    // Grows by a word at both ends until the height between the bottom of the first and the top of
    // the last reaches the window height. At an end of the list only the other side goes on
    // growing.
    while ((window.First > 0 || window.Last < lastWord) &&
        getWordTop(window.Last) - words[window.First]->GetBottom() < windowHeight) {
        window.Last = std::min(window.Last + 1, lastWord);
        window.First = std::max(window.First - 1, 0);
    }
    return window;
}

int CCorridorTracer::getWeight(const CWordFragment& word) const {
    const CRasterObjectInfo* const raster = word.GetRasterInfo();
    const int blackPixels = raster != nullptr ? raster->BlackPixels : -1;
    // A poor speck weighs nothing, so white runs through it: with a word gap of 20, that is fewer
    // than 25 black pixels. Without raster data the count is -1, and neither test of pixels can
    // succeed.
    if (word.GetQuality() < GoodTextQuality) {
        if (raster != nullptr && blackPixels < wordGap * wordGap / 16)
            return 0;
        if (word.GetSecondQuality() > 512)
            return 1;
    }
    // Much ink is sure text whatever the quality, except for the poor words already answered
    // above.
    if (blackPixels > 2 * wordGap * wordGap)
        return MaxWeight;
    // The added one keeps even a word of the lowest quality from counting as white; a quality of
    // 0.9 gives 3 + 1, the full weight.
    return Round(word.GetQuality().ToDouble() * 3) + 1;
}

// Counts the words over each column of pixels, the bounds included.
void CCorridorTracer::calculateCoverage(
    const CWindow& window, const CShortInterval& bounds, CCoverage& coverage) const {
    coverage.DeleteAll();
    // One column more than the bounds hold, since a word that reaches the right bound ends at
    // index `Length()`. The array is reused from window to window, so it is emptied first.
    coverage.SetSize(bounds.Length() + 1);
    for (int i = window.First; i <= window.Last; i++) {
        const CSRect& word = words[i]->GetRect();
        if (word.Right <= bounds.Begin || word.Left >= bounds.End)
            continue;
        const int weight = getWeight(*words[i]);
        // Only the changes are noted, and the running sum below turns them into coverage. With
        // bounds from 100 to 200, a word of weight 3 from 120 to 150 adds 3 at 20 and takes it off
        // at 50, so columns 20 to 49 hold 3.
        coverage[std::max(word.Left, bounds.Begin) - bounds.Begin] += weight;
        coverage[std::min(word.Right, bounds.End) - bounds.Begin] -= weight;
    }
    AccumulateInPlace(coverage.GetPtr(), 0, coverage.Size());
}

// Answers the widest stretch that no word covers; `begin` is the x of the first column of pixels.
CShortInterval CCorridorTracer::findWidestGap(const CCoverage& coverage, int begin) const {
    int bestEnd = 0;
    int bestWidth = 0;
    int width = 0;
    for (int i = 0; i < coverage.Size(); i++) {
        width = coverage[i] == 0 ? width + 1 : 0;
        // A gap must be wider than `minGap`, and of equally wide ones the leftmost stays. If none
        // is found, both values remain 0 and the answer is an empty interval at `begin`.
        if (width > std::max(minGap, bestWidth)) {
            bestWidth = width;
            bestEnd = i + 1;
        }
    }
    return {begin + bestEnd - bestWidth, begin + bestEnd};
}

// Answers the white that goes on from a gap beside it; empty when it closes.
CShortInterval CCorridorTracer::findGapNear(const CCoverage& coverage, int begin, const CShortInterval& gap) const {
    const int lastColumn = coverage.Size() - 1;
    const int gapStart = gap.Begin - begin;
    const int gapEnd = gap.End - begin;
    Kst::Check(0 <= gapStart && gapEnd <= lastColumn);

    int start = FindFirstEqual(coverage.GetPtr(), gapStart, gapEnd, 0);
    if (start == gapEnd)
        return {};
    // Where the left edge is still white, the gap may widen to the left; otherwise it starts at
    // the first white column inside the old gap. The right edge is handled likewise below.
    if (start == gapStart) {
        start = std::max(start, 1);
        while (start > 1 && coverage[start - 1] == 0)
            start--;
    }
    int end = gapEnd;
    while (end > gapStart && coverage[end] != 0)
        end--;
    if (end == gapStart)
        return {};
    if (end == gapEnd) {
        while (end < lastColumn && coverage[end] == 0)
            end++;
    }
    if (end - start < minGap)
        return {};

    // Something that surely is text stands between.
    if (std::any_of(coverage.begin() + start, coverage.begin() + end, [](int weight) { return weight >= MaxWeight; })) {
        CCoverage inner = coverage;
        std::fill(inner.begin(), inner.begin() + start, 1);
        std::fill(inner.begin() + end, inner.end(), 1);
        return findWidestGap(inner, begin);
    }
    return {begin + start, begin + end};
}

// Cuts a gap to the bounds, and on its left when it is too wide.
CShortInterval CCorridorTracer::fitGap(const CShortInterval& gap, const CShortInterval& bounds) const {
    if (gap.IsEmpty())
        return {};
    // The right edge stays and the left one moves: a gap from 100 to 200 with a largest width of
    // 40 becomes 160 to 200.
    const int maxWidth = std::min(2 * GetCorridorWidth(wordGap, hasWideSpacing) / 3, bounds.Length());
    const int right = std::min(gap.End, bounds.End);
    const int left = std::max<int>(std::max(gap.Begin, bounds.Begin), right - maxWidth);
    return left < right ? CShortInterval(left, right) : CShortInterval();
}

CCorridorTracer::CProbe CCorridorTracer::probe(int index) const {
    const int reach = GetCorridorWidth(wordGap, hasWideSpacing) / 2;
    const CShortInterval bounds(std::max<int>(rect.Left, x - reach), std::min<int>(rect.Right, x + reach));
    const CWindow window = getWindow(index);
    CCoverage coverage;
    calculateCoverage(window, bounds, coverage);
    // Fitting also cuts off the extra last column of the coverage, which findWidestGap may have
    // counted as white.
    return {window, fitGap(findWidestGap(coverage, bounds.Begin), bounds)};
}

// The columns of pixels that the white may take on its way from a gap towards another one, which may be empty.
CShortInterval CCorridorTracer::getBounds(const CShortInterval& gap, const CShortInterval& otherGap) const {
    // With x at 500, a word gap of 20 and a gap from 510 to 530, the bounds are 460 and 550.
    // Another gap from 600 to 620 changes them to 480 and 640, so that the white can reach it.
    int left = std::min(x - 2 * wordGap, gap.Begin - wordGap);
    int right = std::max(x + 2 * wordGap, gap.End + wordGap);
    if (!otherGap.IsEmpty()) {
        left = std::min<int>(x, std::min(gap.Begin, otherGap.Begin)) - wordGap;
        right = std::max<int>(x, std::max(gap.End, otherGap.End)) + wordGap;
    }
    return {std::max<int>(rect.Left, left), std::min<int>(rect.Right, right)};
}

int CCorridorTracer::getDistance(const CShortInterval& gap) const {
    // Would be negative for an x inside the gap, so callers first rule that case out.
    return x < gap.Begin ? gap.Begin - x : x - gap.End;
}

const CCorridorTracer::CProbe& CCorridorTracer::chooseOuterProbe(
    const CProbe& topProbe, const CProbe& bottomProbe) const {
    const CShortInterval& topGap = topProbe.Gap;
    const CShortInterval& bottomGap = bottomProbe.Gap;
    // With both gaps empty the top probe is returned, and its empty gap tells the caller that
    // there is nothing to trace. The answer refers to one of the arguments, whose addresses the
    // caller compares.
    if (topGap.IsEmpty() || bottomGap.IsEmpty())
        return bottomGap.IsEmpty() ? topProbe : bottomProbe;
    const bool isInTop = topGap.Begin <= x && x < topGap.End;
    const bool isInBottom = bottomGap.Begin <= x && x < bottomGap.End;
    if (isInTop != isInBottom)
        return isInTop ? topProbe : bottomProbe;
    if (isInTop)
        return bottomGap.Length() < topGap.Length() ? topProbe : bottomProbe;
    const int topScore = topGap.Length() - 2 * getDistance(topGap);
    const int bottomScore = bottomGap.Length() - 2 * getDistance(bottomGap);
    return bottomScore < topScore ? topProbe : bottomProbe;
}

// Follows the white up or down from a word, one window of words after the other.
void CCorridorTracer::trace(int index, const CShortInterval& start, const CShortInterval& bounds, bool isDown) {
    Kst::CArray<CSPoint> newPoints;
    CShortInterval corridor = start; // what the line keeps to since its last bend
    CShortInterval gap = start;
    int y = getWordTop(index);
    int bendY = y;
    CCoverage coverage;
    // Stops a window short of the end; from there the line runs straight on.
    while (isDown ? y < bottom - windowHeight : top + windowHeight <= y) {
        const CWindow window = getWindow(index);
        calculateCoverage(window, bounds, coverage);
        // The gap can be empty here only in the first round, when the start was; later an empty
        // one ends the loop.
        gap = fitGap(
            gap.IsEmpty() ? findWidestGap(coverage, bounds.Begin) : findGapNear(coverage, bounds.Begin, gap), bounds);
        if (gap.IsEmpty()) {
            (isDown ? bottom : top) = y;
            break;
        }
        // Moves on to the edge of the window, yet by at least one word, so the loop always
        // advances.
        index = isDown ? std::max(index + 1, window.Last) : std::min(index - 1, window.First);
        if (index < 0 || index >= words.Size())
            break;
        const int previousY = y;
        y = getWordTop(index);
        const bool isJumpLeft = gap.End < corridor.Begin;
        const bool isJumpRight = corridor.End < gap.Begin;
        if (isJumpLeft || isJumpRight) {
            // If the last bend was at this very row, the corridor has no height and gets no
            // points.
            if (bendY != previousY) {
                // The finished part slants towards the jump: a corridor from 500 to 520 followed
                // by a gap further left runs from 520 at the bend to 500 at the previous row. The
                // next part begins at that same row.
                newPoints.Add({isJumpLeft ? corridor.End : corridor.Begin, bendY});
                newPoints.Add({isJumpLeft ? corridor.Begin : corridor.End, previousY});
            }
            bendY = previousY;
            corridor = gap;
        } else {
            // As long as the gaps overlap, the corridor shrinks to what they share, so one
            // straight line fits them all.
            corridor = {std::max(corridor.Begin, gap.Begin), std::min(corridor.End, gap.End)};
        }
    }
    const int middleX = (corridor.Begin + corridor.End) / 2;
    // Where the white closed, the line ends at that row; otherwise it goes on to the border.
    const int endY = gap.IsEmpty() ? y : isDown ? bottom : top;
    newPoints.Add({middleX, bendY});
    if (endY != bendY)
        newPoints.Add({middleX, endY});

    if (isDown) {
        line.Append(newPoints);
    } else {
        // Points of an upward trace come from bottom to top. They are reversed and put before the
        // present ones to keep the line in order.
        std::reverse(newPoints.begin(), newPoints.end());
        newPoints.Append(line);
        line = std::move(newPoints);
    }
}

}
