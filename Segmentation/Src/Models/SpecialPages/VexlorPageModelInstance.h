/*
 * Declares the result for a drawn sheet, which is fixed once constructed: both lists are const,
 * and the measures are worked out in the constructor and then just returned.
 */
#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Tables/TableDocumentModelObject.h"

namespace Folian {

class CDocumentModelContext;

// A drawn sheet: the tables of its frame, and what else stands inside the frame and around it.
class CVexlorPageDocumentModelInstance : public CDocumentModelInstance {
public:
    using CParts = Kst::CArray<Kst::CPtr<CDocumentModelInstance>>;
    using CTables = Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>;

    CVexlorPageDocumentModelInstance(
        const CDocumentModelContext& context, const CParts& parts, const CTables& tables, CQuality quality);
    ~CVexlorPageDocumentModelInstance() override;

    TDocumentModel GetModel() const override { return DM_VexlorPageModel; }
    int GetKernelHeight() const override { return kernelHeight; }
    int GetInterlineDistance() const override { return interlineDistance; }
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;
    // The flag makes no difference: the instance states a fixed quality, whatever its parts and
    // tables reached.
    CQuality CalculateQuality(bool) const override { return 768; }

private:
    const CParts parts;
    const CTables tables;
    // -1 means that nothing could be measured. The initial values are set before the constructor's
    // body runs measureText, which replaces them.
    int kernelHeight = -1; // medians by area
    int interlineDistance = -1;

    void measureText();
};

}
