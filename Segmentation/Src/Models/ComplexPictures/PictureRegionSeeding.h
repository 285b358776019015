#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

class CPictureFraming;

// Makes the first region of a picture from its seed: a rough outline, which stays as it is. These are tried in turn, and
// each tells whether it has set the region. What they have found out about the picture's images is void when they have
// not.
class CPictureRegionSeeding {
public:
    CPictureRegionSeeding(const CComplexPicturesPage& page, const CPictureFraming& framing)
        : page(page), framing(framing) {}

    // For a seed within an image of the source document: what lies around it without text, or the seed.
    bool SeedInXPicture(const Image::IRegion& seed, CPictureRegion& picture) const;
    // The rectangle around the seed and all that touches it, unless text is in the way. It is complete.
    bool SeedAsRectangle(const Image::IRegion& seed, CPictureRegion& picture) const;
    // The seed with its frame.
    void SeedAsOutline(const Image::IRegion& seed, CPictureRegion& picture) const;

    // Cuts a picture to the analysed area; of several parts one that meets the seed remains.
    void ClipToArea(const Image::IRegion& seed, CPictureRegion& picture) const;

private:
    const CComplexPicturesPage& page;
    const CPictureFraming& framing;

    bool growInXPicture(const CWordFragment& image, const CSRect& seedRect, CPictureRegion& picture) const;
    void extendByInvertedZones(CSRect& rect) const;
    void extendByRasterComponents(CSRect& rect) const;
    bool attachDocumentImages(CPictureRegion& picture) const;
    void attachXPictures(CPictureRegion& picture) const;
    bool hasTextBesideSeed(const Image::IRegion& seed, const CSRect& rect) const;
};

// The frame of a picture, with regard to the images that it belongs to.
void AddPictureFrame(const CPictureFraming& framing, const CPictureRegion& picture, Kst::CArray<Kst::CRect>& rects);

}
