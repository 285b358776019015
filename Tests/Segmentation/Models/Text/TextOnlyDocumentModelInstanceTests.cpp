/*
 * Checks the text-only instance on texts and objects handed to it directly: the order of the
 * texts, what counts as its objects and region, and how far texts and pictures grow in the layout.
 * The fixture gathers the input and make builds the instance, moving the texts away but leaving
 * the other objects for the next call. The order of the calls matters for that reason: texts have
 * to be added or put back before each make that needs them.
 */
#include "FoundLayout/FoundLayout.h"
#include "Models/Text/TextOnlyDocumentModelInstance.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <PageAreas.h>

using namespace Folian;

namespace {

class TextOnlyDocumentModelInstanceTest : public testing::Test {
protected:
    Support::CPageMaker maker;
    Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CTextOnlyDocumentModelInstance::CTexts texts;
    CTextExtractionObjects objects;

    // A sure single line is given a line count of one, other blocks none. The reference is to the
    // object the array points to, so a test that needs it after make should hold it by a smart
    // pointer.
    CUnconstrainedText& addText(const CSRect& rect, bool isVertical = false, bool isSureSingleLine = false) {
        CAdditionalTextBlock block(rect, false, isVertical, isSureSingleLine,
            isSureSingleLine ? std::optional<unsigned char>(1) : std::nullopt);
        block.AddLine(Support::MakeBlock(rect, {rect}, isVertical).GetLines().First().Ptr());
        texts.Add(CUnconstrainedText::CreateFromAdditionalTextBlock(block, false, page.Ptr()));
        return *texts.Last();
    }
    // Several rectangles make one picture, even if they lie apart.
    void addPicture(const std::vector<Kst::CRect>& rects) {
        const Kst::CPtr<Image::IRegion> region = CreateRegion();
        for (const Kst::CRect& rect : rects)
            region->UniteRect(rect);
        objects.Pictures.Add(CPictureDocumentModelObject::Create(region.Ptr(), page.Ptr(), true));
        objects.Pictures.Last()->UpdateRect();
    }
    void addMark(const CSRect& rect) {
        objects.HandwrittenMarks.Add(
            new CHandwrittenMarkDocumentModelObject(CreateRegion(rect).Ptr(), 1024, 1024, page.Ptr()));
    }
    void addCheckmark(const CSRect& rect) {
        objects.Checkmarks.Add(new CCheckmarkDocumentModelObject(new CCheckmark(rect), page.Ptr(), true));
    }

    Kst::CPtr<CTextOnlyDocumentModelInstance> make(bool isEmergency = false) {
        return new CTextOnlyDocumentModelInstance(
            Support::MakeContext(page.Ptr()), std::move(texts), objects, isEmergency);
    }
    // Makes a new instance on each call, without the emergency, and so uses up the texts gathered
    // so far.
    std::vector<CSRect> getBlockRects(TFoundBlockType type) {
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        make()->GetFoundLayout().GetLeafBlocks(blocks);
        std::vector<CSRect> rects;
        for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
            if (block->GetType() == type)
                rects.push_back(block->GetRect());
        }
        return rects;
    }
};

}

TEST_F(TextOnlyDocumentModelInstanceTest, TextsAreInReadingOrder) {
    const CSRect vertRight(800, 0, 820, 200);
    const CSRect vertLeft(700, 100, 720, 300);
    const CSRect bottom(0, 400, 100, 420);
    const CSRect topLeft(0, 100, 100, 120);
    const CSRect topRight(300, 100, 400, 120);
    // Horizontal texts come first, row by row, and language kind 8 turns only the order within a
    // row. Vertical texts follow from left to right in both cases, although the right one begins
    // higher.
    const struct {
        int LanguageKind;
        std::vector<CSRect> Order;
    } cases[] = {
        {0, {topLeft, topRight, bottom, vertLeft, vertRight}},
        {8, {topRight, topLeft, bottom, vertLeft, vertRight}},
    };
    for (const auto& test : cases) {
        maker.Description.LanguageKind = test.LanguageKind;
        // The language is part of the page, so the page has to be built again after the change.
        page = maker.Build();
        // Added in exactly the reverse of the first expected order, so the instance has to do the
        // sorting.
        addText(vertRight, true);
        addText(vertLeft, true);
        addText(bottom);
        addText(topRight);
        addText(topLeft);
        std::vector<CSRect> order;
        const auto instance = make();
        for (const Kst::CPtr<CUnconstrainedText>& text : instance->GetTexts())
            order.push_back(text->GetRect());
        EXPECT_EQ(order, test.Order);
    }
}

