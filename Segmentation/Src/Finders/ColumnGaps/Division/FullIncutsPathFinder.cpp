/*
 * Looks for a way across the text, from the left bound to the right one, that parts a line of text
 * from what lies on the object's side. Positions become depths that grow from the object into the
 * text, so the same comparisons serve text above and below it. FindPath gathers start and end
 * nodes, copies part of the graph into a temporary one and takes the cheapest path from one start
 * after another. The words on both sides of a candidate then decide about it. A sure candidate
 * ends the search; otherwise the widest gap wins.
 */
#include "FullIncutsPathFinder.h"

#include "DivisionWord.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <MemoryManagers.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr CQuality MinTextQuality = 512;
constexpr CQuality MinMarkQuality = 512;

// Divides by the number of nodes, so the list must not be empty; FindPath returns before this
// point if either list is.
int getMeanY(const CDivisionNodes& nodes) {
    long long sum = 0;
    for (const CDivisionGraphNode* const node : nodes)
        sum += node->GetPoint().Y;
    return static_cast<int>(sum / nodes.Size());
}

int getOverlap(const CShortInterval& rows, const CSRect& rect) {
    return GetCommonLength(rows, {rect.Top, rect.Bottom});
}

void addOnce(const CDivisionWord* word, Kst::CArray<const CDivisionWord*>& words) {
    if (words.Find(word) == -1)
        words.Add(word);
}

}

CFullIncutsPathFinder::CFullIncutsPathFinder(const CDivisionGraph& graph, const CDivisionMeasures& measures,
    bool isTextAbove, bool reachesBorder, const CShortInterval& incut)
    : graph(graph), measures(measures), isTextAbove(isTextAbove), reachesBorder(reachesBorder), incut(incut) {
    // The value -1 means not measured. Nearly every threshold below is a multiple of one of these
    // two, and a negative one would turn the comparisons around.
    Kst::Check(measures.TextHeight != -1 && measures.LineGap != -1);
}

int CFullIncutsPathFinder::getDepth(const CDivisionGraphNode& node) const {
    return getDepth(node.GetPoint().Y);
}
// The edge of the word that faces the object: its bottom when the text is above the object, its
// top when it is below. getEnd takes the opposite edge.
int CFullIncutsPathFinder::getBegin(const CDivisionWord& word) const {
    return getDepth(isTextAbove ? word.GetRect().Bottom : word.GetRect().Top);
}
int CFullIncutsPathFinder::getEnd(const CDivisionWord& word) const {
    return getDepth(isTextAbove ? word.GetRect().Top : word.GetRect().Bottom);
}

