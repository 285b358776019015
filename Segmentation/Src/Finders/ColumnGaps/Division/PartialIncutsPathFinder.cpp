/*
 * Connects two pieces of a column gap, or one piece with given top or bottom nodes, by a way
 * through the division graph that may bend around an incut. Each public call makes one CSearch,
 * which finds the cheapest way and the words it encloses. Words beside that incut become
 * candidates, and their edges are forced into the way, first singly and then together. The
 * evaluator scores the ways so gathered, and the best is copied out. The cheapest way must come
 * first, since it sets the penalty limit and the incut words from which the candidates are chosen.
 */
#include "PartialIncutsPathFinder.h"

#include "DivisionWord.h"
#include "IncutPathEvaluator.h"
#include <algorithm>
#include <climits>
#include <IntervalTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

// With more candidates than this the cheapest way stays the sole variant, because each round of
// growth tries the candidates in every open piece of the path.
constexpr int MaxCandidates = 32;
// Keeps a cheap base way from ruling out detours: if its worst edge has penalty 40, edges up to
// 125 are still allowed; if it has 180, up to 180.
constexpr int MinPenaltyLimit = 125;

// Adds up absolute penalties, while getMaxPenalty looks at GetPenalty, so a cost must not be
// compared with the penalty limit. An empty way costs 0, which differs from the -1 for no way.
int getCost(const CDivisionPath& path) {
    int cost = 0;
    for (const CDivisionGraphEdge* const edge : path)
        cost += edge->GetAbsolutePenalty();
    return cost;
}

int getMaxPenalty(const CDivisionPath& path) {
    int penalty = 0;
    for (const CDivisionGraphEdge* const edge : path)
        penalty = std::max(penalty, edge->GetPenalty());
    return penalty;
}

// Whether the path has no gap and passes no node twice.
bool isSimplePath(const CDivisionPath& path) {
    CDivisionNodesSet nodes;
    // The loop enters second nodes only, so the start has to be entered here; otherwise a way that
    // returns to its start would pass. The path needs at least one edge.
    nodes.Add(path.First()->GetFirstNode());
    for (int i = 0; i < path.Size(); i++) {
        if ((i > 0 && path[i]->GetFirstNode() != path[i - 1]->GetSecondNode()) || !nodes.Add(path[i]->GetSecondNode()))
            return false;
    }
    return true;
}

// A finder is built at the first request for its node and handed out again afterwards. The array
// owns the finders by pointer and the map only looks them up, so a reference stays good as long as
// the cache lives.
template <class TFinder> class CFindersCache {
public:
    TFinder& Get(CDivisionGraphNode* start) {
        TFinder*& finder = finders.GetOrAdd(start);
        if (finder == nullptr) {
            owner.Add(new TFinder(start));
            finder = owner.Last();
        }
        return *finder;
    }

private:
    Kst::CPointerArray<TFinder> owner;
    Kst::CMap<CDivisionGraphNode*, TFinder*> finders;
};

}

// The search for one connection. It begins at nodes or on a path, and ends on a path or at nodes; what is not asked for
// is empty.
class CPartialIncutsPathFinder::CSearch {
public:
    // Holds references, even to the empty lists that the calls write as {}, so a search must not
    // outlive the expression that makes it.
    struct CEnds {
        const CDivisionNodes& StartNodes;
        const CDivisionPath& StartPath;
        const CDivisionPath& EndPath;
        const CDivisionNodes& EndNodes;
    };

    CSearch(const CPartialIncutsPathFinder& finder, const CEnds& ends)
        : finder(finder),
          ends(ends),
          evaluator(finder.adjacency, finder.measures, finder.isRightBoundary),
          hasEnds(ends.StartNodes.IsEmpty() != ends.StartPath.IsEmpty() &&
              ends.EndNodes.IsEmpty() != ends.EndPath.IsEmpty()) {
        CollectPathNodes(ends.StartPath, startPathNodes);
        CollectPathNodes(ends.EndPath, endPathNodes);
    }

    bool FindBestPath(CDivisionPath& path);

private:
    using CWordsSet = Kst::CHashTable<const CDivisionWord*>;

    // A word that may belong to the incut, and the edge that parts it from the text.
    struct CCandidate {
        const CDivisionWord* Word;
        CDivisionGraphEdge* Edge;
    };
    struct CVariant {
        // Edges that later extensions must keep, in the order they were forced, not in path order.
        // The cheapest way has none.
        Kst::CArray<CDivisionGraphEdge*> ForcedEdges;
        CDivisionPath Path;
        CWordsSet IncutWords;
    };
    using CVariantPtr = Kst::CPtrOwner<CVariant>;

