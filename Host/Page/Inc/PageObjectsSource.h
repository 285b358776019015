#pragma once

#include <Object.h>
#include <Rational.h>
#include <Rect.h>

namespace Image {
class IAlgorithm;
class IDetectedObjects;
class IImage;
class IRegion;
}

namespace Folian {
class IExtractedObjects;
class IPageGrayImage;
class IPageRecognizer;
class IXTextLayer;
}

namespace Scrivo {

class IHandwritingSource;
class IPageInfo;

// A page as the analysis gets it: its images, what was found on them and the way between page and image.
//
// A page may be a copy of a part of another one, turned, mirrored or inverted. All copies share the images, so two
// kinds of coordinates exist: those of the page and those of the image. The `...ToImagePrepare` conversion followed by
// `...ToImage` leads from page to image, `...FromImage` followed by `...FromImageFinish` back; between the two steps the
// coordinates are the image's. Nothing is clipped.
class IPageObjects : public virtual Kst::IObject {
public:
    virtual bool IsSourceImagePhoto() const = 0;
    virtual bool IsSourceImageSynthetic() const = 0; // never together with a photo
    virtual int GetPageKind() const = 0; // `TPageKind`
    virtual IPageInfo* GetPageInfo() const = 0;
    virtual Folian::IExtractedObjects* GetExtractedObjects() const = 0;

    virtual Image::IImage* GetBlackWhiteImageSource() const = 0;
    virtual Image::IImage* GetGrayImageSource() const = 0; // or null
    virtual Image::IImage* GetColorImageSource() const = 0; // or null
    virtual Folian::IPageGrayImage* GetDocumentImage() const = 0;
    virtual Kst::CRect GetImageRect() const = 0; // (0, 0, width, height)
    virtual Folian::IXTextLayer* GetTextLayer() const = 0; // or null

    // The part of the image that this page covers, as a new region.
    virtual Kst::CPtr<Image::IRegion> GetRegion() const = 0;
    virtual void GetPictureArea(Kst::CPtr<Image::IRegion>& area) const = 0;

    virtual void ConvertRegionToImagePrepare(Image::IRegion& region) const = 0;
    virtual void ConvertRegionToImage(Image::IRegion& region) const = 0;
    virtual void ConvertRegionFromImage(Image::IRegion& region) const = 0;
    virtual void ConvertRegionFromImageFinish(Image::IRegion& region) const = 0;
    virtual void ConvertRectToImagePrepare(Kst::CRect& rect) const = 0;
    virtual void ConvertRectToImage(Kst::CRect& rect) const = 0;
    virtual void ConvertRectFromImage(Kst::CRect& rect) const = 0;
    virtual void ConvertRectFromImageFinish(Kst::CRect& rect) const = 0;
    virtual void ConvertPointToImagePrepare(Kst::CPoint& point) const = 0;
    virtual void ConvertPointToImage(Kst::CPoint& point) const = 0;
    virtual void ConvertPointFromImage(Kst::CPoint& point) const = 0;
    virtual void ConvertPointFromImageFinish(Kst::CPoint& point) const = 0;

    // A page of its own made of a part of the image. `rotation` turns the content: 1 a quarter turn clockwise, 2
    // counter-clockwise, 3 a half turn; mirroring comes afterwards. `skewMode` 1 asks for a page whose
    // lines do not lean; its skew angle tells how far it was turned for that.
    virtual Kst::CPtr<IPageObjects> CreateTurnedCopy(const Image::IRegion& imageRegion, int rotation, int skewMode,
        bool isInverted, bool isMirrored, bool reserved) const = 0;

    // Makes the same page with the algorithm applied to its black-and-white image and everything found anew.
    virtual Kst::CPtr<IPageObjects> CreateRepaintedCopy(Image::IAlgorithm& algorithm) const = 0;

    // Reads text on the shared image.
    virtual Kst::CPtr<Folian::IPageRecognizer> CreateRecognizer(
        Kst::IObject* services, IHandwritingSource* handwritingSource, Kst::IObject* imageContext) const = 0;

    virtual bool HasSkew() const = 0;
    virtual Kst::rational GetSkewAngle() const = 0; // degrees
    virtual Image::IDetectedObjects* GetDetectedObjects() const = 0; // or null
    virtual bool IsFilled(const CSRect& rect, int limit, int blackPixels) const = 0;
    virtual int GetPageLevel() const = 0; // mean ink of the background, 0..255
    virtual int GetPageCode() const = 0;
};

}
