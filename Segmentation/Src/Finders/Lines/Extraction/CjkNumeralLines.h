#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"
#include "Finders/PageCuts/CjkNumerals.h"

namespace Folian {

class CLinesExtractionContext;

// Numbers in CJK text do not look like its lines. Rows of them become lines of their own, in place of those that they
// cover, or extend the line in which they stand. The new lines follow the others.
void BuildCjkNumeralLines(const CLinesExtractionContext& context, CLineRecords& records);

// The second half of `BuildCjkNumeralLines`: places rows of numbers that are known.
void AddCjkNumeralLines(const CLinesExtractionContext& context, const Kst::CPointerArray<CCjkNumeralLine>& numeralLines,
    CLineRecords& records);

}
