#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"
#include "Objects/Text/LineMeasures.h"

namespace Folian {

class CParagraphDocumentModelObject;

namespace TextColumnAnalysis {

// Reads a strip as running text. The paragraphs are only made when the strip looks like it and nothing else does.
class CTextArcAnalyzer : public CCompetingArcAnalyzer {
public:
    explicit CTextArcAnalyzer(const CArcsServices& services);
    ~CTextArcAnalyzer();

    TArcAnalyzerType GetType() const override { return AAT_Text; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

    const Image::IRegion* contentRegion = nullptr; // of the words and separators in the strip

    void addHandwriting(const CLineObjects& stripLines, const CParagraphs& paragraphs) const;
    CQuality calculateEmptyKernelsQuality() const;
    CQuality calculateFragmentsQuality() const;
    CQuality calculateColumnQuality(const CParagraphs& paragraphs) const;
};

}

}
