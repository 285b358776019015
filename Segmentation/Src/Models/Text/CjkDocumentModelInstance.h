#pragma once

#include "Models/Framework/DocumentModelInstance.h"

namespace Folian {

class CDocumentModelContext;

// A page whose areas run in different directions. Those of vertical text were read on a copy of the page that was turned
// so that their lines lie; what was found there is brought back to the page.
class CCjkDocumentModelInstance : public CDocumentModelInstance {
public:
    using CInstances = Kst::CArray<Kst::CPtr<CDocumentModelInstance>>;

    // Only one of the two may be empty. Without vertical areas the turned page may be null.
    CCjkDocumentModelInstance(const CDocumentModelContext& context, const CInstances& horzInstances,
        const CInstances& vertInstances, Scrivo::IPageObjects* turnedPage);
    ~CCjkDocumentModelInstance() override;

    Scrivo::IPageObjects* GetRotatedPage() const { return turnedPage.Ptr(); } // where the lines of vertical areas lie

    TDocumentModel GetModel() const override { return DM_CjkModel; }
    int GetKernelHeight() const override;
    int GetInterlineDistance() const override;
    Kst::CPtr<Scrivo::ITextOrientation> GetTextOrientation() const override;
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    // Objects of vertical areas are in the coordinates of the turned page.
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<Scrivo::IPageObjects> turnedPage;
    const CInstances horzInstances;
    const CInstances vertInstances;

    template <class TGet> int calculateMedianProperty(const TGet& get) const;
    bool isMostlyVertical() const;
    Kst::CPtr<CFoundLayout> convertVerticalLayout(const CDocumentModelInstance& instance) const;
};

}
