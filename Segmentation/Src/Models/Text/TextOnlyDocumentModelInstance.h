#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Models/Text/FreeTexts.h"

namespace Folian {

class CFoundLayoutCreator;

// A page read as free text, in the order of reading, with the few other objects that were found beside it.
class CTextOnlyDocumentModelInstance : public CDocumentModelInstance {
public:
    using CTexts = CFreeTexts;

    // An instance of the emergency model has no checkmarks.
    CTextOnlyDocumentModelInstance(
        const CDocumentModelContext& context, CTexts&& texts, const CTextExtractionObjects& objects, bool isEmergency);
    ~CTextOnlyDocumentModelInstance() override;

    const CTexts& GetTexts() const { return texts; }
    const CTextExtractionObjects& GetNonTextObjects() const { return objects; }

    TDocumentModel GetModel() const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& out) const override; // all but handwritten marks

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    CTexts texts;
    const CTextExtractionObjects objects;
    const bool isEmergency;

    void addPictures(CFoundLayoutCreator& creator) const;
    bool meetsOtherPicture(const Image::IRegion& region, const CPictureDocumentModelObject& picture) const;
};

}
