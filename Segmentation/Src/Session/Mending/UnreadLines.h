#pragma once

#include <Rect.h>

namespace Folian {

class IExtractedObjects;

// Lines of a list or menu that were not read as a whole look like a picture. Most of them were read in part, and they
// stand at one distance from each other.
bool AreLinesOfList(const CSRect& rect, const IExtractedObjects& objects);

// Letters that stand on common lines, as what is left of lines of which other words were read.
bool AreRestsOfLines(const CSRect& rect, const IExtractedObjects& objects);

}
