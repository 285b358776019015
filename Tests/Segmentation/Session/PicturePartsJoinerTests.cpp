#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/PicturePartsJoiner.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

TEST(PicturePartsJoiner, JoinsWhatStandsCloserThanTwoPictures) {
    enum TBetween { Nothing, Rule, Text };
    const struct {
        std::vector<Kst::CRect> Pictures;
        bool ArePhotos;
        TBetween Between;
        int PicturesCount;
    } cases[] = {
        {{{100, 100, 500, 200}, {100, 260, 400, 400}, {100, 440, 500, 600}}, false, Nothing, 1}, // the rows of a window
        {{{100, 100, 500, 200}, {100, 265, 400, 400}}, false, Nothing, 2},
        {{{100, 100, 500, 200}, {400, 240, 700, 400}}, false, Nothing, 2}, // a third in common
        {{{100, 100, 500, 500}, {530, 100, 930, 500}}, false, Nothing, 1},
        {{{100, 100, 500, 500}, {545, 100, 945, 500}}, false, Nothing, 2}, // two large ones
        {{{100, 100, 500, 500}, {530, 100, 930, 500}}, true, Nothing, 2},
        {{{100, 100, 500, 200}, {100, 240, 400, 400}}, false, Rule, 2},
        {{{100, 100, 500, 200}, {100, 240, 400, 400}}, false, Text, 2},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        for (const Kst::CRect& picture : test.Pictures) {
            if (test.ArePhotos)
                maker.AddBlackRect(picture);
            layout->GetRoot()->AddBlock(
                new CFoundPictureBlock(CreateRegion(picture).Ptr(), CFoundPictureBlock::PictureKind));
        }
        if (test.Between == Rule)
            maker.AddHorzRule(100, 220, 500);
        if (test.Between == Text)
            layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion(Kst::CRect(100, 210, 300, 230)).Ptr()));
        CPicturePartsJoiner(maker.Build().Ptr()).Join(*layout);
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        layout->GetLeafBlocks(blocks);
        EXPECT_EQ(blocks.Size() - (test.Between == Text), test.PicturesCount) << &test - cases;
    }
}

TEST(PicturePartsJoiner, KeepsTheImagesOfTheDocument) {
    Support::CPageMaker maker;
    const Kst::CPtr<Sidelo::IDocumentImage> images[] = {
        new Support::CFakeDocumentImage, new Support::CFakeDocumentImage};
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    for (int i = 0; i < 2; i++) {
        const Kst::CPtr<CFoundPictureBlock> picture =
            new CFoundPictureBlock(CreateRegion(Kst::CRect(100, 100 + 150 * i, 500, 200 + 150 * i)).Ptr(), 0);
        picture->AddDocumentImage(images[i].Ptr());
        layout->GetRoot()->AddBlock(picture.Ptr());
    }
    CPicturePartsJoiner(maker.Build().Ptr()).Join(*layout);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    ASSERT_EQ(blocks.Size(), 1);
    const auto& shown = Kst::ClassCast<const CFoundPictureBlock>(blocks[0]).GetDocumentImages();
    EXPECT_TRUE(shown.Has(images[0].Ptr()) && shown.Has(images[1].Ptr()));
}
