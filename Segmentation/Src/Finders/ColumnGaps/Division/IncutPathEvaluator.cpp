/*
 * Sorts the two words of each edge on a path into incut and column text, and uses that to reject
 * or score the path. IsPassable is the quick test and looks only at cuts. Evaluate goes on to
 * refuse a word found on both sides, lets bad cuts and doubtful words share one small allowance,
 * and then compares the height of the text facing the incut with the usual text height. Each stage
 * may end the judgement, and the score is written only when all of them pass. Nothing is stored
 * between calls.
 */
#include "IncutPathEvaluator.h"

#include "DivisionWord.h"
#include <algorithm>
#include <climits>
#include <Histogram.h>
#include <IntervalTools.h>
#include <Rational.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

// Evaluate spends this on bad cuts and doubtful words together: one bad cut leaves room for one
// doubtful word. The odd words in rateText are held against the same number, but counted apart.
constexpr int MaxFaults = 2;
constexpr int CostOfBadCut = 300;
constexpr int CostOfDoubtfulNeighbour = 200;
constexpr int CostOfOddWord = 30;

// Whether the first of two words with common rows stands left of the other. Where their shapes reach into each other
// the first common row decides.
bool isLeftOf(const CDivisionWord& a, const CDivisionWord& b) {
    // Without common columns the left edges settle it. Only words whose rectangles interlock need
    // the look at their rows.
    if (OverlapHorizontally(a.GetRect(), b.GetRect())) {
        const Kst::CPtr<Image::IRegion> regionA = a.GetRegion();
        const Kst::CPtr<Image::IRegion> regionB = b.GetRegion();
        const int bottom = std::min(a.GetRect().Bottom, b.GetRect().Bottom);
        for (int y = std::max(a.GetRect().Top, b.GetRect().Top); y < bottom; y++) {
            const Image::CRleRun& runA = *regionA->GetRowRuns(y);
            const Image::CRleRun& runB = *regionB->GetRowRuns(y);
            // A row where either word has no run tells nothing, so the search goes on to the next
            // one. If no common row has runs of both words, the left edges decide after all.
            if (runA != Image::RleRowEnd && runB != Image::RleRowEnd)
                return runA.Start < runB.Start;
        }
    }
    return a.GetRect().Left < b.GetRect().Left;
}

}

// Whether the first word of the edge is that of the incut. A left boundary runs down with the incut on its left, so one
// that turns to the left has it above.
bool CIncutPathEvaluator::isIncutWordFirst(const CDivisionGraphEdge& edge) const {
    const CDivisionWord& first = *edge.GetFirstWord();
    const CDivisionWord& second = *edge.GetSecondWord();
    const CSPoint& from = edge.GetFirstNode()->GetPoint();
    const CSPoint& to = edge.GetSecondNode()->GetPoint();
    // Words in common rows stand side by side, so the direction of the edge does not matter. For a
    // left boundary the left word is the incut's, and comparing with isRightBoundary turns that
    // round for a right one.
    if (OverlapVertically(first.GetRect(), second.GetRect()))
        return isLeftOf(first, second) != isRightBoundary;
    const bool isSteep = std::abs(from.X - to.X) <= std::abs(from.Y - to.Y);
    // Words that share neither rows nor columns lie diagonally. A steep edge still parts them as
    // left and right, but where it runs up instead of down the sides change places.
    if (isSteep && !OverlapHorizontally(first.GetRect(), second.GetRect())) {
        const bool isFirstLeft = first.GetRect().Left < second.GetRect().Left;
        return (isFirstLeft != isRightBoundary) == (from.Y < to.Y);
    }
    // What remains is one word above the other, or a flat edge. On a right boundary an edge that
    // turns to the right has the incut above: with the first word on top, both sides of the
    // comparison are false, so the first word is the incut's. A vertical edge counts as one that
    // turns to the right.
    const bool isFirstAbove = first.GetRect().Top < second.GetRect().Top;
    return (isFirstAbove != isRightBoundary) == (to.X < from.X);
}

const CDivisionWord& CIncutPathEvaluator::GetIncutWord(const CDivisionGraphEdge& edge) const {
    return isIncutWordFirst(edge) ? *edge.GetFirstWord() : *edge.GetSecondWord();
}
const CDivisionWord& CIncutPathEvaluator::GetTextWord(const CDivisionGraphEdge& edge) const {
    return isIncutWordFirst(edge) ? *edge.GetSecondWord() : *edge.GetFirstWord();
}

bool CIncutPathEvaluator::IsPassable(const CDivisionPath& path) const {
    return !path.IsEmpty() && countBadCuts(path, false) <= MaxFaults;
}

