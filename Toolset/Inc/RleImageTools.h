#pragma once

#include <Images.h>
#include <Rational.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

// Measures of black-and-white images; any other image is an internal error.

// The pixels black in one of two images of the same size and resolution.
Kst::CPtr<Image::IImage> MergeRleImages(const Image::IImage& a, const Image::IImage& b);

// The region and the rectangle must lie within the image.
int CountBlackPixels(const Image::IImage& image);
int CountBlackPixelsInRegion(const Image::IImage& image, const Image::IRegion& region);
int CountBlackPixelsInRect(const Image::IImage& image, const Kst::CRect& rect);

// The mean length of the black runs in the rectangle, of those in its rows or in its columns, whichever are longer; -1
// without any.
Kst::rational CalculateMeanRunLength(const Image::IImage& image, const Kst::CRect& rect);

// The runs inside a rectangle of the image. An empty one stands for the whole image and becomes its rectangle.
Kst::CPtr<const Image::CRLEImageData> GetRleImageData(const Image::IImage& image, Kst::CRect& rect);

// The contours of the black pixels, outer and inner ones, traced through the centres of the pixels at the border: they
// have `length - corners - diagonals` straight steps and `diagonals` diagonal ones.
void CalculateRleContourCounts(const Image::CRLEImageData& data, int& corners, int& diagonals, int& length);

// The smaller side of the rectangle that has as many black pixels as the image, and contours as long.
double CalculateStrokeThickness(const Image::IImage& image);

}
