#pragma once

#include <Array.h>
#include <Object.h>
#include <SeparatorVariant.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Finds pictures that separators frame, also those of several adjoining frames. Corners that look at each other along a
// side are joined; a group of joined corners is a picture when enough of them stand where its own corners are: two, or
// one on a page with a text layer, where separators are exact.
//
//     CPicturesFinderByCornersGraph(page, region, distance, vertSeparators, horzSeparators).FindPictures(pictures);
class CPicturesFinderByCornersGraph {
public:
    // The ends of separators that make a corner are at most `maxEndsDistance` pixels apart, and never more than 30
    // points. The lists must outlive the finder.
    CPicturesFinderByCornersGraph(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area,
        int maxEndsDistance, const Kst::CArray<CSeparatorVariant>& vertSeparators,
        const Kst::CArray<CSeparatorVariant>& horzSeparators);
    ~CPicturesFinderByCornersGraph();

    void FindPictures(Kst::CArray<CSRect>& pictures) const; // appends

private:
    const Kst::CPtr<const Image::IRegion> area;
    const int maxEndsDistance;
    const int minCornersInPlace;
    const Kst::CArray<CSeparatorVariant>& vertSeparators;
    const Kst::CArray<CSeparatorVariant>& horzSeparators;
};

}
