#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"

namespace Folian {

// These remove titles from a list. The lines of weak titles and of fields may belong to others then.

// Those of low quality. One that looks like the rest of such a row loses a little, too.
void DropWeakTitles(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles);
// Lines that a thin rule continues, as in a form.
void DropFieldLines(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles);
// Drops, of titles that stand one above the other, the inner one, unless it has fewer rows.
void DropStackedTitles(const CTitlesSearchData& data, bool areTop, CHorzRunningTitleHypotheses& titles);

}
