#pragma once

#include <Object.h>
#include <UnicodeString.h>

namespace Folian {

class CImageToImageClassifier;

// The built-in networks, which are plain algorithms:
// - "InkMap" gives a map of how much of the 8 x 8 pixels around a place is black;
// - "BlankBands" gives maps of the blank rows and columns that run between the contents of a table.
bool IsKnownNetwork(const Kst::CUnicodeString& name);
Kst::CPtr<CImageToImageClassifier> CreateNetwork(const Kst::CUnicodeString& name);

}
