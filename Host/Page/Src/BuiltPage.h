#pragma once

#include "PageExtractedObjects.h"
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

// A page made by the page builder, whole or a part of another one.
class CBuiltPage final : public Scrivo::IPageObjects {
public:
    // Finds the objects of the whole page of the source. Its text layer is made when the options ask for one.
    static Kst::CPtr<CBuiltPage> Create(const Kst::CPtr<CSourcePage>& source);

    const CSourcePage& GetSource() const { return *source; }
    bool IsPart() const { return isPart; }

    bool IsSourceImagePhoto() const override { return source->Options.IsPhoto; }
    bool IsSourceImageSynthetic() const override { return source->Options.IsSynthetic; }
    int GetPageKind() const override { return source->Options.PageKind; }
    Scrivo::IPageInfo* GetPageInfo() const override { return source->PageInfo.Ptr(); }
    IExtractedObjects* GetExtractedObjects() const override { return objects.Ptr(); }

    Image::IImage* GetBlackWhiteImageSource() const override { return source->BlackWhite.Ptr(); }
    Image::IImage* GetGrayImageSource() const override { return source->Gray.Ptr(); }
    Image::IImage* GetColorImageSource() const override { return source->Colour.Ptr(); }
    IPageGrayImage* GetDocumentImage() const override { return source->GrayImage.Ptr(); }
    Kst::CRect GetImageRect() const override { return source->GetImageRect(); }
    IXTextLayer* GetTextLayer() const override { return source->TextLayer.Ptr(); }
    Kst::CPtr<Image::IRegion> GetRegion() const override;
    void GetPictureArea(Kst::CPtr<Image::IRegion>& area) const override { area = GetRegion(); }

    void ConvertRegionToImagePrepare(Image::IRegion& region) const override { mapping.MapBack(region); }
    void ConvertRegionToImage(Image::IRegion&) const override {}
    void ConvertRegionFromImage(Image::IRegion&) const override {}
    void ConvertRegionFromImageFinish(Image::IRegion& region) const override { mapping.Map(region); }
    void ConvertRectToImagePrepare(Kst::CRect& rect) const override { mapping.MapBack(rect); }
    void ConvertRectToImage(Kst::CRect&) const override {}
    void ConvertRectFromImage(Kst::CRect&) const override {}
    void ConvertRectFromImageFinish(Kst::CRect& rect) const override { mapping.Map(rect); }
    void ConvertPointToImagePrepare(Kst::CPoint& point) const override { mapping.MapBack(point); }
    void ConvertPointToImage(Kst::CPoint&) const override {}
    void ConvertPointFromImage(Kst::CPoint&) const override {}
    void ConvertPointFromImageFinish(Kst::CPoint& point) const override { mapping.Map(point); }

    Kst::CPtr<IPageObjects> CreateTurnedCopy(const Image::IRegion& imageRegion, int rotation, int skewMode,
        bool isInverted, bool isMirrored, bool reserved) const override;
    Kst::CPtr<IPageObjects> CreateRepaintedCopy(Image::IAlgorithm& algorithm) const override;
    Kst::CPtr<IPageRecognizer> CreateRecognizer(Kst::IObject* services, Scrivo::IHandwritingSource* handwritingSource,
        Kst::IObject* imageContext) const override;

    bool HasSkew() const override { return GetSkewAngle() != Kst::rational(0); }
    Kst::rational GetSkewAngle() const override { return content.Options.SkewAngle; }
    Image::IDetectedObjects* GetDetectedObjects() const override { return nullptr; }
    bool IsFilled(const CSRect&, int, int) const override { return false; }
    int GetPageLevel() const override { return source->GetBackgroundLevel(); }
    int GetPageCode() const override;

private:
    const Kst::CPtr<const CSourcePage> source;
    const CPageContent content;
    const CPageMapping mapping; // from the source image to the page
    const Kst::CPtr<const Image::IRegion> region; // the part of the source image that the page shows
    const bool isInverted; // black and white exchanged
    const bool isPart;
    const Kst::CPtr<CPageExtractedObjects> objects;

    CBuiltPage(const CSourcePage* source, CPageContent content, CFoundObjects foundObjects, const CPageMapping& mapping,
        const Image::IRegion* region, bool isInverted, bool isPart);
};

}
