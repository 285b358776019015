#include "Models/Text/TextExtractionGenerator.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

using CGenerator = CTextExtractionGenerator;

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, CQuality quality = 1024, CQuality secondQuality = 0) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(quality);
    word->SetSecondQuality(secondQuality);
    return word;
}

}

TEST(TextExtractionGenerator, TakesWordsThatLieMostlyInItsArea) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(200, 200).Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 100, 100});
    area->SubtractRect({50, 0, 60, 100});
    CDocumentModelContext context;
    context.SetPageObjects(page.Ptr());
    context.SetAnalysedArea(area.Ptr());
    const Kst::CPtr<Support::CTestGenerator> generator = new Support::CTestGenerator;
    generator->EnsurePrepared(context);

    EXPECT_TRUE(CGenerator::IsMostlyInsideArea(*generator, *makeWord({9, 0, 60, 10}))); // 41 of 51
    EXPECT_FALSE(CGenerator::IsMostlyInsideArea(*generator, *makeWord({10, 0, 60, 10}))); // 40 of 50
    EXPECT_FALSE(CGenerator::IsMostlyInsideArea(*generator, *makeWord({100, 0, 110, 10})));
    const Kst::CPtr<CWordFragment> word = makeWord({10, 0, 60, 10});
    const Kst::CPtr<Image::IRegion> shape = CreateRegion({10, 0, 20, 10});
    shape->UniteRect({10, 0, 60, 1});
    word->SetOwnRegion(shape.Ptr());
    EXPECT_TRUE(CGenerator::IsMostlyInsideArea(*generator, *word));
}

TEST(TextExtractionGenerator, RemovesTextsInsideOthers) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(200, 200).Build();
    const auto makeText = [&page](const CSRect& rect, const std::vector<Kst::CRect>& region = {}) {
        CAdditionalTextBlock block = Support::MakeBlock(rect, {rect});
        const Kst::CPtr<Image::IRegion> ownRegion = CreateRegion();
        for (const Kst::CRect& part : region)
            ownRegion->UniteRect(part);
        if (!region.empty())
            block.SetRegion(ownRegion.Ptr());
        return CUnconstrainedText::CreateFromAdditionalTextBlock(block, false, page.Ptr());
    };
    const auto plain = makeText({0, 0, 50, 50});
    const auto angle = makeText({60, 0, 160, 100}, {{60, 0, 160, 50}, {60, 50, 110, 100}});
    const auto inAngle = makeText({70, 60, 110, 70});
    const auto besideAngle = makeText({120, 60, 150, 70});
    Kst::CArray<Kst::CPtr<CUnconstrainedText>> texts = {
        makeText({10, 10, 50, 20}), plain, angle, inAngle, besideAngle, makeText({0, 0, 50, 50})};
    CGenerator::RemoveEnclosedTexts(texts);
    ASSERT_EQ(texts.Size(), 3);
    EXPECT_EQ(texts[0], plain);
    EXPECT_EQ(texts[1], angle);
    EXPECT_EQ(texts[2], besideAngle);
}

TEST(TextExtractionGenerator, JoinsVerticalWordsToHorizontalOnes) {
    const Kst::CPtr<CWordFragment> vertical = makeWord({10, 10, 20, 60}, 800, 100);
    EXPECT_TRUE(Support::IsInternalError([&] { CGenerator::CopyAsHorizontalWord(*vertical); }));
    vertical->SetVertical(true);
    vertical->SetKernelLines(10, 20);
    const Kst::CPtr<CWordFragment> copy = CGenerator::CopyAsHorizontalWord(*vertical);
    EXPECT_FALSE(copy->IsVertical());
    EXPECT_EQ(copy->GetKernelHeight(), -1);
    EXPECT_EQ(copy->GetQuality(), CQuality(800));

    CGenerator::CWordRefs words = {makeWord({10, 10, 20, 20}, 400, 400), makeWord({10, 20, 20, 30}, 401, 0),
        makeWord({10, 40, 20, 50}, 300, 301), makeWord({15, 10, 25, 20}, 300, 0), copy};
    CGenerator::CWordRefs removedWords;
    CGenerator::RemoveWeakerCoveredWords(words, *copy, removedWords);
    EXPECT_EQ(removedWords.Size(), 1);
    EXPECT_EQ(words[0], nullptr);

    const CGenerator::CWordPtrs neighbours =
        CGenerator::GetWordsIntersectingRegion(words, *CreateRegion({0, 0, 18, 45}), 301);
    ASSERT_EQ(neighbours.Size(), 2); // the second word and the copy
    EXPECT_EQ(CGenerator::GetWordExtents(neighbours, false).Size(), 1);
    EXPECT_EQ(CGenerator::GetWordExtents({words[1].Ptr(), words[2].Ptr()}, false).Size(), 2);
    EXPECT_TRUE(CGenerator::IsCoveredByBetterWord(*words[1], {copy.Ptr()}, 800));
    EXPECT_FALSE(CGenerator::IsCoveredByBetterWord(*words[1], {copy.Ptr()}, 801));
}
