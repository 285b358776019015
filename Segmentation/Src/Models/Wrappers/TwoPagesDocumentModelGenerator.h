#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Image {
class IRegion;
}

namespace Folian {

class IDoublePageSplit;

// Reads the two pages of an opened book one after the other. The host finds out where they meet; on a single page there is
// nothing to do. At most one instance.
class CTwoPagesDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CTwoPagesDocumentModelGenerator();
    ~CTwoPagesDocumentModelGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsInstanceSure() const override { return isSplitSure; }

private:
    Kst::CPtr<IDoublePageSplit> split;
    bool isSplitSure = false;

    Kst::CPtr<IDoublePageSplit> detectSplit() const;
    Kst::CPtr<CDocumentModelGenerator> createPageGenerator(const Kst::CRect& pageRect) const;
    static Kst::CPtr<CDocumentModelInstance> pullInstance(CDocumentModelGenerator& generator);

    CQuality calculateQuality(const CDocumentModelInstance& first, const CDocumentModelInstance& second) const;
    CQuality calculateGutterQuality(const CDocumentModelInstance& first, const CDocumentModelInstance& second) const;
};

}
