#pragma once

#include "Models/Framework/CompoundPageGenerator.h"
#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class CCompoundPageDocumentModelInstance;
class CRxycCoverage;

namespace CompoundPageDocumentModelGenerator {
class CPageArea;
}

// Reads a page of unlike areas part by part. It splits the page into a tree of areas, reads the leaves with the ordinary
// models and keeps a split only where the parts read better than the whole. Each attempt does one step of that, so that
// it can end as soon as another model is better.
class CCompoundPageDocumentModelGenerator : public CDocumentModelGenerator, public ICompoundPageGenerator {
public:
    CCompoundPageDocumentModelGenerator();
    ~CCompoundPageDocumentModelGenerator() override;

    TCompoundPageSplit GetSplitKind() const override;
    bool IsInstanceCreated() const override { return isInstanceCreated; }

    int GetPriority() const override;
    bool IsInstanceAcceptable(const CDocumentModelInstance& instance) const override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    using CPageArea = CompoundPageDocumentModelGenerator::CPageArea;

    bool isStarted = false;
    bool isInstanceCreated = false;
    Kst::CPtrOwner<CRxycCoverage> coverage;
    Kst::CPtrOwner<CPageArea> root;
    // Areas are read in pre-order first, then completed in pre-order. So what is to be done next is found from the area
    // that has changed last: it is above or behind it.
    CPageArea* lastArea = nullptr;
    bool areAllRead = false;

    CPageArea* processNextArea(); // null: an area cannot be read at all
    bool finishSplit(CPageArea& area);
    Kst::CPtr<CCompoundPageDocumentModelInstance> createInstance(CPageArea& area) const;
    void stop();
};

}
