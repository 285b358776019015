#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"

namespace Folian::TextColumnAnalysis {

// Takes the one chart of the area that lies in a strip.
class CKnownChartArcAnalyzer : public CCompetingArcAnalyzer {
public:
    using CCompetingArcAnalyzer::CCompetingArcAnalyzer;

    TArcAnalyzerType GetType() const override { return AAT_KnownChart; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;
};

}
