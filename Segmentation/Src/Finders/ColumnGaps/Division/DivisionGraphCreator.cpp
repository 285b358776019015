/*
 * Turns words into a graph of the white lines between them. CreateDivisionGraph samples points on
 * each word, has a Voronoi graph draw the lines between the point sets, and lets CGraphSimplifier
 * copy them, joining chains of bends into single edges. Indices tie the parts together: the place
 * of a word in the array is its object number in the lines, and the number of a point is its place
 * in nodes, bends and isWalkedEnd.
 */
#include "DivisionGraphCreator.h"

#include "AreaVoronoiGraph.h"
#include "DivisionWord.h"
#include <algorithm>
#include <MemoryManagers.h>
#include <Region.h>
#include <utility>

namespace Folian {

namespace {

// Adds the first and the last pixel of each piece of a row. Gaps narrower than the step are no gaps.
void sampleRow(const Image::CRleRun* run, int y, int step, Kst::CArray<CSPoint>& points) {
    if (*run == Image::RleRowEnd)
        return;
    int lastX = run->Start;
    points.Add({lastX, y});
    // With step 8 and runs 0 to 10, 13 to 30 and 60 to 80, ends excluded, the first gap is passed
    // over and the points are at 0, 29, 60 and 79. The end of a piece shorter than the step is
    // left out, but the last pixel of the row goes in without that test.
    for (; run[1] != Image::RleRowEnd; run++) {
        const int end = run->End - 1;
        const int nextStart = run[1].Start;
        if (nextStart - end < step)
            continue;
        if (end - lastX >= step)
            points.Add({end, y});
        points.Add({nextStart, y});
        lastX = nextStart;
    }
    points.Add({run->End - 1, y});
}

void sampleRegionRows(const Image::IRegion& region, int step, Kst::CArray<CSPoint>& points) {
    const Kst::CRect rect = region.GetBoundingRect();
    // Only rows inside the region are sampled: height 100 and step 30 give 3 strips and the rows
    // 33 and 66. A height below two steps gives none.
    const int stripsCount = rect.Height() / step;
    for (int i = 1; i < stripsCount; i++) {
        const int y = rect.Top + i * (rect.Height() / stripsCount);
        sampleRow(region.GetRowRuns(y), y, step, points);
    }
}

CSPoint getCentre(const Kst::CRect& rect) {
    return {(rect.Left + rect.Right) / 2, (rect.Top + rect.Bottom) / 2};
}

// Copies a graph of lines without the points at which a line between two words only bends.
class CGraphSimplifier {
public:
    CGraphSimplifier(
        const CAreaVoronoiGraph& lines, const Kst::CPointerArray<CDivisionWord>& words, CDivisionGraph& result)
        : lines(lines), words(words), result(result) {
        nodes.SetSize(lines.GetPoints().Size());
        isWalkedEnd.SetSize(lines.GetPoints().Size());
        bends.SetBufferSize(lines.GetPoints().Size());
        // The bends are all found before Run, which looks at neighbours it has not reached yet.
        for (int point = 0; point < lines.GetPoints().Size(); point++)
            bends.Add(isBend(point));
    }

    void Run();

private:
    using CLine = CAreaVoronoiGraph::CLine;

    static constexpr int NoPoint = -1;

    const CAreaVoronoiGraph& lines;
    const Kst::CPointerArray<CDivisionWord>& words;
    CDivisionGraph& result;
    Kst::CArray<CDivisionGraphNode*> nodes; // of the result, by the index of their points
    Kst::CArray<bool> bends;
    Kst::CArray<bool> isWalkedEnd; // whether the chain that begins here was copied from its other end

