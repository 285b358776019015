#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"

namespace Folian::TextColumnAnalysis {

// Holds that nothing stands in the strip: no word that could be read, and no large mark.
class CEmptyArcAnalyzer : public CCompetingArcAnalyzer {
public:
    using CCompetingArcAnalyzer::CCompetingArcAnalyzer;

    TArcAnalyzerType GetType() const override { return AAT_Empty; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;
};

}
