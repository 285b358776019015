/*
 * Finds the white gaps that may part columns and returns one path down through each, ordered from
 * top to bottom. FindPathes copies the edges that pass between possible columns into a graph of
 * its own, and each connected part of it becomes a component with an extent in rows and a path
 * searched on demand. filterComponents then thins these out: first by overlap, then by the
 * evidence of each piece alone, and last by comparison with one main component. The survivors are
 * mapped back to the edges of the given graph, since the copy ends with the call.
 */
#include "IntercolumnPathesFinder.h"

#include "DivisionGraphTools.h"
#include "DivisionWord.h"
#include <algorithm>
#include <climits>
#include <functional>
#include <GraphConnectedComponentsFinder.h>
#include <Histogram.h>
#include <MemoryManagers.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxPenaltyInLine = 150; // from here on words of one line are not parted

constexpr CQuality MinTextQuality = 512;
constexpr CQuality GoodTextQuality = 921;
constexpr CQuality MinQualityAtShortPath = 308;

struct CSides {
    const CDivisionWord* Left;
    const CDivisionWord* Right;
};

// Comparing left edges is enough here, as isIntercolumnEdge admits only words without common
// columns.
CSides getSides(const CDivisionGraphEdge& edge) {
    const CDivisionWord* const first = edge.GetFirstWord();
    const CDivisionWord* const second = edge.GetSecondWord();
    if (first->GetRect().Left < second->GetRect().Left)
        return {first, second};
    return {second, first};
}

// The words on both sides of a path, each once, in the order in which the path passes them.
struct CSideWords {
    Kst::CArray<const CDivisionWord*> Left;
    Kst::CArray<const CDivisionWord*> Right;

    explicit CSideWords(const CDivisionPath& path) {
        for (const CDivisionGraphEdge* const edge : path) {
            const CSides sides = getSides(*edge);
            if (Left.Find(sides.Left) == -1)
                Left.Add(sides.Left);
            if (Right.Find(sides.Right) == -1)
                Right.Add(sides.Right);
        }
    }
};

// The outer edges often touch words beyond the gap, so a long path is judged without them. A short
// one needs all its edges: with a limit of 6, a path of 7 edges keeps 5 and one of 6 keeps 6.
CDivisionPath withoutEndsOfLongPath(const CDivisionPath& path, int maxShortPath) {
    CDivisionPath result = path;
    if (path.Size() > maxShortPath) {
        result.DeleteLast();
        result.DeleteAt(0);
    }
    return result;
}

int getTopOfWords(const CDivisionGraphEdge& edge) {
    return std::min(edge.GetFirstWord()->GetRect().Top, edge.GetSecondWord()->GetRect().Top);
}
int getBottomOfWords(const CDivisionGraphEdge& edge) {
    return std::max(edge.GetFirstWord()->GetRect().Bottom, edge.GetSecondWord()->GetRect().Bottom);
}

// The rows of a path, without what it runs beyond the words at its ends.
CShortInterval getExtent(const CDivisionGraphNode& top, const CDivisionGraphEdge& topEdge,
    const CDivisionGraphNode& bottom, const CDivisionGraphEdge& bottomEdge) {
    // An end node may lie well outside the words. With the node at 100 and the higher of the two
    // words starting at 130, the extent starts at 130.
    return {std::max<int>(top.GetPoint().Y, getTopOfWords(topEdge)),
        std::min<int>(bottom.GetPoint().Y, getBottomOfWords(bottomEdge))};
}

// The end of an interval is outside it, so pieces that merely touch do not overlap, and an empty
// one overlaps nothing.
bool overlap(const CShortInterval& a, const CShortInterval& b) {
    return !a.IsEmpty() && !b.IsEmpty() && a.Begin < b.End && b.Begin < a.End;
}

// Whether the path runs up between words that stand side by side.
bool hasStepBack(const CDivisionPath& path) {
    return std::ranges::any_of(path, [](const CDivisionGraphEdge* edge) {
        return edge->GetSecondNode()->GetPoint().Y < edge->GetFirstNode()->GetPoint().Y &&
            AreSideBySide(*edge->GetFirstWord(), *edge->GetSecondWord());
    });
}