    bool isBend(int point) const;
    int walkChain(int start, int line, int firstBend);
    int getOtherNeighbour(int bend, int neighbour) const;
    bool isLine(int from, int to) const;
    CDivisionGraphNode* getNode(int point);
    void addEdges(CDivisionGraphNode* from, CDivisionGraphNode* to, const CLine& line);
};

void CGraphSimplifier::Run() {
    for (int point = 0; point < nodes.Size(); point++) {
        // Chains are walked from points that are no bends, so a closed ring of bends alone is left
        // out.
        if (bends[point])
            continue;
        CDivisionGraphNode* const node = getNode(point);
        lines.ForEachLineFrom(point, [&](int line, int neighbour) {
            if (bends[neighbour]) {
                // The chain behind this bend was already copied from its other end.
                if (isWalkedEnd[neighbour])
                    return;
                const int lastBend = walkChain(point, line, neighbour);
                if (lastBend != NoPoint)
                    isWalkedEnd[lastBend] = true;
            } else if (lines.GetPoints()[point] >= lines.GetPoints()[neighbour]) {
                // Both ends see this line, but the greater one adds it, in both directions.
                addEdges(node, getNode(neighbour), lines.GetLines()[line]);
            }
        });
    }
}

// Whether the point is a mere bend: two lines end there, and both part the same two words.
bool CGraphSimplifier::isBend(int point) const {
    int count = 0;
    const CLine* firstLine = nullptr;
    bool haveSameWords = true;
    lines.ForEachLineFrom(point, [&](int line, int) {
        // Two lines may name the same words in opposite order, hence the sorted pairs.
        const CLine& current = lines.GetLines()[line];
        if (count++ == 0)
            firstLine = &current;
        else if (std::minmax(current.Objects[0], current.Objects[1]) !=
            std::minmax(firstLine->Objects[0], firstLine->Objects[1]))
            haveSameWords = false;
    });
    return count == 2 && haveSameWords;
}

// Follows the bends to the next point that is none and joins it to the start. Answers the last bend, or `NoPoint` when
// the way led back to the start.
int CGraphSimplifier::walkChain(int start, int line, int firstBend) {
    int previous = start;
    int current = firstBend;
    // The next point is worked out before either variable changes: with previous 4, current 5 and
    // a bend that leads on to 6, current becomes 6 and previous 5.
    while (bends[current])
        previous = std::exchange(current, getOtherNeighbour(current, previous));
    if (current == start)
        return NoPoint;

    CDivisionGraphNode* from = getNode(start);
    CDivisionGraphNode* const to = getNode(current);
    // The words of the first line hold for the whole chain, since they do not change at a bend.
    const CLine& words = lines.GetLines()[line];
    // Two ways between the same points: this one keeps a point of its own.
    if (isLine(current, start) || from->FindEdgeTo(to) != nullptr) {
        // The test asks the source for a direct line, which may not be copied yet, and the result
        // for chains copied before.
        CDivisionGraphNode* const middle = getNode(firstBend);
        addEdges(from, middle, words);
        from = middle;
    }
    addEdges(from, to, words);
    return previous;
}

int CGraphSimplifier::getOtherNeighbour(int bend, int neighbour) const {
    int other = NoPoint;
    lines.ForEachLineFrom(bend, [&](int, int point) {
        if (point != neighbour)
            other = point;
    });
    Kst::Check(other != NoPoint);
    return other;
}

bool CGraphSimplifier::isLine(int from, int to) const {
    bool isFound = false;
    lines.ForEachLineFrom(from, [&](int, int neighbour) { isFound = isFound || neighbour == to; });
    return isFound;
}

CDivisionGraphNode* CGraphSimplifier::getNode(int point) {
    // Nodes are made on demand, so a bend gets none unless walkChain keeps it.
    if (nodes[point] == nullptr)
        nodes[point] = result.AddNode(lines.GetPoints()[point]);
    return nodes[point];
}

void CGraphSimplifier::addEdges(CDivisionGraphNode* from, CDivisionGraphNode* to, const CLine& line) {
    result.AddEdgePair(from, to, words[line.Objects[0]], words[line.Objects[1]]);
}

}

Kst::CPtrOwner<CDivisionGraph> CreateDivisionGraph(
    const Kst::CPointerArray<CDivisionWord>& words, int step, Kst::IMemoryManager* memoryManager) {
    CAreaVoronoiGraph lines;
    // The words go in by their order, because addEdges uses object numbers as indices of words.
    for (const CDivisionWord* const word : words) {
        Kst::CFastArray<CSPoint, 64> points;
        if (word->GetOwnRegion() != nullptr)
            SampleRegionOutline(*word->GetOwnRegion(), step, points);
        else
            SampleRectangleBorder(word->GetRect(), step, points);
        lines.AddObject(points);
    }
    lines.Build();
    Kst::CPtrOwner<CDivisionGraph> graph(new CDivisionGraph(memoryManager));
    CGraphSimplifier(lines, words, *graph).Run();
    return graph;
}

void SampleRectangleBorder(const CSRect& rect, int step, Kst::CArray<CSPoint>& points) {
    Kst::Check(points.IsEmpty());
    // Rounds up, so a length of 50 with step 20 gives 3 parts. A length of zero or less gives no
    // parts, and the loops do not run.
    const auto countParts = [step](int length) { return length > 0 ? (length + step - 1) / step : length / step; };
    const int columns = countParts(rect.Width());
    const int rows = countParts(rect.Height());
    const CSPoint centre = getCentre(rect);
    for (int i = 1; i < columns; i++) {
        const int x = rect.Left + rect.Width() * i / columns;
        // A rectangle no higher than one step gets a single row of points through its middle: 100
        // by 20 with step 20 gives 4 points.
        if (rows <= 1) {
            points.Add({x, centre.Y});
        } else {
            points.Add({x, rect.Top});
            points.Add({x, rect.Bottom - 1});
        }
    }
    for (int i = 1; i < rows; i++) {
        const int y = rect.Top + rect.Height() * i / rows;
        if (columns <= 1) {
            points.Add({centre.X, y});
        } else {
            points.Add({rect.Left, y});
            points.Add({rect.Right - 1, y});
        }
    }
    // A rectangle of at most one part each way is reduced to its centre. This test is why the
    // array must come in empty.
    if (points.IsEmpty())
        points.Add(centre);
}

void SampleRegionOutline(const Image::IRegion& region, int step, Kst::CArray<CSPoint>& points) {
    Kst::Check(points.IsEmpty());
    sampleRegionRows(region, step, points);
    // Columns are sampled as rows of a transposed copy, and the loop below swaps x and y back.
    const Kst::CPtr<Image::IRegion> transposed = region.Copy();
    transposed->Transpose();
    Kst::CArray<CSPoint> transposedPoints;
    sampleRegionRows(*transposed, step, transposedPoints);
    for (const CSPoint& point : transposedPoints)
        points.Add({point.Y, point.X});
    if (points.IsEmpty())
        points.Add(getCentre(region.GetBoundingRect()));
}

}
