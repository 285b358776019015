#pragma once

#include "Finders/TextColumns/Analysis/ColumnsPair.h"

namespace Folian::TextColumnAnalysis {

// Scores of the first column for tables and agglomerates of cells that the second one cuts otherwise.

// The second column has one table where the first one has several.
int ScoreMergedTablesByMissedColumns(const CColumnsPair& pair);
int ScoreMergedTablesByDifferentColumns(const CColumnsPair& pair);
int ScoreMergedTablesByDistance(const CColumnsPair& pair);
int ScoreMergedTablesByCrossedCells(const CColumnsPair& pair);
int ScoreMergedTablesByHeaders(const CColumnsPair& pair); // each has a bold one of its own

// The second column has a larger table.
int ScoreOverbuiltTablesByBorders(const CColumnsPair& pair);
int ScoreOverbuiltTablesByWhiteContinuation(const CColumnsPair& pair); // a drawn table goes on without lines
int ScoreOverbuiltTablesByEmptyRows(const CColumnsPair& pair);

// The second column has only pieces of the table.
int ScoreUnderbuiltTablesByContinuation(const CColumnsPair& pair);
int ScoreUnderbuiltTablesByBorders(const CColumnsPair& pair);

// The second column has the header as a table of its own.
int ScoreSplitHeaders(const CColumnsPair& pair);

// Counts the cells of an agglomerate through which rows of the table in its place would run. These speak against the
// first column.
int ScoreTallCells(const CColumnsPair& pair);

// Adds up good tables or agglomerates, as far as the second column has none there.
int ScoreLostTables(const CColumnsPair& pair);
int ScoreLostAgglomerates(const CColumnsPair& pair);

}