void removeSmallWords(int textHeight, Kst::CArray<const CDivisionWord*>& words) {
    for (int i = words.Size() - 1; i >= 0; i--) {
        const CSRect& rect = words[i]->GetRect();
        const int size = std::max(rect.Width(), rect.Height());
        const bool isText = words[i]->GetTextQuality() >= MinTextQuality;
        // The longer side counts. With a text height of 20, a readable word goes up to a size of
        // 15, since 16 may still be a letter; an unreadable one needs at least 30 to stay.
        if (isText ? 4 * size <= 3 * textHeight : 2 * size < 3 * textHeight)
            words.DeleteAt(i);
    }
}

// Tells whether the path is in the way of a gap between columns that continues above or below it.
class CCorridorConflict {
public:
    // The path must not be empty, because its first and last edges are read here. filterComponents
    // sees to that by dropping pieces without a path beforehand, and cutting the ends of a path of
    // more than 10 edges leaves at least 9.
    CCorridorConflict(const CDivisionPath& wholePath, const CShortInterval& corridor)
        : path(withoutEndsOfLongPath(wholePath, 10)), corridor(corridor) {
        const CDivisionGraphEdge& first = *path.First();
        const CDivisionGraphEdge& last = *path.Last();
        const CShortInterval extent = getExtent(*first.GetFirstNode(), first, *last.GetSecondNode(), last);
        // An extent from 0 to 90 has its middle from 30 to 60.
        const int third = extent.Length() / 3;
        middle = CShortInterval(extent.Begin + third, extent.End - third);
    }

    bool IsConflicting() const {
        const CSideWords words(path);
        // A word conflicts when it crosses more than three quarters of the corridor from its own
        // side. In a corridor from 100 to 140, that is a left word ending beyond 130 or a right
        // word starting before 110.
        const int quarter = corridor.Length() / 4;
        return reachIntoCorridor(words.Left, [&](const CSRect& rect) { return rect.Right > corridor.End - quarter; }) ||
            reachIntoCorridor(words.Right, [&](const CSRect& rect) { return rect.Left < corridor.Begin + quarter; }) ||
            hasNarrowGaps();
    }

private:
    const CDivisionPath path;
    const CShortInterval corridor;
    CShortInterval middle; // third of the path; what lies there counts twice

    int getWeight(int top, int bottom) const { return overlap(CShortInterval(top, bottom), middle) ? 2 : 1; }

    template <class TDoesReach>
    bool reachIntoCorridor(const Kst::CArray<const CDivisionWord*>& words, const TDoesReach& doesReach) const {
        int weight = 0;
        for (const CDivisionWord* const word : words) {
            if (doesReach(word->GetRect()))
                weight += getWeight(word->GetRect().Top, word->GetRect().Bottom);
        }
        // Of ten words the weight must exceed 3, which two words in the middle third reach with 4.
        // Up to three words the limit is rounded down to 0, so a single one is enough; without
        // words nothing conflicts.
        return weight > 3 * words.Size() / 10;
    }

    bool hasNarrowGaps() const {
        int count = 0;
        int narrowWeight = 0;
        for (const CDivisionGraphEdge* const edge : path) {
            const CSRect& first = edge->GetFirstWord()->GetRect();
            const CSRect& second = edge->GetSecondWord()->GetRect();
            // Only words with common rows have a gap that can be measured across, so the others do
            // not enter the count either.
            if (!OverlapVertically(first, second))
                continue;
            count++;
            if (CalculateHorzGap(first, second) < corridor.Length() / 2)
                narrowWeight += getWeight(edge->GetFirstNode()->GetPoint().Y, edge->GetSecondNode()->GetPoint().Y);
        }
        // Multiplied out to avoid rounding: the weight of the narrow gaps must exceed three tenths
        // of the count. With 10 measured edges, a weight of 3 is still allowed and 4 is not.
        return count > 0 && 3 * count < 10 * narrowWeight;
    }
};

}

// A piece of white, that is a part of the graph that is joined in itself, and the cheapest way down through it.
class CIntercolumnPathesFinder::CComponent {
public:
    // The nodes must not be empty and must belong to a graph that outlives the component, as only
    // pointers to them are kept.
    explicit CComponent(const CDivisionNodes& nodes)
        : top(findOutermostNode(nodes, std::less<int>())), bottom(findOutermostNode(nodes, std::greater<int>())) {
        // Nodes come into the copied graph only together with an edge pair, so each has an out
        // edge to read. A piece whose nodes all lie on one row keeps an empty extent, and
        // FindPathes drops it.
        if (top->GetPoint().Y != bottom->GetPoint().Y)
            extent = getExtent(*top, *top->GetFirstOutEdge(), *bottom, *bottom->GetFirstOutEdge());
    }

