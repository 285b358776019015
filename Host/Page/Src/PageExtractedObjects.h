#pragma once

#include "FoundObjects.h"
#include "PageMapping.h"
#include "SourcePage.h"
#include <CriticalSection.h>
#include <ExtractedObjects.h>
#include <ProbabilityImage.h>

namespace Folian {

// The objects that were found on a page, with further images that are made on the first request.
class CPageExtractedObjects : public IExtractedObjects {
public:
    // `region` is the part of the source image that the page shows through the mapping.
    CPageExtractedObjects(
        CFoundObjects objects, const CSourcePage* source, const CPageMapping& mapping, const Image::IRegion* region);

    const CFoundObjects& GetFoundObjects() const { return objects; }

    int GetResolution() const override { return objects.Resolution; }
    CSRect GetPageRect() const override;
    int GetObjectsCount() const override;
    void RequestWorkerThreads(unsigned, int) override {}

    const CWordFragments& GetWordFragments() const override { return *objects.Words; }
    const CWordFragments& GetVertWordFragments() const override { return *objects.VertWords; }
    const CWordFragments& GetHandwritingWords() const override { return *objects.HandwritingWords; }
    const CWordFragments& GetTextLayerWords() const override { return *objects.TextLayerWords; }
    const CWordFragments& GetXWords() const override { return *objects.XWords; }
    const CWordFragments& GetVertXWords() const override { return *objects.VertXWords; }
    Kst::CPtr<CWordFragments> GetRegionWordFragments(const Image::IRegion& region) const override;
    void GetObjectsInRegion(const Image::IRegion& region, Kst::CArray<CWordFragment*>& words) const override;
    const CLineFragments& GetLineFragments() const override { return *objects.Lines; }

    const CBlackSeparators& GetHorzBlackSeparators() const override { return *objects.Separators.Black[0]; }
    const CBlackSeparators& GetVertBlackSeparators() const override { return *objects.Separators.Black[1]; }
    const CDottedSeparators& GetHorzDottedSeparators() const override { return *objects.Separators.Dotted[0]; }
    const CDottedSeparators& GetVertDottedSeparators() const override { return *objects.Separators.Dotted[1]; }
    const CGradientSeparators& GetHorzGradientSeparators() const override { return *objects.Separators.Gradient[0]; }
    const CGradientSeparators& GetVertGradientSeparators() const override { return *objects.Separators.Gradient[1]; }
    const CWhiteSeparators& GetHorzWhiteSeparators() const override { return *objects.Separators.White[0]; }
    const CWhiteSeparators& GetVertWhiteSeparators() const override { return *objects.Separators.White[1]; }

    const CInvertedZones& GetInvertedZones() const override { return *objects.InvertedZones; }
    const CTextureAreas& GetTextureAreas() const override { return *objects.TextureAreas; }
    const CCheckmarks& GetCheckmarks() const override { return *objects.Checkmarks; }
    const CFaces& GetFaces() const override { return *objects.Faces; }
    const CRasterComponents& GetRasterComponents() const override { return *objects.SmallComponents; }
    const CRasterComponents& GetExtraRasterComponents() const override { return *objects.LargeComponents; }
    const CRectangularObjects& GetImageAreas() const override { return *objects.ImageAreas; }
    const CRectangularObjects& GetEnclosingObjects() const override { return *enclosingObjects; }
    const CColoredObjects& GetColoredObjects() const override { return *coloredObjects; }
    const CWeightedObjects& GetWeightedObjects() const override { return *weightedObjects; }
    const CVectorObjects& GetVectorObjects() const override { return *objects.Drawings; }

    CExtendedRleImage* GetImage() const override { return getImage(false); }
    CExtendedRleImage* GetInvertedImage() const override { return getImage(true); }
    Image::IImage* GetRunLengthImage() const override { return objects.BlackWhite.Ptr(); }
    Image::IImage* GetTransposedImage() const override;
    Image::IImage* GetBinarizedImage(int index) const override;
    CGradientRleImage* GetGradientImage() const override;
    CProbabilityImage* GetProbabilityImage(TProbabilityImageType type) const override;
    int GetInvertedZonesMargin() const override;

private:
    static constexpr int ProbabilityImagesCount = 32;

    const CFoundObjects objects;
    const Kst::CPtr<const CSourcePage> source;
    const CPageMapping mapping;
    const Kst::CPtr<const Image::IRegion> region;

    // This layer has no finder for these.
    const Kst::CPtr<CRectangularObjects> enclosingObjects = new CRectangularObjects;
    const Kst::CPtr<CColoredObjects> coloredObjects = new CColoredObjects;
    const Kst::CPtr<CWeightedObjects> weightedObjects = new CWeightedObjects;

    mutable Kst::CCriticalSection section;
    mutable Kst::CPtr<CExtendedRleImage> madeImages[2];
    mutable Kst::CPtr<Image::IImage> transposedImage;
    mutable Kst::CPtr<CGradientRleImage> gradientImage;
    mutable Kst::CPtr<CProbabilityImage> probabilityImages[ProbabilityImagesCount];

    CExtendedRleImage* getImage(bool isInverted) const;
    void getCoveredRects(TProbabilityImageType type, Kst::CArray<Kst::CRect>& rects) const;
};

}
