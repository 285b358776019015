#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

class IExtractedObjects;

// The photos in the cells of a small table that was taken for a picture. They fill their cells, and other cells have text.
// None when the picture is no such table.
Kst::CArray<CSRect> FindPhotosInCells(const CSRect& picture, const IExtractedObjects& objects);

}
