#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"

namespace Folian {

// Between two texts of a header there is white space. Where it goes on down the page, between lines that stand below
// these texts, they are not titles but the tops of columns.
void RateSideGaps(const CTitlesSearchData& data, const CHorzRunningTitleHypotheses& topTitles,
    const CHorzRunningTitleHypotheses& bottomTitles);

}
