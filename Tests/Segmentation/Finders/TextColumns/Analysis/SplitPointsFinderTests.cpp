#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/SplitPointFeaturesCalculator.h"
#include "Finders/TextColumns/Analysis/SplitPointsFinder.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <gtest/gtest.h>
#include <vector>

namespace Folian::TextColumnAnalysis {

namespace {

std::vector<std::pair<int, int>> findRows(const Support::CPageMaker& maker, const Image::IRegion* region = nullptr) {
    const Support::CAnalysisContext context(maker, region);
    Kst::CPointerArray<CSplitPoint> splitPoints;
    CSplitPointsFinder(context.Context).FindSplitPoints(splitPoints);
    std::vector<std::pair<int, int>> rows;
    for (const CSplitPoint* splitPoint : splitPoints)
        rows.emplace_back(splitPoint->Interval.Begin, splitPoint->Interval.End);
    if (!splitPoints.IsEmpty()) {
        EXPECT_TRUE(splitPoints.First()->IsAreaBound && splitPoints.Last()->IsAreaBound);
        EXPECT_EQ(splitPoints.First()->Quality, CQuality::BestQuality);
    }
    return rows;
}

using CRows = std::vector<std::pair<int, int>>;

}

TEST(SplitPointsFinder, CutsBetweenLines) {
    Support::CPageMaker maker(1000, 600);
    const Kst::CRect first = maker.AddLine(100, 100, u"nnnn mmmm nnnn mmmm");
    EXPECT_EQ(findRows(maker), (CRows{{0, first.Top + 1}, {first.Bottom - 1, 600}}));
    const Kst::CRect second = maker.AddLine(100, 200, u"nnnn mmmm nnnn mmmm");
    EXPECT_EQ(findRows(maker), (CRows{{0, first.Top + 1}, {first.Bottom, second.Top}, {second.Bottom - 1, 600}}));

    // A rule is no place to cut, a speck is none to look at.
    maker.AddHorzRule(100, 150, 900);
    EXPECT_EQ(
        findRows(maker), (CRows{{0, first.Top + 1}, {first.Bottom, 150}, {153, second.Top}, {second.Bottom - 1, 600}}));
    maker.AddBlackRect({500, 300, 510, 310});
    EXPECT_EQ(findRows(maker).back(), (std::pair{second.Bottom - 1, 600}));
}

TEST(SplitPointsFinder, AreaWithoutTextHasNoCuts) {
    EXPECT_TRUE(findRows(Support::CPageMaker(1000, 600)).empty());
}

TEST(SplitPointsFinder, PartsOfTheAreaAreCutApart) {
    Support::CPageMaker maker(1000, 600);
    const Kst::CRect first = maker.AddLine(100, 100, u"nnnn mmmm nnnn mmmm");
    const Kst::CRect second = maker.AddLine(100, 400, u"nnnn mmmm nnnn mmmm");
    const Kst::CPtr<Image::IRegion> region = CreateRegion(Kst::CRect(0, 0, 1000, 600));
    region->SubtractRect({0, 200, 1000, 300});
    EXPECT_EQ(findRows(maker, region.Ptr()),
        (CRows{{0, first.Top + 1}, {first.Bottom - 1, 200}, {300, second.Top + 1}, {second.Bottom - 1, 600}}));
}

// The better a cut, the more the text around differs.
TEST(SplitPointsFinder, RatesTheCuts) {
    Support::CPageMaker maker(1000, 1000);
    maker.AddColumn(100, 100, 900, 3);
    maker.AddColumn(100, 300, 900, 3);
    const Support::CAnalysisContext context(maker);
    Kst::CPointerArray<CSplitPoint> splitPoints;
    CSplitPointsFinder(context.Context).FindSplitPoints(splitPoints);
    ASSERT_EQ(splitPoints.Size(), 7);
    for (const int i : {1, 2, 4, 5})
        EXPECT_GT(splitPoints[3]->Quality.GetValue(), splitPoints[i]->Quality.GetValue() + 300) << i;
}

TEST(SplitPointsFinder, RatesTheCutAboveATableHighest) {
    Support::CPageMaker maker(1000, 1000);
    maker.AddLine(100, 100, u"nnnnnnnn nnnn");
    for (int row = 0; row < 5; row++) {
        for (const int left : {100, 400, 700})
            maker.AddLine(left, 160 + 50 * row, u"nnnn");
    }
    const Support::CAnalysisContext context(maker);
    Kst::CPointerArray<CSplitPoint> splitPoints;
    CSplitPointsFinder(context.Context).FindSplitPoints(splitPoints);
    ASSERT_EQ(splitPoints.Size(), 7);
    for (const int i : {2, 3, 4, 5})
        EXPECT_GT(splitPoints[1]->Quality.GetValue(), splitPoints[i]->Quality.GetValue() + 300) << i;
}

TEST(SplitPointFeatures, MeasureWhatStandsAroundTheCut) {
    Support::CPageMaker maker(1000, 600);
    const Kst::CRect top = maker.AddLine(100, 100, u"nnnn nnnn");
    maker.AddLine(700, 100, u"nnnn nnnn");
    const Kst::CRect bottom = maker.AddLine(100, 200, u"nnnn nnnn");
    maker.AddLine(700, 200, u"nnnn nnnn");
    const Support::CAnalysisContext context(maker);
    const int kernelHeight = context.Context.GetObjects().GetMedianKernelHeight();
    const auto& lines = context.Context.GetObjects().GetInitialLines().Lines;
    ASSERT_EQ(lines.Size(), 2);

    CBlackSeparator through({500, 0, 503, 600}, true, 1024); // with text on both sides
    CWhiteSeparator white({400, 150, 410, 600}, true, 512);
    CBlackSeparator rule({100, 150, 600, 153}, false, 1024);
    CSplitPoint splitPoint;
    splitPoint.Interval = {top.Bottom, bottom.Top};
    splitPoint.Rect = {0, top.Bottom, 1000, bottom.Top};
    splitPoint.TopLine = lines[0];
    splitPoint.BottomLine = lines[1];
    splitPoint.PinkingSeparators.Add(&through);
    splitPoint.AdjacentSeparators.Add(&white);
    splitPoint.AlongSeparators.Add(&rule);
    splitPoint.AlongSeparators.Add(&rule);
    splitPoint.AdjacentBoxes.Add({100, 0, 300, 160});
    splitPoint.AdjacentBoxes.Add({200, 0, 350, 160});

    const auto calculate = [&](const char16_t* name) {
        CFeaturesSet set;
        set.Add(Kst::CUnicodeString(u"TextColumnSplitPoint.") + name);
        return CSplitPointFeaturesCalculator(context.Context, splitPoint)
            .CalculateFeatures(set)
            .GetValues()
            ->GetAsDouble(0);
    };
    EXPECT_DOUBLE_EQ(
        calculate(u"RelativeEffectiveThickness"), static_cast<double>(bottom.Top - top.Bottom) / kernelHeight);
    EXPECT_DOUBLE_EQ(calculate(u"AlongExplicitSeparatorsRelativeLength"), 0.5);
    EXPECT_DOUBLE_EQ(calculate(u"AdjacentSeparatorsBoxesRelativeWidth"), 0.25);
    EXPECT_DOUBLE_EQ(calculate(u"AdjacentWhiteSeparatorsWeightedCount"), 5);
    EXPECT_DOUBLE_EQ(calculate(u"AdjacentExplicitSeparatorsWeightedCount"), 0);
    EXPECT_DOUBLE_EQ(calculate(u"PinkingExplicitSeparatorsMaxQuality"), 1);
    EXPECT_DOUBLE_EQ(calculate(u"StrokeThicknessesRatio"), 1);
    EXPECT_DOUBLE_EQ(calculate(u"WideCorrelatedLinesGapsCount"), 10); // the gap is wider than five kernels
    EXPECT_DOUBLE_EQ(calculate(u"DoesSeparateLinesOfDifferentInversion"), 0);

    // Nothing is held together where one corner has no text.
    splitPoint.PinkingSeparators.DeleteAll();
    CBlackSeparator atEdge({50, 0, 53, 600}, true, 1024);
    splitPoint.PinkingSeparators.Add(&atEdge);
    splitPoint.BottomLine = nullptr;
    EXPECT_DOUBLE_EQ(calculate(u"PinkingExplicitSeparatorsMaxQuality"), 0);
    EXPECT_DOUBLE_EQ(calculate(u"StrokeThicknessesRatio"), 2);
    EXPECT_DOUBLE_EQ(calculate(u"WideCorrelatedLinesGapsCount"), 0);
}

}
