/*
 * Tests that pictures of the text layer that no block has taken are added to the layout as picture
 * blocks. A test may first place blocks by hand, then runs the adder and compares the rectangles
 * of what is new. The layout and the images live as long as the fixture, while the page is built
 * anew for each run, so a second run sees what the first one added.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/SkippedXRasterImagesAdder.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <TextLayer.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

// A page with two pictures, of which the first word of pictures shows two images.
class SkippedXRasterImagesAdder : public testing::Test {
protected:
    const CSRect wide{100, 100, 500, 300};
    const CSRect other{800, 600, 1000, 800};
    // The left and right images are the two halves of the wide picture and meet at x = 300.
    const Kst::CPtr<Sidelo::IDocumentImage> leftImage = new Support::CFakeDocumentImage({100, 100, 300, 300});
    const Kst::CPtr<Sidelo::IDocumentImage> rightImage = new Support::CFakeDocumentImage({300, 100, 500, 300});
    const Kst::CPtr<Sidelo::IDocumentImage> otherImage = new Support::CFakeDocumentImage(other);
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;

    // Puts a block with the given image into a container of its own under the root. The rectangle
    // and the image need not match, so a test can try coverage and ownership apart.
    void place(const CSRect& rect, const Kst::CPtr<Sidelo::IDocumentImage>& image) {
        const Kst::CPtr<CFoundPictureBlock> block =
            new CFoundPictureBlock(CreateRegion(rect).Ptr(), Scrivo::PIK_Picture);
        block->AddDocumentImage(image.Ptr());
        const Kst::CPtr<CFoundContainerBlock> container = new CFoundContainerBlock;
        container->AddBlock(block.Ptr());
        layout->GetRoot()->AddBlock(container.Ptr());
    }

    // The rectangles of the new blocks.
    std::vector<CSRect> add(const CSRect& area = {0, 0, 1600, 1200}) {
        Support::CPageMaker maker;
        maker.Options.HasTextLayer = true;
        maker.AddPicture(wide);
        maker.AddPicture(other);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        // Words come in the order in which the pictures were added: 0 is the wide one, 1 the
        // other.
        const CWordFragments& words = page->GetExtractedObjects()->GetTextLayerWords();
        const auto setImages = [&](int word, std::initializer_list<Kst::CPtr<Sidelo::IDocumentImage>> images) {
            const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
            for (const Kst::CPtr<Sidelo::IDocumentImage>& image : images)
                info->AddItem(new CXRasterImageObjectInfo(image.Ptr()));
            words[word]->SetXObjectInfo(info.Ptr());
        };
        setImages(0, {leftImage, rightImage});
        setImages(1, {otherImage});

        // New blocks are expected after the old ones in the root, so the old size is where they
        // start.
        const int oldCount = layout->GetRoot()->GetBlocks().Size();
        CSkippedXRasterImagesAdder(page.Ptr(), CreateRegion(area).Ptr()).Add(*layout);
        std::vector<CSRect> rects;
        for (int i = oldCount; i < layout->GetRoot()->GetBlocks().Size(); i++)
            rects.push_back(layout->GetRoot()->GetBlocks()[i]->GetRect());
        return rects;
    }
};

}

TEST_F(SkippedXRasterImagesAdder, PicturesThatNobodyTookBecomeBlocks) {
    EXPECT_EQ(add(), std::vector<CSRect>({wide, other}));
    const auto& block = Kst::ClassCast<const CFoundPictureBlock>(layout->GetRoot()->GetBlocks().First());
    EXPECT_TRUE(block.HasFirstFlag());
    EXPECT_FALSE(block.HasSecondFlag());
    // Both images of the word go into one block, which has the rectangle of the whole word.
    EXPECT_EQ(block.GetDocumentImages().Size(), 2);
    EXPECT_EQ(add(), std::vector<CSRect>()); // all have a block now
}

TEST_F(SkippedXRasterImagesAdder, OfAPartlyTakenWordTheOtherImagesComeAlone) {
    // The left half is taken, so the new block has the rectangle of the right image, not of the
    // word.
    place({100, 100, 300, 300}, leftImage);
    EXPECT_EQ(add(), std::vector<CSRect>({{300, 100, 500, 300}, other}));
}

TEST_F(SkippedXRasterImagesAdder, LeavesWhatIsCoveredOrOutside) {
    // Reaches 10 pixels beyond the wide picture on each side, which covers it although its images
    // belong to no block. The other picture is not covered, but its image is already in this
    // block.
    place({90, 90, 510, 310}, otherImage);
    EXPECT_EQ(add(), std::vector<CSRect>());
    layout->SetRoot(new CFoundContainerBlock);
    // The area ends one pixel before the right edge of the wide picture, at 500. Nothing is added,
    // not even for the left image, which lies inside.
    EXPECT_EQ(add({0, 0, 499, 1200}), std::vector<CSRect>());
}