// Tries the cheapest way across from every place where the path may start, the nearest to the object first.
bool CFullIncutsPathFinder::FindPath(CDivisionPath& path) const {
    // The constructor does not set the bounds, so they must be filled in before this call. At
    // least one needs a path, because calculateStartLimit measures from the ends of those paths.
    Kst::Check(path.IsEmpty() && (!left.Path.IsEmpty() || !right.Path.IsEmpty()));
    Kst::Check(!left.ReachesBorder || !right.ReachesBorder);
    CDivisionNodes starts, ends;
    collectEndNodes(left, true, starts);
    collectEndNodes(right, false, ends);
    if (starts.IsEmpty() || ends.IsEmpty())
        return false;

    // The temporary graph uses this memory, so the manager is declared first and outlives it.
    Kst::CStackManager arena;
    CDivisionGraph searchGraph(&arena);
    CDivisionGraphCopier copier(searchGraph, CD_LeftAlongLines | CD_UpBetweenNeighbours | CD_DownBetweenNeighbours);
    copySearchGraph(calculateSearchRect(starts, ends), copier);
    CDivisionNodes searchStarts, searchEnds;
    MapNodes(starts, copier.GetCopies(), searchStarts);
    MapNodes(ends, copier.GetCopies(), searchEnds);

    const int limit = calculateStartLimit();
    CDivisionPath bestPath;
    int bestScore = INT_MIN;
    for (int i = 0; i < searchStarts.Size(); i++) {
        const int depth = getDepth(*searchStarts[i]);
        // A start just past the limit is still tried if the middle between it and the previous one
        // is within the limit. With a limit of 400, depth 410 after 380 passes (395), but 500
        // after 410 stops the search (455).
        if (depth > limit && (i == 0 || (getDepth(*searchStarts[i - 1]) + depth) / 2 > limit))
            break;
        CDivisionPath candidate;
        CCheapestPathFinder(searchStarts[i]).FindPathToNearest(searchEnds, candidate);
        if (candidate.IsEmpty())
            continue;
        const CVerdict verdict = checkPath(candidate);
        // A sure candidate replaces the best one even if its gap is smaller: a sure 18 beats an
        // unsure 30. Among unsure ones the gap must be strictly wider, so the earlier start wins a
        // tie.
        if (!verdict.IsAccepted || (!verdict.IsSure && verdict.Score <= bestScore))
            continue;
        bestScore = verdict.Score;
        bestPath = std::move(candidate);
        if (verdict.IsSure)
            break;
    }
    // The found path consists of edges of the temporary graph, which dies on return, so it is
    // translated back to the original edges.
    MapPath(bestPath, copier.GetOriginals(), path);
    return !path.IsEmpty();
}

void CFullIncutsPathFinder::collectEndNodes(const CBound& bound, bool isLeft, CDivisionNodes& nodes) const {
    // A side without a path, or whose path comes to the border, may also end on the border next to
    // the object. Those nodes are put before the nodes of the bound itself.
    if (reachesBorder && (bound.Path.IsEmpty() || bound.ReachesBorder)) {
        collectOutermostNodes([this](const CDivisionGraphNode& node) { return getDepth(node); }, nodes);
        for (int i = nodes.Size() - 1; i >= 0; i--) {
            const int x = nodes[i]->GetPoint().X;
            if (x < incut.Begin || incut.End <= x)
                nodes.DeleteAt(i);
        }
        // Left nodes go from right to left and right nodes from left to right, so both lists begin
        // at the inner end.
        nodes.QuickSort([isLeft](const CDivisionGraphNode* a, const CDivisionGraphNode* b) {
            return isLeft ? a->GetPoint().X > b->GetPoint().X : a->GetPoint().X < b->GetPoint().X;
        });
    }

    // Needs a list of its own: collectOutermostNodes compares with what the list already holds and
    // could throw the border nodes away.
    CDivisionNodes boundNodes;
    if (bound.Path.IsEmpty()) {
        const int sign = isLeft ? 1 : -1;
        collectOutermostNodes([sign](const CDivisionGraphNode& node) { return sign * node.GetPoint().X; }, boundNodes);
        boundNodes.QuickSort(
            [this](const CDivisionGraphNode* a, const CDivisionGraphNode* b) { return getDepth(*a) < getDepth(*b); });
    } else {
        // The first node of each edge plus the second node of the last edge gives every node of
        // the path once.
        for (const CDivisionGraphEdge* const edge : bound.Path)
            boundNodes.Add(edge->GetFirstNode());
        boundNodes.Add(bound.Path.Last()->GetSecondNode());
        // With the text above, the end of the path is nearest to the object, so the order is
        // turned round. FindPath relies on this order when it stops at the first start that is too
        // deep.
        if (isTextAbove)
            std::reverse(boundNodes.begin(), boundNodes.end());
    }
    nodes.Append(boundNodes);
}

