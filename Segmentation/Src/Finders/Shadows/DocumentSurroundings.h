#pragma once

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

struct CShadowContextObjects;

// The search for the document goes by text. This takes in what else belongs to it: rules close around the text, such as the
// frame of a table, and rules and pictures above and below it. What reaches the edge of the scan, lies off the sheet or in the
// text of the facing page stays outside.
void AddSurroundings(const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects,
    const Image::IRegion& sheet, Image::IRegion& document);

}
