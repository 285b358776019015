#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableStructure.h"

namespace Folian {

class IExtractedObjects;

// The shaded rows, or columns, of a table region, sorted. They are not cut. The line height is -1 when unknown.
void FindFilledBands(const CSRect& rect, const IExtractedObjects& extractedObjects, int lineHeight, bool areRows,
    Kst::CArray<CTableBand>& bands);

// Removes the cuts along the bands that lie in them, except for those at sure rules.
void RemoveSplitPointsInsideBands(
    const CSRect& rect, const Kst::CArray<CTableBand>& bands, bool areRows, CSplitPoints& splitPoints);

}
