#pragma once

#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>

namespace Support {

// These pass everything on to a built page. A test that needs another answer overrides it.

class CExtractedObjectsProxy : public Folian::IExtractedObjects {
public:
    explicit CExtractedObjectsProxy(const Kst::CPtr<Folian::IExtractedObjects>& objects) : objects(objects) {}

    int GetResolution() const override { return objects->GetResolution(); }
    CSRect GetPageRect() const override { return objects->GetPageRect(); }
    int GetObjectsCount() const override { return objects->GetObjectsCount(); }
    void RequestWorkerThreads(unsigned taskMask, int count) override { objects->RequestWorkerThreads(taskMask, count); }
    Kst::CPtr<Folian::CWordFragments> GetRegionWordFragments(const Image::IRegion& region) const override {
        return objects->GetRegionWordFragments(region);
    }
    void GetObjectsInRegion(const Image::IRegion& region, Kst::CArray<Folian::CWordFragment*>& words) const override {
        objects->GetObjectsInRegion(region, words);
    }
    const Folian::CWordFragments& GetWordFragments() const override { return objects->GetWordFragments(); }
    const Folian::CWordFragments& GetVertWordFragments() const override { return objects->GetVertWordFragments(); }
    const Folian::CWordFragments& GetHandwritingWords() const override { return objects->GetHandwritingWords(); }
    const Folian::CWordFragments& GetTextLayerWords() const override { return objects->GetTextLayerWords(); }
    const Folian::CWordFragments& GetXWords() const override { return objects->GetXWords(); }
    const Folian::CWordFragments& GetVertXWords() const override { return objects->GetVertXWords(); }
    const Folian::CLineFragments& GetLineFragments() const override { return objects->GetLineFragments(); }
    const Folian::CBlackSeparators& GetHorzBlackSeparators() const override {
        return objects->GetHorzBlackSeparators();
    }
    const Folian::CBlackSeparators& GetVertBlackSeparators() const override {
        return objects->GetVertBlackSeparators();
    }
    const Folian::CDottedSeparators& GetHorzDottedSeparators() const override {
        return objects->GetHorzDottedSeparators();
    }
    const Folian::CDottedSeparators& GetVertDottedSeparators() const override {
        return objects->GetVertDottedSeparators();
    }
    const Folian::CGradientSeparators& GetHorzGradientSeparators() const override {
        return objects->GetHorzGradientSeparators();
    }
    const Folian::CGradientSeparators& GetVertGradientSeparators() const override {
        return objects->GetVertGradientSeparators();
    }
    const Folian::CWhiteSeparators& GetHorzWhiteSeparators() const override {
        return objects->GetHorzWhiteSeparators();
    }
    const Folian::CWhiteSeparators& GetVertWhiteSeparators() const override {
        return objects->GetVertWhiteSeparators();
    }
    const Folian::CInvertedZones& GetInvertedZones() const override { return objects->GetInvertedZones(); }
    const Folian::CTextureAreas& GetTextureAreas() const override { return objects->GetTextureAreas(); }
    const Folian::CCheckmarks& GetCheckmarks() const override { return objects->GetCheckmarks(); }
    const Folian::CFaces& GetFaces() const override { return objects->GetFaces(); }
    const Folian::CRasterComponents& GetRasterComponents() const override { return objects->GetRasterComponents(); }
    const Folian::CRasterComponents& GetExtraRasterComponents() const override {
        return objects->GetExtraRasterComponents();
    }
    const Folian::CRectangularObjects& GetImageAreas() const override { return objects->GetImageAreas(); }
    const Folian::CRectangularObjects& GetEnclosingObjects() const override { return objects->GetEnclosingObjects(); }
    const Folian::CColoredObjects& GetColoredObjects() const override { return objects->GetColoredObjects(); }
    const Folian::CWeightedObjects& GetWeightedObjects() const override { return objects->GetWeightedObjects(); }
    const Folian::CVectorObjects& GetVectorObjects() const override { return objects->GetVectorObjects(); }
    Folian::CExtendedRleImage* GetImage() const override { return objects->GetImage(); }
    Folian::CExtendedRleImage* GetInvertedImage() const override { return objects->GetInvertedImage(); }
    Image::IImage* GetRunLengthImage() const override { return objects->GetRunLengthImage(); }
    Image::IImage* GetTransposedImage() const override { return objects->GetTransposedImage(); }
    Folian::CGradientRleImage* GetGradientImage() const override { return objects->GetGradientImage(); }
    Image::IImage* GetBinarizedImage(int index) const override { return objects->GetBinarizedImage(index); }
    Folian::CProbabilityImage* GetProbabilityImage(Folian::TProbabilityImageType type) const override {
        return objects->GetProbabilityImage(type);
    }
    int GetInvertedZonesMargin() const override { return objects->GetInvertedZonesMargin(); }

private:
    const Kst::CPtr<Folian::IExtractedObjects> objects;
};

class CPageProxy : public Scrivo::IPageObjects {
public:
    explicit CPageProxy(const Kst::CPtr<IPageObjects>& page) : page(page) {}

