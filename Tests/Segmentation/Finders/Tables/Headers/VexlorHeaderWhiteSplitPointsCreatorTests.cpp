#include "Finders/Tables/Headers/VexlorHeaderWhiteSplitPointsCreator.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

const CSRect HeaderRect(0, 0, 900, 600);
constexpr int LineHeight = 20;

Kst::CPtr<CSplitPoint> makeSplitPoint(bool isVertical, std::initializer_list<CSRect> rects) {
    Kst::CArray<CSplitPointPart> parts;
    for (const CSRect& rect : rects)
        parts.Add({rect, SPK_BlackSeparator});
    return new CSplitPoint(isVertical, parts);
}

}

// The rule in the middle begins at 150. It goes on through a rule over the whole width, or stands alone.
TEST(VexlorHeaderWhiteSplitPointsCreator, CutsBetweenARuleAndTheTextBeforeIt) {
    const struct {
        CSRect Word;
        int RuleBottom;
        std::vector<CSRect> Cuts;
    } cases[] = {
        {{350, 60, 400, 90}, 600, {{0, 140, 900, 150}}}, // three line heights away
        {{350, 60, 400, 91}, 600, {{0, 91, 900, 150}}},
        {{350, 120, 400, 160}, 600, {{0, 149, 900, 150}}},
        {{110, 100, 190, 130}, 600, {{0, 140, 900, 150}}}, // before the next rule
        {{350, 60, 400, 91}, 250, {{0, 91, 900, 150}, {0, 250, 900, 260}}},
        {{350, 309, 400, 330}, 250, {{0, 140, 900, 150}, {0, 250, 900, 309}}},
        {{350, 310, 400, 330}, 250, {{0, 140, 900, 150}, {0, 250, 900, 260}}},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
        const Kst::CPtr<CWordFragment> word = new CWordFragment(test.Word);
        const_cast<CWordFragments&>(page->GetExtractedObjects()->GetWordFragments()).AddObject(word.Ptr());
        const CSplitPoints columns = {makeSplitPoint(true, {{200, 0, 202, 600}}),
            makeSplitPoint(true, {{400, 150, 402, test.RuleBottom}}), makeSplitPoint(true, {{600, 0, 602, 600}})};
        const CSplitPoints rows = {
            makeSplitPoint(false, {{0, 20, 900, 22}}), makeSplitPoint(false, {{0, 400, 900, 402}})};
        const Kst::CPtr<CLineFragments> lines = new CLineFragments;
        CSplitPoints cuts;
        CVexlorHeaderWhiteSplitPointsCreator(
            {true, HeaderRect, LineHeight, *lines, rows, columns}, *page->GetExtractedObjects())
            .Create(cuts);
        std::vector<CSRect> rects;
        for (const Kst::CPtr<CSplitPoint>& cut : cuts)
            rects.push_back(cut->GetRect());
        EXPECT_EQ(rects, test.Cuts) << &test - cases;
    }
}

// Beside the rule that begins at 150, a text from 130 to 260 follows another one.
TEST(VexlorHeaderWhiteSplitPointsCreator, CutsBeforeTheTextThatARuleBeginsIn) {
    const struct {
        int PreviousRight;
        int TextQuality;
        int NextRuleRight; // of the rules above and below
        CShortInterval Cut;
    } cases[] = {
        {80, 614, 131, {80, 130}}, {109, 614, 131, {109, 130}}, {110, 614, 131, {10, 20}}, // one text
        {80, 613, 131, {140, 150}}, // too badly read
        {80, 614, 130, {140, 150}}, // too short a rule beside it
    };
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
        const Kst::CPtr<CLineFragments> lines = new CLineFragments;
        for (const CSRect& rect : {CSRect(20, 190, test.PreviousRight, 210), CSRect(130, 190, 260, 210)}) {
            const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
            word->SetQuality(test.TextQuality);
            word->SetSecondQuality(CQuality::WorstQuality);
            const Kst::CPtr<CLineFragment> line = new CLineFragment(word.Ptr());
            lines->AddObject(line.Ptr());
        }
        const CSplitPoints rows = {makeSplitPoint(false, {{0, 100, test.NextRuleRight, 102}}),
            makeSplitPoint(false, {{150, 200, 900, 202}}), makeSplitPoint(false, {{0, 300, test.NextRuleRight, 302}})};
        const CSplitPoints columns = {makeSplitPoint(true, {{400, 0, 402, 600}})};
        CSplitPoints cuts;
        CVexlorHeaderWhiteSplitPointsCreator(
            {false, HeaderRect, LineHeight, *lines, rows, columns}, *page->GetExtractedObjects())
            .Create(cuts);
        ASSERT_EQ(cuts.Size(), 1) << &test - cases;
        EXPECT_EQ(cuts[0]->GetRect(), CSRect(test.Cut.Begin, 0, test.Cut.End, 600)) << &test - cases;
    }
}