bool CIncutPathEvaluator::Evaluate(const CDivisionPath& path, int& score) const {
    if (path.IsEmpty())
        return false;
    CWordsSet incutWords, textWords;
    for (const CDivisionGraphEdge* const edge : path) {
        incutWords.Add(&GetIncutWord(*edge));
        textWords.Add(&GetTextWord(*edge));
    }
    // Sides are decided edge by edge, so a winding path can have the same word as incut at one
    // edge and as text at another. Such a path does not part the two.
    for (const CDivisionWord* const word : textWords) {
        if (incutWords.Has(word))
            return false;
    }

    const int badCuts = countBadCuts(path, true);
    if (badCuts > MaxFaults)
        return false;
    // The allowance is lowered instead of adding up the two counts, because countDoubtfulText may
    // return INT_MAX and a sum would overflow.
    const int doubtfulWords = countDoubtfulText(path);
    if (doubtfulWords > MaxFaults - badCuts)
        return false;
    const CCost textCost = rateText(path, textWords);
    if (!textCost.IsAcceptable)
        return false;

    // Sideways moves add up whichever way they go, so a path that swings out and back pays for
    // both. The height is taken between the two ends, and the added 1 keeps the division below
    // from meeting zero.
    int width = 0;
    for (const CDivisionGraphEdge* const edge : path)
        width += std::abs(edge->GetFirstNode()->GetPoint().X - edge->GetSecondNode()->GetPoint().X);
    const int height =
        std::abs(path.First()->GetFirstNode()->GetPoint().Y - path.Last()->GetSecondNode()->GetPoint().Y) + 1;
    // The last term is four times the width over the height, rounded: a width of 60 over a height
    // of 100 gives (240 + 50) / 100 = 2. It mostly decides between paths with equal faults.
    score = -CostOfBadCut * badCuts - CostOfDoubtfulNeighbour * doubtfulWords - textCost.Value -
        (4 * width + height / 2) / height;
    return true;
}

// Counts the places where words that belong together are parted. Beside text much higher than usual less is allowed,
// and a clear cut ends the count.
int CIncutPathEvaluator::countBadCuts(const CDivisionPath& path, bool areTallWordsStrict) const {
    int count = 0;
    for (const CDivisionGraphEdge* const edge : path) {
        // Beside text more than twice the usual height, a penalty of 100 already counts as a bad
        // cut; elsewhere it takes more than 150.
        const bool isStrict = areTallWordsStrict && GetTextWord(*edge).GetBodyHeight() > 2 * measures.TextHeight;
        if (edge->GetPenalty() > (isStrict ? 125 : 200))
            break;
        if (edge->GetPenalty() > (isStrict ? 90 : 150))
            count++;
    }
    return count;
}

// Counts the words of the column that were read badly and may belong to the incut; very near ones are too much.
int CIncutPathEvaluator::countDoubtfulText(const CDivisionPath& path) const {
    const int textHeight = measures.TextHeight;
    int count = 0;
    for (const CDivisionGraphEdge* const edge : path) {
        const CDivisionWord& text = GetTextWord(*edge);
        // With a text height of 20, bodies up to 13 are ignored. For larger ones a gap below 30
        // rejects the path, a gap from 30 to 59 counts as a fault if the body is at most 60, and
        // from 60 on the word is far enough away.
        if (!text.IsDoubtful() || 3 * text.GetBodyHeight() <= 2 * textHeight)
            continue;
        const CSRect& incutRect = GetIncutWord(*edge).GetRect();
        const int gap =
            std::max(CalculateHorzGap(text.GetRect(), incutRect), CalculateVertGap(text.GetRect(), incutRect));
        if (gap < 3 * textHeight / 2)
            return INT_MAX;
        if (gap < 3 * textHeight && text.GetBodyHeight() <= 3 * textHeight)
            count++;
    }
    return count;
}

// Rates whether the text beside an incut looks like the text of the area.
CIncutPathEvaluator::CCost CIncutPathEvaluator::rateText(const CDivisionPath& path, const CWordsSet& textWords) const {
    const int textHeight = measures.TextHeight;
    int oddWords = 0;
    for (const CDivisionWord* const word : textWords)
        oddWords += word->IsDoubtful() && word->GetRect().Height() > textHeight;
    if (oddWords > MaxFaults)
        return {};

    CWords words = collectFacingText(path);
    if (words.IsEmpty())
        return {};
    // The neighbour takes the place of the piece in the array itself. Several pieces may be
    // replaced by the same neighbour, which then weighs once for each of them.
    for (const CDivisionWord*& word : words) {
        if (const CDivisionWord* const neighbour = findLargerNeighbour(*word))
            word = neighbour;
    }
    // Runs backwards because words are deleted on the way. With a text height of 20, a word of
    // kind text with a body above 80 rejects the path, while other words above 50 are only taken
    // out and counted as odd.
    for (int i = words.Size() - 1; i >= 0; i--) {
        const int bodyHeight = words[i]->GetBodyHeight();
        if (words[i]->GetKind() == DWK_Text && bodyHeight > 4 * textHeight)
            return {};
        if (bodyHeight > 5 * textHeight / 2) {
            words.DeleteAt(i);
            oddWords++;
        }
    }
    if (oddWords > MaxFaults)
        return {};
    CCost cost = rateTextHeights(words);
    cost.Value += CostOfOddWord * oddWords;
    return cost;
}