    const CPartialIncutsPathFinder& finder;
    const CEnds ends;
    const CIncutPathEvaluator evaluator;
    // Exactly one of each pair must be filled. If FindPathFromTop gets no top nodes, both starts
    // are empty, true != true gives false, and no way is looked for.
    const bool hasEnds;
    CDivisionNodesSet startPathNodes;
    CDivisionNodesSet endPathNodes;
    // Limit for each single edge of a detour, not for the sum; it must be set before extendVariant
    // is called.
    int maxPenalty = 0;
    Kst::CArray<CCandidate> candidates;
    Kst::CPointerArray<CVariant> variants;

    // The ways from one node are asked for again and again.
    CFindersCache<CCheapestPathFinder> forwardFinders;
    CFindersCache<CBackwardPathFinder> backwardFinders;

    void collectVariants();
    void collectCandidates(const CWordsSet& incutWords);
    bool isCandidate(const CDivisionWord& word, const CDivisionWord& textWord) const;
    bool hasSeparatorBetween(const CDivisionWord& a, const CDivisionWord& b) const;
    void addSingleVariants();
    CVariantPtr extendVariant(const CVariant& variant, CDivisionGraphEdge* edge);
    void collectIncutWords(const CDivisionPath& path, CWordsSet& words) const;

    CDivisionPath findPathThroughEdge(const CVariant& variant, CDivisionGraphEdge* edge);
    int findCheapestPath(CDivisionGraphNode* from, CDivisionGraphNode* to, CDivisionPath& path);
};

bool CPartialIncutsPathFinder::CSearch::FindBestPath(CDivisionPath& path) {
    Kst::Check(path.IsEmpty());
    if (hasEnds)
        collectVariants();
    int bestScore = INT_MIN;
    // Runs from the last variant to the first and takes only a higher score, so a tie goes to the
    // variant added later: with scores 5, 7, 7 the third one wins.
    for (int i = variants.Size() - 1; i >= 0; i--) {
        int score = 0;
        if (evaluator.Evaluate(variants[i]->Path, score) && score > bestScore) {
            bestScore = score;
            path = variants[i]->Path;
        }
    }
    return !path.IsEmpty();
}

// Collects the cheapest way, ways around one more word each, from the fewest words to the most, and then ways around
// more and more words.
void CPartialIncutsPathFinder::CSearch::collectVariants() {
    CVariantPtr base(new CVariant);
    if (findCheapestPath(nullptr, nullptr, base->Path) == -1 || !evaluator.IsPassable(base->Path))
        return;
    collectIncutWords(base->Path, base->IncutWords);
    maxPenalty = std::max(MinPenaltyLimit, getMaxPenalty(base->Path));
    collectCandidates(base->IncutWords);
    // Added before the candidates are counted, so that the cheapest way is still rated when there
    // are none or too many.
    variants.Add(base.Detach());
    if (candidates.IsEmpty() || candidates.Size() > MaxCandidates)
        return;

    addSingleVariants();
    // Grows from the single variant with the most incut words. Each round forces one more edge,
    // whose word the current variant does not yet enclose, and forced edges stay in the path, so
    // the loop ends: five candidates allow at most four rounds.
    while (variants.Size() > 1) {
        const CVariant& current = *variants.Last();
        CVariantPtr best;
        for (const CCandidate& candidate : candidates) {
            if (current.IncutWords.Has(candidate.Word) || (best && best->IncutWords.Has(candidate.Word)))
                continue;
            CVariantPtr extended = extendVariant(current, candidate.Edge);
            if (extended && (!best || extended->IncutWords.Size() > best->IncutWords.Size()))
                best = std::move(extended);
        }
        if (!best)
            break;
        variants.Add(best.Detach());
    }
}

