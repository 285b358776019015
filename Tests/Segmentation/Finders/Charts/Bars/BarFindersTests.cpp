#include "Finders/Charts/Bars/BarChartCandidates.h"
#include "Finders/Charts/Bars/BarChartFrameFinder.h"
#include "Finders/Charts/Bars/BarsBySeparatorsFinder.h"
#include "Finders/Charts/Bars/BarsRestorer.h"
#include "Finders/Charts/Bars/OptimalBarsFinder.h"
#include "Support/ListedObjects.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

using CRects = std::vector<CSRect>;

class BarFinders : public testing::Test {
protected:
    const Kst::CPtr<Support::CListedPage> page = new Support::CListedPage(1000, 1000);
    Support::CListedObjects& objects = *page->Objects;
};

CRects toVector(const Kst::CArray<CSRect>& rects) {
    return CRects(rects.begin(), rects.end());
}

}

TEST_F(BarFinders, ACandidateIsARowOfBarsWithItsBaseLine) {
    for (const CSRect& bar : {CSRect(100, 300, 120, 600), CSRect(200, 350, 220, 600), CSRect(300, 400, 320, 600),
             CSRect(400, 250, 420, 600)})
        objects.AddVertRule(bar);
    objects.AddHorzRule({80, 598, 460, 601});
    Kst::CArray<CBarChartCandidate> candidates;
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 1000, 800});
    const CBarChartCandidatesFinder finder(&objects, area.Ptr(), 30, false);
    finder.Find(true, candidates);
    finder.Find(false, candidates);
    ASSERT_EQ(candidates.Size(), 1);
    EXPECT_EQ(candidates[0].Area, CSRect(80, 250, 460, 601));
    EXPECT_TRUE(candidates[0].Base.IsVertical);
    EXPECT_FALSE(candidates[0].Base.IsBaseAtStart);
    EXPECT_EQ(candidates[0].Base.BaseLine, 596);
}

// The back wall must be as far above the front as it is beside it.
TEST_F(BarFinders, AFrameInPerspectiveSurroundsTheBars) {
    objects.AddHorzRule({140, 160, 440, 163});
    objects.AddHorzRule({100, 498, 400, 501});
    objects.AddVertRule({100, 200, 103, 500});
    objects.AddVertRule({438, 160, 441, 460});
    const CBarChartFrameFinder finder(&objects, 20);
    CBarChartFrame frame;
    EXPECT_TRUE(finder.FindFrame({120, 190, 420, 480}, frame));
    EXPECT_EQ(frame.Type, BCF_ThreeDimensional);
    EXPECT_EQ(frame.Box.Rect, CSRect(100, 160, 441, 501));
    CBarChartFrame otherFrame;
    EXPECT_FALSE(finder.FindFrame({120, 210, 420, 480}, otherFrame));
}

// Thick rules are filled bars; the last two thin ones are the sides of an outlined bar.
TEST_F(BarFinders, RulesAreBarsOrTheirSides) {
    for (const CSRect& rule :
        {CSRect(100, 400, 130, 600), CSRect(130, 400, 133, 600), CSRect(180, 450, 211, 600), CSRect(260, 420, 292, 600),
            CSRect(340, 500, 370, 601), CSRect(410, 430, 412, 600), CSRect(439, 430, 441, 600)})
        objects.AddVertRule(rule);
    CBarsHypothesis hypothesis;
    const CBarsBySeparatorsFinder finder(
        &objects, {{90, 380, 460, 602}, {true, false, 600}}, {0, 0, 1000, 1000}, 20, false);
    EXPECT_TRUE(finder.FindBars(hypothesis));
    EXPECT_EQ(hypothesis.BarWidth, 31);
    EXPECT_EQ(toVector(hypothesis.Bars),
        CRects({{100, 400, 133, 600}, {180, 450, 211, 600}, {260, 420, 292, 600}, {340, 500, 370, 601},
            {410, 430, 441, 600}}));
}

TEST_F(BarFinders, SidesAndComponentsGiveTheWidthOfBars) {
    for (const short x : {100, 137, 200, 237, 300, 337, 400, 437})
        objects.AddVertRule({x, 300, x + 3, 600});
    for (const short x : {100, 200, 300, 400})
        objects.AddComponent({x, 300, x + 40, 600});
    Kst::CArray<CBarsHypothesis> hypotheses;
    EXPECT_TRUE(COptimalBarsFinder(&objects, false).Find({{80, 200, 480, 610}, {true, false, 600}}, hypotheses));
    ASSERT_EQ(hypotheses.Size(), 1);
    EXPECT_EQ(hypotheses[0].BarWidth, 39);
}

// Bars that touch were read as one word; lines inside it and the frame tell where each one begins.
TEST_F(BarFinders, AWordIsCutIntoBarsAtItsLines) {
    objects.AddWord({98, 340, 178, 500}, 0);
    for (const CSRect& line : {CSRect(122, 420, 124, 500), CSRect(146, 381, 148, 500), CSRect(170, 470, 172, 500)})
        objects.AddVertRule(line);
    objects.AddHorzRule({122, 380, 148, 382});
    objects.AddHorzRule({100, 420, 124, 422});
    const Kst::CPtr<CBarChart> chart = new CBarChart({true, false, 500});
    chart->AddBars({{300, 300, 324, 500}});
    chart->SetBarWidth(24);
    CBarChartFrame frame;
    frame.Type = BCF_Box;
    const auto makeSide = [](const CSRect& rect) {
        CSeparatorsBoxSide side;
        side.Rect = rect;
        return side;
    };
    frame.Box.SetSides(makeSide({50, 100, 53, 510}), makeSide({50, 100, 400, 103}), makeSide({397, 100, 400, 510}),
        makeSide({50, 500, 400, 510}));
    frame.Box.Rect = {50, 100, 400, 510};
    chart->SetFrame(frame);
    Kst::CArray<CSRect> bars;
    EXPECT_TRUE(CBarsRestorer(&objects).RestoreBars(*chart, bars));
    EXPECT_EQ(toVector(bars), CRects({{123, 381, 147, 500}, {147, 381, 171, 500}, {99, 420, 123, 500}}));
}
