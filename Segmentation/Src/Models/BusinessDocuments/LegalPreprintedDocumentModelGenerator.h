#pragma once

#include "Models/BusinessDocuments/LegalPreprinted/PartialInstance.h"
#include "Models/Framework/DocumentModelGenerator.h"
#include <PriorityQueue.h>

namespace Folian {

namespace LegalPreprintedDocumentModelGenerator {
class CInstanceBuilder;
}

// Looks for the numbers that legal paper has printed left of its lines. Follows the most promising way to understand the
// page first, and gives three instances at most.
class CLegalPreprintedDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CLegalPreprintedDocumentModelGenerator();
    ~CLegalPreprintedDocumentModelGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsInstanceSure() const override { return isSureInstance; }

private:
    using CPartialInstance = LegalPreprintedDocumentModelGenerator::CPartialInstance;

    Gavrel::CPointerPriorityQueue<CPartialInstance, LegalPreprintedDocumentModelGenerator::CPartialInstancesComparer>
        queue;
    Kst::CPtrOwner<const LegalPreprintedDocumentModelGenerator::CInstanceBuilder> builder;
    int completedCount = 0;
    int expansionsCount = 0;
    bool isSureInstance = false;

    bool initializeSearch();
    int estimateNumberHeight() const;
    CQuality getSureInstanceThreshold() const;
    CQuality calculateSureness(const CPartialInstance& instance) const;
    Kst::CPtr<CDocumentModelInstance> createInstance(const CPartialInstance& instance) const;
};

}
