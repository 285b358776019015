/*
 * Lets all allowed kinds of analyzer compete for one strip and hands out their results one by one.
 * doAnalyze creates and starts the competitors; each createResult then asks the most promising one
 * and raises minQuality by what it got, which shuts out those that are clearly worse.
 */
#include "Finders/TextColumns/Analysis/OrArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"
#include <algorithm>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality NearlyAsGood = 896; // of the best result

}

COrArcAnalyzer::COrArcAnalyzer(const CArcsServices& services, unsigned allowedKinds)
    : CArcAnalyzerBase(services), allowedKinds(allowedKinds) {
}

COrArcAnalyzer::~COrArcAnalyzer() = default;

void COrArcAnalyzer::doAnalyze() {
    for (int kind = 0; kind < AAT_Or; kind++) {
        if ((allowedKinds >> kind & 1) == 0)
            continue;
        competitors.Add(getServices().CreateAnalyzer(static_cast<TArcAnalyzerType>(kind), getServices()));
        competitors.Last()->Analyze(&getStrip());
    }
}

CQuality COrArcAnalyzer::calculateQuality() const {
    CQuality quality = CQuality::WorstQuality;
    for (const CCompetingArcAnalyzer* competitor : competitors)
        quality = std::max(quality, competitor->GetQuality());
    // Competitors below the limit are no longer asked, so their quality must not be promised.
    return quality >= minQuality ? quality : CQuality::WorstQuality;
}

// The competitor that promises the best result, of equal ones the first. Null when none may give a result that is still
// wanted.
CCompetingArcAnalyzer* COrArcAnalyzer::findBestCompetitor() const {
    CCompetingArcAnalyzer* best = nullptr;
    for (CCompetingArcAnalyzer* competitor : competitors) {
        const CQuality quality = competitor->GetQuality();
        // Quality only decides who may take part; the choice among these goes by weight.
        if (quality > CQuality::WorstQuality && quality >= minQuality &&
            (best == nullptr || competitor->GetWeight() > best->GetWeight()))
            best = competitor;
    }
    return best;
}

Kst::CPtr<CArcAnalysisResult> COrArcAnalyzer::createResult() {
    CCompetingArcAnalyzer* const competitor = findBestCompetitor();
    Kst::CPtr<CArcAnalysisResult> result;
    if (competitor != nullptr) {
        result = competitor->GetResult();
        // A result of 1000 raises the limit to 875. The limit never falls, so a later, weaker
        // result leaves it as it is.
        if (result != nullptr)
            minQuality = std::max(minQuality, result->Quality * NearlyAsGood);
    }
    // The search is repeated because the limit and the competitor's quality may just have changed.
    // A null result alone is no end: others may still have something to give.
    if (findBestCompetitor() == nullptr)
        setExhausted();
    return result;
}

}
