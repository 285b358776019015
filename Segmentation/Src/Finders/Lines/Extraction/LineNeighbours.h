#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;

// Objects beside finished lines that belong to them.

// Bullets that were taken for a column of dots. Sorts the lines by top.
void JoinBulletDots(const CLinesExtractionContext& context, CLineRecords& records);

// Lone drawings before the lines of a digital page.
void JoinLeadingVectorImages(const CLinesExtractionContext& context, CLineRecords& records);

// Gives the line the words beside it that fit its kernel.
void CaptureNeighbourFragments(const CLinesExtractionContext& context, CLineRecord& record);

}
