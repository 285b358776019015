#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"

namespace Folian {

// The area without the bands above the top titles and below the bottom ones. A long rule between titles and body ends the
// band; otherwise text beside a title stays in the area. The titles must have their objects.
Kst::CPtr<Image::IRegion> CreateAreaWithoutTitles(CTitlesSearchData& data, const CHorzRunningTitleHypotheses& topTitles,
    const CHorzRunningTitleHypotheses& bottomTitles);

}