// Collects the words beside the incut, as far as it is known, that look unlike text or stand apart from it.
void CPartialIncutsPathFinder::CSearch::collectCandidates(const CWordsSet& incutWords) {
    CShortInterval rows;
    for (const CDivisionWord* const word : incutWords)
        rows = UniteIntervals(rows, {word->GetRect().Top, word->GetRect().Bottom});
    const auto isInRows = [&rows](const CDivisionWord& word) {
        return GetCommonLength(rows, {word.GetRect().Top, word.GetRect().Bottom}) > 0;
    };
    // For a right boundary the incut comes in from the right, so a word right of an incut word in
    // the same line is not on the text side. With an incut word at x 400 and a word at 450, 400 <=
    // 450 equals isRightBoundary and the word is dropped; a left boundary mirrors this.
    const auto isBehindIncut = [&](const CDivisionWord& word) {
        for (const CDivisionWord* const incutWord : incutWords) {
            const bool isOnItsLeft = incutWord->GetRect().Left <= word.GetRect().Left;
            if (isOnItsLeft == finder.isRightBoundary && AreSideBySide(*incutWord, word))
                return true;
        }
        return false;
    };

    // Accepted words are added, so each becomes a candidate once, with the first edge that
    // qualifies. Rejected ones are not, because another edge may set them beside a different text
    // word.
    CWordsSet known = incutWords;
    for (auto* node = finder.graph.GetFirstNode(); node != nullptr; node = finder.graph.GetNextNode(node)) {
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            if (!isInRows(*edge->GetFirstWord()) || !isInRows(*edge->GetSecondWord()) ||
                !OverlapVertically(edge->GetFirstWord()->GetRect(), edge->GetSecondWord()->GetRect()))
                continue;
            const CDivisionWord& word = evaluator.GetIncutWord(*edge);
            if (known.Has(&word) || !isCandidate(word, evaluator.GetTextWord(*edge)) || isBehindIncut(word))
                continue;
            candidates.Add({&word, edge});
            known.Add(&word);
        }
    }
}

bool CPartialIncutsPathFinder::CSearch::isCandidate(const CDivisionWord& word, const CDivisionWord& textWord) const {
    const int textHeight = finder.measures.TextHeight;
    const CSRect& rect = word.GetRect();
    // The factors 2 and 5 express 2.5 in integers: with a text height of 20, a text word with a
    // body height of 51 is refused, one of 50 is not.
    if (2 * textWord.GetBodyHeight() > 5 * textHeight)
        return false;
    // The smaller side counts, so a doubtful word of 300 by 15 does not pass here at a text height
    // of 20.
    if (word.IsDoubtful() && std::min(rect.Width(), rect.Height()) > textHeight)
        return true;
    if (textWord.GetMarkQuality() < 512 && 2 * word.GetBodyHeight() > 5 * textWord.GetBodyHeight())
        return true;
    const bool isFarNoise =
        word.GetTextQuality() < 341 && CalculateHorzGap(rect, textWord.GetRect()) > 2 * textWord.GetBodyHeight();
    return isFarNoise || hasSeparatorBetween(word, textWord);
}

bool CPartialIncutsPathFinder::CSearch::hasSeparatorBetween(const CDivisionWord& a, const CDivisionWord& b) const {
    if (!AreSideBySide(a, b))
        return false;
    const CSRect& rectA = a.GetRect();
    const CSRect& rectB = b.GetRect();
    // Works whichever word is on the left: for x ranges 100-180 and 240-300 it gives 180-240. The
    // rows are those both words share, and a separator must cover all of them to count.
    const CSRect gap(std::min(rectA.Right, rectB.Right), std::max(rectA.Top, rectB.Top),
        std::max(rectA.Left, rectB.Left), std::min(rectA.Bottom, rectB.Bottom));
    if (gap.IsEmpty())
        return false;
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(finder.extractedObjects, gap, {SK_Black, SK_Gradient, SK_White}, separators);
    return std::ranges::any_of(separators, [&gap](const CSeparatorVariant& separator) {
        return separator.GetTop() <= gap.Top && gap.Bottom <= separator.GetBottom();
    });
}

// Adds the ways around one candidate each. Candidates that lead to no new way are given up.
void CPartialIncutsPathFinder::CSearch::addSingleVariants() {
    // With an empty path and no forced edges, findPathThroughEdge sees one piece that is the whole
    // connection, so the detour is searched from end to end.
    const CVariant none;
    Kst::CPointerArray<CVariant> singles;
    // Goes backwards because DeleteAt moves the elements behind i, which are done already. When
    // two candidates lead to the same way, that way passes both edges, and the one with the higher
    // index is kept.
    for (int i = candidates.Size() - 1; i >= 0; i--) {
        CVariantPtr single = extendVariant(none, candidates[i].Edge);
        const bool isKnown = single && std::ranges::any_of(singles, [&single](const CVariant* other) {
            return std::equal(other->Path.begin(), other->Path.end(), single->Path.begin(), single->Path.end());
        });
        if (single && !isKnown)
            singles.Add(single.Detach());
        else
            candidates.DeleteAt(i);
    }
    // The order matters: collectVariants takes the last variant, the one with the most words, as
    // the start of its growth.
    singles.QuickSort([](const CVariant* a, const CVariant* b) { return a->IncutWords.Size() < b->IncutWords.Size(); });
    variants.AppendAllFrom(singles);
}

