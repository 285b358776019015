#pragma once

#include "Finders/Tables/TableQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ColumnsPair.h"

namespace Folian::TextColumnAnalysis {

// Measures of a column. Qualities are percentages, and 0 without an object of the kind.

// These count what does not look like running text.
int CountLinesWithWideGaps(const CMeasuredColumn& column);
int CountNarrowParagraphs(const CMeasuredColumn& column); // these two: of one line
int CountOutdentedParagraphs(const CMeasuredColumn& column);
int CountUnalignedParagraphs(const CMeasuredColumn& column);
int CountParagraphsCrossedByHorzSeparators(const CMeasuredColumn& column);
int CountParagraphsCrossedByVertSeparators(const CMeasuredColumn& column);
int IsJustified(const CMeasuredColumn& column);
int GetWideGapsNextToTablesOfContents(const CMeasuredColumn& column);

// What the calculator of text columns finds wrong.
int GetInterlineGapsFault(const CMeasuredColumn& column);
int GetLinesGapsFault(const CMeasuredColumn& column);
int GetPicturesAdjacencyFault(const CMeasuredColumn& column);
int GetSeparatorsFault(const CMeasuredColumn& column);
int GetLostTextFault(const CMeasuredColumn& column);

// The part of the column's height that good objects take.
int GetGoodParagraphsShare(const CMeasuredColumn& column);
int GetGoodPicturesShare(const CMeasuredColumn& column);
int GetGoodScreenshotsShare(const CMeasuredColumn& column);
int GetGoodCaptionsShare(const CMeasuredColumn& column); // above and below their objects

// These are means over the objects, weighted by their heights.
int GetPicturesQuality(const CMeasuredColumn& column);
int GetScreenshotsQuality(const CMeasuredColumn& column);
int GetKnownChartsQuality(const CMeasuredColumn& column);
int GetUnknownChartsQuality(const CMeasuredColumn& column);
int GetTablesOfContentsQuality(const CMeasuredColumn& column);
int GetAgglomeratesQuality(const CMeasuredColumn& column);
int GetTablesQuality(const CMeasuredColumn& column);
int GetTablesBordersQuality(const CMeasuredColumn& column);
// The quality of all tables and agglomerates by one criterion.
template <TTableQualityCriterion criterion> int GetTablesQualityBy(const CMeasuredColumn& column);
template <TTableStructureQualityCriterion criterion> int GetTableStructuresQualityBy(const CMeasuredColumn& column);

int CountChartsCaptionsLines(const CMeasuredColumn& column);
int HasListLikeTable(const CMeasuredColumn& column);
int CountTablesWithEmptyCells(const CMeasuredColumn& column);
int CountTablesWithEmptyBounds(const CMeasuredColumn& column);
int CountCaptionLinesInTableColumns(const CMeasuredColumn& column); // lines that fit into a column of their table

// What the qualities of tables are calculated with.
CTableQualityCalculatorParams CreateTableQualityCalculatorParams(const CContext& context);
CQuality CombineTablesQualities(const CMeasuredColumn& column, bool isByStructure, unsigned criteria);

template <TTableQualityCriterion criterion> int GetTablesQualityBy(const CMeasuredColumn& column) {
    return static_cast<int>(CombineTablesQualities(column, false, 1u << criterion).Scale(100));
}
template <TTableStructureQualityCriterion criterion> int GetTableStructuresQualityBy(const CMeasuredColumn& column) {
    return static_cast<int>(CombineTablesQualities(column, true, 1u << criterion).Scale(100));
}

}
