#pragma once

#include "Models/BusinessDocuments/Letter/BusinessLetter.h"
#include "Models/Framework/DocumentModelInstance.h"

namespace Folian {

// A page read as a letter: its body, the texts around it, and seals and signatures.
class CBusinessLetterDocumentModelInstance : public CDocumentModelInstance {
public:
    CBusinessLetterDocumentModelInstance(
        const CDocumentModelContext& context, const CBusinessLetter& letter, CQuality quality);
    ~CBusinessLetterDocumentModelInstance() override;

    const CBusinessLetter& GetLetter() const { return letter; }

    TDocumentModel GetModel() const override { return DM_BusinessLetterModel; }
    // Columns and paragraphs count by their lines.
    int GetKernelHeight() const override;
    int GetInterlineDistance() const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    // The blocks stand in the order of reading: what stands above the body, the body with what stands beside it, the rest.
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const CBusinessLetter letter;
};

}
