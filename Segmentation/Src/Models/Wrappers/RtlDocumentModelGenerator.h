#pragma once

#include "Models/Wrappers/TransformedPageModel.h"

namespace Folian {

class CRtlDocumentModelInstance : public CTransformedPageInstance {
public:
    using CTransformedPageInstance::CTransformedPageInstance;

    TDocumentModel GetModel() const override { return DM_RtlModel; }
    const CDocumentModelInstance* GetInnerInstance() const override { return GetWrappedInstance(); }
};

// Analyses the mirror image of a page whose language is written from right to left.
class CRtlDocumentModelGenerator : public CTransformedPageGenerator {
protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> WrapInstance(const Kst::CPtr<CDocumentModelInstance>& instance) const override;
};

// The mirrored pages of the analyses that run in this thread. The first analysis creates the cache, the last one
// destroys it.
void CreateRtlCache();
void DestroyRtlCache();

}