// The column's words in the rows where they stand beside the incut, each once.
CIncutPathEvaluator::CWords CIncutPathEvaluator::collectFacingText(const CDivisionPath& path) const {
    // The first pass finds the rows where text and incut stand side by side, the second takes the
    // words that reach into them. So a word that is itself only above or below the incut is left
    // out unless it shares these rows.
    CShortInterval rows;
    for (const CDivisionGraphEdge* const edge : path) {
        const CSRect& rect = GetTextWord(*edge).GetRect();
        if (OverlapVertically(rect, GetIncutWord(*edge).GetRect()))
            rows = UniteIntervals(rows, {rect.Top, rect.Bottom});
    }
    CWords words;
    for (const CDivisionGraphEdge* const edge : path) {
        const CDivisionWord& word = GetTextWord(*edge);
        if (GetCommonLength(rows, {word.GetRect().Top, word.GetRect().Bottom}) > 0 && words.Find(&word) == -1)
            words.Add(&word);
    }
    return words;
}

// The good text left of a small or badly read piece, which speaks for it. Null: the piece speaks for itself.
const CDivisionWord* CIncutPathEvaluator::findLargerNeighbour(const CDivisionWord& word) const {
    const CSRect& rect = word.GetRect();
    const int textHeight = measures.TextHeight;
    // With a text height of 20, a piece is small below an area of 600. A long one, at least three
    // times as wide as high, passes for a line of its own unless its mark quality is high.
    const bool isSmall = 2 * rect.Area() < 3LL * textHeight * textHeight && word.GetTextQuality() < 819 &&
        (rect.Width() < 3 * rect.Height() || word.GetMarkQuality() > 512);
    CAdjacencyGraphNode* const* const node = isSmall ? adjacency.Find(&word) : nullptr;
    if (node == nullptr)
        return nullptr;
    const CDivisionWord* best = nullptr;
    int bestOverlap = 0;
    for (auto* edge = (*node)->GetFirstOutEdge(); edge != nullptr; edge = (*node)->GetNextOutEdge(edge)) {
        const CDivisionWord* const neighbour = edge->GetSecondNode()->GetWord();
        const CSRect& other = neighbour->GetRect();
        const int overlap = std::min(rect.Bottom, other.Bottom) - std::max(rect.Top, other.Top);
        // As bestOverlap starts at 0, a neighbour must share at least one row with the piece. Only
        // the one with the largest overlap is judged below; if it is not good enough, no other is
        // tried.
        if (other.Right <= rect.Left && rect.Left - other.Right <= 2 * textHeight && overlap > bestOverlap) {
            best = neighbour;
            bestOverlap = overlap;
        }
    }
    const bool isBetter = best != nullptr && best->GetMarkQuality() < 102 && best->GetTextQuality() > 408 &&
        (3 * rect.Area() < best->GetRect().Area() || best->GetTextQuality() > 819);
    return isBetter ? best : nullptr;
}

CIncutPathEvaluator::CCost CIncutPathEvaluator::rateTextHeights(const CWords& words) const {
    const int textHeight = measures.TextHeight;
    // With a text height of 40 and a resolution of 300 this is max(2, 3, 1) = 3, so bodies from 38
    // to 42 pass as usual.
    const int tolerance = std::max({textHeight / 20, measures.Resolution / 100, 1});
    bool hasUsualHeight = false;
    Kst::CArray<CWeightedValue> heights;
    for (const CDivisionWord* const word : words) {
        const int bodyHeight = word->GetBodyHeight();
        hasUsualHeight = hasUsualHeight || std::abs(bodyHeight - textHeight) < tolerance;
        // Long lines weigh more in the median than short words, but within limits: a word of 300
        // by 20 would weigh 15 and gets 10. Badly read words have no say here, though they may
        // still set hasUsualHeight.
        if (word->GetTextQuality() >= 512 && word->GetMarkQuality() < 512)
            heights.Add({bodyHeight, std::clamp(word->GetRect().Width() / word->GetRect().Height(), 1, 10)});
    }
    if (heights.IsEmpty())
        return {};
    const auto [low, high] = std::minmax({textHeight, CalculateWeightedMedian(heights)});
    const int difference = (Kst::rational(3 * high, low) - 1).Round();
    return {2 * high <= 3 * low, (hasUsualHeight ? 0 : 1) + difference};
}

}
