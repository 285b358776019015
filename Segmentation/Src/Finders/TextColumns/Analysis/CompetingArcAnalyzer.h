#pragma once

#include "Finders/TextColumns/Analysis/ArcAnalyzerBase.h"

namespace Folian {

class CWordFragment;

namespace TextColumnAnalysis {

// Explains a strip as one kind of thing. All kinds compete for it.
class CCompetingArcAnalyzer : public CArcAnalyzerBase {
public:
    using CArcAnalyzerBase::CArcAnalyzerBase;

    // Orders the competitors; coarser than the quality, so that nearly equal ones keep their order.
    int GetWeight() const { return static_cast<int>(GetQuality().Scale(256)); }

protected:
    CQuality quality; // no result is better; set by the analysis

    CQuality calculateQuality() const override { return quality; }

    // `BestQuality` when the object has all words of the strip, 512 when a large one stands beside it.
    CQuality calculateUncoveredObjectsQuality(const CSRect& objectRect) const;

    // The same for words that stand within `zone` and not in `ownRect`.
    CQuality calculateForeignWordsQuality(const CSRect& zone, const CSRect& ownRect, int kernelHeight) const;

private:
    template <class TRateWord>
    CQuality rateStrayWords(
        const CSRect& searchRect, const CSRect& ownRect, int kernelHeight, TRateWord rateWord) const;
};

}

}
