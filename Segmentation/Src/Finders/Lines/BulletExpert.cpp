/*
 * Finds and rates columns of bullets at the left of text lines. One way in rates a dotted
 * separator whose dots may really be bullets, and the other searches the left part of a region for
 * bullet-like words and dots. Both sort the marks by top and then require that each stands beside
 * a line of its own and that all are about the same size. Only the first way also considers the
 * column's position between the line and its left neighbour.
 */
#include "Finders/Lines/BulletExpert.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// In text heights.
constexpr int MarksZoneWidth = 2;
constexpr int TextZoneWidth = 3;

constexpr CQuality MaxTextQuality = 341;
constexpr CQuality MinNoiseQuality = 716;
constexpr CQuality ColumnThreshold = 512;
constexpr CQuality FarFromLineQuality = 614;
constexpr CQuality NoWhiteGapQuality = 921;

constexpr int MaxCoordinate = 32767;

int getMiddle(int from, int to) {
    return (from + to) / 2;
}

// Answers columns of the region, `from` and `to` counted from its left edge.
CSRect getZone(const CSRect& region, int from, int to) {
    // Both sides are capped at the largest signed 16-bit value. For a region that starts at 32700,
    // an offset of 100 gives 32767 instead of 32800. The zone is not cut at the right side of the
    // region, so it can reach beyond a narrow one.
    return {std::min(region.Left + from, MaxCoordinate), region.Top, std::min(region.Left + to, MaxCoordinate),
        region.Bottom};
}

Kst::CArray<const CWordFragment*> getWordsByTop(const CWordFragments& words, const CSRect& rect) {
    Kst::CArray<const CWordFragment*> result;
    CollectObjectsIntersectingRect(words, rect, result);
    result.QuickSort([](const CWordFragment* a, const CWordFragment* b) { return a->GetTop() < b->GetTop(); });
    return result;
}

void sortByTop(Kst::CArray<CSRect>& marks) {
    marks.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
}

// Compares the gap between the largest and the smallest size with the mean. Sizes of 9, 10 and 11
// have a mean of 10 and a spread of 2, just where the ramp from 2 to 5 begins. The list must not
// be empty, as the count divides the sum.
CQuality calculateUniformity(const Kst::CArray<int>& sizes) {
    const int* const values = sizes.GetPtr();
    const int count = sizes.Size();
    const int mean = static_cast<int>(CalculateSum(values, 0, count) / count);
    const int spread = values[FindMaxIndex(values, 0, count)] - values[FindMinIndex(values, 0, count)];
    return FallingQuality(spread, {mean / 5, mean / 2});
}

}

CBulletExpert::CBulletExpert(IExtractedObjects* extractedObjects, int textHeight)
    : extractedObjects(extractedObjects), textHeight(textHeight) {
    Kst::Check(extractedObjects != nullptr && textHeight > 0);
}

CBulletExpert::~CBulletExpert() = default;

// An empty neighbour means that there is none. Otherwise it must lie to the left of the candidate,
// and the line to the right: the overlap tests leave the sides open, but isCloserToLine checks
// them.
CQuality CBulletExpert::CalculateBulletQuality(const CDottedSeparator& candidate, const CSRect& neighbourRect,
    const CWordFragments& words, const CSRect& lineRect) const {
    Kst::Check(!lineRect.IsEmpty());
    const CSRect& candidateRect = candidate.GetRect();
    if (!candidate.IsVertical() || OverlapHorizontally(candidateRect, lineRect))
        return CQuality::WorstQuality;
    if (!neighbourRect.IsEmpty() && OverlapHorizontally(candidateRect, neighbourRect))
        return CQuality::WorstQuality;

    CMarks marks;
    collectDots(candidate, marks);
    if (marks.IsEmpty())
        return CQuality::WorstQuality;
    sortByTop(marks);
    const int lineStart = std::min(TextZoneWidth * textHeight, lineRect.Width());
    return calculateMarksQuality(neighbourRect, lineRect, marks, getWordsByTop(words, getZone(lineRect, 0, lineStart)));
}

