#pragma once

#include "Finders/Tables/TablesQualityEstimator.h"
#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"

namespace Folian {

class CTableStructure;

namespace TextColumnAnalysis {

// Reads a strip as one table. As this takes long, it first learns step by step how good the table can be at best.
class CTableArcAnalyzer : public CCompetingArcAnalyzer {
public:
    explicit CTableArcAnalyzer(const CArcsServices& services);
    ~CTableArcAnalyzer();

    TArcAnalyzerType GetType() const override { return AAT_Table; }

protected:
    void doAnalyze() override;
    CQuality calculateQuality() const override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    class CStopper;

    // Undefined ones are not known yet.
    struct CEvidence {
        CQuality AprioriTable;
        CQuality AprioriText;
        CQuality HypothesesCoverage;
        CQuality RunningText;
        CQuality DropCaps;
        CQuality ColumnGroups;
        CQuality ParallelRules;
        CQuality InvertedZone;
        CQuality RuledHeader;
        CQuality ProbabilityRows;
    };

    const Image::IRegion* contentRegion = nullptr; // of the words and separators in the strip
    CSRect contentRect;
    Kst::CPtrOwner<CTablesQualityEstimator> estimator;
    CEvidence evidence;

    Kst::CPtr<CTableStructure> analyzeTable() const;
    CQuality calculateHypothesesCoverage() const;
    CQuality calculateRunningTextQuality() const;
    CQuality calculateDropCapsQuality() const;
    CQuality calculateFreeHeight(const Kst::CArray<CSRect>& objects) const;
    CQuality calculateColumnGroups() const;
    CQuality calculateParallelRules() const;
    CQuality findInvertedZone() const;
    CQuality findRuledHeader() const;
    CQuality calculateProbabilityRows() const;
};

}

}
