#pragma once

#include <Array.h>
#include <Images.h>
#include <Rect.h>
#include <Region.h>

namespace Image {

// "Image.ImageServices": makes, copies and measures images.
class IImageServices : public virtual Kst::IObject {
public:
    // New images are white. Width and height are 1 to 32767, the resolution at least 1. `storage` has no effect.
    virtual void CreateBWImage(Kst::CPtr<IImage>& out, int width, int height, int resolution) = 0;
    virtual void CreateGrayImage(Kst::CPtr<IImage>& out, int width, int height, int resolution, int storage) = 0;
    virtual void CreateRGBImage(Kst::CPtr<IImage>& out, int width, int height, int resolution, int storage) = 0;
    // Copies pixels and resolutions and shares the metadata.
    virtual void CopyImage(Kst::CPtr<IImage>& out, const IImage& image, int storage) = 0;

    // These three take black-and-white images only.
    // The image's own rows, without a copy. Writing to the image later leaves them as they are.
    virtual Kst::CPtr<const CRLEImageData> GetRleImageData(const IImage& image) = 0;
    virtual Kst::CRect GetBlackBoundingRect(const IImage& image) = 0; // the zero rectangle when all is white
    virtual Kst::CPtr<IRegion> CreateRegionFromImage(const IImage& image) = 0;

    // The one colour of the image within a region in image coordinates. Where there is none, `ColorValue` is -1 and the
    // rest describes the most frequent colour. `flag` has no effect.
    virtual void CalculateRegionColor(CImageColor& out, const IImage& image, bool flag, const IRegion& region) = 0;
    // One record for each region, measured on `colorImage` or, when that is null, on `pageImage`.
    virtual void CalculateRegionColors(Kst::CArray<CImageColor>& out, const Kst::CArray<Kst::CPtr<IRegion>>& regions,
        const IImage* colorImage, const IImage* pageImage) = 0;
};

// "Image.ImageTransformationServices"
class IImageTransformationServices : public virtual Kst::IObject {
public:
    virtual void PrepareImage(Kst::CPtr<IImage>& out, IImage* image) = 0; // gives the image itself
};

}
