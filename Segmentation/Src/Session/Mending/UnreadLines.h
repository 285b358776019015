#pragma once

#include <Rect.h>

namespace Folian {

class IExtractedObjects;

// Some lines of a list or menu may not have been read, and look like a picture then. They stand as far from each other as
// from the lines above and below, or most of them were read in part. A picture of text stands apart.
bool AreLinesOfList(const CSRect& rect, const IExtractedObjects& objects);

// Letters that stand on common lines, as what is left of lines of which other words were read.
bool AreRestsOfLines(const CSRect& rect, const IExtractedObjects& objects);

}
