/*
 * Checks when a found layout accounts for a black line that runs close to text. Find() looks for
 * damaged lines once on the page, and IsExplainedBy() is then asked about several made-up layouts
 * for that same page. A line is explained by text that spans it or by a picture that holds it.
 */
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Wrappers/BlackLinesDamage.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>

using namespace Folian;

TEST(BlackLinesDamage, LinesThroughTextNeedAnExplanation) {
    Support::CPageMaker maker(1200, 1600);
    maker.AddColumn(100, 100, 797, 6);
    maker.AddColumn(806, 100, 1100, 6);
    maker.AddVertRule(800, 60, 600);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    CBlackLinesDamage damage;
    damage.Find(context);
    // Without a damaged line the cases below would prove nothing.
    ASSERT_FALSE(damage.IsEmpty());

    const struct {
        std::vector<Kst::CRect> Texts;
        // Left empty where a case has no picture, and then no picture block is added.
        Kst::CRect Picture;
        bool IsExplained;
    } cases[] = {
        {{{100, 100, 1100, 400}}, {}, true}, // text from top to bottom
        {{{100, 100, 1100, 400}, {100, 370, 1100, 470}}, {}, true}, // 3/10 of the lower one
        {{{100, 100, 1100, 400}, {100, 369, 1100, 469}}, {}, false},
        {{{100, 100, 797, 400}, {806, 100, 1100, 400}}, {}, false},
        {{{100, 100, 797, 400}, {806, 100, 1100, 400}}, {700, 50, 910, 610}, true},
        {{{100, 100, 797, 400}, {806, 100, 1100, 400}}, {700, 70, 910, 610}, false}, // the line is longer
        {{{100, 100, 797, 400}, {806, 100, 1100, 400}}, {700, 50, 908, 610}, false}, // 50 points
        {{{100, 100, 797, 400}, {806, 100, 1100, 400}}, {0, 0, 1200, 1400}, false}, // nearly the whole page
    };
    for (const auto& test : cases) {
        const Kst::CPtr<Support::CTestInstance> instance = new Support::CTestInstance(context, 1000);
        instance->Layout = new CFoundLayout;
        for (const Kst::CRect& text : test.Texts)
            instance->Layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion(text).Ptr()));
        if (!test.Picture.IsEmpty())
            instance->Layout->GetRoot()->AddBlock(
                new CFoundPictureBlock(CreateRegion(test.Picture).Ptr(), Scrivo::PIK_Picture));
        EXPECT_EQ(damage.IsExplainedBy(*instance, context), test.IsExplained) << &test - cases;
    }
}
