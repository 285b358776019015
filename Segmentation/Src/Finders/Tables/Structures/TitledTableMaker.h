#pragma once

#include "Finders/Tables/TableStructuresGeneratorsCommonParams.h"

namespace Folian {

// The structure of a list of declarations: a title above a rule or in larger or bolder print, and below it short names
// beside texts that begin at one place. A text may have a further one below it in a row of its own, and some rows run
// across both columns. Null when the region holds something else.
Kst::CPtr<CTableStructure> MakeTitledTableStructure(const CTableStructuresGeneratorsCommonParams& params);
// Whether the region holds such a list below a title in larger or bolder print, without a rule.
bool HasProminentTitle(
    const CSRect& rect, CLineFragments& lines, int lineHeight, const IExtractedObjects& extractedObjects);

}
