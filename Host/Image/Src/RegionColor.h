#pragma once

#include <Images.h>
#include <Rational.h>

namespace Image {

class CPixelSet;

// The ink of a colour, as gray images count it.
inline unsigned char CalculateInk(int red, int green, int blue) {
    return static_cast<unsigned char>(255 - ((77 * red + 150 * green + 29 * blue + 128) >> 8));
}

// The one colour of an image's pixels: the most frequent one when it holds at least half of them, else the mean of the
// colours near it. When all these together hold less than the share, at least half, there is no such colour: `ColorValue`
// is -1 and the record describes the most frequent one.
CImageColor CalculateColor(const IImage& image, const CPixelSet& pixels, const Kst::rational& minShare);

}
