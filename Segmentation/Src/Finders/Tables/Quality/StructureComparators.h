/*
 * Declares votes between two candidate structures of one table, together with a few ratings of
 * single cells. A vote receives the pair and a context, and the context outlives the single vote,
 * so a quality measured for a structure can be found again in its next pair. Where one function
 * serves several related aspects, a mode or criterion chooses among them. The sign carries the
 * preference and the size its strength, so a vote must be reversed when the two structures change
 * places.
 */
#pragma once

#include "Finders/Tables/TableQualityCalculator.h"
#include "Finders/Tables/TableStructuresPair.h"

namespace Folian {

// Each compares two structures of a table by one aspect; above 0 speaks for the first one.

// Cells that the other structure cuts.
int CompareByExplicitSeparatorInsideCells(const CTableStructuresComparison& comparison);
int CompareByFalseBlackSeparatorAsDash(const CTableStructuresComparison& comparison);
int CompareByFalseHorzSplitDivisionProportion(const CTableStructuresComparison& comparison);
int CompareBySplittingSeparatorsContainerCell(const CTableStructuresComparison& comparison);
int CompareByTextCrossings(const CTableStructuresComparison& comparison);
int CompareByPoorlyPrintedExplicitSplitPoints(const CTableStructuresComparison& comparison);
enum TVertWhiteGapsMode { VWG_FirstColumn, VWG_OtherColumns };
int CompareByVertWhiteGaps(const CTableStructuresComparison& comparison, TVertWhiteGapsMode mode);
int CompareByUnsplittedDigitColumns(const CTableStructuresComparison& comparison);
int CompareByUnsplittedDigitPDFColumns(const CTableStructuresComparison& comparison);

// The shape of each structure.
enum TTableSimplicityCriterion { TSP_RegularStructure, TSP_AllCellsHaveText, TSP_PureExplicitTable };
// Answers only -1, 0 or 1, in contrast to the votes that are scaled to points.
int CompareByTableSimplicity(const CTableStructuresComparison& comparison, TTableSimplicityCriterion criterion);
// Looks at the rows that one structure has inside the bottom header of the other. Up to three rows
// are tolerated.
int CompareByLargeFalseBottomHeader(const CTableStructuresComparison& comparison);
int CompareBySingleHieroglyphInCell(const CTableStructuresComparison& comparison);
// Stores the quality of each structure in the context on first use, although the comparison is
// passed as const.
int CompareByCellsGeometry(const CTableStructuresComparison& comparison);
// Remembers the quality by structure and criterion, so asking for another criterion calculates
// anew.
int CompareByStructureQuality(const CTableStructuresComparison& comparison, TTableStructureQualityCriterion criterion);
// This vote and the two after it average penalties over the cells, and are 0 if the text height of
// either structure is unknown.
int CompareByStrangeTextFormatting(const CTableStructuresComparison& comparison);
int CompareByTextGeometry(const CTableStructuresComparison& comparison);
int CompareByLostWhiteSplitPoint(const CTableStructuresComparison& comparison);

// Rows.
enum TEmptyRowsMode { ERM_EmptyRow, ERM_SingleNonEmptyCell, ERM_EmptyCellsRatio };
int CompareByEmptyRows(const CTableStructuresComparison& comparison, TEmptyRowsMode mode);
int CompareByHorzSplits(const CTableStructuresComparison& comparison);
enum TMissedHorzSplitsMode {
    MHS_TextSeparatedFromEmptyArea,
    MHS_TextNonOverlappingHorizontally,
    MHS_NonSeparatedBoldSubHeaders
};
int CompareByMissedHorzSplits(const CTableStructuresComparison& comparison, TMissedHorzSplitsMode mode);
int CompareBySplitPointsThickness(const CTableStructuresComparison& comparison);
int CompareBySplittedStripsWithMultilineCell(const CTableStructuresComparison& comparison);
enum TULikeEmptyCellsMode { UEC_PossibleSmallObjects, UEC_PureEmptiness };
int CompareByULikeEmptyCells(const CTableStructuresComparison& comparison, TULikeEmptyCellsMode mode);

// Columns.
enum TVertSplitsMode {
    VSM_Votes,
    VSM_TextDivision,
    VSM_SeparatedCurrencySymbol,
    VSM_TextCut,
    VSM_WhiteSplitsInsideExplicitRegularBody,
    VSM_WideVertSplitLoss
};
int CompareByVertSplits(const CTableStructuresComparison& comparison, TVertSplitsMode mode);

// The header, and the first column with the labels.
enum TStructuresHeaderMode { SHM_ParentCells, SHM_Boldness, SHM_SplittedCells };
int CompareByHeader(const CTableStructuresComparison& comparison, TStructuresHeaderMode mode);
int CompareByExceededVertSplitsProhibitedByHeader(const CTableStructuresComparison& comparison);
int CompareBySplittedEmptyStubCaption(const CTableStructuresComparison& comparison);
int CompareBySplittedFullWidthUpperCell(const CTableStructuresComparison& comparison);
int CompareBySplittedSparseStubHeader(const CTableStructuresComparison& comparison);
enum TStubComparisonMode {
    SCM_SplittedParentCells,
    SCM_ExplicitStubSplittedParentCells,
    SCM_HorzTextCutInsideLeftVexlorHeader,
    SCM_EmptyCellsCountInsideFirstColumn
};
int CompareByStub(const CTableStructuresComparison& comparison, TStubComparisonMode mode);

// Whether a cell with several lines is one cell and no column of numbers. The second asks the text of the document.
CQuality RateUnsplittedDigitsCell(const CTableStructuresComparisonContext& context, const CTableCell& cell);
// The scoring of many structures calls this and the function above for each cell and sorts the
// results into bins, so a changed scale would move cells between bins.
CQuality RateUnsplittedPDFDigitsCell(const CTableStructuresComparisonContext& context, const CTableCell& cell);

// Does not look at the language. A short word with a square box passes too, so a caller must check
// for a CJK page first if it matters.
bool IsSingleHieroglyphCell(const CTableCell& cell);

}
