#pragma once

#include <Array.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// The holes by which a sheet was kept in a folder: round marks of their size, far apart in one line along a side.
Kst::CArray<CSRect> FindPunchHoles(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& sheet);

}
