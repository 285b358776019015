#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;
class CSeparatorVariant;

// Separators that belong to text, such as underlines and bullets, become new fragments of its line. These are no text of
// their own.

// The separator is black or dotted. Of a dotted one every dot becomes a fragment.
void AddSeparatorToLine(
    const CLinesExtractionContext& context, const CSeparatorVariant& separator, CLineRecord& record);
void AddDotToLine(const CLinesExtractionContext& context, CRasterComponent* dot, CLineRecord& record);

}
