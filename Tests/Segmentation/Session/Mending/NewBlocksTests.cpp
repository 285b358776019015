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