// The search appends to the list and leaves rejected marks in it, so the list is cleared both
// before the search and after a failed one.
void CBulletExpert::FindBulletMarks(const CSRect& regionRect, Kst::CArray<CSRect>& marks) const {
    marks.DeleteAll();
    if (!findBulletColumn(regionRect, 1, marks))
        marks.DeleteAll();
}

bool CBulletExpert::HasBulletColumn(const CSRect& regionRect, int minMarksCount) const {
    CMarks marks;
    return findBulletColumn(regionRect, minMarksCount, marks);
}

// At a text height of 30 a word of 10 by 30 passes, while one of 9 by 30 is too thin and one 31
// high too large. It must also rate poorly as text, so that real short words are not taken for
// bullets.
bool CBulletExpert::IsBulletLikeWord(const CWordFragment& word) const {
    const auto [shorter, longer] = std::minmax({word.GetRect().Width(), word.GetRect().Height()});
    return longer <= textHeight && 3 * shorter >= textHeight && word.GetQuality() <= MaxTextQuality &&
        word.GetSecondQuality() >= MinNoiseQuality;
}

void CBulletExpert::collectDots(const CDottedSeparator& separator, CMarks& marks) {
    if (separator.GetDots() == nullptr)
        return;
    Kst::CArray<const CRasterComponent*> dots;
    CollectObjectsIntersectingRect(*separator.GetDots(), separator.GetRect(), dots);
    for (const CRasterComponent* dot : dots)
        marks.Add(IntersectRects(dot->GetRect(), separator.GetRect())); // a dot may stick out by a pixel
}

// A dotted separator that merely touches the zone hands over all its dots, including those outside
// the zone.
void CBulletExpert::collectBulletMarks(const CSRect& zone, CMarks& marks) const {
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), zone, words);
    for (const CWordFragment* word : words) {
        if (IsBulletLikeWord(*word))
            marks.Add(word->GetRect());
    }
    Kst::CArray<const CDottedSeparator*> separators;
    CollectObjectsIntersectingRect(extractedObjects->GetVertDottedSeparators(), zone, separators);
    for (const CDottedSeparator* separator : separators)
        collectDots(*separator, marks);
}

// At a text height of 20 the marks are sought in the first 40 of the region and the words in the
// 60 after that. At least one mark is needed even if the minimum count is zero. The marks stay in
// the list whatever the result.
bool CBulletExpert::findBulletColumn(const CSRect& regionRect, int minMarksCount, CMarks& marks) const {
    const int marksWidth = MarksZoneWidth * textHeight;
    collectBulletMarks(getZone(regionRect, 0, marksWidth), marks);
    if (marks.IsEmpty() || marks.Size() < minMarksCount)
        return false;
    sortByTop(marks);
    const CSRect textZone = getZone(regionRect, marksWidth, marksWidth + TextZoneWidth * textHeight);
    const CWordPtrs words = getWordsByTop(extractedObjects->GetWordFragments(), textZone);
    return calculateLineCorrespondence(marks, words) * calculateSizeUniformity(marks) > ColumnThreshold;
}

CQuality CBulletExpert::calculateMarksQuality(
    const CSRect& neighbourRect, const CSRect& lineRect, const CMarks& marks, const CWordPtrs& words) const {
    const CQuality quality = calculateLineCorrespondence(marks, words) * calculateSizeUniformity(marks);
    // Stopping here also spares the position test, which has its own demands on how the rectangles
    // lie.
    if (quality == CQuality::WorstQuality)
        return CQuality::WorstQuality;
    return calculatePositionQuality(marks, lineRect, neighbourRect) * quality;
}

CQuality CBulletExpert::calculateSizeUniformity(const CMarks& marks) {
    Kst::CArray<int> widths;
    Kst::CArray<int> heights;
    for (const CSRect& mark : marks) {
        widths.Add(mark.Width());
        heights.Add(mark.Height());
    }
    return calculateUniformity(widths) * calculateUniformity(heights);
}

