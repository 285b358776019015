#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ArcAnalyzersFactory.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Finders/TextColumns/Analysis/UnknownChartArcAnalyzer.h"
#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include <algorithm>
#include <Classification.h>
#include <gtest/gtest.h>
#include <ImageWrapper.h>

namespace Folian::TextColumnAnalysis {

namespace {

// Keeps what it is asked about.
class CFakeClassifier : public CImageClassifier {
public:
    CQuality Answer = 800;
    mutable Kst::CArray<Kst::CPtr<Image::IImage>> Sample;

    int GetTargetAssociatedWith(const Kst::CUnicodeString&) const override { return 0; }
    Kst::CSize GetInputImageSize() const override { return {50, 50}; }
    CQuality EstimateProbability(const Image::IImage&, int) const override { return Answer; }
    void EstimateProbabilityForBatch(const Kst::CArray<Kst::CArray<Kst::CPtr<Image::IImage>>>& samples, int,
        Kst::CArray<CQuality>& probabilities) const override {
        Sample = samples.First();
        probabilities.Add(Answer);
    }
};

int getMaxInk(const Image::IImage& image, const Kst::CRect& rect) {
    const Kst::CPtr<Image::IGrayImageReader> reader = GetGrayImageReader(image);
    int ink = 0;
    for (int y = rect.Top; y < rect.Bottom; y++)
        ink = std::max<int>(ink, *std::max_element(reader->GetRow(y) + rect.Left, reader->GetRow(y) + rect.Right));
    return ink;
}

class UnknownChartArcAnalyzer : public testing::Test {
protected:
    const Kst::CPtr<CFakeClassifier> classifier = new CFakeClassifier;
    Support::CPageMaker maker;

    // Four joined boxes from (200, 200) to (1000, 620).
    void addFlowChart() {
        for (const int left : {200, 700}) {
            for (const int top : {200, 500}) {
                maker.AddGrid({left, left + 300}, {top, top + 120});
                maker.AddLine(left + 60, top + 70, u"element");
            }
            maker.AddVertRule(left + 150, 325, 498);
        }
        maker.AddHorzRule(505, 260, 698);
        maker.AddHorzRule(505, 560, 698);
    }
    Kst::CPtr<CArcAnalysisResult> analyze(const Kst::CRect& strip) const {
        Support::CAnalysisContext context(maker);
        CApriorQualityCalculator aprioriQualities(context.Context);
        CCutOffIntervalsManager cutOffIntervals;
        CUnknownChartArcAnalyzer analyzer(
            {context.Context, aprioriQualities, cutOffIntervals, CreateCompetingArcAnalyzer}, classifier.Ptr());
        analyzer.Analyze(CreateRegion(strip).Ptr());
        const Kst::CPtr<CArcAnalysisResult> result = analyzer.GetResult();
        EXPECT_EQ(analyzer.GetQuality(), CQuality::WorstQuality); // there is one result at most
        return result;
    }
};

}

TEST_F(UnknownChartArcAnalyzer, TakesWhatLooksLikeAChart) {
    addFlowChart();
    const Kst::CPtr<CArcAnalysisResult> result = analyze({0, 0, 1600, 1200});
    ASSERT_TRUE(result != nullptr);
    EXPECT_GT(result->Quality, 512);
    EXPECT_LE(result->Quality, 800);
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    result->CollectObjects(objects);
    const CChart& chart = Kst::ClassCast<CChartDocumentModelObject>(objects.First()).GetChart();
    EXPECT_EQ(chart.GetType(), CT_Unknown);
    EXPECT_TRUE(chart.GetRect().IncludesRect({203, 203, 1000, 617}));

    ASSERT_EQ(classifier->Sample.Size(), 2); // the drawing and the places of its words
    EXPECT_GT(getMaxInk(*classifier->Sample[0], {0, 0, 50, 50}), 0);
    EXPECT_GT(getMaxInk(*classifier->Sample[1], {3, 12, 18, 20}), 200);
    EXPECT_EQ(getMaxInk(*classifier->Sample[1], {0, 21, 50, 28}), 0);
}

TEST_F(UnknownChartArcAnalyzer, TakesNothingElse) {
    EXPECT_TRUE(analyze({0, 0, 1600, 1200}) == nullptr); // an empty strip
    addFlowChart();
    classifier->Answer = CQuality::WorstQuality;
    EXPECT_TRUE(analyze({0, 0, 1600, 1200}) == nullptr);
    classifier->Answer = CQuality::BestQuality;
    maker.AddColumn(100, 700, 1500, 10); // the chart is less than half
    EXPECT_TRUE(analyze({0, 0, 1600, 1200}) == nullptr);
}

}
