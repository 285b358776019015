#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;

// Small marks near the lines, such as punctuation and accents.
void CaptureSmallMarks(const CLinesExtractionContext& context, CLineRecords& records);

// Marks above and below the kernel, between the words of the line.
void CaptureMarksAboveAndBelow(const CLinesExtractionContext& context, CLineRecord& record);

// Filled boxes within the kernel.
void CaptureDarkFragments(const CLinesExtractionContext& context, CLineRecord& record);

}
