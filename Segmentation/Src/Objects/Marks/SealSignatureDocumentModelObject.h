#pragma once

#include "Objects/DocumentModelObject.h"
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CProbabilityImage;

// A seal, a signature, or a seal with a signature across it. What it is follows from the probability images on which it
// was found: for each of them it also has its region in the coordinates of that image.
class CSealSignatureDocumentModelObject : public CDocumentModelObject {
public:
    // Takes a copy of the region, which is in page coordinates.
    CSealSignatureDocumentModelObject(const Image::IRegion* pageRegion, Scrivo::IPageObjects* pageObjects);
    ~CSealSignatureDocumentModelObject() override;

    // From a region in the coordinates of the image, which becomes the object's own.
    static Kst::CPtr<CSealSignatureDocumentModelObject> Create(
        Image::IRegion* imageRegion, CProbabilityImage* image, bool isSeal, Scrivo::IPageObjects* pageObjects);
    // From a region in page coordinates.
    static Kst::CPtr<CSealSignatureDocumentModelObject> CreateSignature(
        const Image::IRegion* pageRegion, CProbabilityImage* image, Scrivo::IPageObjects* pageObjects);
    // Both objects in one. They must be of the same page and, as far as both have one, of the same images.
    static Kst::CPtr<CSealSignatureDocumentModelObject> Merge(
        const CSealSignatureDocumentModelObject& a, const CSealSignatureDocumentModelObject& b);

    // Clips the object; its rectangle may become empty.
    void RestrictToRegion(const Image::IRegion& clipRegion);

    const Image::IRegion* GetRegion() const; // in page coordinates, never null
    bool IsSeal() const { return seal.Region != nullptr; }
    bool IsSignature() const { return signature.Region != nullptr; }
    const Image::IRegion* GetSealRegion() const; // these are in image coordinates, or null
    const Image::IRegion* GetSignatureRegion() const;

    // The mean probability on the image; undefined for what the object is not.
    CQuality GetSealQuality() const { return calculateQuality(seal); }
    CQuality GetSignatureQuality() const { return calculateQuality(signature); }

private:
    // What the object is on one probability image.
    struct CTrace {
        Kst::CPtr<Image::IRegion> Region;
        Kst::CPtr<CProbabilityImage> Image;
    };

    Kst::CPtr<Image::IRegion> region;
    CTrace seal;
    CTrace signature;

    static CQuality calculateQuality(const CTrace& trace);
    static CTrace mergeTraces(const CTrace& a, const CTrace& b);
    static void restrictTrace(CTrace& trace, const Image::IRegion& clipRegion);
    void updateRect();
};

using CSealObjects = Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>>;

}