    const CShortInterval& GetExtent() const { return extent; }
    int GetHeight() const { return extent.Length(); }

    const CDivisionPath& GetPath() const {
        // The search runs at the first request and its result is kept, so pieces dropped for their
        // extent alone never cost one. A failed search is remembered too: the path stays empty,
        // and isUseless then rejects the piece.
        if (!isPathKnown) {
            CCheapestPathFinder finder(top);
            while (!finder.IsSettled(bottom) && !finder.IsFinished())
                finder.Step();
            if (finder.IsSettled(bottom))
                finder.GetPathTo(bottom, path);
            isPathKnown = true;
        }
        return path;
    }

private:
    CDivisionGraphNode* const top;
    CDivisionGraphNode* const bottom;
    CShortInterval extent;
    mutable CDivisionPath path;
    mutable bool isPathKnown = false;

    // Of nodes on one row, the one with the cheapest way on.
    template <class TIsFarther>
    static CDivisionGraphNode* findOutermostNode(const CDivisionNodes& nodes, TIsFarther isFarther) {
        CDivisionGraphNode* best = nodes.First();
        for (CDivisionGraphNode* const node : nodes) {
            const int y = node->GetPoint().Y;
            const int bestY = best->GetPoint().Y;
            // The tie matters because the path starts or ends at this very node; a dear first edge
            // would burden the whole path.
            if (isFarther(y, bestY) || (y == bestY && getCheapestEdge(*node) < getCheapestEdge(*best)))
                best = node;
        }
        return best;
    }
    static int getCheapestEdge(const CDivisionGraphNode& node) {
        int penalty = INT_MAX;
        for (auto* edge = node.GetFirstOutEdge(); edge != nullptr; edge = node.GetNextOutEdge(edge))
            penalty = std::min(penalty, edge->GetAbsolutePenalty());
        return penalty;
    }
};

CIntercolumnPathesFinder::CIntercolumnPathesFinder(
    const CDivisionGraph& graph, const CShortInterval& window, int textHeight, bool areGapsNarrow)
    : graph(graph), window(window), textHeight(textHeight), areGapsNarrow(areGapsNarrow) {
    // Nearly all limits on size are multiples of the text height. With -1 for an unknown one they
    // would turn negative and let everything through.
    Kst::Check(textHeight != -1);
}

void CIntercolumnPathesFinder::FindPathes(Kst::CArray<CDivisionPath>& paths) const {
    Kst::Check(paths.IsEmpty());
    // Declared before the graph that takes its memory from it, so that it is destroyed after the
    // graph.
    Kst::CStackManager arena;
    CDivisionGraph intercolumnGraph(&arena);
    CDivisionGraphCopier copier(intercolumnGraph, CD_None);
    for (auto* node = graph.GetFirstNode(); node != nullptr; node = graph.GetNextNode(node)) {
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            if (isIntercolumnEdge(*edge))
                copier.CopyEdgePair(*edge);
        }
    }

    Kst::CArray<CDivisionNodes> nodes;
    CGraphConnectedComponentsFinder::Find(intercolumnGraph, GD_Out, nodes);
    CComponents components;
    for (const CDivisionNodes& componentNodes : nodes) {
        components.Add(new CComponent(componentNodes));
        if (components.Last()->GetExtent().IsEmpty())
            components.DeleteLast();
    }
    // Filtering comes before sorting because it compares all pairs and needs no order. Afterwards
    // no two extents overlap, so their beginnings alone give the order down the page.
    filterComponents(components);
    components.QuickSort(
        [](const CComponent* a, const CComponent* b) { return a->GetExtent().Begin < b->GetExtent().Begin; });
    for (const CComponent* const component : components) {
        paths.Add({});
        // The component's path consists of edges of the copy, which is gone when this method
        // returns. The caller must get the originals.
        MapPath(component->GetPath(), copier.GetOriginals(), paths.Last());
    }
}

