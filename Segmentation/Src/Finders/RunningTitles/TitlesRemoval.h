#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"

namespace Folian {

// These remove titles from a list. The lines of weak titles and of fields may belong to others then.

// Drops titles of low quality. A title that looks like the rest of the same row loses a little quality, too.
void DropWeakTitles(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles);
// Drops lines that a thin rule continues, as in a form.
void DropFieldLines(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles);
// Drops, of titles that stand one above the other, the inner one, unless it has fewer rows.
void DropStackedTitles(const CTitlesSearchData& data, bool areTop, CHorzRunningTitleHypotheses& titles);

}