// All nodes with the smallest key.
template <class TGetKey>
void CFullIncutsPathFinder::collectOutermostNodes(const TGetKey& getKey, CDivisionNodes& nodes) const {
    // A smaller key empties the list and starts it again: keys 5, 3, 3, 4 leave the two nodes with
    // 3. The list must be empty at the call.
    for (auto* node = graph.GetFirstNode(); node != nullptr; node = graph.GetNextNode(node)) {
        const int key = getKey(*node);
        if (!nodes.IsEmpty() && key > getKey(*nodes.First()))
            continue;
        if (!nodes.IsEmpty() && key < getKey(*nodes.First()))
            nodes.DeleteAll();
        nodes.Add(node);
    }
}

CSRect CFullIncutsPathFinder::calculateSearchRect(const CDivisionNodes& starts, const CDivisionNodes& ends) const {
    int leftmost = INT_MAX, rightmost = INT_MIN, highest = INT_MAX, lowest = INT_MIN;
    for (const CDivisionNodes* const nodes : {&starts, &ends}) {
        for (const CDivisionGraphNode* const node : *nodes) {
            highest = std::min<int>(highest, node->GetPoint().Y);
            lowest = std::max<int>(lowest, node->GetPoint().Y);
        }
    }
    for (const CDivisionGraphNode* const node : starts)
        leftmost = std::min<int>(leftmost, node->GetPoint().X);
    for (const CDivisionGraphNode* const node : ends)
        rightmost = std::max<int>(rightmost, node->GetPoint().X);

    const int sideMargin = (rightmost - leftmost) / 10;
    // Seven and a half text heights, 150 for a height of 20, are added on the object's side only.
    // The side deeper in the text is cut at the deeper of the two mean positions.
    const int margin = 15 * measures.TextHeight / 2;
    const int startsY = getMeanY(starts);
    const int endsY = getMeanY(ends);
    Kst::CRect rect(leftmost - sideMargin, highest - margin, rightmost + sideMargin, std::max(startsY, endsY));
    if (isTextAbove) {
        rect.Top = std::min(startsY, endsY);
        rect.Bottom = lowest + 1 + margin;
    }
    return CSRect(rect);
}

// How far from the object the path may start: fifteen lines into the text.
int CFullIncutsPathFinder::calculateStartLimit() const {
    int level = INT_MIN;
    for (const CBound* const bound : {&left, &right}) {
        if (bound->Path.IsEmpty())
            continue;
        const CDivisionGraphEdge& edge = isTextAbove ? *bound->Path.Last() : *bound->Path.First();
        const CDivisionGraphNode& end = isTextAbove ? *edge.GetSecondNode() : *edge.GetFirstNode();
        // Of the two words beside the last edge before the object, the one that begins nearer to
        // it counts. The level is the deepest value over both bounds, so a bound that stops far
        // from the object moves the limit with it.
        const int wordsBegin = std::min(getBegin(*edge.GetFirstWord()), getBegin(*edge.GetSecondWord()));
        level = std::max(level, std::max(getDepth(end), wordsBegin));
    }
    return level + 15 * measures.TextHeight;
}

// Copies the part of the graph that lies between the bounds and near the rectangle.
void CFullIncutsPathFinder::copySearchGraph(const CSRect& rect, CDivisionGraphCopier& copier) const {
    CDivisionNodesSet leftNodes, rightNodes;
    CollectPathNodes(left.Path, leftNodes);
    CollectPathNodes(right.Path, rightNodes);

    Kst::CArray<CDivisionGraphEdge*> leftEdges, rightEdges;
    CollectSideEdges(left.Path, true, leftEdges);
    CollectSideEdges(right.Path, false, rightEdges);

    for (auto* node = graph.GetFirstNode(); node != nullptr; node = graph.GetNextNode(node)) {
        if (leftNodes.Has(node) || rightNodes.Has(node))
            continue;
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            // An edge is copied together with its opposite, so comparing the points lets only one
            // direction of a pair through in this loop.
            if (node->GetPoint() < edge->GetSecondNode()->GetPoint() && !leftNodes.Has(edge->GetSecondNode()) &&
                OverlapHorizontally(edge->GetFirstWord()->GetRect(), rect) &&
                OverlapHorizontally(edge->GetSecondWord()->GetRect(), rect))
                copier.CopyEdgePair(*edge);
        }
    }
    const auto isInRect = [&rect](const CDivisionGraphEdge& edge) {
        return DoRectsOverlap(edge.GetFirstWord()->GetRect(), rect) &&
            DoRectsOverlap(edge.GetSecondWord()->GetRect(), rect);
    };
    for (const CDivisionGraphEdge* const edge : leftEdges) {
        if (!leftNodes.Has(edge->GetSecondNode()) && isInRect(*edge))
            copier.CopyEdgePair(*edge);
    }
    for (const CDivisionGraphEdge* const edge : rightEdges) {
        if (!rightNodes.Has(edge->GetSecondNode()) && !leftNodes.Has(edge->GetSecondNode()) && isInRect(*edge))
            copier.CopyEdgePair(*edge);
    }
}

