#pragma once

#include "Finders/Tables/Quality/TableStructureMeasures.h"

namespace Folian {

// What may speak against the rows and columns of a table, a function for each `TTableStructureQualityCriterion`.

// The shape of the grid.
CQuality RateGrid(const CTableStructureMeasures& table);
CQuality RateRareRowsAndColumns(const CTableStructureMeasures& table);
CQuality RateEmptyBounds(const CTableStructureMeasures& table);
CQuality RateEmptyCells(const CTableStructureMeasures& table);
CQuality RateCellsCount(const CTableStructureMeasures& table);

// Rates where the text lies in its cells.
CQuality RateCellsText(const CTableStructureMeasures& table);
CQuality RateTooWideText(const CTableStructureMeasures& table);
CQuality RateTextCovering(const CTableStructureMeasures& table);
CQuality RateCellsWordSpace(const CTableStructureMeasures& table);

// The space between lines, and missing borders.
CQuality RateInCellsInterline(const CTableStructureMeasures& table);
CQuality RateInterCellsInterline(const CTableStructureMeasures& table);
CQuality RateInterCellsLargeInterlines(const CTableStructureMeasures& table);
CQuality RateSplitBySplitInterline(const CTableStructureMeasures& table);
CQuality RateWhiteBordersForExplicitTable(const CTableStructureMeasures& table);
CQuality RateRightWhiteBordersForNonExplicitTable(const CTableStructureMeasures& table);
CQuality RateIntercellWhiteBordersForExplicitTable(const CTableStructureMeasures& table);
CQuality RateColumnsOfBullets(const CTableStructureMeasures& table);

}
