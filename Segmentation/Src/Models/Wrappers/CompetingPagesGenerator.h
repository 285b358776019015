#pragma once

#include "Models/Framework/OrDocumentModelGenerator.h"

namespace Folian {

// Lets the analysis of a changed copy of the page compete with that of the page itself. Each gives one instance, and a
// sure one ends the competition.
class CCompetingPagesGenerator : public COrDocumentModelGenerator {
protected:
    explicit CCompetingPagesGenerator(CQuality sureQuality) : sureQuality(sureQuality) {}

    // The child for the page itself. It does not get these models.
    void AddLayoutChild(unsigned removedModels);

    // The instance of the copy comes before an equal one.
    void InsertInstances(const CInstances& source, CInstances& target) const override;
    bool ShouldKeepOrder(const CDocumentModelGenerator& earlier, const CDocumentModelGenerator& later) const override;
    void ApplyRules(CDocumentModelGenerator& child, const CDocumentModelInstance* instance) override;

    bool IsFromThisPage(const CDocumentModelInstance& instance) const;

private:
    const CQuality sureQuality;
};

}
