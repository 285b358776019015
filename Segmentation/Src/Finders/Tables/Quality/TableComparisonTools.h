#pragma once

#include "Finders/Tables/TableStructuresPair.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableTools.h"
#include <QualityRamps.h>

namespace Folian {

// What the comparators of table structures have in common.

using CTableSplits = Kst::CPointerArray<CTableSplitPoint>;

// What a quality is worth, rounded.
inline int ConvertToPoints(CQuality quality, int maxPoints) {
    return static_cast<int>(quality.Scale(maxPoints));
}

// A score that speaks for the first structure of a pair, less that of the exchanged pair.
template <class TScore> int CompareBothWays(const CTableStructuresComparison& comparison, const TScore& score) {
    return score(comparison.Pair) - score(comparison.Pair.GetSwapped());
}

template <class TFunction> void ForEachCell(const CTableStructure& structure, const TFunction& function) {
    const CTableCellsStructure& cells = structure.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        function(*cell);
}

// The horizontal cuts of two structures: which they have in common, and which only one of them has.
struct CSharedHorzSplits {
    Kst::CArray<const CTableSplitPoint*> FirstShared;
    Kst::CArray<const CTableSplitPoint*> SecondShared;
    Kst::CArray<const CTableSplitPoint*> FirstOwn;
    Kst::CArray<const CTableSplitPoint*> SecondOwn;

    explicit CSharedHorzSplits(const CTableStructuresPair& pair);

    // Whether there are some in common, each with one partner, in the same order.
    bool ArePaired() const;
};

// How wrong it looks to cut one cell of a header by horizontal cuts: 0 to 10 each.
int CalculateEmptyPartsPenalty(const CTableStructuresPair::CCutCell& cell);
int CalculateSplittedPicturesPenalty(
    const CTableStructuresComparisonContext& context, const CTableStructuresPair::CCutCell& cell);
int CalculateSplittedVerticalTextPenalty(
    const CTableStructuresComparisonContext& context, const CTableStructuresPair::CCutCell& cell);

}
