/*
 * Checks what a text extraction instance makes of objects handed to it directly, without a
 * generator: their order, the region they cover, the margins of texts and the blocks of the
 * layout. Tests fill the arrays of the fixture and then call make, which moves the texts into the
 * instance but leaves the other objects in place. A further make therefore needs its texts added
 * again, and objects to be gone must be replaced.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Text/TextExtractionInstance.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

class TextExtractionInstanceTest : public testing::Test {
protected:
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    CFreeTexts texts;
    CTextExtractionObjects objects;

    // The rectangle serves as the block and as its only line. The pointer returned stays usable
    // after make has moved the array away, so a test can ask the text for its margin later.
    Kst::CPtr<CUnconstrainedText> addText(const CSRect& rect) {
        texts.Add(
            CUnconstrainedText::CreateFromAdditionalTextBlock(Support::MakeBlock(rect, {rect}), false, page.Ptr()));
        return texts.Last();
    }
    // Uniting several rectangles gives a mark whose shape differs from its bounding box.
    void addMark(const std::vector<Kst::CRect>& rects) {
        const Kst::CPtr<Image::IRegion> region = CreateRegion();
        for (const Kst::CRect& rect : rects)
            region->UniteRect(rect);
        objects.HandwrittenMarks.Add(new CHandwrittenMarkDocumentModelObject(region.Ptr(), 1024, 1024, page.Ptr()));
    }
    Kst::CPtr<CTextExtractionInstance> make() {
        return new CTextExtractionInstance(Support::MakeContext(page.Ptr()), std::move(texts), objects);
    }
};

}

TEST_F(TextExtractionInstanceTest, MarksAreObjectsLikeAllOthers) {
    addText({0, 0, 100, 20});
    addMark({{500, 0, 600, 50}, {500, 50, 510, 60}});
    objects.Checkmarks.Add(new CCheckmarkDocumentModelObject(new CCheckmark({700, 0, 720, 20}), page.Ptr(), true));
    const auto instance = make();
    EXPECT_EQ(instance->GetModel(), DM_TextExtraction);
    EXPECT_EQ(instance->GetQuality(), CQuality::BestQuality);
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> found;
    instance->GetObjects(found);
    std::vector<int> types;
    for (const Kst::CPtr<CDocumentModelObject>& object : found)
        types.push_back(object->GetType());
    // Texts come first, then checkmarks, then marks, although the mark was added before the
    // checkmark.
    EXPECT_EQ(types, std::vector<int>({MOT_UnconstrainedText, MOT_Checkmark, MOT_HandwrittenMark}));
    // The mark counts with its shape, 5000 + 100 pixels, and not with its bounding box of 100 by
    // 60.
    EXPECT_EQ(instance->GetRegion().GetArea(), 100 * 20 + 100 * 50 + 10 * 10 + 20 * 20);
}

TEST_F(TextExtractionInstanceTest, OnlyTheInkOfAMarkStopsAText) {
    const auto besideInk = addText({100, 100, 300, 120});
    const auto besideWhite = addText({100, 200, 300, 220});
    // The bounding box starts 2 pixels right of both texts, but beside the second one the nearest
    // ink is at 400, so that text gets its full margin of 6.
    addMark({{302, 90, 320, 130}, {400, 90, 420, 240}, {302, 90, 420, 95}}); // hangs around the second text
    // Called for its effect on the texts, whose margins are read next.
    make()->GetFoundLayout();
    EXPECT_EQ(besideInk->GetMargin(), 2);
    EXPECT_EQ(besideWhite->GetMargin(), 6);
}

TEST_F(TextExtractionInstanceTest, SmallPartsOfPicturesAreDropped) {
    // A long strip must be three pixels wide, while a square of six by six is dropped and one of
    // seven stays. Only the part on the page is measured: from 1597 to the edge at 1600 are three
    // pixels.
    const struct {
        Kst::CRect Rect;
        bool IsFound;
    } cases[] = {
        {{100, 100, 103, 200}, true},
        {{100, 100, 102, 200}, false},
        {{100, 100, 107, 107}, true},
        {{100, 100, 106, 106}, false}, // a point and a half
        {{1597, 100, 1700, 200}, true}, // three pixels are on the page
        {{1598, 100, 1700, 200}, false},
    };
    for (const auto& test : cases) {
        // Replaces the picture of the case before, which make has left in objects.
        objects.Pictures = {CPictureDocumentModelObject::Create(CreateRegion(test.Rect).Ptr(), page.Ptr(), true)};
        objects.Pictures.First()->SetBackground(true);
        objects.Pictures.First()->UpdateRect();
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        make()->GetFoundLayout().GetLeafBlocks(blocks);
        // Also guards the access to the first block below.
        ASSERT_EQ(blocks.Size(), test.IsFound ? 1 : 0) << &test - cases;
        if (test.IsFound) {
            const auto& block = Kst::ClassCast<const CFoundPictureBlock>(blocks.First());
            EXPECT_EQ(block.GetKind(), Scrivo::PIK_SurePicture);
            EXPECT_TRUE(block.HasFirstFlag());
        }
    }
}
