/*
 * Offers the creation, copying and measuring of images as shared services registered by name. The
 * methods hold no state and pass the work on: black-and-white images go to the run-length class,
 * gray and colour ones to the byte class. Colours of regions come from CalculateColor, which gets
 * the region as a pixel set and a minimum share.
 */
#include <Errors.h>
#include <ImageServices.h>

#include "ByteImage.h"
#include "PixelSet.h"
#include "RegionColor.h"
#include "Registration.h"
#include "RleImage.h"

namespace Image {

namespace {

const Kst::rational MinPageShare(1, 2); // there may be pictures
const Kst::rational MinFilledShare(3, 4); // a grid of which half the cells are filled is no filled area

class CImageServices final : public IImageServices, public CProcessHeapObject {
public:
    void CreateBWImage(Kst::CPtr<IImage>& out, int width, int height, int resolution) override {
        out = new CRleImage({width, height}, resolution, resolution);
    }
    // The last argument is not used, and the one resolution serves for both directions.
    void CreateGrayImage(Kst::CPtr<IImage>& out, int width, int height, int resolution, int) override {
        out = new CByteImage(IF_Gray, {width, height}, resolution, resolution);
    }
    void CreateRGBImage(Kst::CPtr<IImage>& out, int width, int height, int resolution, int) override {
        out = new CByteImage(IF_Color, {width, height}, resolution, resolution);
    }

    void CopyImage(Kst::CPtr<IImage>& out, const IImage& image, int) override {
        // The format must be tested first, as each of the two helpers accepts only its own kind of
        // image.
        if (image.GetFormat() == IF_BlackWhite)
            out = GetRleImage(image).Copy();
        else
            out = GetByteImage(image).Copy();
    }

    Kst::CPtr<const CRLEImageData> GetRleImageData(const IImage& image) override {
        return GetRleImage(image).GetRows()->GetData();
    }

    // Only the first and last run of a row matter, since runs ascend: [3, 5) and [9, 12) in row 4
    // add the rectangle from (3, 4) to (12, 5). Rows without runs are skipped, because they have
    // no first run to read. A white image leaves `bounds` as it was created.
    Kst::CRect GetBlackBoundingRect(const IImage& image) override {
        const Kst::CPtr<const CRleRows> rows = GetRleImage(image).GetRows();
        Kst::CRect bounds;
        for (int y = 0; y < rows->GetData()->Height; y++) {
            const int runCount = rows->GetRunCount(y);
            if (runCount > 0)
                bounds.UnionRect({rows->GetRow(y)->Start, y, rows->GetRow(y)[runCount - 1].End, y + 1});
        }
        return bounds;
    }

    // Takes the black pixels of the whole image, so the region has the image's own coordinates.
    Kst::CPtr<IRegion> CreateRegionFromImage(const IImage& image) override {
        const CRleImage& source = GetRleImage(image);
        return CreateRegion(source.GetBlackPixels(source.GetRect()));
    }

    // Uses the lower share of one half, unlike CalculateRegionColors with its three quarters. The
    // bool has no effect.
    void CalculateRegionColor(CImageColor& out, const IImage& image, bool, const IRegion& region) override {
        out = CalculateColor(image, GetPixels(region), MinPageShare);
    }

    // Gives one colour for each region, in the same order, and drops what `out` held before. The
    // page image is required even when a colour image is given and used in its place.
    void CalculateRegionColors(Kst::CArray<CImageColor>& out, const Kst::CArray<Kst::CPtr<IRegion>>& regions,
        const IImage* colorImage, const IImage* pageImage) override {
        Kst::Check(pageImage != nullptr);
        out.DeleteAll();
        out.SetBufferSize(regions.Size());
        for (const Kst::CPtr<IRegion>& region : regions)
            out.Add(
                CalculateColor(colorImage != nullptr ? *colorImage : *pageImage, GetPixels(*region), MinFilledShare));
    }
};

class CImageTransformationServices final : public IImageTransformationServices, public CProcessHeapObject {
public:
    // Returns the very image it was given, not a copy, so changes made through `out` also show in
    // the source.
    void PrepareImage(Kst::CPtr<IImage>& out, IImage* image) override {
        Kst::Check(image != nullptr);
        out = image;
    }
};

const CSharedObjectRegistrar<CImageServices> servicesRegistrar(u"Image.ImageServices");
const CSharedObjectRegistrar<CImageTransformationServices> transformationServicesRegistrar(
    u"Image.ImageTransformationServices");

}

}