// Rates whether each mark stands beside a line of its own: the words beside it must not reach into those beside the
// mark before. Both lists are in the order of the tops.
CQuality CBulletExpert::calculateLineCorrespondence(const CMarks& marks, const CWordPtrs& words) {
    int firstWord = 0;
    CShortInterval previousSpan;
    for (const CSRect& mark : marks) {
        CShortInterval span;
        bool hasWord = false;
        // Gathers the vertical span of all words level with the mark. The flag is needed because
        // the first word must set the span, not be merged with its initial value.
        for (int i = firstWord; i < words.Size(); i++) {
            const CSRect& word = words[i]->GetRect();
            if (OverlapVertically(word, mark)) {
                span.Begin = hasWord ? std::min(span.Begin, word.Top) : word.Top;
                span.End = hasWord ? std::max(span.End, word.Bottom) : word.Bottom;
                hasWord = true;
            } else if (getMiddle(word.Top, word.Bottom) > getMiddle(mark.Top, mark.Bottom)) {
                // The words come by top, so the search for the next mark can start here instead of
                // at the beginning.
                firstWord = i;
                break;
            }
        }
        // Words at 8 to 24 and 38 to 54 beside two marks give separate spans, which is fine. A
        // single word from 8 to 54 beside both gives the same span twice, so the marks share a
        // line and the column is rejected. Spans that only touch do not count as shared.
        const bool isSameLine =
            !previousSpan.IsEmpty() && span.Begin < previousSpan.End && previousSpan.Begin < span.End;
        if (!hasWord || isSameLine)
            return CQuality::WorstQuality;
        previousSpan = span;
    }
    return CQuality::BestQuality;
}

CQuality CBulletExpert::calculatePositionQuality(
    const CMarks& marks, const CSRect& lineRect, const CSRect& neighbourRect) const {
    if (neighbourRect.IsEmpty())
        return CQuality::BestQuality;
    const CSRect marksRect = UniteRects(marks);
    Kst::Check(!marksRect.IsEmpty());
    // A poor position lowers the rating but does not rule the column out: 614 of 1024 keeps about
    // 0.6 of it, and a missing white gap still keeps about 0.9.
    if (!isCloserToLine(marksRect, neighbourRect, lineRect))
        return FarFromLineQuality;
    return hasWhiteSeparatorBefore(marksRect, lineRect) ? CQuality::BestQuality : NoWhiteGapQuality;
}

bool CBulletExpert::isCloserToLine(const CSRect& marksRect, const CSRect& neighbourRect, const CSRect& lineRect) {
    Kst::Check(neighbourRect.Right <= marksRect.Left && marksRect.Right <= lineRect.Left);
    // With a neighbour ending at 100, marks from 130 to 140 and a line starting at 160, the middle
    // is 135 and 25 < 35 holds. Equal distances count as not closer.
    const int middle = getMiddle(marksRect.Left, marksRect.Right);
    return lineRect.Left - middle < middle - neighbourRect.Right;
}

// Whether white space runs between the marks and the line, along all marks.
bool CBulletExpert::hasWhiteSeparatorBefore(const CSRect& marksRect, const CSRect& lineRect) const {
    if (OverlapHorizontally(marksRect, lineRect))
        return false;
    Kst::CArray<const CWhiteSeparator*> separators;
    CollectObjectsIntersectingRect(extractedObjects->GetVertWhiteSeparators(),
        {marksRect.Right, marksRect.Top, lineRect.Left, marksRect.Bottom}, separators);
    // One separator alone must cover the full height of the marks and fit into the gap; several
    // shorter ones do not add up.
    return std::ranges::any_of(separators, [&](const CWhiteSeparator* separator) {
        const CSRect& rect = separator->GetRect();
        return rect.Top <= marksRect.Top && rect.Bottom >= marksRect.Bottom && OverlapVertically(rect, lineRect) &&
            rect.Left >= marksRect.Right && rect.Right <= lineRect.Left;
    });
}

}
