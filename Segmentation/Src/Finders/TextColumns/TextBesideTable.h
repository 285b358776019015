#pragma once

#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class IExtractedObjects;

// Text at the right of a table that is no part of it: where the column would be cut to leave it out. It begins in the
// rows of the table and goes on above and below, as long as at least the gap is white between it and all else in its rows.
// From the middle of that white to the right edge of the column; empty when there is no such text.
CSRect FindTextBesideTable(
    const Image::IRegion& column, const IExtractedObjects& extractedObjects, const CSRect& table, int minGap);

}
