/*
 * Builds header structures by a best-first search over the column splits from left to right. A
 * node holds a header height, the offsets chosen so far and the cells that these already fix.
 * Taking a node from the queue and deciding its next split gives one child per offset; closeCells
 * then adds and rates the cells that end there, and estimateOpenPart guesses the cost of the
 * columns still open. A node with all splits decided becomes a structure.
 */
#include "Finders/Tables/Headers/DendriticHeaderSearch.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <QualityRamps.h>

namespace Folian {

namespace {

constexpr int MaxNodesCount = 10000;
constexpr int MaxStructuresCount = 20;
constexpr int MaxExtraPenalty = 80; // above that of the first header

// The better the quality, the lower the penalty.
int getPenalty(CQuality quality) {
    return ConvertToPoints(GetOppositeQuality(quality));
}

// The cell at the lower left corner of the header, however many columns and rows it spans.
bool isStubHead(const CGridRange& range, int rowsCount) {
    return range.FirstColumn == 0 && range.LastRow == rowsCount - 1;
}

}

// The cheapest node comes first. Which of equal ones does is part of the result.
class CDendriticHeaderSearch::CQueue {
public:
    bool IsEmpty() const { return nodes.IsEmpty(); }

    void Add(const Kst::CArray<CNode>& newNodes) {
        nodes.Append(newNodes);
        // Restores the heap from the last parent up to the root, for the old nodes as well.
        // Another way of inserting would order equal nodes differently and so could change the
        // headers that are found.
        for (int i = (nodes.Size() - 2) / 2; i >= 0; i--)
            sink(i);
    }

    CNode Pop() {
        // The queue must not be empty. The root changes places with the last node, so that it can
        // be removed at the end of the array.
        std::swap(nodes.First(), nodes.Last());
        CNode top = std::move(nodes.Last());
        nodes.DeleteLast();
        sink(0);
        return top;
    }

private:
    Kst::CArray<CNode> nodes;

