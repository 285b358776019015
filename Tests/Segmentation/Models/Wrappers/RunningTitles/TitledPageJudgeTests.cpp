/*
 * Checks how titles are rated once the body of the page has been found. judge() builds the page,
 * lets the builder make titles at the top and pairs them with a made-up body, so a test can move
 * the body without changing the ink. The tests compare the qualities of two such bodies, or ask
 * whether doubtful titles are confirmed.
 */
#include "Models/Framework/OrDocumentModelGenerator.h"
#include "Models/Wrappers/RunningTitles/TitledPageJudge.h"
#include "Models/Wrappers/RunningTitles/TitlesVariantsBuilder.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// A page with a header that ends at 150.
class TitledPageJudge : public testing::Test {
protected:
    Support::CPageMaker maker{1600, 2200};

    TitledPageJudge() { maker.AddLine(250, 150, u"Chapter Eleven and Twelve"); }

    // The quality of titles that a body found in this rectangle leaves, and whether they are confirmed.
    std::pair<int, bool> judge(const CSRect& bodyRect, int bodyQuality = 1024) {
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const CDocumentModelContext context = Support::MakeContext(page.Ptr());
        CTitlesVariantsBuilder builder(context);
        unsigned sides = TS_Top;
        const Kst::CPtr<CTitlesVariant> variant = builder.CreateVariant(sides);
        const Kst::CPtr<CDocumentModelInstance> body =
            new Support::CTestInstance(context, bodyQuality, DM_SingleColumnModel, bodyRect);
        const CTitledPageJudge titlesJudge(context, *variant, *body);
        const CQuality quality = titlesJudge.CalculateQuality();
        return {quality.GetValue(), titlesJudge.AreTitlesConfirmed(quality)};
    }
};

}

TEST_F(TitledPageJudge, TitlesThatTouchTheBodyLoseAThird) {
    maker.AddColumn(200, 300, 1400, 32);
    const int freeQuality = judge({200, 300, 1400, 1850}).first;
    const int touchingQuality = judge({200, 150, 1400, 1850}).first;
    EXPECT_GT(freeQuality, 1015);
    // The titles weigh about an eighth.
    EXPECT_NEAR(freeQuality - touchingQuality, 1024 / 3 / 8, 6);
}

TEST_F(TitledPageJudge, ARuleBetweenTitlesThatRunsIntoTheBodyCosts) {
    maker.AddColumn(200, 300, 1400, 32);
    maker.AddLine(1100, 150, u"Page Seventeen");
    maker.AddVertRule(900, 110, 235);
    // The rule ends at 235, so a body from 240 is clear of it and one from 230 is hit by 5 points.
    // With a free quality of 1000 the expected loss would be 250 / 10 = 25, give or take 12.
    const int freeQuality = judge({200, 240, 1400, 1850}).first;
    EXPECT_NEAR(freeQuality - judge({200, 230, 1400, 1850}).first, freeQuality / 4 / 10, 12);
}

TEST_F(TitledPageJudge, ConfirmsDoubtfulTitlesWhenTheBodyTurnsOutToBeFarAway) {
    // The text starts at 190, only 40 below the header's 150, which makes the titles doubtful. A
    // body from 300 confirms them, but not with a quality of 400, and a body that does start at
    // 190 does not either.
    maker.AddColumn(200, 190, 1400, 32);
    EXPECT_TRUE(judge({200, 300, 1400, 1850}).second);
    EXPECT_FALSE(judge({200, 300, 1400, 1850}, 400).second);
    EXPECT_FALSE(judge({200, 190, 1400, 1850}).second);
}
