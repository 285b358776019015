#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"

namespace Folian {

// Makes one title of those that stand close to each other in one row. A light title gets the dark area that it is
// printed in.
void JoinNeighbouringTitles(const CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles);

}
