#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"

namespace Folian {

// These lower the quality of titles by what stands around them.

// Words that no line explains.
void PenalizeNoiseWords(const CTitlesSearchData& data, CHorzRunningTitleHypothesis& title);
// Tables and boxes that the titles lie in, and rules that part two titles of one row.
void PenalizeTablesAndBoxes(const CTitlesSearchData& data, const CHorzRunningTitleHypotheses& titles);
// Other lines closer than a typical line height. Titles that are not set apart have no quality at all.
void PenalizeNeighbourLines(const CTitlesSearchData& data, int lineHeight, CHorzRunningTitleHypothesis& title);
// Text between the title and the edge of the page.
void PenalizeMarginLines(const CTitlesSearchData& data, CHorzRunningTitleHypothesis& title);

}
