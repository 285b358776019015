/*
 * Checks what CDocumentModelInstance does by itself, with CTestInstance in the place of a real
 * model: how factors change its quality, that its layout is made once, and how the names and masks
 * of the models are laid out. A default context without a page is enough for these instances.
 */
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/Exceptions.h"
#include <bit>
#include <gtest/gtest.h>
#include <TextOrientation.h>

using namespace Folian;

namespace {

const Kst::CPtr<CDocumentModelInstance> makeInstance(CQuality quality) {
    return new Support::CTestInstance(CDocumentModelContext(), quality);
}

}

TEST(DocumentModelInstance, QualityIsScaledAndKeepsItsSign) {
    const struct {
        int Quality;
        // Factors count in 1024ths and build on one another: 700 times 512/1024 is 350, and a
        // second 512 makes it 175. The raw quality stays at 700.
        int Factors[2];
        int EffectiveQuality;
    } cases[] = {
        {700, {1024, 1024}, 700},
        {700, {512, 1024}, 350},
        {700, {512, 512}, 175},
        {-100, {512, 1024}, -50},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CDocumentModelInstance> instance = makeInstance(test.Quality);
        for (const int factor : test.Factors)
            instance->MultiplyQuality(factor);
        EXPECT_EQ(instance->GetQuality(), test.EffectiveQuality);
        EXPECT_EQ(instance->GetRawQuality(), test.Quality);
    }
    // True weighs with 3/4 and gives 750 of 1000, false weighs with 7/8 and gives 875.
    EXPECT_EQ(makeInstance(1000)->GetWeightedQuality(true), 750);
    EXPECT_EQ(makeInstance(1000)->GetWeightedQuality(false), 875);
}

TEST(DocumentModelInstance, LayoutIsMadeOnce) {
    const Kst::CPtr<Support::CTestInstance> instance = new Support::CTestInstance(CDocumentModelContext(), 1);
    EXPECT_EQ(&instance->GetFoundLayout(), &instance->GetFoundLayout());
    EXPECT_EQ(instance->LayoutsCount, 1);
    EXPECT_EQ(instance->GetTextOrientation()->GetOrientation()->GetRotation(), Scrivo::RT_None);
}

TEST(DocumentModelObject, NeedsItsPage) {
    EXPECT_TRUE(Support::IsInternalError([] { CDocumentModelObject(MOT_Line, nullptr); }));
}

TEST(DocumentModel, NamesAndSets) {
    EXPECT_EQ(Kst::UnicodeStr(DM_SkewedModel), u"SkewedModel");
    EXPECT_EQ(Kst::UnicodeStr(DM_TwinTablesModel), u"TwinTablesModel");
    EXPECT_EQ(Kst::UnicodeStr(DM_ID), u"ID");
    EXPECT_EQ(NestedModelsMask, 0x08003702u);
    // One bit for each model and none besides; the next line adds that bits 0 to 29 are all taken.
    EXPECT_EQ(std::popcount(AllModelsMask), DocumentModelsCount);
    EXPECT_EQ(AllModelsMask & 0x3FFFFFFFu, 0x3FFFFFFFu);
}