// Judges whether the path runs between two lines, and not through one or between those of one text.
CFullIncutsPathFinder::CVerdict CFullIncutsPathFinder::checkPath(const CDivisionPath& path) const {
    CWords textWords, farWords;
    // A word can land in both lists if the path passes on both sides of it. If it stays among the
    // text words, the gap below comes out negative and the path is rejected.
    if (!splitPathWords(path, textWords, farWords))
        return {};
    keepNearestLine(textWords, true);
    if (textWords.IsEmpty() || farWords.IsEmpty())
        return {};

    int textBegin = INT_MAX;
    for (const CDivisionWord* const word : textWords)
        textBegin = std::min(textBegin, getBegin(*word));
    int farEnd = INT_MIN;
    for (const CDivisionWord* const word : farWords)
        farEnd = std::max(farEnd, getEnd(*word));
    // Measured between whole word rectangles, before the far words are filtered, so any far word
    // reaching deeper than the start of the text line rejects the path.
    const int gap = textBegin - farEnd;
    if (gap < 0)
        return {};
    // Without a readable line there are no heights to compare, so the gap alone decides and the
    // verdict is never sure. With a line gap of 12, a gap of 9 is accepted (27 > 24) and 8 is not.
    if (!isTextLine(textWords))
        return {3 * gap > 2 * measures.LineGap, false, gap};

    const CLineMeasures textLine = measureLine(textWords);
    // Filtering comes before the line is chosen, so that a word of quite another size or too far
    // away cannot be taken for the neighbouring line.
    keepComparableWords(textLine, farWords);
    keepNearestLine(farWords, false);
    const int heightTolerance = ConvertPointsToPixels(Kst::rational(3, 2), measures.Resolution);
    // A line clearly lower than the usual text can be accepted but not sure, so the search goes
    // on. With a tolerance of 6 pixels this begins at a difference of 4.
    const bool isSmallText =
        measures.LanguageKind != LGK_Arabic && 2 * (measures.TextHeight - textLine.Height) > heightTolerance;
    // No far word left means that nothing there could be the next line of this text, hence a sure
    // verdict.
    CVerdict verdict = farWords.IsEmpty() ? CVerdict{true, true} : compareLines(textLine, measureLine(farWords));
    verdict.IsSure = verdict.IsSure && !isSmallText;
    verdict.Score = gap;
    return verdict;
}

// The words on the side of the text and on that of the object, each once, in the order of the path. False: the path
// parts words of one line.
bool CFullIncutsPathFinder::splitPathWords(const CDivisionPath& path, CWords& textWords, CWords& farWords) const {
    for (const CDivisionGraphEdge* const edge : path) {
        const CDivisionWord* const first = edge->GetFirstWord();
        const CDivisionWord* const second = edge->GetSecondWord();
        // Words that share rows stand side by side, so an edge between them cuts through a line.
        if (OverlapVertically(first->GetRect(), second->GetRect()))
            return false;
        const bool isFirstFar = getBegin(*first) < getBegin(*second);
        addOnce(isFirstFar ? second : first, textWords);
        addOnce(isFirstFar ? first : second, farWords);
    }
    return true;
}

