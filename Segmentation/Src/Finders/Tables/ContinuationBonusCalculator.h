#pragma once

#include "Objects/Tables/TableStructure.h"

namespace Folian::TablesExtractor {

// Tells how well a table goes on in a larger one that holds it: whether the cuts of the larger one still part text in the
// rows and columns that the smaller one does not have. Positive answers speak for the larger one.
class CContinuationBonusCalculator {
public:
    // Both must outlive the calculator.
    CContinuationBonusCalculator(const CTableStructure& large, const CTableStructure& small, int resolution);

    int CalculateVerticalBonus() const; // from -64 to 64, by the columns
    int
    CalculateHorizontalBonus() const; // the same by the rows; more when lines run over the side of the smaller table

private:
    // The cuts of both tables at one place; null for a table that has none there.
    struct CSplitPair {
        const CTableSplitPoint* Large;
        const CTableSplitPoint* Small;
    };
    using CSplitPairs = Kst::CArray<CSplitPair>;

    const CTableStructure& large;
    const CTableStructure& small;
    const int tolerance;

    void buildSplitPairs(bool areVertical, CSplitPairs& pairs) const;
    void rearrange(CSplitPairs& pairs) const;
    bool moveSplit(CSplitPair& from, CSplitPair& to, const CTableSplitPoint* CSplitPair::*moved,
        const CTableSplitPoint* CSplitPair::*other) const;
    bool areClose(const CTableSplitPoint& a, const CTableSplitPoint& b) const;

    bool isEmptyTowards(
        const CTableCellsStructure& cells, const CTableCell& cell, TTableCellSide side, bool untilEdge) const;
    int calculateColumnSplitScore(const CTableSplitPoint& split, const CTableCellsStructure& cells, int from, int to,
        bool isNearFrom, bool isNearTo) const;
    int calculateRowSplitScore(
        const CTableSplitPoint& split, const CTableCellsStructure& cells, int from, int to, bool isInside) const;
    bool isRuleContinued(const CTableSplitPoint& split, int from, int to, unsigned kinds) const;
    int countLinesOverSides() const;
};

}
