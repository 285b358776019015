#pragma once

#include "Finders/Tables/Extraction/SplitEstimator.h"
#include "Finders/Tables/Extraction/TableSides.h"

namespace Folian::TablesExtractor {

using CEdgeCandidates = Kst::CArray<CEdgeCandidate>;

// Finds where the left or right side of the table may move to take in more columns, the farthest place first.
void FindSideCandidates(const CFoundTablesAnalyzer& analyzer, const CTableSides& sides,
    const CTableStructure& structure, bool isLeft, CEdgeCandidates& candidates);

// Finds where the top or bottom may move to take in more rows, the farthest place first.
void FindVerticalCandidates(CFoundTablesAnalyzer& analyzer, const CTableSides& sides, const CTableStructure& structure,
    bool isUpward, CEdgeCandidates& candidates);

// The row border next to the table in a window above or below it; null for none.
Kst::CPtr<CSplitPoint> FindNextRowSplit(const CFoundTablesAnalyzer& analyzer, const CTableSides& sides,
    const CTableStructure& structure, const CSRect& window, int cellHeight, bool isUpward);

// Cells that hold nothing don't count; -1 when all are empty.
int CalculateMedianCellSize(const CTableStructure& structure, bool isWidth);
// The outermost place of a table's side when the table grows by this margin towards the area's sides that are not drawn.
CSRect WidenAtOpenBorders(
    const CTableStructure& structure, const CSRect& band, const CSRect& areaRect, int margin, bool areBordersVertical);

}
