#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ArcAnalyzersFactory.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Finders/TextColumns/Analysis/TableOfContentsArcAnalyzer.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include "Segmentation/Finders/TablesOfContents/ContentsMaker.h"
#include <gtest/gtest.h>

using namespace Folian;
using namespace Folian::TextColumnAnalysis;

TEST(TableOfContentsArcAnalyzer, ReadsAStripAsContents) {
    Support::CPageMaker maker(1200, 1600);
    maker.AddColumn(100, 100, 1000, 5);
    const int end = Support::AddContents(maker, 100, 1000, 500, 12, true);
    const Support::CAnalysisContext context(maker);
    CApriorQualityCalculator aprioriQualities(context.Context);
    CCutOffIntervalsManager cutOffIntervals;
    const CArcsServices services{context.Context, aprioriQualities, cutOffIntervals, CreateCompetingArcAnalyzer};
    const auto findEntries = [&](int top, int bottom) {
        CTableOfContentsArcAnalyzer analyzer(services);
        analyzer.Analyze(CreateRegion(Kst::CRect(0, top, 1200, bottom)).Ptr());
        EXPECT_EQ(analyzer.GetQuality(), CQuality::BestQuality);
        const Kst::CPtr<CArcAnalysisResult> result = analyzer.GetResult();
        EXPECT_EQ(analyzer.GetQuality(), CQuality::WorstQuality);
        if (result == nullptr)
            return 0;
        const Kst::CPtr<const CDocumentModelObject> object =
            &Kst::ClassCast<const CSingleObjectArcAnalysisResult>(result).GetObject();
        return Kst::ClassCast<const CTableOfContentsDocumentModelObject>(object).GetEntries().Size();
    };
    EXPECT_EQ(findEntries(0, 400), 0);
    EXPECT_FALSE(cutOffIntervals.IsCutOff({0, 400}, AAT_Text));
    EXPECT_EQ(findEntries(440, end), 12);
    EXPECT_TRUE(cutOffIntervals.IsCutOff({440, end}, AAT_Text)); // nothing else needs to be tried
    EXPECT_EQ(findEntries(500, end), 11); // the first line sticks out
}
