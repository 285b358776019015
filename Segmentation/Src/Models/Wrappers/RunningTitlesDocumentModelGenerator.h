#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class CTitlesVariant;
class CTitlesVariantsBuilder;

// Takes the running titles off the page and lets a layout generator read the rest. Several choices of titles compete; each
// gives at most one instance.
class CRunningTitlesDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CRunningTitlesDocumentModelGenerator();
    ~CRunningTitlesDocumentModelGenerator() override;

    int GetPriority() const override;

protected:
    void DoPrepare() override {}
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override; // the first call only finds the titles
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsInstanceSure() const override { return areTitlesSure; }

private:
    using CVariants = Kst::CArray<Kst::CPtr<CTitlesVariant>>;

    bool isStarted = false;
    bool areTitlesSure = false;
    CVariants variants; // the one to be tried next is the last

    void findVariants();
    void addVariant(CTitlesVariantsBuilder& builder, unsigned sides, Kst::CArray<unsigned>& seenSides);

    void sortVariants();
    static bool isBetter(const CTitlesVariant& a, const CTitlesVariant& b);
    static CQuality estimateQuality(const CTitlesVariant& variant);
    bool ensureBodyGenerator(CTitlesVariant& variant) const;

    Kst::CPtr<CDocumentModelInstance> makeNextInstance();
    void confirmTitles(const CTitlesVariant& variant);
};

}