    bool IsSourceImagePhoto() const override { return page->IsSourceImagePhoto(); }
    bool IsSourceImageSynthetic() const override { return page->IsSourceImageSynthetic(); }
    int GetPageKind() const override { return page->GetPageKind(); }
    Scrivo::IPageInfo* GetPageInfo() const override { return page->GetPageInfo(); }
    Folian::IExtractedObjects* GetExtractedObjects() const override { return page->GetExtractedObjects(); }
    Image::IImage* GetBlackWhiteImageSource() const override { return page->GetBlackWhiteImageSource(); }
    Image::IImage* GetGrayImageSource() const override { return page->GetGrayImageSource(); }
    Image::IImage* GetColorImageSource() const override { return page->GetColorImageSource(); }
    Folian::IPageGrayImage* GetDocumentImage() const override { return page->GetDocumentImage(); }
    Kst::CRect GetImageRect() const override { return page->GetImageRect(); }
    Folian::IXTextLayer* GetTextLayer() const override { return page->GetTextLayer(); }
    Kst::CPtr<Image::IRegion> GetRegion() const override { return page->GetRegion(); }
    void GetPictureArea(Kst::CPtr<Image::IRegion>& area) const override { page->GetPictureArea(area); }
    void ConvertRegionToImagePrepare(Image::IRegion& region) const override {
        page->ConvertRegionToImagePrepare(region);
    }
    void ConvertRegionToImage(Image::IRegion& region) const override { page->ConvertRegionToImage(region); }
    void ConvertRegionFromImage(Image::IRegion& region) const override { page->ConvertRegionFromImage(region); }
    void ConvertRegionFromImageFinish(Image::IRegion& region) const override {
        page->ConvertRegionFromImageFinish(region);
    }
    void ConvertRectToImagePrepare(Kst::CRect& rect) const override { page->ConvertRectToImagePrepare(rect); }
    void ConvertRectToImage(Kst::CRect& rect) const override { page->ConvertRectToImage(rect); }
    void ConvertRectFromImage(Kst::CRect& rect) const override { page->ConvertRectFromImage(rect); }
    void ConvertRectFromImageFinish(Kst::CRect& rect) const override { page->ConvertRectFromImageFinish(rect); }
    void ConvertPointToImagePrepare(Kst::CPoint& point) const override { page->ConvertPointToImagePrepare(point); }
    void ConvertPointToImage(Kst::CPoint& point) const override { page->ConvertPointToImage(point); }
    void ConvertPointFromImage(Kst::CPoint& point) const override { page->ConvertPointFromImage(point); }
    void ConvertPointFromImageFinish(Kst::CPoint& point) const override { page->ConvertPointFromImageFinish(point); }
    Kst::CPtr<IPageObjects> CreateTurnedCopy(
        const Image::IRegion& region, int rotation, int skew, bool isInverted, bool isMirrored, bool b) const override {
        return page->CreateTurnedCopy(region, rotation, skew, isInverted, isMirrored, b);
    }
    Kst::CPtr<IPageObjects> CreateRepaintedCopy(Image::IAlgorithm& algorithm) const override {
        return page->CreateRepaintedCopy(algorithm);
    }
    Kst::CPtr<Folian::IPageRecognizer> CreateRecognizer(
        Kst::IObject* services, Scrivo::IHandwritingSource* source, Kst::IObject* imageContext) const override {
        return page->CreateRecognizer(services, source, imageContext);
    }
    Image::IDetectedObjects* GetDetectedObjects() const override { return page->GetDetectedObjects(); }
    bool HasSkew() const override { return page->HasSkew(); }
    Kst::rational GetSkewAngle() const override { return page->GetSkewAngle(); }
    bool IsFilled(const CSRect& rect, int limit, int pixels) const override {
        return page->IsFilled(rect, limit, pixels);
    }
    int GetPageLevel() const override { return page->GetPageLevel(); }
    int GetPageCode() const override { return page->GetPageCode(); }

private:
    const Kst::CPtr<IPageObjects> page;
};

}