// The cheapest way that follows the forced edges and this one too; null when there is no passable one.
CPartialIncutsPathFinder::CSearch::CVariantPtr CPartialIncutsPathFinder::CSearch::extendVariant(
    const CVariant& variant, CDivisionGraphEdge* edge) {
    CVariantPtr result(new CVariant);
    result->Path = findPathThroughEdge(variant, edge);
    if (result->Path.IsEmpty() || getMaxPenalty(result->Path) > maxPenalty || !evaluator.IsPassable(result->Path))
        return {};
    result->ForcedEdges = variant.ForcedEdges;
    result->ForcedEdges.Add(edge);
    collectIncutWords(result->Path, result->IncutWords);
    return result;
}

// Collects what the path and the gap between the columns enclose: all neighbours of neighbours that no boundary parts.
void CPartialIncutsPathFinder::CSearch::collectIncutWords(const CDivisionPath& path, CWordsSet& words) const {
    using CWordsPair = std::pair<const CDivisionWord*, const CDivisionWord*>;
    Kst::CHashTable<CWordsPair> partedWords;
    // The pieces of the gap that are given count as boundary too; with the path alone the search
    // would run past its ends into words across the gap.
    for (const CDivisionPath* const boundary : {&path, &ends.StartPath, &ends.EndPath}) {
        for (const CDivisionGraphEdge* const edge : *boundary) {
            partedWords.Add(CWordsPair(edge->GetFirstWord(), edge->GetSecondWord()));
            partedWords.Add(CWordsPair(edge->GetSecondWord(), edge->GetFirstWord()));
        }
    }
    Kst::CArray<const CDivisionWord*> waiting;
    // A word is put on the waiting list only when it is new to the set, so the spreading ends
    // although neighbours lead back to each other. The set should therefore be empty at the call.
    const auto add = [&](const CDivisionWord* word) {
        if (words.Add(word))
            waiting.Add(word);
    };
    for (const CDivisionGraphEdge* const edge : path)
        add(&evaluator.GetIncutWord(*edge));
    while (!waiting.IsEmpty()) {
        const CDivisionWord* const word = waiting.Last();
        waiting.DeleteLast();
        const CAdjacencyGraphNode* const node = finder.adjacency.Get(word);
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            const CDivisionWord* const neighbour = edge->GetSecondNode()->GetWord();
            // What is tested is the pair, not the word: a text word is still reached if some other
            // neighbour leads to it without a boundary edge between them.
            if (!partedWords.Has(CWordsPair(word, neighbour)))
                add(neighbour);
        }
    }
}

// Answers the way of the variant with the new edge in place of the piece between two forced edges where that costs
// least; empty when there is none.
CDivisionPath CPartialIncutsPathFinder::CSearch::findPathThroughEdge(
    const CVariant& variant, CDivisionGraphEdge* edge) {
    CDivisionPath best;
    int bestCost = INT_MAX;
    const CDivisionPath& path = variant.Path;
    // Steps through the pieces between forced edges. In a path of five edges with number 2 forced,
    // the pieces are [0, 2) and [3, 5). The <= admits the empty piece behind a forced edge that
    // ends the path, and the single empty piece of an empty path.
    for (int begin = 0; begin <= path.Size();) {
        int end = begin;
        while (end < path.Size() && variant.ForcedEdges.Find(path[end]) == -1)
            end++;
        CDivisionGraphNode* const from = begin == 0 ? nullptr : path[begin - 1]->GetSecondNode();
        CDivisionGraphNode* const to = end == path.Size() ? nullptr : path[end]->GetFirstNode();
        CDivisionPath wayThere, wayBack;
        const int costThere = findCheapestPath(from, edge->GetFirstNode(), wayThere);
        const int costBack = costThere == -1 ? -1 : findCheapestPath(edge->GetSecondNode(), to, wayBack);
        if (costBack != -1) {
            // The change in cost against the old path, which suffices to compare places: 30 there,
            // 20 for the edge, 40 back, less 60 for the piece replaced, gives 30.
            int cost = costThere + edge->GetAbsolutePenalty() + costBack;
            for (int i = begin; i < end; i++)
                cost -= path[i]->GetAbsolutePenalty();
            CDivisionPath newPath;
            for (int i = 0; i < begin; i++)
                newPath.Add(path[i]);
            newPath.Append(wayThere);
            newPath.Add(edge);
            newPath.Append(wayBack);
            for (int i = end; i < path.Size(); i++)
                newPath.Add(path[i]);
            // The way there, the way back and the rest of the path are found apart from each other
            // and may share nodes, so the joined path has to be tested.
            if (cost < bestCost && isSimplePath(newPath)) {
                best = std::move(newPath);
                bestCost = cost;
            }
        }
        begin = end + 1;
    }
    return best;
}