// Whether the edge lies between words that may stand in different columns. Of an edge and its reverse only the one that
// leads to the later node counts.
bool CIntercolumnPathesFinder::isIntercolumnEdge(const CDivisionGraphEdge& edge) const {
    if (edge.GetFirstNode()->GetPoint() >= edge.GetSecondNode()->GetPoint() || edge.GetAbsolutePenalty() == -1)
        return false;
    const CSRect& first = edge.GetFirstWord()->GetRect();
    const CSRect& second = edge.GetSecondWord()->GetRect();
    // As the words have no common columns, the larger Left and the smaller Right are the two
    // borders of the gap between them, and the gap has to touch the window. For a window from 100
    // to 200, a gap from 90 to 105 counts and one from 80 to 99 does not. Words in common rows
    // must also have a low penalty, or the spaces within a line would join the white.
    return (first.Right <= second.Left || second.Right <= first.Left) &&
        window.Begin <= std::max(first.Left, second.Left) && std::min(first.Right, second.Right) <= window.End &&
        (!OverlapVertically(first, second) || edge.GetPenalty() < MaxPenaltyInLine);
}

void CIntercolumnPathesFinder::filterComponents(CComponents& components) const {
    // Of two pieces beside each other the lower one goes.
    for (int i = 1; i < components.Size(); i++) {
        for (int j = 0; j < i; j++) {
            if (!overlap(components[i]->GetExtent(), components[j]->GetExtent()))
                continue;
            // Lower means of less height, not further down. At equal heights the later component
            // stays.
            const bool isLower = components[i]->GetHeight() < components[j]->GetHeight();
            components.DeleteAt(isLower ? i : j);
            // Either deletion moves the components behind it down by one. If i itself went, the
            // outer loop has to visit its index again; if j went, component i now stands one place
            // earlier, and the index j holds one not yet compared.
            i--;
            if (isLower)
                break;
            j--;
        }
    }
    for (int i = components.Size() - 1; i >= 0; i--) {
        // isUseless must come first: it is what removes the pieces without a path, on which the
        // steps below rely.
        if (isUseless(*components[i]) || hasStepBack(components[i]->GetPath()))
            components.DeleteAt(i);
    }
    if (components.Size() < 2)
        return;
    // Held as a pointer, since the deletions below would shift an index.
    const CComponent* const main = components[chooseMainComponent(components)];
    const CShortInterval corridor = calculateCorridor(main->GetPath());
    // Without a known corridor there is nothing to conflict with, so all the remaining pieces
    // stay.
    if (corridor.IsEmpty())
        return;
    for (int i = components.Size() - 1; i >= 0; i--) {
        if (components[i] != main && CCorridorConflict(components[i]->GetPath(), corridor).IsConflicting())
            components.DeleteAt(i);
    }
}

// Whether the piece of white cannot part columns. One of less than nine lines must be a wide gap between well-read
// text.
bool CIntercolumnPathesFinder::isUseless(const CComponent& component) const {
    const CDivisionPath& path = component.GetPath();
    // With a text height of 20, a piece below 90 is dropped and one from 180 on is kept without
    // looking at its words. Those between have to pass the checks that follow.
    if (path.IsEmpty() || component.GetHeight() < 9 * textHeight / 2)
        return true;
    if (component.GetHeight() >= 9 * textHeight)
        return false;
    if (path.Size() == 1)
        return true;

    // Holds the best values of a side, not the average, so one well-read word is enough to vouch
    // for it.
    struct CSide {
        int Height = 0;
        CQuality Quality = CQuality::WorstQuality;

        void Add(const CDivisionWord& word) {
            Height = std::max(Height, word.GetRect().Height());
            Quality = std::max(Quality, word.GetTextQuality());
        }
    };
    CSide leftSide, rightSide;
    int begin = INT_MIN;
    int end = INT_MAX;
    for (const CDivisionGraphEdge* const edge : path) {
        const CSides sides = getSides(*edge);
        leftSide.Add(*sides.Left);
        rightSide.Add(*sides.Right);
        // These narrow down to the straight upright strip that no word of either side enters.
        // Where the sides interlock, end falls below begin, and the negative difference fails the
        // test for the gap.
        begin = std::max<int>(begin, sides.Left->GetRect().Right);
        end = std::min<int>(end, sides.Right->GetRect().Left);
    }
    // With a text height of 20 the gap must be at least 30, or 13 where gaps are known to be
    // narrow.
    const int minGap = areGapsNarrow ? 2 * textHeight / 3 : 3 * textHeight / 2;
    // Height speaks against the piece only if both sides hold something higher than four and a
    // half text heights. One picture beside text does no harm.
    return end - begin < minGap || std::min(leftSide.Height, rightSide.Height) > 9 * textHeight / 2 ||
        std::min(leftSide.Quality, rightSide.Quality) < MinQualityAtShortPath;
}

