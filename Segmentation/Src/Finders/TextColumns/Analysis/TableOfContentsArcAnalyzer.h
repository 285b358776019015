#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"

namespace Folian::TextColumnAnalysis {

// Reads a strip as one table of contents.
class CTableOfContentsArcAnalyzer : public CCompetingArcAnalyzer {
public:
    using CCompetingArcAnalyzer::CCompetingArcAnalyzer;

    TArcAnalyzerType GetType() const override { return AAT_TableOfContents; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    CExtractedLines getWholeStripLines() const;
};

}