// Finds the cheapest way from one edge to another; null stands for the start or the end of the whole way. Answers the
// cost, -1 without a way.
int CPartialIncutsPathFinder::CSearch::findCheapestPath(
    CDivisionGraphNode* from, CDivisionGraphNode* to, CDivisionPath& path) {
    CDivisionNodes targets = ends.EndNodes;
    // Without a given node the way is searched to the far end of the second piece, and below from
    // the far end of the first one. Where it leaves and joins them is then decided by cutting off
    // the surplus.
    if (to != nullptr)
        targets = {to};
    else if (!ends.EndPath.IsEmpty())
        targets = {ends.EndPath.Last()->GetSecondNode()};
    // Start nodes are passed only together with an end path, so there is just one target here, and
    // searching backwards from it finds the nearest of many starts.
    const bool isFromNodes = from == nullptr && ends.StartPath.IsEmpty();
    const int length = isFromNodes ? backwardFinders.Get(targets.First()).FindPathToNearest(ends.StartNodes, path)
                                   : forwardFinders.Get(from != nullptr ? from : ends.StartPath.First()->GetFirstNode())
                                         .FindPathToNearest(targets, path);
    if (length == -1)
        return -1;

    // The way leaves the first piece for the last time, and ends where it first meets the second one.
    if (from == nullptr) {
        // If the edges 0, 1 and 2 begin on the first piece and the later ones do not, begin
        // becomes 2 and two edges go. With start nodes the set is empty and nothing is cut.
        int begin = path.Size() - 1;
        while (begin > 0 && !startPathNodes.Has(path[begin]->GetFirstNode()))
            begin--;
        if (begin > 0)
            path.DeleteAt(0, begin);
    }
    if (to == nullptr) {
        int end = 0;
        while (end < path.Size() && !endPathNodes.Has(path[end]->GetSecondNode()))
            end++;
        if (end < path.Size())
            path.DeleteAt(end + 1, path.Size() - end - 1);
    }
    // Counted anew after the cutting, since edges along the given pieces must not add to the cost.
    return getCost(path);
}

CPartialIncutsPathFinder::CPartialIncutsPathFinder(const CDivisionGraph& graph,
    const CWordAdjacencyGraph::CNodesMap& adjacency, const CDivisionMeasures& measures,
    const IExtractedObjects& extractedObjects, bool isRightBoundary)
    : graph(graph),
      adjacency(adjacency),
      measures(measures),
      extractedObjects(extractedObjects),
      isRightBoundary(isRightBoundary) {
    // A value of -1 is refused at once because isCandidate takes its limits from the text height.
    // The measures are copied, while the other arguments are kept by reference.
    Kst::Check(measures.TextHeight != -1 && measures.LineGap != -1);
}

bool CPartialIncutsPathFinder::FindPathFromTop(
    const CDivisionNodes& topNodes, const CDivisionPath& next, CDivisionPath& path) const {
    // Making the search and asking it must stay one expression: the {} lists are temporaries, and
    // a named CSearch would be left with references to dead ones.
    return CSearch(*this, {topNodes, {}, next, {}}).FindBestPath(path);
}
bool CPartialIncutsPathFinder::FindPathBetween(
    const CDivisionPath& previous, const CDivisionPath& next, CDivisionPath& path) const {
    return CSearch(*this, {{}, previous, next, {}}).FindBestPath(path);
}
bool CPartialIncutsPathFinder::FindPathToBottom(
    const CDivisionPath& previous, const CDivisionNodes& bottomNodes, CDivisionPath& path) const {
    return CSearch(*this, {{}, previous, {}, bottomNodes}).FindBestPath(path);
}

}
