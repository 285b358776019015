#pragma once

#include "PageInfoValues.h"
#include <Array.h>
#include <CriticalSection.h>
#include <Images.h>
#include <PageBuilder.h>
#include <PageDescription.h>
#include <PageGrayImage.h>
#include <RectangularAreasMap.h>
#include <RleImages.h>
#include <TextLayer.h>

#include <optional>
#include <vector>

namespace Folian {

// The grey image of a page, made from the black-and-white one when it is missing. Made on the first request.
class CPageGrayImage final : public IPageGrayImage {
public:
    CPageGrayImage(Image::IImage* blackWhite, Image::IImage* gray, bool isPhoto);

    Image::IImage* GetImage() const override;
    Kst::CPtr<Image::IImage> CutPart(const Kst::CRect& rect) const override;
    int GetImageKind() const override { return isPhoto ? 1 : 0; }
    void GetGradientImages(Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) const override;

    // The black pixels of both gradient images.
    Image::IImage* GetUnitedGradientImage() const;

private:
    const Kst::CPtr<Image::IImage> blackWhite;
    const bool isPhoto;
    const bool isGrayGiven;
    mutable Kst::CCriticalSection section;
    mutable Kst::CPtr<Image::IImage> gray;
    mutable Kst::CPtr<CGradientRleImage> gradients[2];
    mutable Kst::CPtr<Image::IImage> unitedGradient;

    static Kst::CPtr<Image::IImage> makeGray(const Image::IImage& image);
};

// What a page and all copies of its parts share. Coordinates are those of the image.
class CSourcePage final : public Kst::IObject {
public:
    Scrivo::CPageDescription Description;
    CPageOptions Options;
    Kst::CPtr<CPageInfo> PageInfo;
    Kst::CPtr<Image::IImage> BlackWhite;
    Kst::CPtr<Image::IImage> Gray; // or null
    Kst::CPtr<Image::IImage> Colour; // or null
    Kst::CPtr<IXTextLayer> TextLayer; // or null
    Kst::CPtr<CPageGrayImage> GrayImage;

    Kst::CRect GetImageRect() const;

    // Makes the same page with another image in place of all.
    Kst::CPtr<CSourcePage> CreateRepainted(const Kst::CPtr<Image::IImage>& blackWhite) const;

    // The words of the description that overlap a rectangle, in their order.
    void FindWords(const Kst::CRect& rect, std::vector<const Scrivo::CDescribedWord*>& words) const;

    // Mean ink of the pixels that are white in the black-and-white image.
    int GetBackgroundLevel() const;

private:
    mutable Kst::CCriticalSection section;
    mutable int backgroundLevel = -1;
    mutable std::vector<CRectangularArea> wordAreas; // made with the map
    mutable std::optional<CRectangularAreasMapBody> wordsMap;

    int measureBackgroundLevel() const;
};

}
