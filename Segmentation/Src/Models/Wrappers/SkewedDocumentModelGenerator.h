#pragma once

#include "Models/Wrappers/CompetingPagesGenerator.h"
#include "Models/Wrappers/TransformedPageModel.h"

namespace Folian {

class CSkewedDocumentModelInstance : public CTransformedPageInstance {
public:
    using CTransformedPageInstance::CTransformedPageInstance;

    TDocumentModel GetModel() const override { return DM_SkewedModel; }
    const CDocumentModelInstance* GetInnerInstance() const override { return GetWrappedInstance(); }

    // Converts the layout of an instance that was found on the straightened page. Null when it cannot be converted.
    static Kst::CPtr<CDocumentModelInstance> Create(
        const CDocumentModelContext& context, const Kst::CPtr<CDocumentModelInstance>& wrapped);
};

// Analyses a leaning page on a straightened copy. One that hardly leans is left to others.
class CSkewedDocumentModelGenerator : public CTransformedPageGenerator {
protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> WrapInstance(const Kst::CPtr<CDocumentModelInstance>& instance) const override;
};

// Lets the analysis of the straightened page compete with that of the page as it is.
class CSkewedLayoutDocumentModelGenerator : public CCompetingPagesGenerator {
public:
    CSkewedLayoutDocumentModelGenerator();

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
};

}
