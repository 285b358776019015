/*
 * Finds the limits at which CFalsePicturesRemover still takes a picture block off the layout. Each
 * check draws marks on an artificial page, puts one picture block over them and asks whether the
 * layout has anything left after the removal. Many cases stand close to each other on both sides
 * of a limit, so a limit that moves shows in the number of the failing case.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/FalsePicturesRemover.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// The picture is the only block of a container under the root. An empty root therefore means that
// the picture is gone and took its container along; a container left behind empty would count as
// kept.
bool isKept(
    const Support::CPageMaker& maker, const Kst::CRect& picture, const Sidelo::IDocumentImage* image = nullptr) {
    const Kst::CPtr<CFoundPictureBlock> block =
        new CFoundPictureBlock(CreateRegion(picture).Ptr(), CFoundPictureBlock::PictureKind);
    if (image != nullptr)
        block->AddDocumentImage(image);
    const Kst::CPtr<CFoundContainerBlock> container = new CFoundContainerBlock; // which goes with its last block
    container->AddBlock(block.Ptr());
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    layout->GetRoot()->AddBlock(container.Ptr());
    CFalsePicturesRemover(maker.Build().Ptr()).Remove(*layout);
    return !layout->GetRoot()->GetBlocks().IsEmpty();
}

// An angle that fills three quarters of its rectangle.
void addSign(Support::CPageMaker& maker, const Kst::CRect& rect) {
    // The left half and the lower half share a quarter: 1/2 + 1/2 - 1/4 = 3/4.
    maker.AddBlackRect({rect.Left, rect.Top, (rect.Left + rect.Right) / 2, rect.Bottom});
    maker.AddBlackRect({rect.Left, (rect.Top + rect.Bottom) / 2, rect.Right, rect.Bottom});
}

}

TEST(FalsePicturesRemover, DropsStrips) {
    const struct {
        Kst::CRect Picture;
        int SignWidth;
        bool IsKept;
    } cases[] = {
        {{100, 100, 600, 183}, 500, false}, // a row of buttons
        {{100, 100, 600, 185}, 500, true},
        {{100, 100, 225, 183}, 125, false}, // a field for a number
        {{100, 100, 223, 183}, 123, true},
        {{100, 100, 1000, 208}, 450, false}, // a menu
        {{100, 100, 1000, 208}, 451, true}, // may be a line of text
        {{100, 100, 1000, 210}, 450, true},
        {{100, 100, 960, 208}, 430, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect sign = test.Picture;
        // The sign covers only the left part of the picture. In the menu cases 450 of 900 pixels
        // is just one half, and with 451 the picture is kept.
        sign.Right = sign.Left + test.SignWidth;
        addSign(maker, sign);
        EXPECT_EQ(isKept(maker, test.Picture), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesRemover, DropsBlackBoxes) {
    for (const int size : {250, 251}) {
        Support::CPageMaker maker;
        const Kst::CRect box = maker.AddBlackRect({100, 100, 100 + size, 100 + size});
        EXPECT_EQ(isKept(maker, box), size == 251);
        // A sign of either size stays, though a full black box of 250 is dropped. isKept builds
        // the page anew, so it sees what was added to the maker since the last call.
        addSign(maker, {500, 100, 500 + size, 100 + size});
        EXPECT_TRUE(isKept(maker, {500, 100, 500 + size, 100 + size}));
    }
}

TEST(FalsePicturesRemover, DropsWhatStandsOnTheGroundOfText) {
    const struct {
        int GroundHeight;
        int LinesCount;
        Kst::CRect Picture;
        bool IsKept;
    } cases[] = {
        {160, 1, {1000, 100, 1200, 260}, false}, // a sign on a bar
        {300, 1, {1000, 100, 1200, 400}, true}, // on a page of dark paper
        {300, 5, {100, 100, 1400, 400}, false}, // light text
        {300, 1, {100, 100, 1400, 400}, true}, // a picture with its name
        {160, 1, {1000, 100, 1200, 400}, true}, // reaches out of the bar
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddDarkArea({100, 100, 1400, 100 + test.GroundHeight});
        maker.AddColumn(120, 120, 900, test.LinesCount);
        // A ground 160 high ends at 260, so this rectangle stands on white below it; a ground of
        // 300 reaches down to 400 and holds it.
        maker.AddBlackRect({1050, 300, 1150, 390});
        maker.AddColumn(100, 600, 1400, 8);
        EXPECT_EQ(isKept(maker, test.Picture), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesRemover, DropsWhitePaperButNoUnreadText) {
    Support::CPageMaker maker;
    maker.AddLine(700, 150, u"Words beside it");
    EXPECT_FALSE(isKept(maker, {100, 100, 600, 300}));
    const auto wordsCount = maker.Description.Words.size();
    maker.AddColumn(110, 110, 590, 3);
    maker.Description.Words.resize(wordsCount); // nobody has read them
    EXPECT_TRUE(isKept(maker, {100, 100, 600, 300}));
}

TEST(FalsePicturesRemover, KeepsPicturesOfTheDocument) {
    const Kst::CPtr<Sidelo::IDocumentImage> image = new Support::CFakeDocumentImage;
    EXPECT_TRUE(isKept(Support::CPageMaker(), {100, 100, 600, 150}, image.Ptr()));
    // Without the image the same blank rectangle is dropped, so it is the image alone that saves
    // it.
    EXPECT_FALSE(isKept(Support::CPageMaker(), {100, 100, 600, 150}));
}
