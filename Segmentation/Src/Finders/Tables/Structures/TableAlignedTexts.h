#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>

namespace Folian {

// Finds the narrow gaps between names and their texts: in all rows of the table the texts begin at one place, though the
// names end at different ones. Beside other columns, a space wider than usual is enough. A gap that has a cut makes it
// better.
void AddCutsBeforeAlignedTexts(const IExtractedObjects& extractedObjects, const CSRect& table,
    const CLineFragments& lines, int lineHeight, CSplitPoints& splitPoints);

// The lines of the table end before these gaps; the same container when there are none.
Kst::CPtr<CLineFragments> CutLinesBeforeAlignedTexts(
    const IExtractedObjects& extractedObjects, const CSRect& table, CLineFragments& lines, int lineHeight);

}
