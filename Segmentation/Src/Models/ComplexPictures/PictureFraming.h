#pragma once

#include <Array.h>
#include <functional>
#include <Rect.h>
#include <Region.h>

namespace Folian {

class CGradientSeparator;
class IExtractedObjects;

// Drawings often stand in a box, between two rules or in a corner of two lines, and their pixels end before these. This
// finds the edges between shades that frame a picture, given as rectangles, and what lies between picture and frame.
class CPictureFraming {
public:
    using CRects = Kst::CArray<Kst::CRect>;

    // `isText` tells whether a part of the page is text rather than picture.
    CPictureFraming(
        const IExtractedObjects& extractedObjects, bool isPhoto, const std::function<bool(const CSRect&)>& isText);

    // Appends to the picture what belongs to its frame. Nothing is taken from outside the first of the images of the
    // source document that holds the whole picture, if any does.
    void AddFrame(const Kst::CArray<CSRect>& documentImages, CRects& picture) const;

    // The part of edges along both pictures that lies between or beside them; empty when no edge frames both.
    CSRect FindCommonFrame(const Image::IRegion& first, const Image::IRegion& second) const;

private:
    using CSeparators = Kst::CArray<const CGradientSeparator*>;

    const IExtractedObjects& extractedObjects;
    const bool isPhoto;
    const std::function<bool(const CSRect&)> isText;

    int toPixels(int points) const;
    CSeparators findLongSeparators(const CSRect& rect, bool isVertical) const;
    CSeparators collectSeparators(const CRects& picture, bool isVertical) const;
    CRects findUnreachedBorders(const CSeparators& separators, const CSRect& bounds, const CRects& picture) const;
    CRects findBoxes(const CSeparators& separators, const CRects& picture) const;
    CRects findCorners(const CSeparators& horizontal, const CSeparators& vertical, const CRects& picture) const;
    bool isLineDrawn(int position, int from, int to, bool isVertical) const;
};

}
