#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"

namespace Folian {

// Lines at the edge of the page with nothing between them and the edge, together with the lines that seem to belong to
// the same title. What the top titles take is not looked at for the bottom ones.
void CollectTopTitles(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles);
void CollectBottomTitles(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles);

}
