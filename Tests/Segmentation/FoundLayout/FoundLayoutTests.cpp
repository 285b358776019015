#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundMarkBlocks.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <TextOrientation.h>

using namespace Folian;

namespace {

Kst::CPtr<CFoundTextBlock> makeText(const CSRect& rect) {
    return new CFoundTextBlock(CreateRegion(rect).Ptr());
}

}

TEST(FoundContainerBlock, IsTheRectangleAroundItsBlocks) {
    const Kst::CPtr<CFoundContainerBlock> container = new CFoundContainerBlock;
    EXPECT_TRUE(container->GetRect().IsEmpty());
    const Kst::CPtr<CFoundContainerBlock> emptyBlock = new CFoundContainerBlock;
    EXPECT_TRUE(Support::IsInternalError([&] { container->AddBlock(emptyBlock.Ptr()); }));
    container->AddBlock(makeText({10, 10, 50, 30}).Ptr());
    container->AddBlock(makeText({40, 5, 60, 20}).Ptr());
    container->AddBlock(new CFoundContainerBlock);
    EXPECT_EQ(container->GetRect(), CSRect(10, 5, 60, 30));
    EXPECT_TRUE(container->GetRegion()->Equals(*CreateRegion({10, 5, 60, 30})));
}

TEST(FoundLayout, LeavesComeInTheOrderOfTheTree) {
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    const Kst::CPtr<CFoundTextBlock> blocks[] = {
        makeText({0, 0, 1, 1}), makeText({0, 1, 1, 2}), makeText({0, 2, 1, 3})};
    const Kst::CPtr<CFoundContainerBlock> inner = new CFoundContainerBlock;
    inner->AddBlock(blocks[1].Ptr());
    layout->GetRoot()->AddBlock(blocks[0].Ptr());
    layout->GetRoot()->AddBlock(inner.Ptr());
    layout->GetRoot()->AddBlock(blocks[2].Ptr());

    Kst::CArray<Kst::CPtr<const CFoundBlock>> leaves;
    for (int i = 0; i < 2; i++)
        layout->GetLeafBlocks(leaves);
    ASSERT_EQ(leaves.Size(), 3);
    for (int i = 0; i < 3; i++)
        EXPECT_EQ(leaves[i], blocks[i]);
    layout->SetRoot(nullptr);
    layout->GetLeafBlocks(leaves);
    EXPECT_TRUE(leaves.IsEmpty());
}

TEST(FoundTextBlock, IsOnePieceAndHoldsItsLines) {
    const Kst::CPtr<Image::IRegion> twoPieces = CreateRegion({0, 0, 10, 10});
    twoPieces->UniteRect({20, 0, 30, 10});
    EXPECT_TRUE(Support::IsInternalError([&] { new CFoundTextBlock(twoPieces.Ptr()); }));

    const Kst::CPtr<CFoundTextBlock> block = makeText({0, 0, 100, 100});
    block->AddLineRegion(CreateRegion({0, 0, 100, 10}).Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { block->AddLineRegion(CreateRegion({0, 95, 100, 105}).Ptr()); }));
    EXPECT_TRUE(Support::IsInternalError([&] { block->Clone(); })); // has no orientation yet

    const auto orientation = Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation");
    orientation->SetTextDirection(1);
    block->SetTextOrientation(orientation.Ptr());
    block->SetKind(2);
    block->SetOptionalFlag(7);
    const Kst::CPtr<CFoundBlock> clonedBlock = block->Clone();
    const CFoundTextBlock& clone = Kst::ClassCast<CFoundTextBlock>(clonedBlock);
    EXPECT_NE(clone.GetTextOrientation(), orientation);
    EXPECT_EQ(clone.GetTextOrientation()->GetTextDirection(), 1);
    EXPECT_EQ(clone.GetKind(), 2);
    EXPECT_EQ(clone.GetOptionalFlag(), 7);
    EXPECT_TRUE(clone.GetLineRegions().IsEmpty());
}

TEST(FoundPictureBlock, FlagsStayAndSealsChangeTheKind) {
    CFoundPictureBlock picture(CreateRegion({0, 0, 10, 10}).Ptr(), Scrivo::PIK_Screenshot);
    picture.SetSecondFlag(true);
    picture.SetSecondFlag(false);
    EXPECT_TRUE(picture.HasSecondFlag());
    EXPECT_FALSE(picture.HasFirstFlag());
    picture.SetSealRegion(CreateRegion({5, 5, 10, 10}).Ptr());
    EXPECT_TRUE(picture.HasFirstFlag());
    EXPECT_EQ(picture.GetKind(), 5u);
    EXPECT_EQ(picture.GetRect(), CSRect(5, 5, 10, 10));
}

TEST(FoundCheckmarkBlock, NeedsItsCheckmark) {
    EXPECT_TRUE(Support::IsInternalError([] {
        new CFoundCheckmarkBlock(nullptr, CreateRegion({0, 0, 1, 1}).Ptr(), true);
    }));
}
