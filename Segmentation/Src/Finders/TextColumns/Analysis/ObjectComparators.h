#pragma once

#include "Finders/TextColumns/Analysis/ColumnsPair.h"

namespace Folian::TextColumnAnalysis {

// Scores of the first column for charts and other objects that the second one has not, or not as well.

// These add up good objects, as far as the second column has nothing like them there.
int ScoreLostCharts(const CColumnsPair& pair);
int ScoreLostTablesOfContents(const CColumnsPair& pair);

// The part of the column's height where objects of the type win against those of the second column.
int ScoreWonConflicts(const CColumnsPair& pair, TDocumentModelObjectType type);
template <TDocumentModelObjectType type> int ScoreWonConflictsOf(const CColumnsPair& pair) {
    return ScoreWonConflicts(pair, type);
}

// The second column has a larger chart: across the frame around the first one, or over a paragraph.
int ScoreOverbuiltChartsByBoxes(const CColumnsPair& pair);
int ScoreOverbuiltChartsByParagraphs(const CColumnsPair& pair);

// The second column has a smaller chart or picture: without the numbers below its axis, or the title below these.
int ScoreUnderbuiltChartsByTicks(const CColumnsPair& pair);
int ScoreUnderbuiltChartsByTitles(const CColumnsPair& pair);

}
