#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Tables/RequisitesDocumentModelObject.h"

namespace Folian {

// A page that ends with the details of two parties, side by side, and their seals and signatures.
class CRequisitesDocumentModelInstance : public CDocumentModelInstance {
public:
    using CSeals = Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>>;
    using CPart = Kst::CPtr<CDocumentModelInstance>;

    // The page above and below the requisites may be null. The quality is that of the requisites alone.
    CRequisitesDocumentModelInstance(const CDocumentModelContext& context, const CPart& head,
        const Kst::CPtr<CRequisitesDocumentModelObject>& requisites, const CSeals& seals, const CPart& footer,
        CQuality requisitesQuality);
    ~CRequisitesDocumentModelInstance() override;

    bool HasHead() const { return head != nullptr; } // a page above the requisites
    const CRequisitesDocumentModelObject& GetRequisites() const { return *requisites; }
    const CSeals& GetSeals() const { return seals; } // and signatures

    TDocumentModel GetModel() const override { return DM_RequisitesModel; }
    int GetKernelHeight() const override;
    int GetInterlineDistance() const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const CPart head;
    const Kst::CPtr<CRequisitesDocumentModelObject> requisites;
    const CSeals seals;
    const CPart footer;

    template <class TGetValue> int calculateMedian(const TGetValue& getValue) const;
};

}
