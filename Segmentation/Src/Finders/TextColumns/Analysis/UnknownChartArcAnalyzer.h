#pragma once

#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"

namespace Image {
class ICoordinatesConverter;
class IImage;
}

namespace Folian {

class CImageClassifier;

namespace TextColumnAnalysis {

// Takes all that stands in a strip for one chart, when charts of the area cover most of it and it looks like one.
class CUnknownChartArcAnalyzer : public CCompetingArcAnalyzer {
public:
    explicit CUnknownChartArcAnalyzer(const CArcsServices& services);
    CUnknownChartArcAnalyzer(const CArcsServices& services, CImageClassifier* classifier);
    ~CUnknownChartArcAnalyzer();

    TArcAnalyzerType GetType() const override { return AAT_UnknownChart; }

protected:
    void doAnalyze() override;
    Kst::CPtr<CArcAnalysisResult> createResult() override;

private:
    const Kst::CPtr<CImageClassifier> classifier;
    Kst::CPtr<const Image::IRegion> content;

    CQuality calculateCoverageQuality() const;
    CQuality calculateLooksQuality() const;
    Kst::CPtr<Image::IImage> createWordsMap(const Image::ICoordinatesConverter& converter) const;
};

}

}
