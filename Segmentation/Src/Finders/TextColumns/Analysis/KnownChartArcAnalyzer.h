#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"

namespace Folian {

class CChartDocumentModelObject;

namespace TextColumnAnalysis {

// Takes the one chart of the area that lies in a strip.
class CKnownChartArcAnalyzer : public CCompetingArcAnalyzer {
public:
    using CCompetingArcAnalyzer::CCompetingArcAnalyzer;

    TArcAnalyzerType GetType() const override { return AAT_KnownChart; }

protected:
    void doAnalyze() override;
    CQuality calculateQuality() const override { return quality; }
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    CQuality quality;

    // Null also when there are several, or when the strip cuts through one.
    Kst::CPtr<CChartDocumentModelObject> findChart() const;
};

}

}
