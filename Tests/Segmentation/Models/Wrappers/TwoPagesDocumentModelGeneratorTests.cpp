#include "Models/Wrappers/TwoPagesDocumentModelGenerator.h"
#include "Models/Wrappers/TwoPagesDocumentModelInstance.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <gtest/gtest.h>
#include <PageServices.h>

using namespace Folian;

namespace {

// An opened book, 2400 wide, that is known to have its gutter between 1180 and 1220.
Support::CPageMaker makeBook() {
    Support::CPageMaker maker(2400, 1600);
    maker.Options.GutterLeft = 1180;
    maker.Options.GutterRight = 1220;
    return maker;
}

Kst::CPtr<CDocumentModelInstance> generate(const Support::CPageMaker& maker, const Kst::CRect& area) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr(), GetModelsMask(DM_TwoPagesModel, DM_TextOnlyModel));
    context.SetAnalysedArea(CreateRegion(area).Ptr());
    const CAnalysisCachesScope caches;
    const Kst::CPtr<CTwoPagesDocumentModelGenerator> generator = new CTwoPagesDocumentModelGenerator;
    generator->EnsurePrepared(context);
    const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(0);
    EXPECT_EQ(generator->IsNextInstanceSure(), instance != nullptr);
    return instance;
}

constexpr Kst::CRect WholePage(0, 0, 2400, 1600);

}

TEST(TwoPagesModel, ReadsOnePageAfterTheOther) {
    for (const int languageKind : {0, 8}) {
        Support::CPageMaker maker = makeBook();
        maker.Description.LanguageKind = languageKind;
        maker.AddColumn(1300, 200, 2300, 20);
        maker.AddColumn(100, 200, 1100, 20);
        const Kst::CPtr<CDocumentModelInstance> found = generate(maker, WholePage);
        ASSERT_NE(found, nullptr);
        EXPECT_GT(found->GetQuality(), 512);
        Kst::CArray<const CDocumentModelInstance*> pages;
        found->CollectWrappedInstances(pages);
        ASSERT_EQ(pages.Size(), 2);
        const bool isLeftFirst = languageKind == 0; // the other one is written from right to left
        EXPECT_EQ(pages[0]->GetRegion().GetBoundingRect().Left < 1180, isLeftFirst);
        EXPECT_EQ(pages[1]->GetRegion().GetBoundingRect().Left > 1220, isLeftFirst);
        EXPECT_EQ(pages[0]->GetAnalysedArea()->GetBoundingRect().Width(), 1200);
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        found->GetFoundLayout().GetLeafBlocks(blocks);
        EXPECT_EQ(blocks.First()->GetRect().Left < 1180, isLeftFirst);
    }
}

TEST(TwoPagesModel, SinglePagesAreLeftToOthers) {
    Support::CPageMaker maker = makeBook();
    maker.AddColumn(1300, 200, 2300, 20);
    maker.AddColumn(100, 200, 1100, 20);
    EXPECT_EQ(generate(maker, {0, 0, 1100, 1600}), nullptr); // only the left page is wanted
    Support::CPageMaker widePage(2400, 1600);
    widePage.AddColumn(100, 200, 2300, 20);
    EXPECT_EQ(generate(widePage, WholePage), nullptr);
}

TEST(TwoPagesModel, TextAcrossTheGutterCosts) {
    const auto getQuality = [](int leftEnd, int rightTop) {
        Support::CPageMaker maker = makeBook();
        maker.AddColumn(100, 200, leftEnd, 20);
        maker.AddColumn(1204, rightTop, 2300, 20);
        return generate(maker, WholePage)->GetQuality().GetValue();
    };
    const int freeQuality = getQuality(1000, 200);
    EXPECT_LT(getQuality(1196, 200), freeQuality / 2);
}
