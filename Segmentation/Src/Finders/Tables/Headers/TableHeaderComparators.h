/*
 * Declares a family of pairwise scores from which a choice between two headers of a table is
 * built. All take the same comparison, the table's context together with the pair, so that they
 * fit one table of votes. Where a mode is passed too, one function serves several votes, one for
 * each mode.
 */
#pragma once

#include "Finders/Tables/Headers/TableHeaderStructuresPair.h"

namespace Folian {

// Each compares two headers by one aspect; above 0 speaks for the first one.

// How the cells are cut.
enum TMergedHeaderCellsMode { MHC_WhiteGap, MHC_Abbreviation, MHC_Capitalization };
int CompareHeadersByMergedCells(const CTableHeadersComparison& comparison, TMergedHeaderCellsMode mode);
int CompareHeadersBySplittedCells(const CTableHeadersComparison& comparison);
int CompareHeadersByExpandedCells(const CTableHeadersComparison& comparison);
int CompareHeadersByEmptyCells(const CTableHeadersComparison& comparison);
int CompareHeadersByCellsWithBadAlignment(const CTableHeadersComparison& comparison);
int CompareHeadersByIntersectedText(const CTableHeadersComparison& comparison);
int CompareHeadersByExplicitSplitPointsIntersection(const CTableHeadersComparison& comparison);
int CompareHeadersBySelectedVertSplits(const CTableHeadersComparison& comparison);
int CompareHeadersByShiftedWhiteSplitPoints(const CTableHeadersComparison& comparison);

// How far down the header reaches.
enum TCapturedBodyPartMode { CBP_ParentsHavingSingleChild, CBP_NarrowText };
// Only the deeper header is examined and what is found counts against it, so two headers of equal
// depth give 0.
int CompareHeadersByCapturedBodyPart(const CTableHeadersComparison& comparison, TCapturedBodyPartMode mode);
enum TMissedHeaderPartMode { MHP_ParentsHavingManyChildren, MHP_ChildrenHavingManyParents };
// Both headers are examined and what is found counts for the header that has it, since the other
// one has then missed it.
int CompareHeadersByMissedHeaderPart(const CTableHeadersComparison& comparison, TMissedHeaderPartMode mode);
int CompareHeadersByHeaderBodySplits(const CTableHeadersComparison& comparison);
int CompareHeadersByBoldness(const CTableHeadersComparison& comparison);
int CompareHeadersByStubCaptionQuality(const CTableHeadersComparison& comparison);

}
