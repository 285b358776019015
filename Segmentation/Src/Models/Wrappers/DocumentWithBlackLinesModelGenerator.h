#pragma once

#include "Models/Wrappers/BlackLinesDamage.h"
#include "Models/Wrappers/TransformedPageModel.h"

namespace Folian {

class CDocumentWithBlackLinesModelInstance : public CTransformedPageInstance {
public:
    using CTransformedPageInstance::CTransformedPageInstance;

    TDocumentModel GetModel() const override { return DM_DocumentWithBlackLines; }
};

// Analyses a scanned page that a printer has drawn black lines across on a copy without these lines.
class CDocumentWithBlackLinesModelGenerator : public CTransformedPageGenerator {
public:
    int GetPriority() const override; // after nearly all others

    // This generator is not needed any more when an instance of the page as it is has an explanation for the lines.
    bool IsInstanceAcceptable(const CDocumentModelInstance& instance) const override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsInstanceSure() const override { return isCopyPrepared; }
    Kst::CPtr<CDocumentModelInstance> WrapInstance(const Kst::CPtr<CDocumentModelInstance>& instance) const override;

private:
    CBlackLinesDamage damage;
    bool isCopyPrepared = false;

    bool mayHaveBlackLines() const;
    bool prepareCopy();
    Kst::CPtr<Scrivo::IPageObjects> createCopyWithoutLines() const;
};

}
