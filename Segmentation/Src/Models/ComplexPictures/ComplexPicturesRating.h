#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"

namespace Folian {

// Tells how well the pictures of a page explain what is on it.
class CComplexPicturesRating {
public:
    using CPictures = Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>;

    // The line height is -1 when it is unknown.
    CComplexPicturesRating(const CComplexPicturesPage& page, int lineHeight) : page(page), lineHeight(lineHeight) {}

    // Gives a picture what its quality is calculated from.
    void RatePicture(CPictureDocumentModelObject& picture) const;

    // Rates the whole reading: good pictures on much of the area, and no words outside the pictures and blocks.
    CQuality RatePage(const CPictures& pictures, const Kst::CArray<Kst::CPtr<CFoundBlock>>& blocks) const;

private:
    const CComplexPicturesPage& page;
    const int lineHeight;

    CQuality rateTextOnPicture(const CPictureDocumentModelObject& picture) const;
    CPictureComponents measureComponents(const CPicturePart& picture) const;
    CQuality rateAsNoText(const CWordFragment& word) const;
    CQuality rateLostWord(const CWordFragment& word, const CPictures& pictures) const;
    bool isIsolated(const CWordFragment& word) const;
};

}
