#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"

namespace Folian::TextColumnAnalysis {

// These read a strip as a single object that is no text. Each gives one result at most.

class CPictureArcAnalyzer : public CCompetingArcAnalyzer {
public:
    using CCompetingArcAnalyzer::CCompetingArcAnalyzer;

    TArcAnalyzerType GetType() const override { return AAT_Picture; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;
};

class CScreenshotArcAnalyzer : public CCompetingArcAnalyzer {
public:
    using CCompetingArcAnalyzer::CCompetingArcAnalyzer;

    TArcAnalyzerType GetType() const override { return AAT_Screenshot; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;
};

// Takes the one group of cells that lies in the strip.
class CIndependentCellsAgglomerateArcAnalyzer : public CCompetingArcAnalyzer {
public:
    using CCompetingArcAnalyzer::CCompetingArcAnalyzer;

    TArcAnalyzerType GetType() const override { return AAT_IndependentCellsAgglomerate; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    CQuality calculateBoxesQuality() const;
};

}
