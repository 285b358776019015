#pragma once

#include <Rect.h>

namespace Image {
class IImage;
}

namespace Folian {

class IExtractedObjects;

// White space around a rectangle of a black-and-white page, in pixels. The rows outward from a side are looked at, at
// most 2 * searchSize and not beyond the image, until rows that are not white have gathered `inkLimit` black pixels
// without a white one between them. The margin is the number of white rows among them; a row with a few specks is white
// too. Columns are the rows of the transposed image. In an inverted measure ink is white.

// The rows from `start` on, or backward, within the columns [from, to).
int MeasureWhiteLines(int start, int from, int to, const Image::IImage& image, int inkLimit, bool isBackward,
    int searchSize, bool isInverted);

// Left or right of the rectangle.
int MeasureHorizontalWhiteMargin(const CSRect& rect, int inkLimit, const Image::IImage& transposedImage, int searchSize,
    bool isInverted, bool isToLeft);
int MeasureHorizontalWhiteMargin(
    const CSRect& rect, int inkLimit, const IExtractedObjects& extractedObjects, int searchSize, bool isToLeft);

// Above or below the rectangle.
int MeasureVerticalWhiteMargin(
    const CSRect& rect, int inkLimit, const Image::IImage& image, int searchSize, bool isInverted, bool isUpward);
int MeasureVerticalWhiteMargin(
    const CSRect& rect, int inkLimit, const IExtractedObjects& extractedObjects, int searchSize, bool isUpward);

// The smallest margin of all sides. Unless all sides are asked for, one of the two shorter sides may touch something: the
// larger margin of these two counts.
int MeasureRectIsolation(const CSRect& rect, int inkLimit, const Image::IImage& image,
    const Image::IImage& transposedImage, int searchSize, bool allSides);
int MeasureInvertedRectIsolation(const CSRect& rect, int inkLimit, const Image::IImage& image,
    const Image::IImage& transposedImage, int searchSize, bool allSides);

}
