#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/NewBlocks.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <TextOrientation.h>

using namespace Folian;

// Each part is a block of its own, with all that is known of the whole one.
TEST(NewBlocks, CutToAreaPartsBlocks) {
    Support::CPageMaker maker;
    const Kst::CRect column = maker.AddColumn(100, 100, 700, 10);
    const int gap = column.Top + column.Height() / 2;
    const Kst::CRect excluded(0, gap - 40, 1600, gap + 40);
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1600, 1200));
    area->SubtractRect(excluded);

    const Kst::CPtr<CFoundTextBlock> text = new CFoundTextBlock(CreateRegion(column).Ptr());
    text->SetTextOrientation(Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation").Ptr());
    text->AddLineRegion(CreateRegion(Kst::CRect(200, column.Top, 300, column.Bottom)).Ptr());
    const Kst::CPtr<Sidelo::IDocumentImage> image = new Support::CFakeDocumentImage;
    const Kst::CPtr<CFoundPictureBlock> picture =
        new CFoundPictureBlock(CreateRegion(Kst::CRect(800, 100, 1100, 600)).Ptr(), Scrivo::PIK_Picture);
    picture->AddDocumentImage(image.Ptr());
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    layout->GetRoot()->AddBlock(text.Ptr());
    layout->GetRoot()->AddBlock(picture.Ptr());
    layout->GetRoot()->AddBlock(new CFoundChartBlock(nullptr, CreateRegion(Kst::CRect(1200, 100, 1500, 600)).Ptr()));
    CutToArea(*area, *maker.Build()->GetExtractedObjects(), *layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    ASSERT_EQ(blocks.Size(), 6);
    for (int i = 0; i < 6; i++) {
        const CFoundBlock& block = *blocks[i];
        EXPECT_EQ(block.GetType(), i < 2 ? FBT_Text : i < 4 ? FBT_Picture : FBT_Chart);
        EXPECT_EQ(
            i % 2 == 0 ? block.GetRect().Bottom : block.GetRect().Top, i % 2 == 0 ? excluded.Top : excluded.Bottom);
        if (const auto* const part = Kst::TryCast<const CFoundTextBlock>(&block)) {
            EXPECT_EQ(part->GetLineRegions().Size(), 1);
        } else if (const auto* const part = Kst::TryCast<const CFoundPictureBlock>(&block)) {
            EXPECT_TRUE(part->GetDocumentImages().Has(image.Ptr()));
        }
    }
}

// A line that a new block reaches into up to its middle belongs to the text.
TEST(NewBlocks, TakeFromTextsLeavesLinesWhole) {
    const struct {
        int Reach; // of the new block, beyond the middles of the lines around it
        bool AreTaken;
    } cases[] = {{-5, false}, {0, false}, {1, true}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect above = maker.AddLine(100, 100, u"harbour");
        maker.AddLine(100, 200, u"boats");
        const Kst::CRect below = maker.AddLine(100, 300, u"harbour");
        const Kst::CPtr<CFoundTextBlock> text =
            new CFoundTextBlock(CreateRegion(Kst::CRect(100, above.Top, 500, below.Bottom)).Ptr());
        text->SetTextOrientation(Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation").Ptr());
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        layout->GetRoot()->AddBlock(text.Ptr());
        const Kst::CRect taken(
            100, (above.Top + above.Bottom + 1) / 2 - test.Reach, 500, (below.Top + below.Bottom) / 2 + test.Reach);
        TakeFromTexts(
            {new CFoundChartBlock(nullptr, CreateRegion(taken).Ptr())}, *maker.Build()->GetExtractedObjects(), *layout);

        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        layout->GetLeafBlocks(blocks);
        ASSERT_EQ(blocks.Size(), 2);
        EXPECT_EQ(blocks[0]->GetRect().Bottom, test.AreTaken ? taken.Top : above.Bottom) << test.Reach;
        EXPECT_EQ(blocks[1]->GetRect().Top, test.AreTaken ? taken.Bottom : below.Top) << test.Reach;
    }
}
