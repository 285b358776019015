#pragma once

#include "Models/Framework/DocumentModelInstance.h"

namespace Folian {

class CDocumentModelContext;
class CRunningTitleDocumentModelObject;

// The running titles of a page, by the side of the page where they stand.
struct CRunningTitles {
    using CTitles = Kst::CArray<Kst::CPtr<CRunningTitleDocumentModelObject>>;

    CTitles Top;
    CTitles Bottom;
    CTitles Left;
    CTitles Right;
};

// A page with running titles: what another model found on the rest of the page, and the titles around it.
class CRunningTitlesDocumentModelInstance : public CDocumentModelInstance {
public:
    using CTitles = CRunningTitles::CTitles;

    CRunningTitlesDocumentModelInstance(const CDocumentModelContext& context, const CRunningTitles& titles,
        const Kst::CPtr<CDocumentModelInstance>& inner, CQuality quality);
    ~CRunningTitlesDocumentModelInstance() override;

    const CTitles& GetTopTitles() const { return titles.Top; }
    const CTitles& GetBottomTitles() const { return titles.Bottom; }
    const CTitles& GetLeftTitles() const { return titles.Left; }
    const CTitles& GetRightTitles() const { return titles.Right; }

    TDocumentModel GetModel() const override { return DM_RunningTitlesModel; }
    int GetKernelHeight() const override { return inner->GetKernelHeight(); }
    int GetInterlineDistance() const override { return inner->GetInterlineDistance(); }
    Kst::CPtr<Scrivo::ITextOrientation> GetTextOrientation() const override;
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    const CDocumentModelInstance* GetInnerInstance() const override { return inner.Ptr(); } // never null
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override; // titles first

protected:
    // The blocks come in the order of reading: left and top titles, the rest of the page, bottom and right titles.
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const CRunningTitles titles;
    const Kst::CPtr<CDocumentModelInstance> inner;

    Kst::CPtr<CFoundLayout> createTitlesLayout(const CTitles& sideTitles) const;
};

}
