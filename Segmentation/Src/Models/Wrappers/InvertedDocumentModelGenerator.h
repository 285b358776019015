#pragma once

#include "Models/Wrappers/TransformedPageModel.h"

namespace Folian {

class CInvertedDocumentModelInstance : public CTransformedPageInstance {
public:
    using CTransformedPageInstance::CTransformedPageInstance;

    TDocumentModel GetModel() const override { return DM_InvertedModel; }

    // Converts the layout of an instance that was found on the inverted page. Null when it cannot be converted.
    static Kst::CPtr<CDocumentModelInstance> Create(
        const CDocumentModelContext& context, const Kst::CPtr<CDocumentModelInstance>& wrapped);
};

// Analyses the page with black and white exchanged.
class CInvertedDocumentModelGenerator : public CTransformedPageGenerator {
public:
    int GetPriority() const override; // above that of other generators with an equal bound

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> WrapInstance(const Kst::CPtr<CDocumentModelInstance>& instance) const override;
};

}
