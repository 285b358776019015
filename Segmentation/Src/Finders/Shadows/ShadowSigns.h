#pragma once

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// A quick look at the sides of an area: is there ink up to its edge, or something like punched holes? Nearly all clean
// pages have neither, so that nobody need look for their shadows.
bool HasShadowSigns(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area);

}