    void sink(int index) {
        const auto getPenalty = [this](int i) { return nodes[i].GetPenalty(); };
        while (2 * index + 1 < nodes.Size()) {
            const int left = 2 * index + 1;
            const int right = left + 1;
            // Of two equal children the right one moves up, and a child equal to its parent stays
            // below. Both choices take part in deciding ties.
            const bool isLeft = right == nodes.Size() || getPenalty(left) < getPenalty(right);
            const int cheapest = isLeft ? left : right;
            if (getPenalty(cheapest) >= getPenalty(index))
                return;
            std::swap(nodes[index], nodes[cheapest]);
            index = cheapest;
        }
    }
};

void CDendriticHeaderSearch::Generate(Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures) const {
    if (search(params, structures) || params.AnalysisLevel == 0)
        return;
    // The full search can run into the limit of nodes before any header is complete. The quick
    // level offers a single offset per split, so the second attempt hardly branches.
    CTableHeaderAnalysisCommonParams quickParams = params;
    quickParams.AnalysisLevel = 0;
    search(quickParams, structures);
}

bool CDendriticHeaderSearch::search(const CTableHeaderAnalysisCommonParams& searchParams,
    Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures) const {
    const int splitsCount = params.VertSplitPoints.Size();
    CColumnSplitOffsetsGenerator offsetsGenerator(searchParams, words, gaps);
    Kst::CArray<CPenalizedIndex> bodySplits;
    GenerateHeaderBodySplits(searchParams, bodySplits);
    CQueue queue;
    Kst::CArray<CNode> newNodes;
    for (const CPenalizedIndex& bodySplit : bodySplits) {
        CNode node;
        node.RowsCount = bodySplit.Index + 1;
        node.Penalty = bodySplit.Penalty;
        // A table of one column has no split to decide, so its node is complete at once.
        if (splitsCount == 0)
            closeCells(0, node);
        else
            estimateOpenPart(node);
        newNodes.Add(std::move(node));
    }
    if (newNodes.IsEmpty())
        return false;
    queue.Add(newNodes);

    int nodesCount = 1;
    int foundCount = 0;
    int firstPenalty = 0;
    int lastPenalty = 0;
    // The penalty is tested after a node was handled. If the first header costs 50, the first node
    // above 130 is still processed, and then the search stops unless all headers are wanted.
    while (!queue.IsEmpty() && nodesCount < MaxNodesCount && foundCount < MaxStructuresCount &&
        (params.WantedHeaders == WH_All || foundCount == 0 || lastPenalty <= firstPenalty + MaxExtraPenalty)) {
        const CNode node = queue.Pop();
        // The number of offsets is also the index of the next split to decide and of the column to
        // its left.
        const int index = node.Offsets.Size();
        lastPenalty = node.GetPenalty();
        if (index == splitsCount) {
            structures.Add(
                new CTableHeaderStructure(THM_Dendritic, TCS_Top, node.RowsCount, node.Cells, params.VertSplitPoints));
            if (foundCount == 0)
                firstPenalty = lastPenalty;
            foundCount++;
            continue;
        }
        newNodes.DeleteAll();
        for (const CPenalizedIndex& offset : offsetsGenerator.Generate(node.RowsCount, index)) {
            CNode child = node;
            child.Offsets.Add(offset.Index);
            child.Penalty += offset.Penalty;
            child.OpenPartPenalty = 0;
            // The new offset must be in the node already, because closeCells reads it as the upper
            // end of the cut at this column.
            closeCells(index, child);
            if (index + 1 == splitsCount)
                closeCells(splitsCount, child);
            else
                estimateOpenPart(child);
            newNodes.Add(std::move(child));
            nodesCount++;
        }
        queue.Add(newNodes);
    }
    return foundCount > 0;
}

// Ends the cells whose last column this is. The last column of the table ends at its border.
void CDendriticHeaderSearch::closeCells(int column, CNode& node) const {
    // Above this row the cells run on into the next column and stay open. If the offset is the
    // number of rows, nothing ends here.
    const int top = column < node.Offsets.Size() ? node.Offsets[column] : 0;
    int end = node.RowsCount;
    // Goes from the lowest rows upwards and to the left, until each row has found the split where
    // its cell begins. With three rows and the offsets 1, 2, 0, closing column 2 gives row 2 in
    // column 2 alone, row 1 in columns 1 to 2 and row 0 in columns 0 to 2.
    for (int first = column; first >= 0 && top < end; first--) {
        const int offset = first == 0 ? 0 : node.Offsets[first - 1];
        if (offset >= end)
            continue;
        addCells({std::max(offset, top), end - 1, first, column}, node);
        end = std::max(offset, top);
    }
}

// Adds the cells of a range, which rules divide.
void CDendriticHeaderSearch::addCells(const CGridRange& range, CNode& node) const {
    const CSRect rect = words.GetRangeRect(range);
    CGridRange rest = range;
    // Works upwards, so that lower cells are in the node before the ones above them look for
    // children. The range's own lower border is not examined.
    for (int row = range.LastRow - 1; row >= range.FirstRow; row--) {
        const int drawnLength =
            GetSplitPointLengthByKindsInInterval(*params.HorzSplitPoints[row], ExplicitKinds, {rect.Left, rect.Right});
        // A rule must cover more than half of the width to divide the range. In rows 0 to 2, a
        // rule of 60 in a width of 100 below row 1 splits off row 2 and leaves rows 0 to 1.
        if (2 * drawnLength <= rect.Width())
            continue;
        addCell({row + 1, rest.LastRow, range.FirstColumn, range.LastColumn}, node);
        rest.LastRow = row;
    }
    addCell(rest, node);
}

void CDendriticHeaderSearch::addCell(const CGridRange& range, CNode& node) const {
    const CTableHeaderCell cell = makeCell(range);
    node.Cells.Add(cell);
    node.Penalty += getPenalty(penaltiesCalculator.GetSpanQuality(cell));
    // The stub head is rated by its own measure instead of as text, and its penalty is kept in a
    // separate field.
    if (isStubHead(range, node.RowsCount))
        node.StubHeadPenalty = getPenalty(penaltiesCalculator.GetStubHeadQuality(cell));
    else
        node.Penalty += getPenalty(penaltiesCalculator.GetTextQuality(cell));
    // A cell in the last header row has no header cells below it, so there is no lower boundary or
    // child to rate.
    if (range.LastRow == node.RowsCount - 1)
        return;
    Kst::CArray<CTableHeaderCell> children;
    // Relies on the order of closing: columns further left and lower rows were closed earlier, so
    // the cells below this one are present.
    for (const CTableHeaderCell& other : node.Cells) {
        if (other.Rect.Top == cell.Rect.Bottom)
            children.Add(other);
    }
    node.Penalty += getPenalty(penaltiesCalculator.GetLowerBoundaryQuality(cell)) +
        getPenalty(penaltiesCalculator.GetChildrenQuality(cell, children));
}

// Estimates the rest as if no further cut reached into the header.
void CDendriticHeaderSearch::estimateOpenPart(CNode& node) const {
    node.OpenPartPenalty = 0;
    int end = node.RowsCount;
    // Follows the same steps as closeCells, but lets the cells run to the last column of the
    // table. With two rows, three splits and the single offset 1, it rates row 1 in columns 1 to 3
    // and row 0 in columns 0 to 3.
    for (int first = node.Offsets.Size(); first >= 0 && end > 0; first--) {
        const int offset = first == 0 ? 0 : node.Offsets[first - 1];
        if (offset >= end)
            continue;
        const CGridRange range = {offset, end - 1, first, params.VertSplitPoints.Size()};
        // Only the text is rated here, and a stub head is left out, as its extent is not yet
        // settled.
        if (!isStubHead(range, node.RowsCount))
            node.OpenPartPenalty += getPenalty(penaltiesCalculator.GetTextQuality(makeCell(range)));
        end = offset;
    }
}

}