bool CFullIncutsPathFinder::isTextLine(const CWords& words) const {
    const int textHeight = measures.TextHeight;
    // One or two words may not include a weak one, three or four may include one, and longer lists
    // two.
    const int maxWeakWords = words.Size() > 4 ? 2 : words.Size() > 2 ? 1 : 0;
    int weakWords = 0;
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CDivisionWord* const word : words) {
        const CSRect& rect = word->GetRect();
        const CQuality quality = word->GetTextQuality();
        pieces.Add({quality, rect.Area()});
        // Marks and low words are not counted as weak, but they have already been added to the
        // pieces and still affect the combined quality by their area.
        if (word->GetMarkQuality() >= MinMarkQuality || 3 * word->GetBodyHeight() <= 2 * textHeight)
            continue;
        const bool isLarge =
            rect.Area() > 20LL * textHeight * textHeight || std::max(rect.Width(), rect.Height()) > 15 * textHeight / 2;
        // One large, badly read word is enough to refuse the line. For a text height of 20, large
        // means an area over 8000 or a side over 150.
        if (quality < 102 && word->GetMarkQuality() < 102 && isLarge)
            return false;
        if (quality < 341 && ++weakWords > maxWeakWords)
            return false;
    }
    return CQuality::CombineQualities(pieces) >= 409;
}

// Leaves the words of one line: the first or the last one, counted towards the text.
void CFullIncutsPathFinder::keepNearestLine(CWords& words, bool isFirst) const {
    const CDivisionWord* const nearest = findNearestLineWord(words, isFirst);
    if (nearest == nullptr) {
        words.DeleteAll();
        return;
    }
    // Starts from the rows of the nearest word and widens them by well-read words sharing more
    // than half of the smaller height. Rows 100 to 120 and a word at 108 to 130 share 12 of 20,
    // giving 100 to 130. It is a single pass, so the order of the words matters.
    CShortInterval rows(nearest->GetRect().Top, nearest->GetRect().Bottom);
    for (const CDivisionWord* const word : words) {
        const CSRect& rect = word->GetRect();
        if (word->GetTextQuality() >= MinTextQuality && word->GetMarkQuality() < MinMarkQuality &&
            2 * getOverlap(rows, rect) > std::min(rows.Length(), rect.Height()))
            rows = UniteIntervals(rows, {rect.Top, rect.Bottom});
    }
    // Poorly read words and marks could not widen the rows, but they stay if at least three
    // quarters of their height lies within them.
    RemoveIf(
        words, [&](const auto& word) { return 4 * getOverlap(rows, word->GetRect()) < 3 * word->GetRect().Height(); });
}

const CDivisionWord* CFullIncutsPathFinder::findNearestLineWord(const CWords& words, bool isFirst) const {
    const CDivisionWord* nearest = nullptr;
    for (const CDivisionWord* const word : words) {
        const int bodyHeight = word->GetBodyHeight();
        // A low, short word without a high reading quality may not choose the line. If no word
        // qualifies, the result is null and keepNearestLine empties its list.
        const bool isSmall = 2 * bodyHeight <= measures.TextHeight && word->GetTextQuality() <= 682 &&
            word->GetRect().Width() <= 3 * bodyHeight;
        if (word->GetTextQuality() < MinTextQuality || word->GetMarkQuality() >= MinMarkQuality || isSmall)
            continue;
        if (nearest == nullptr || (isFirst ? getBegin(*word) < getBegin(*nearest) : getEnd(*word) > getEnd(*nearest)))
            nearest = word;
    }
    return nearest;
}

