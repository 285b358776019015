#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/FalsePicturesRemover.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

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

// Letters that nobody has read.
void addUnreadLine(Support::CPageMaker& maker, int left, int baseLine, const char16_t* text) {
    const auto wordsCount = maker.Description.Words.size();
    maker.AddLine(left, baseLine, text);
    maker.Description.Words.resize(wordsCount);
}

}

TEST(FalsePicturesRemover, DropsMarksAndStrips) {
    const struct {
        Kst::CRect Picture;
        bool IsKept;
    } cases[] = {
        {{100, 100, 162, 162}, false}, // a bullet
        {{100, 100, 163, 163}, true},
        {{100, 100, 600, 183}, false}, // a row of buttons
        {{100, 100, 600, 185}, true},
        {{100, 100, 225, 183}, false}, // a field for a number
        {{100, 100, 223, 183}, true},
        {{100, 100, 1000, 208}, false}, // a bar across the page
        {{100, 100, 1000, 210}, true},
        {{100, 100, 960, 208}, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddBlackRect(test.Picture);
        EXPECT_EQ(isKept(maker, test.Picture), test.IsKept) << &test - cases;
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
        maker.AddBlackRect({1050, 300, 1150, 390});
        maker.AddColumn(100, 600, 1400, 8);
        EXPECT_EQ(isKept(maker, test.Picture), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesRemover, DropsUnreadTextBesideWords) {
    enum TInside { Letters, LettersAndDrawing, LettersAndBox, Nothing };
    const struct {
        Kst::CRect Word; // where a word was read
        TInside Inside;
        bool IsKept;
    } cases[] = {
        {{620, 140, 700, 170}, Letters, false},
        {{660, 140, 740, 170}, Letters, true},
        {{200, 310, 280, 340}, Letters, false},
        {{200, 350, 280, 380}, Letters, true},
        {{620, 140, 700, 170}, LettersAndDrawing, true},
        {{660, 140, 740, 170}, Nothing, false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddColumn(100, 800, 1400, 8);
        maker.Description.Words.push_back({});
        maker.Description.Words.back().Rect = test.Word;
        maker.Description.Words.back().Text = u"word";
        maker.AddBlackRect(test.Word);
        if (test.Inside != Nothing) {
            for (int i = 0; i < 3; i++)
                addUnreadLine(maker, 110, 150 + 50 * i, u"Letters that nobody");
        }
        if (test.Inside == LettersAndDrawing)
            maker.AddBlackRect({450, 180, 590, 290});
        if (test.Inside == LettersAndBox)
            maker.AddGrid({450, 590}, {180, 290});
        EXPECT_EQ(isKept(maker, {100, 100, 600, 300}), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesRemover, KeepsPicturesOfTheDocument) {
    const Kst::CPtr<Sidelo::IDocumentImage> image = new Support::CFakeDocumentImage;
    EXPECT_TRUE(isKept(Support::CPageMaker(), {100, 100, 600, 150}, image.Ptr()));
    EXPECT_FALSE(isKept(Support::CPageMaker(), {100, 100, 600, 150}));
}
