#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Models/Text/FreeTexts.h"

namespace Folian {

// All text of a page, in the order of reading, and the objects beside it.
class CTextExtractionInstance : public CDocumentModelInstance {
public:
    CTextExtractionInstance(
        const CDocumentModelContext& context, CFreeTexts&& texts, const CTextExtractionObjects& objects);
    ~CTextExtractionInstance() override;

    const CFreeTexts& GetTexts() const { return texts; }
    const CTextExtractionObjects& GetNonTextObjects() const { return objects; }

    TDocumentModel GetModel() const override { return DM_TextExtraction; }
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& out) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    CFreeTexts texts;
    const CTextExtractionObjects objects;

    void addPicture(const CPictureDocumentModelObject& picture, CFoundLayoutCreator& creator) const;
};

}
