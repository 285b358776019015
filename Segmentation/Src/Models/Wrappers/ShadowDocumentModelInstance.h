#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include <Rect.h>

namespace Folian {

class CDocumentModelContext;

// A scanned page whose shadows were left out: what another model found on the document alone.
class CShadowDocumentModelInstance : public CDocumentModelInstance {
public:
    // The shadow model region is the page as the host sees it, in the coordinates of this page; it may be null. So may
    // the sheet: whoever needs it looks for it then.
    CShadowDocumentModelInstance(const CDocumentModelContext& context, const CSRect& documentRect,
        const Kst::CPtr<CDocumentModelInstance>& inner, const Image::IRegion* shadowModelRegion, CQuality quality,
        const Image::IRegion* sheet = nullptr);
    ~CShadowDocumentModelInstance() override;

    const Kst::CPtr<const Image::IRegion>& GetShadowModelRegion() const { return shadowModelRegion; }
    Kst::CPtr<const Image::IRegion> GetSheet() const; // the part of the analysed area that is paper

    TDocumentModel GetModel() const override { return DM_ShadowModel; }
    int GetKernelHeight() const override { return inner->GetKernelHeight(); }
    int GetInterlineDistance() const override { return inner->GetInterlineDistance(); }
    Kst::CPtr<Scrivo::ITextOrientation> GetTextOrientation() const override;
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    const CDocumentModelInstance* GetInnerInstance() const override { return inner.Ptr(); } // never null
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    // The blocks of the inner instance, in a layout that stands for the document rectangle.
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;
    CQuality CalculateQuality(bool) const override { return 563; }

private:
    const CSRect documentRect;
    const Kst::CPtr<CDocumentModelInstance> inner;
    const Kst::CPtr<const Image::IRegion> shadowModelRegion;
    const Kst::CPtr<const Image::IRegion> sheet;
};

// Takes out of an area of the page what a reading, or one that it is made of, has left aside as shadows.
void SubtractShadows(const CDocumentModelInstance& instance, const Scrivo::IPageObjects* page, Image::IRegion& area);

}
