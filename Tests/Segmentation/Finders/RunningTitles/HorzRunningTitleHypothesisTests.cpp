#include "Finders/RunningTitles/HorzRunningTitleHypothesis.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageAreas.h>

using namespace Folian;

namespace {

// A line of one word whose kernel is as high as the word.
Kst::CPtr<CLineFragment> makeLine(const CSRect& rect) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(1000);
    word->SetSecondQuality(0);
    word->SetKernelLines(rect.Top, rect.Bottom);
    return new CLineFragment(word.Ptr());
}

class HorzRunningTitleHypothesis : public testing::Test {
protected:
    Support::CPageMaker maker;
    const CSRect firstRect{600, 300, 1000, 320};

    Kst::CPtr<CHorzRunningTitleHypothesis> makeTitle(bool isTop) {
        page = maker.Build();
        return new CHorzRunningTitleHypothesis(
            *page->GetExtractedObjects(), *page->GetPageInfo(), isTop, makeLine(firstRect).Ptr());
    }
    bool tryAdd(const CSRect& rect, bool isTop = true) {
        return makeTitle(isTop)->TryAddLine(makeLine(rect).Ptr(), nullptr);
    }

private:
    Kst::CPtr<Scrivo::IPageObjects> page;
};

}

TEST_F(HorzRunningTitleHypothesis, TakesLinesThatFit) {
    const struct {
        CSRect Rect;
        bool IsTop;
        bool IsTaken;
    } cases[] = {
        {{600, 340, 1000, 360}, true, true}, {{600, 340, 1000, 360}, false, false}, // a footer grows upward
        {{600, 260, 1000, 280}, false, true}, {{600, 350, 1000, 370}, true, true}, // 3/2 heights away
        {{600, 351, 1000, 371}, true, false}, {{600, 340, 1000, 371}, true, true},
        {{600, 340, 1000, 372}, true, false}, // 8/5 as high
        {{600, 340, 1000, 353}, true, true}, {{600, 340, 1000, 352}, true, false},
        {{619, 340, 1400, 360}, true, true}, // left edges
        {{620, 340, 1400, 360}, true, false}, {{200, 340, 981, 360}, true, true}, // right edges
        {{700, 340, 938, 360}, true, true}, // centres
        {{700, 340, 860, 360}, true, false},
        {{500, 280, 1400, 300}, false, true}, // begins up to five heights before a footer
        {{499, 280, 1400, 300}, false, false}, {{0, 310, 600, 330}, true, false},
        {{500, 305, 900, 315}, true, true}, // most of it lies in the title
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CHorzRunningTitleHypothesis> title = makeTitle(test.IsTop);
        const Kst::CPtr<CLineFragment> line = makeLine(test.Rect);
        if (test.Rect.Right == 1400 && !test.IsTop)
            line->AddWordFragment(makeLine({615, 280, 700, 300})->GetWordFragments().First().Ptr());
        EXPECT_EQ(title->TryAddLine(line.Ptr(), nullptr), test.IsTaken) << &test - cases;
        EXPECT_EQ(title->GetLines().Size(), test.IsTaken ? 2 : 1) << &test - cases;
    }
}

TEST_F(HorzRunningTitleHypothesis, ALineMustNotBelongToTheNextOne) {
    const auto tryBefore = [this](int nextTop) {
        return makeTitle(true)->TryAddLine(
            makeLine({600, 340, 1000, 360}).Ptr(), makeLine({600, nextTop, 1000, nextTop + 20}).Ptr());
    };
    EXPECT_TRUE(tryBefore(371)); // 20 pixels above, 11 below
    EXPECT_FALSE(tryBefore(370));
}

TEST_F(HorzRunningTitleHypothesis, OneRuleClosesAHeader) {
    maker.AddHorzRule(600, 328, 1000, 2);
    const Kst::CPtr<CHorzRunningTitleHypothesis> title = makeTitle(true);
    EXPECT_TRUE(title->TryAddLine(makeLine({100, 340, 900, 360}).Ptr(), nullptr)); // not aligned
    EXPECT_FALSE(title->TryAddLine(makeLine({100, 380, 900, 400}).Ptr(), nullptr));
    EXPECT_FALSE(tryAdd({600, 341, 1000, 361})); // more than a height away
    EXPECT_FALSE(makeTitle(false)->TryAddLine(makeLine({600, 340, 1000, 360}).Ptr(), nullptr));
    maker.AddHorzRule(600, 334, 1000, 2);
    EXPECT_FALSE(tryAdd({600, 340, 1000, 360}));
}

TEST_F(HorzRunningTitleHypothesis, KeepsTheAlignmentOfItsLines) {
    const Kst::CPtr<CHorzRunningTitleHypothesis> title = makeTitle(true);
    EXPECT_TRUE(title->TryAddLine(makeLine({605, 340, 995, 360}).Ptr(), nullptr)); // both edges: anything goes
    EXPECT_TRUE(title->TryAddLine(makeLine({605, 380, 900, 400}).Ptr(), nullptr)); // left edges from now on
    EXPECT_FALSE(title->TryAddLine(makeLine({700, 420, 1000, 440}).Ptr(), nullptr));
    EXPECT_TRUE(title->TryAddLine(makeLine({610, 420, 800, 440}).Ptr(), nullptr));
    EXPECT_TRUE(title->TryAddLine(makeLine({610, 460, 800, 480}).Ptr(), nullptr));
    EXPECT_FALSE(title->TryAddLine(makeLine({610, 500, 800, 520}).Ptr(), nullptr)); // would be the sixth
    EXPECT_EQ(title->GetRowsCount(), 5);
    EXPECT_EQ(title->GetSearchRect(), CSRect(600, 300, 1000, 680));
}

TEST_F(HorzRunningTitleHypothesis, ARuleBesideTheLineAloneCutsItOff) {
    maker.AddVertRule(500, 330, 700);
    EXPECT_FALSE(tryAdd({300, 340, 1000, 360}));
    EXPECT_TRUE(tryAdd({600, 340, 1000, 360}));
    maker.AddVertRule(500, 250, 340); // the rule begins above the title now
    EXPECT_TRUE(tryAdd({300, 340, 1000, 360}));
}

TEST_F(HorzRunningTitleHypothesis, OnlyALightTitleGetsADarkZone) {
    const CInvertedZone zone(CSRect(500, 280, 1100, 330));
    EXPECT_TRUE(Support::IsInternalError([&] { makeTitle(true)->ExpandToInvertedZone(zone); }));
}