TEST_F(TextOnlyDocumentModelInstanceTest, MarksAreInTheLayoutOnly) {
    addText({0, 0, 100, 20});
    addPicture({{200, 0, 300, 100}, {200, 100, 250, 200}});
    addMark({500, 0, 600, 50});
    addCheckmark({700, 0, 720, 20});
    const auto instance = make();
    EXPECT_EQ(instance->GetModel(), DM_TextOnlyModel);
    EXPECT_EQ(instance->GetQuality(), CQuality(512));
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> found;
    instance->GetObjects(found);
    std::vector<int> types;
    for (const Kst::CPtr<CDocumentModelObject>& object : found)
        types.push_back(object->GetType());
    EXPECT_EQ(types, std::vector<int>({MOT_UnconstrainedText, MOT_Picture, MOT_Checkmark}));
    // Text, both parts of the picture and the checkmark; the 5000 pixels of the mark are left out,
    // as it is among the found objects.
    EXPECT_EQ(instance->GetRegion().GetArea(), 100 * 20 + 100 * 100 + 50 * 100 + 20 * 20);

    // make has moved the texts away, so they are taken back from the instance for the next one.
    texts = instance->GetTexts();
    EXPECT_EQ(getBlockRects(FBT_HandwrittenMark).size(), 1);

    EXPECT_TRUE(Support::IsInternalError([this] { make(true); })); // an emergency has no checkmarks
    // With the checkmark gone the same call succeeds.
    objects = {};
    EXPECT_EQ(make(true)->GetModel(), DM_EmergencyModel);
}

TEST_F(TextOnlyDocumentModelInstanceTest, TextsGrowButNotOverNeighbours) {
    const Kst::CPtr<CUnconstrainedText> free = &addText({100, 100, 300, 120});
    const Kst::CPtr<CUnconstrainedText> upper = &addText({100, 200, 300, 220});
    // Five pixels lie between this text and the one above. A margin of 2 for each brings them to
    // 222 and 223, still one pixel apart.
    const Kst::CPtr<CUnconstrainedText> lower = &addText({100, 225, 300, 245});
    const Kst::CPtr<CUnconstrainedText> besideMark = &addText({100, 300, 300, 320});
    // A sure single line gets no margin, though it has as much free space as the first text.
    const Kst::CPtr<CUnconstrainedText> sureLine = &addText({100, 400, 300, 420}, false, true);
    addMark({305, 300, 400, 320});
    make()->GetFoundLayout();
    EXPECT_EQ(free->GetMargin(), 6);
    EXPECT_EQ(upper->GetMargin(), 2);
    EXPECT_EQ(lower->GetMargin(), 2);
    EXPECT_EQ(besideMark->GetMargin(), 2);
    EXPECT_EQ(sureLine->GetMargin(), 0);
}

TEST_F(TextOnlyDocumentModelInstanceTest, PicturesGrowAndFallIntoParts) {
    addPicture({{100, 100, 200, 200}, {300, 100, 400, 200}});
    // The parts lie 100 pixels apart and become two blocks, each with the full margin of 6.
    EXPECT_EQ(getBlockRects(FBT_Picture), std::vector<CSRect>({{94, 94, 206, 206}, {294, 94, 406, 206}}));

    // The text is 5 pixels below the left part only, yet the right part gets the margin of 2 as
    // well: the margin belongs to the whole picture.
    addText({100, 205, 200, 225});
    EXPECT_EQ(getBlockRects(FBT_Picture), std::vector<CSRect>({{98, 98, 202, 202}, {298, 98, 402, 202}}));

    // Only the objects need clearing, because the text went away with the last call.
    objects = {};
    addPicture({{100, 100, 200, 200}});
    // As between texts, 5 pixels allow 2 on each side: the first ends at 202 and this one starts
    // at 203.
    addPicture({{205, 100, 300, 200}}); // close to the first
    // With a margin of 6 it would reach from the left up to 1, and so narrow a strip gives no
    // block.
    addPicture({{-50, 500, -5, 600}}); // only its margin is on the page, one pixel wide
    EXPECT_EQ(getBlockRects(FBT_Picture), std::vector<CSRect>({{98, 98, 202, 202}, {203, 98, 302, 202}}));
}
