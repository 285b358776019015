#pragma once

#include <Images.h>

namespace Image {

class CPixelSet;

// The ink of a colour, as gray images count it.
inline unsigned char CalculateInk(int red, int green, int blue) {
    return static_cast<unsigned char>(255 - ((77 * red + 150 * green + 29 * blue + 128) >> 8));
}

// The one colour of an image's pixels: the most frequent one when it holds at least half of them, else the mean of the
// colours near it when these do. Without one, `ColorValue` is -1 and the record describes the most frequent colour.
CImageColor CalculateColor(const IImage& image, const CPixelSet& pixels);

}
