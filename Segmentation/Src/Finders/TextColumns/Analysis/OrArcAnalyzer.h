#pragma once

#include "Finders/TextColumns/Analysis/ArcAnalyzerBase.h"

namespace Folian::TextColumnAnalysis {

class CCompetingArcAnalyzer;

// Lets all allowed kinds explain a strip, and hands out their results, the most promising kind first. A result leaves
// only those in the race that may become nearly as good.
class COrArcAnalyzer : public CArcAnalyzerBase {
public:
    COrArcAnalyzer(const CArcsServices& services, unsigned allowedKinds);
    ~COrArcAnalyzer();

    TArcAnalyzerType GetType() const override { return AAT_Or; }

protected:
    void doAnalyze() override;
    CQuality calculateQuality() const override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    const unsigned allowedKinds;
    Kst::CPointerArray<CCompetingArcAnalyzer> competitors; // by kind
    CQuality minQuality = CQuality::WorstQuality; // of further results

    CCompetingArcAnalyzer* findBestCompetitor() const;
};

}
