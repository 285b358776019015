#pragma once

#include <ExtractedObjects.h>

namespace Folian {

class CTableStructure;

// Whether a short title with a rule below it stands above names and a text beside them, apart from what follows. Such a
// table may have a single row, which its cells alone would not tell from a line of text.
bool IsTitledTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

}
