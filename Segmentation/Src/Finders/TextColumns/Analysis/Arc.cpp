/*
 * Keeps an analysed strip together with the readings drawn from it so far, so that those who share
 * the strip need not ask its analyzer again.
 */
#include "Finders/TextColumns/Analysis/Arc.h"
#include <algorithm>

namespace Folian::TextColumnAnalysis {

CArc::CArc(int from, int to, double weight, Kst::CPtrOwner<CArcAnalyzerBase> newAnalyzer)
    : From(from), To(to), Weight(weight), analyzer(std::move(newAnalyzer)) {
    Kst::Check(from >= 0 && from < to && weight > 0 && analyzer->IsAnalyzed());
}

void CArc::AddResult(const Kst::CPtr<CArcAnalysisResult>& result) {
    Kst::Check(result != nullptr);
    results.Add(result);
}

// Kept results count too: the analyzer's own bound sinks to the worst quality once it is
// exhausted.
CQuality CArc::GetQuality() const {
    CQuality quality = analyzer->GetQuality();
    for (const Kst::CPtr<CArcAnalysisResult>& result : results)
        quality = std::max(quality, result->Quality);
    return quality;
}

}
