#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/SpecialPages/SignatureVerificationAreaModelInstance.h"

namespace Folian {

class CWordFragment;

// Finds handwriting, signatures and seals among a little printed text. It works only where handwriting is looked for
// thoroughly, and has one instance at most.
class CSignatureVerificationAreaModelGenerator : public CDocumentModelGenerator {
public:
    int GetPriority() const override;

protected:
    void DoPrepare() override;
    // The first attempt may only lower the expected quality, by the rules of the page.
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return upperQuality; }

private:
    using CWordPtrs = Kst::CArray<Kst::CPtr<CWordFragment>>;

    bool areRulesCounted = false;
    CQuality upperQuality = CQuality::BestQuality;
    int textHeight = -1;

    int getMixinOption() const;
    bool hasMuchText(const Kst::CArray<CWordFragment*>& words) const;
    CQuality estimateQualityByRules() const;
    bool hasHandwritingOrSeals() const;
    CWordPtrs collectPrintedWords() const;
    void findSeals(CSignedArea& content) const;
    void findTextAndMarks(CSignedArea& content, CWordPtrs& freeWords) const;
    void turnSignaturesIntoSeals(CSignedArea& content) const;
    CQuality calculateQuality(const CSignedArea& content, const CWordPtrs& freeWords) const;
};

}
