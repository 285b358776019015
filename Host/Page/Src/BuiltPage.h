#pragma once

#include "PageExtractedObjects.h"
#include "PageSkew.h"
#include <PageObjectsSource.h>
#include <Region.h>

#include <memory>

namespace Folian {

// A page made by the page builder, whole or a part of another one. A straightened page has a source of its own: what the
// page that leans would be if it did not. Its image coordinates are still those of the true image.
class CBuiltPage final : public Scrivo::IPageObjects {
public:
    // Finds the objects of the whole page of the source. Its text layer is made when the options ask for one.
    static Kst::CPtr<CBuiltPage> Create(const Kst::CPtr<CSourcePage>& source);

    // The page whose coordinates are those of the image.
    const CSourcePage& GetImageSource() const { return getImagePage().GetSource(); }
    const CSourcePage& GetSource() const { return *source; }
    bool IsPart() const { return isPart; }
    void ConvertImageToSource(Kst::CRect& rect) const { imageToSource(rect); }
    void ConvertSourceToImage(Kst::CRect& rect) const { sourceToImage(rect); }
    // How text stands in the source, and whether it is inverted there, that is so on this page.
    int ConvertRotationToSource(int rotation) const { return mapping.MapRotationBack(rotation); }
    bool ConvertInversionToSource(bool isTextInverted) const { return isTextInverted != isInverted; }

    bool IsSourceImagePhoto() const override { return source->Options.IsPhoto; }
    bool IsSourceImageSynthetic() const override { return source->Options.IsSynthetic; }
    int GetPageKind() const override { return source->Options.PageKind; }
    Scrivo::IPageInfo* GetPageInfo() const override { return source->PageInfo.Ptr(); }
    IExtractedObjects* GetExtractedObjects() const override { return objects.Ptr(); }

    Image::IImage* GetBlackWhiteImageSource() const override { return GetImageSource().BlackWhite.Ptr(); }
    Image::IImage* GetGrayImageSource() const override { return GetImageSource().Gray.Ptr(); }
    Image::IImage* GetColorImageSource() const override { return GetImageSource().Colour.Ptr(); }
    IPageGrayImage* GetDocumentImage() const override { return GetImageSource().GrayImage.Ptr(); }
    Kst::CRect GetImageRect() const override { return GetImageSource().GetImageRect(); }
    IXTextLayer* GetTextLayer() const override { return source->TextLayer.Ptr(); }
    Kst::CPtr<Image::IRegion> GetRegion() const override;
    void GetPictureArea(Kst::CPtr<Image::IRegion>& area) const override { area = GetRegion(); }

    void ConvertRegionToImagePrepare(Image::IRegion& region) const override { toImage(region); }
    void ConvertRegionToImage(Image::IRegion&) const override {}
    void ConvertRegionFromImage(Image::IRegion&) const override {}
    void ConvertRegionFromImageFinish(Image::IRegion& region) const override { fromImage(region); }
    void ConvertRectToImagePrepare(Kst::CRect& rect) const override { toImage(rect); }
    void ConvertRectToImage(Kst::CRect&) const override {}
    void ConvertRectFromImage(Kst::CRect&) const override {}
    void ConvertRectFromImageFinish(Kst::CRect& rect) const override { fromImage(rect); }
    void ConvertPointToImagePrepare(Kst::CPoint& point) const override { toImage(point); }
    void ConvertPointToImage(Kst::CPoint&) const override {}
    void ConvertPointFromImage(Kst::CPoint&) const override {}
    void ConvertPointFromImageFinish(Kst::CPoint& point) const override { fromImage(point); }

    Kst::CPtr<IPageObjects> CreateTurnedCopy(const Image::IRegion& imageRegion, int rotation, int skewMode,
        bool isInverted, bool isMirrored, bool reserved) const override;
    Kst::CPtr<IPageObjects> CreateRepaintedCopy(Image::IAlgorithm& algorithm) const override;
    Kst::CPtr<IPageRecognizer> CreateRecognizer(Kst::IObject* services, Scrivo::IHandwritingSource* handwritingSource,
        Kst::IObject* imageContext) const override;

    bool HasSkew() const override { return GetSkewAngle() != Kst::rational(0); }
    Kst::rational GetSkewAngle() const override { return skewAngle; }
    Image::IDetectedObjects* GetDetectedObjects() const override { return nullptr; }
    bool IsFilled(const CSRect&, int, int) const override { return false; }
    int GetPageLevel() const override { return GetImageSource().GetBackgroundLevel(); }
    int GetPageCode() const override;

private:
    // What a straightened page was made of.
    struct CLeaningPage {
        Kst::CPtr<const CBuiltPage> Page;
        CPageSkew Skew;
    };

    const Kst::CPtr<const CSourcePage> source;
    const CPageContent content;
    const CPageMapping mapping; // from the source to the page
    const Kst::CPtr<const Image::IRegion> region; // the part of the source that the page shows
    const bool isInverted; // black and white exchanged
    const bool isPart;
    const std::shared_ptr<const CLeaningPage> leaningPage; // or null
    const Kst::CPtr<CPageExtractedObjects> objects;
    const Kst::rational skewAngle; // of a straightened page: by which it was turned

    CBuiltPage(const CSourcePage* source, CPageContent content, CFoundObjects foundObjects, const CPageMapping& mapping,
        const Image::IRegion* region, bool isInverted, bool isPart, std::shared_ptr<const CLeaningPage> leaningPage,
        const Kst::rational& skewAngle);

    const CBuiltPage& getImagePage() const {
        return leaningPage == nullptr ? *this : leaningPage->Page->getImagePage();
    }
    Kst::CPtr<Scrivo::IPageObjects> createStraightened() const;

    // These take points, rectangles and regions.
    template <class T> void sourceToImage(T& place) const {
        if (leaningPage == nullptr)
            return;
        leaningPage->Skew.Lean(place);
        leaningPage->Page->toImage(place);
    }
    template <class T> void imageToSource(T& place) const {
        if (leaningPage == nullptr)
            return;
        leaningPage->Page->fromImage(place);
        leaningPage->Skew.Straighten(place);
    }
    template <class T> void toImage(T& place) const {
        mapping.MapBack(place);
        sourceToImage(place);
    }
    template <class T> void fromImage(T& place) const {
        imageToSource(place);
        mapping.Map(place);
    }
};

}
