#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;

// Makes the underlines of the text new fragments of its lines.
void JoinUnderlines(const CLinesExtractionContext& context, CLineRecords& records);

}
