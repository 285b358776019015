#pragma once

#include <RasterInfo.h>

#include <vector>

namespace Image {
class IImage;
}

namespace Folian {

// Finds the boxes of a form that are to be ticked: squares of about the height of a line, with nothing or a tick in them.
// Their outlines are among the components, which hold no text. A tick that reaches out of a box does not count as part
// of it.
std::vector<CSRect> FindCheckmarks(
    const Image::IImage& image, const std::vector<CRasterComponent*>& components, int textHeight);

}