bool CIntercolumnPathesFinder::isSeparatingText(const CComponent& component, bool isStrict) const {
    struct CCounts {
        int Lines = 0;
        int GoodLines = 0; // long or well read
    };
    const auto countLines = [this](const Kst::CArray<const CDivisionWord*>& words) {
        CCounts counts;
        for (const CDivisionWord* const word : words) {
            const int width = word->GetRect().Width();
            const int height = word->GetRect().Height();
            const int bodyHeight = word->GetBodyHeight();
            // A line has a body between two thirds and one and a half times the text height, and
            // is at least twice as wide as high. For a text height of 30, bodies from 20 to 45
            // pass.
            if (2 * textHeight > 3 * bodyHeight || 2 * bodyHeight > 3 * textHeight || 2 * height > width ||
                word->GetTextQuality() < MinTextQuality)
                continue;
            counts.Lines++;
            if (word->GetTextQuality() >= GoodTextQuality || 5 * height <= width)
                counts.GoodLines++;
        }
        return counts;
    };
    const CSideWords words(component.GetPath());
    const CCounts left = countLines(words.Left);
    const CCounts right = countLines(words.Right);
    // The total alone would not do: eight good lines on one side and none on the other show a
    // margin, not a gap between columns. Hence the minimum of two for each side, here and in the
    // milder test below.
    if (isStrict)
        return left.GoodLines + right.GoodLines >= 8 && left.GoodLines >= 2 && right.GoodLines >= 2;
    return left.Lines + right.Lines >= 6 && left.Lines >= 2 && right.Lines >= 2 &&
        left.GoodLines + right.GoodLines >= 1;
}

// The component between the most text, of several the nearest to the middle of the window.
int CIntercolumnPathesFinder::chooseMainComponent(const CComponents& components) const {
    Kst::CArray<int> all, strict, weak;
    for (int i = 0; i < components.Size(); i++) {
        all.Add(i);
        if (isSeparatingText(*components[i], true))
            strict.Add(i);
        else if (isSeparatingText(*components[i], false))
            weak.Add(i);
    }
    // The groups are not mixed: a strict component wins over a weak one however far it is from the
    // middle. The list of all is the last resort and keeps the choice from being empty, provided
    // there is a component.
    return pickNearestComponent(components, !strict.IsEmpty() ? strict : !weak.IsEmpty() ? weak : all);
}

int CIntercolumnPathesFinder::pickNearestComponent(
    const CComponents& components, const Kst::CArray<int>& indices) const {
    const int middle = (window.Begin + window.End) / 2;
    int best = indices.First();
    int bestDistance = INT_MAX;
    for (const int index : indices) {
        const int x = GetPathMedianX(components[index]->GetPath(), window);
        // A path whose median is -1 cannot be compared and is passed over. If that holds for all
        // of them, the first index stays chosen; at equal distances the earlier one wins.
        if (x != -1 && std::abs(x - middle) < bestDistance) {
            best = index;
            bestDistance = std::abs(x - middle);
        }
    }
    return best;
}

// The range between the right edges of most words on the path's left and the left edges of most words on its right;
// empty when unknown.
CShortInterval CIntercolumnPathesFinder::calculateCorridor(const CDivisionPath& path) const {
    // The outer edges and the small words are left out because a heading at the end or a speck in
    // the gap would shift the borders.
    CSideWords words(withoutEndsOfLongPath(path, 6));
    removeSmallWords(textHeight, words.Left);
    removeSmallWords(textHeight, words.Right);
    if (words.Left.IsEmpty() || words.Right.IsEmpty())
        return {};
    Kst::CArray<int> rightEdges, leftEdges;
    for (const CDivisionWord* const word : words.Left)
        rightEdges.Add(word->GetRect().Right);
    for (const CDivisionWord* const word : words.Right)
        leftEdges.Add(word->GetRect().Left);
    // Quantiles instead of extremes let about a quarter of the words on each side stick out
    // without narrowing the corridor. If more do, the borders may meet or cross, and the range is
    // then empty for filterComponents.
    return {CalculateQuantile(rightEdges, Kst::rational(3, 4)), CalculateQuantile(leftEdges, Kst::rational(1, 4))};
}

}
