#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"

namespace Folian {

// What people have written, signed and stamped among a little printed text.
struct CSignedArea {
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> Paragraphs;
    Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>> Marks;
    Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>> Seals; // and signatures
};

// A card or a part of a form that shows signatures.
class CSignatureVerificationAreaModelInstance : public CDocumentModelInstance {
public:
    CSignatureVerificationAreaModelInstance(
        const CDocumentModelContext& context, const CSignedArea& content, CQuality quality);
    ~CSignatureVerificationAreaModelInstance() override;

    const CSignedArea& GetContent() const { return content; } // paragraphs and marks from top to bottom

    TDocumentModel GetModel() const override { return DM_SignatureVerificationModel; }
    int GetKernelHeight() const override;
    int GetInterlineDistance() const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    CSignedArea content;

    int calculateMedian(int (CParagraphDocumentModelObject::*getValue)() const) const;
};

}
