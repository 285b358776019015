#pragma once

#include <ObjectsExtraction.h>

namespace Image {
class IRegion;
}

namespace Folian {

// Appends the vertical words of a region, which must not be empty, also those that stand beside the vertical words found
// on the page: pieces of broken ones, and single letters among them.
void CollectVerticalWords(const IExtractedObjects& extractedObjects, const Image::IRegion& region, CWords& words);

}
