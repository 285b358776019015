#pragma once

#include "PageMapping.h"
#include "PageSkew.h"
#include <PageDescription.h>
#include <PagePlacement.h>

#include <optional>
#include <vector>

namespace Folian {

class CUprightPlacement final : public IPagePlacement {
public:
    // The page is turned first. Then its lines go down by the slope, which may be 0. The upright page is as large as the
    // image, or larger where else words would be cut.
    CUprightPlacement(
        const Kst::CSize& imageSize, int rotation, double slope, const std::vector<Scrivo::CDescribedWord>& words);

    Kst::CPtr<Image::IImage> LayUpright(Image::IImage* image) const override;
    void LayUpright(Scrivo::CPageDescription& description) const override;
    Kst::CSize GetImageSize() const override { return imageSize; }
    Kst::CRect GetBoundsOnImage(const Kst::CRect& rect) const override;
    int GetRotationOnImage(int rotation) const override { return turn.MapRotationBack(rotation); }

private:
    const Kst::CSize imageSize;
    const CPageMapping turn;
    const double slope;
    std::optional<CPageSkew> skew;
    Kst::CRect shownPart; // of the straight page

    void layUpright(Kst::CRect& rect) const;
    void takeOffLean(Kst::CRect& rect, const Kst::CSize& minSize) const;
    Kst::CPtr<Image::IImage> turnImage(const Image::IImage& image) const;
    Kst::CPtr<Image::IImage> straightenImage(const Image::IImage& image) const;
};

}
