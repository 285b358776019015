#pragma once

#include <Array.h>
#include <Object.h>
#include <ProbabilityImage.h>
#include <Rect.h>

namespace Image {
class IImage;
class IRegion;
}

namespace Folian {

class CBlackSeparators;
class CCheckmarks;
class CColoredObjects;
class CDottedSeparators;
class CExtendedRleImage;
class CFaces;
class CGradientRleImage;
class CGradientSeparators;
class CInvertedZones;
class CLineFragments;
class CRasterComponents;
class CRectangularObjects;
class CTextureAreas;
class CVectorObjects;
class CWeightedObjects;
class CWhiteSeparators;
class CWordFragment;
class CWordFragments;

// Everything that was found on a page before its layout is analysed. Containers and images never change and live as
// long as the page; what a page has none of is an empty container.
class IExtractedObjects : public virtual Kst::IObject {
public:
    virtual int GetResolution() const = 0; // dots per inch, above 0
    virtual CSRect GetPageRect() const = 0; // (0, 0, width, height)
    virtual int GetObjectsCount() const = 0; // size of the largest container, not counting specks
    virtual void RequestWorkerThreads(unsigned taskMask, int count) = 0;

    // Words and what was badly read as such. No word is both horizontal and vertical.
    virtual const CWordFragments& GetWordFragments() const = 0;
    virtual const CWordFragments& GetVertWordFragments() const = 0;
    virtual const CWordFragments& GetHandwritingWords() const = 0;

    // Pictures of the source document, and its words with a text run.
    virtual const CWordFragments& GetTextLayerWords() const = 0;
    virtual const CWordFragments& GetXWords() const = 0;
    virtual const CWordFragments& GetVertXWords() const = 0;

    // Words of which at least half of the rectangle lies in the region, horizontal ones first. The second appends.
    virtual Kst::CPtr<CWordFragments> GetRegionWordFragments(const Image::IRegion& region) const = 0;
    virtual void GetObjectsInRegion(const Image::IRegion& region, Kst::CArray<CWordFragment*>& words) const = 0;

    virtual const CLineFragments& GetLineFragments() const = 0;

    virtual const CBlackSeparators& GetHorzBlackSeparators() const = 0;
    virtual const CBlackSeparators& GetVertBlackSeparators() const = 0;
    virtual const CDottedSeparators& GetHorzDottedSeparators() const = 0;
    virtual const CDottedSeparators& GetVertDottedSeparators() const = 0;
    virtual const CGradientSeparators& GetHorzGradientSeparators() const = 0;
    virtual const CGradientSeparators& GetVertGradientSeparators() const = 0;
    virtual const CWhiteSeparators& GetHorzWhiteSeparators() const = 0;
    virtual const CWhiteSeparators& GetVertWhiteSeparators() const = 0;

    virtual const CInvertedZones& GetInvertedZones() const = 0;
    virtual const CTextureAreas& GetTextureAreas() const = 0;
    virtual const CCheckmarks& GetCheckmarks() const = 0;
    virtual const CFaces& GetFaces() const = 0;

    // Components that belong to no word and no separator: small ones, and large ones.
    virtual const CRasterComponents& GetRasterComponents() const = 0;
    virtual const CRasterComponents& GetExtraRasterComponents() const = 0;

    virtual const CRectangularObjects& GetImageAreas() const = 0;
    virtual const CRectangularObjects& GetEnclosingObjects() const = 0;
    virtual const CColoredObjects& GetColoredObjects() const = 0;
    virtual const CWeightedObjects& GetWeightedObjects() const = 0;
    virtual const CVectorObjects& GetVectorObjects() const = 0;

    // The page's runs with the component that owns each; the inverted image holds the letters of inverted words.
    virtual CExtendedRleImage* GetImage() const = 0;
    virtual CExtendedRleImage* GetInvertedImage() const = 0;

    virtual Image::IImage* GetRunLengthImage() const = 0; // black and white, as all images here
    virtual Image::IImage* GetTransposedImage() const = 0;
    virtual Image::IImage* GetBinarizedImage(int index) const = 0; // 0..2; may be null
    virtual CGradientRleImage* GetGradientImage() const = 0;
    virtual CProbabilityImage* GetProbabilityImage(TProbabilityImageType type) const = 0;

    virtual int GetInvertedZonesMargin() const = 0; // pixels
};

// Offered by some extracted objects: a switch that changes what their containers show.
class IExtractedObjectsMixinOption {
public:
    virtual int GetMixinOption() const = 0;
    virtual void SetMixinOption(int option) = 0;

protected:
    ~IExtractedObjectsMixinOption() = default;
};

}
