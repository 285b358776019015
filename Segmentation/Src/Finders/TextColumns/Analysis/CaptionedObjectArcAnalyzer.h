#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"
#include <PriorityQueue.h>

namespace Folian {

class CCaption;
class CParagraphDocumentModelObject;

namespace TextColumnAnalysis {

// Reads a strip as a table, chart, picture or screenshot with a caption above it, below it or both. Each way of placing
// the captions leaves another part of the strip to the object. The most promising one is looked at first.
class CCaptionedObjectArcAnalyzer : public CCompetingArcAnalyzer {
public:
    explicit CCaptionedObjectArcAnalyzer(const CArcsServices& services);
    ~CCaptionedObjectArcAnalyzer();

    TArcAnalyzerType GetType() const override { return AAT_CaptionedObject; }

protected:
    void doAnalyze() override;
    CQuality calculateQuality() const override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    struct CHypothesis;
    struct CIsBetter {
        bool operator()(const CHypothesis* a, const CHypothesis* b) const;
    };

    Gavrel::CPointerPriorityQueue<CHypothesis, CIsBetter> hypotheses;

    Kst::CPtrOwner<CCaption> findCaption(bool isAbove) const;
    Kst::CPtr<CParagraphDocumentModelObject> cutWideLines(CParagraphDocumentModelObject& paragraph, bool isAbove) const;
    void addHypothesis(const CCaption* top, const CCaption* bottom);
    CQuality calculatePlacementQuality(const CCaption& caption, bool isAbove) const;
};

}

}