CFullIncutsPathFinder::CLineMeasures CFullIncutsPathFinder::measureLine(const CWords& words) const {
    Kst::CArray<CWeightedValue> heights, tops, bottoms;
    for (const CDivisionWord* const word : words) {
        if (word->GetTextQuality() < MinTextQuality || word->GetMarkQuality() > MinMarkQuality)
            continue;
        // Widths are the weights of the medians, so a long word outweighs short ones: height 20 at
        // width 200 against 30 at width 40 gives 20.
        const int width = word->GetRect().Width();
        heights.Add({word->GetBodyHeight(), width});
        tops.Add({word->GetBodyTop(), width});
        bottoms.Add({word->GetBodyBottom(), width});
    }
    if (heights.IsEmpty())
        return {};
    return {CalculateWeightedMedian(heights), {CalculateWeightedMedian(tops), CalculateWeightedMedian(bottoms)}};
}

// Keeps the words that could be the next line of the text.
void CFullIncutsPathFinder::keepComparableWords(const CLineMeasures& textLine, CWords& farWords) const {
    // The usual line gap is scaled to this line: 12 for text of 20 becomes 18 for a line of 30,
    // and words up to 36 away remain.
    const int lineGap = textLine.Height * measures.LineGap / measures.TextHeight;
    const int heightTolerance = ConvertPointsToPixels(Kst::rational(3, 2), measures.Resolution);
    for (int i = farWords.Size() - 1; i >= 0; i--) {
        const CDivisionWord& word = *farWords[i];
        const CSRect& rect = word.GetRect();
        // The rectangle may be much taller than the line's body height but hardly lower: for a
        // height of 20 and a tolerance of 6, from 14 to 56.
        const bool isComparable = word.GetTextQuality() >= MinTextQuality && word.GetMarkQuality() < MinMarkQuality &&
            rect.Height() >= textLine.Height - heightTolerance &&
            rect.Height() <= heightTolerance + 5 * textLine.Height / 2 &&
            CalculateGap(rect.Top, rect.Bottom, textLine.Rows.Begin, textLine.Rows.End) <= 2 * lineGap;
        if (!isComparable)
            farWords.DeleteAt(i);
    }
}

// Judges whether two lines may be parted. Those of one size that follow each other as closely as lines of one text must
// not.
CFullIncutsPathFinder::CVerdict CFullIncutsPathFinder::compareLines(
    const CLineMeasures& textLine, const CLineMeasures& farLine) const {
    const int textHeight = measures.TextHeight;
    const int heightTolerance = ConvertPointsToPixels(Kst::rational(3, 2), measures.Resolution);
    // Lines of clearly different height do not belong to one text, whatever the gap. With a
    // tolerance of 6 a difference of 3 is enough.
    if (2 * std::abs(textLine.Height - farLine.Height) >= heightTolerance)
        return {true, true};
    // The line gap is scaled by the mean height of both lines, and lines taller than the text get
    // half as much again. For a gap of 12, a text height of 20 and two lines of 30, that is 18,
    // then 27.
    Kst::rational expectedGap = Kst::rational(measures.LineGap) * (textLine.Height + farLine.Height) / (2 * textHeight);
    if (2 * (std::max(textLine.Height, farLine.Height) - textHeight) > heightTolerance)
        expectedGap = expectedGap * Kst::rational(3, 2);

    // Taken between the median body rows, unlike the gap in checkPath, which is taken between
    // rectangles and serves as the score.
    const int gap = CalculateGap(textLine.Rows.Begin, textLine.Rows.End, farLine.Rows.Begin, farLine.Rows.End);
    const Kst::rational tolerance =
        std::max(Kst::rational(measures.Resolution, 100), Kst::rational(textLine.Height, 20));
    // With 27 expected and a tolerance of 3, a gap of 29 is rejected and 30 is accepted. It
    // becomes sure from 41, where twice the gap reaches three times the expected one.
    if (Kst::rational(gap) - expectedGap < tolerance)
        return {};
    return {true, Kst::rational(2 * gap) >= expectedGap * 3};
}

}
