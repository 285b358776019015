#pragma once

#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// The part of an area that shows the sheet of paper. Left out are
// - the dark ground around it: bands without light text along whole sides of the scan;
// - a strip of the facing page of a book, with the fold before it: a dark band with rough edges that runs through the
//   whole scan;
// - punched holes.
Kst::CPtr<Image::IRegion> FindSheet(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area);

}
