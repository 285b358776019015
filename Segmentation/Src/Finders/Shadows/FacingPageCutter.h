#pragma once

#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// The scan of a book often shows a strip of the facing page. It ends at the fold: a dark band with rough edges that runs
// through the whole scan. Takes the fold and what lies beyond it out of the area.
void CutFacingPagesOff(const Scrivo::IPageObjects& pageObjects, Image::IRegion& area);

}
