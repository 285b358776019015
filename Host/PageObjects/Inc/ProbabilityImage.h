#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>
#include <UnicodeStr.h>

namespace Image {
class ICompoundCoordinatesConverter;
class IGrayImageReader;
class IImage;
class IRegion;
}

namespace Folian {

// What a probability image tells. Others up to 31 have no name.
enum TProbabilityImageType {
    PIT_Text = 0,
    PIT_Picture = 1,
    PIT_Table = 2,
    PIT_Seal = 3,
    PIT_Handwriting = 4,
    PIT_PrinterLines = 5,
    PIT_AccurateSeal = 7,
    PIT_Checkmark = 11
};

// How probable something is at each place of the page: a gray image, usually smaller than the page, with
// value / 255 as the probability. The converter leads from the page to the image; null means equal coordinates.
class CProbabilityImage : public Kst::IObject {
public:
    CProbabilityImage(Image::IImage* image, Image::ICompoundCoordinatesConverter* converter);
    ~CProbabilityImage() override;

    Image::IImage* GetImage() const { return image.Ptr(); }

    // These convert from the page to the image and back, in place. Rectangles and regions grow to whole pixels;
    // clipping also cuts the result to the image.
    void ConvertFromExtractedObjectsToProbImage(Image::IRegion& region, bool isClipped = false) const;
    void ConvertFromExtractedObjectsToProbImage(Kst::CRect& rect, bool isClipped = false) const;
    void ConvertFromExtractedObjectsToProbImage(Kst::CPoint& point) const;
    void ConvertFromProbImageToExtractedObjects(Image::IRegion& region, bool isClipped = false) const;
    bool HasSameCoordinates(const CProbabilityImage& other) const;

    // These take image coordinates and answer from 0 to 1. A place outside the image has the value of the nearest
    // pixel; the means are over the pixels inside, 0 when there are none.
    double GetPixelValue(int x, int y) const;
    double CalculateMeanPixelValue(const Kst::CRect& rect) const;
    double CalculateMeanPixelValue(const Image::IRegion& region) const;

    // The mean of what text, table and picture together leave. The images must be of equal size.
    static double CalculateMeanBackgroundPixelValue(const Image::IRegion& region, const CProbabilityImage& text,
        const CProbabilityImage& table, const CProbabilityImage& picture);

    // Finds where the value reaches the threshold, in page coordinates and inside the region if there is one. Never null.
    Kst::CPtr<Image::IRegion> Binarize(int threshold, const Image::IRegion* region) const;

    // The number of pixels of `Binarize` in each row or column of the region's bounding rectangle.
    void BuildProbabilityHistogram(
        const Image::IRegion& region, int threshold, bool isByRows, Kst::CArray<int>& histogram) const;

private:
    Kst::CPtr<Image::IImage> image;
    Kst::CPtr<Image::ICompoundCoordinatesConverter> converter;
    Kst::CPtr<Image::IGrayImageReader> reader;
    Kst::CRect imageRect;
};

}

namespace Kst {

// The name after PIT_, "Type" and the number for a type without one.
CUnicodeString UnicodeStr(Folian::TProbabilityImageType type);

}
