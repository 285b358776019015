#pragma once

#include "PageMapping.h"
#include "PageSkew.h"
#include <PagePlacement.h>

#include <optional>

namespace Folian {

class CUprightPlacement final : public IPagePlacement {
public:
    // The page is turned first. Then its lines go down by the slope, which may be 0.
    CUprightPlacement(const Kst::CSize& imageSize, int rotation, double slope);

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

    Kst::CPtr<Image::IImage> turnImage(const Image::IImage& image) const;
    Kst::CPtr<Image::IImage> straightenImage(const Image::IImage& image) const;
};

}
