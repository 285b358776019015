#pragma once

#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"

namespace Folian {

class IExtractedObjects;

struct CContentsCaptionLines {
    CLineObjects Top;
    CLineObjects Bottom;
};

// The lines above and below the entries that stand apart as sections of their own, from top to bottom. They leave the
// other lines, and so do lines that have little to do with the entries.
CContentsCaptionLines TakeCaptionLines(const IExtractedObjects& extractedObjects,
    const Kst::CArray<CTableOfContentsDocumentModelObject::CEntry>& entries, CLineObjects& otherLines);

}
