#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CParagraphDocumentModelObject;
class CPictureDocumentModelObject;
class CPictureGrower;
class CPicturesArea;
class CPictureTrimmer;
struct CPictureCandidate;
struct CPicturesEvidence;
class CWordFragment;

// Finds the pictures of an area beside its text.
class CPicturesExtractor {
public:
    // Pictures keep clear of the occupied rectangles. The noise words are those that no line holds.
    CPicturesExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
        const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs,
        const Kst::CArray<CSRect>& occupiedRects, const Kst::CArray<const CWordFragment*>& noiseWords, int textHeight);
    ~CPicturesExtractor();

    // For the length of an analysis, in its thread.
    static void CreateCache();
    static void DestroyCache();

    // All three are off at first. Pictures get the texts inside them; separators beside a picture belong to it; no picture
    // reaches beyond the area.
    void SetFetchText(bool value) { isTextFetched = value; }
    void SetUseSideSeparators(bool value) { useSideSeparators = value; }
    void SetUseAreaRegion(bool value) { isAreaRegionUsed = value; }

    void Extract(Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>& pictures);
    // The one that most of the area belongs to, however good it is, or null. It is confirmed when nothing else is expected.
    Kst::CPtr<CPictureDocumentModelObject> ExtractOnePicture(bool isConfirmed);

private:
    const Kst::CPtrOwner<CPicturesArea> area;
    bool isTextFetched = false;
    bool useSideSeparators = false;
    bool isAreaRegionUsed = false;

    void fitToXPictures(const CPictureGrower& grower, const CPictureTrimmer& trimmer,
        Kst::CPointerArray<CPictureCandidate>& candidates) const;
    Kst::CPtr<const Image::IRegion> createPictureRegion() const;
    Kst::CPtr<CPictureDocumentModelObject> createPicture(const CPicturesEvidence& evidence,
        const CPictureCandidate& candidate, const Image::IRegion& pictureRegion) const;
};

}
