/*
 * Asks CFalsePicturesExpert for its verdict on one block at a time and pins down sizes and shares
 * at which the verdict turns. The cases draw marks on a fresh artificial page, take words off the
 * list of what was read where letters have to look unread, and lay a picture or a chart over the
 * result. The helpers tell whether the block is false, so tests with an IsKept column negate the
 * answer. Only the test of page heads also hands over text blocks.
 */
#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Objects/Charts/GraphicChart.h"
#include "Session/Mending/FalsePicturesExpert.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

bool isFalse(const Support::CPageMaker& maker, const CFoundBlock& block, const CFoundBlocks& texts = {}) {
    return CFalsePicturesExpert(maker.Build().Ptr(), texts).IsFalsePicture(block);
}

bool isFalsePicture(
    const Support::CPageMaker& maker, const Kst::CRect& rect, const Sidelo::IDocumentImage* image = nullptr) {
    const Kst::CPtr<CFoundPictureBlock> picture = new CFoundPictureBlock(CreateRegion(rect).Ptr(), Scrivo::PIK_Picture);
    if (image != nullptr)
        picture->AddDocumentImage(image);
    return isFalse(maker, *picture);
}

// An angle that fills three quarters of its rectangle.
void addSign(Support::CPageMaker& maker, const Kst::CRect& rect) {
    // The two rectangles overlap in the lower left quarter, which leaves only the upper right one
    // white.
    maker.AddBlackRect({rect.Left, rect.Top, (rect.Left + rect.Right) / 2, rect.Bottom});
    maker.AddBlackRect({rect.Left, (rect.Top + rect.Bottom) / 2, rect.Right, rect.Bottom});
}

// The letters stay on the page while their words are cut off the list again, as if the recognition
// had passed them over. This relies on AddLine putting its words at the end of the list.
void addUnreadLine(Support::CPageMaker& maker, int left, int baseLine, const char16_t* text) {
    const auto wordsCount = maker.Description.Words.size();
    maker.AddLine(left, baseLine, text);
    maker.Description.Words.resize(wordsCount);
}

}

TEST(FalsePicturesExpert, DropsFieldsButNoUnreadText) {
    // Powers of two, so that a case can name several sides in one number: Top | Bottom is 9.
    enum TSides { Top = 1, Left = 2, Right = 4, Bottom = 8 };
    const struct {
        Kst::CRect Picture;
        int Sides;
        bool IsKept;
    } cases[] = {
        {{100, 100, 570, 160}, Top | Left | Right | Bottom, false},
        {{100, 100, 570, 160}, Top | Bottom, false}, // cut at its text
        {{100, 100, 570, 160}, Right | Bottom, false}, // a row of buttons
        {{100, 100, 570, 160}, Left | Bottom, false},
        {{100, 100, 570, 160}, Bottom, true}, // a line under a name
        {{100, 100, 570, 160}, Top | Left | Right, true},
        {{100, 100, 570, 160}, 0, true},
        {{100, 100, 570, 183}, Top | Bottom, false},
        {{100, 100, 570, 184}, Top | Bottom, true},
        {{100, 100, 190, 160}, Top | Bottom, false}, // for a number
        {{100, 100, 189, 160}, Top | Bottom, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        addUnreadLine(maker, 120, 150, test.Picture.Width() > 200 ? u"Name it here" : u"1");
        const Kst::CRect& rect = test.Picture;
        if ((test.Sides & Top) != 0)
            maker.AddHorzRule(rect.Left, rect.Top, rect.Right);
        // The rule starts 3 pixels above the lower edge to lie within the picture; the right one
        // is moved in likewise.
        if ((test.Sides & Bottom) != 0)
            maker.AddHorzRule(rect.Left, rect.Bottom - 3, rect.Right);
        if ((test.Sides & Left) != 0)
            maker.AddVertRule(rect.Left, rect.Top, rect.Bottom);
        if ((test.Sides & Right) != 0)
            maker.AddVertRule(rect.Right - 3, rect.Top, rect.Bottom);
        EXPECT_EQ(!isFalsePicture(maker, rect), test.IsKept) << &test - cases;
    }
}

// A search field with its button is higher than a line.
TEST(FalsePicturesExpert, DropsHighFieldsWhenTheyAreEmpty) {
    for (const int height : {175, 176}) {
        for (const char16_t* const text : {u"Go", u"Fill your whole name in here"}) {
            Support::CPageMaker maker;
            maker.AddGrid({100, 697}, {100, 97 + height});
            addUnreadLine(maker, 120, 165, text);
            EXPECT_EQ(isFalsePicture(maker, {100, 100, 700, 100 + height}), height == 108 && text[0] == u'G');
        }
    }
}

TEST(FalsePicturesExpert, DropsBars) {
    for (const int left : {100, 280}) { // the second one may be a light logo
        Support::CPageMaker maker;
        // The bar has 20 pixels of white above and below it, and the posts at both ends give the
        // picture its full height. A bar that begins at 280 leaves 170 pixels of white behind the
        // left post, and that picture is kept.
        maker.AddBlackRect({left, 120, 900, 160});
        maker.AddBlackRect({100, 100, 110, 180});
        maker.AddBlackRect({890, 100, 900, 180});
        EXPECT_EQ(isFalsePicture(maker, {100, 100, 900, 180}), left == 100);
    }
}

TEST(FalsePicturesExpert, DropsMenus) {
    const struct {
        Kst::CRect Picture;
        int SignWidth;
        bool IsKept;
    } cases[] = {
        {{100, 100, 1000, 208}, 450, false},
        {{100, 100, 1000, 208}, 451, true}, // may be a line of text
        {{100, 100, 1000, 210}, 450, true},
        {{100, 100, 960, 208}, 430, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect sign = test.Picture;
        // One half is the limit: 450 of 900 pixels pass for a menu, 451 do not. 430 of 860 is one
        // half too, but the picture itself is narrower there and is kept.
        sign.Right = sign.Left + test.SignWidth;
        addSign(maker, sign);
        EXPECT_EQ(!isFalsePicture(maker, test.Picture), test.IsKept) << &test - cases;
    }
}

// A logo and a name beside it.
TEST(FalsePicturesExpert, DropsTheHeadOfAPage) {
    const struct {
        int Height;
        int LogoWidth;
        bool HasTextBlock;
        bool IsKept;
    } cases[] = {
        {240, 600, true, false}, {241, 600, true, true}, {240, 601, true, true},
        {240, 600, false, true}, // a drawing with its label
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        // The head is 1200 pixels wide, so a height of 240 is one fifth of it and a logo of 600
        // one half. One pixel more of either keeps the picture.
        const CSRect head(200, 100, 1400, 100 + test.Height);
        addSign(maker, {head.Left, head.Top, head.Left + test.LogoWidth, head.Bottom});
        const Kst::CRect name = maker.AddLine(900, 180, u"Name");
        // The name is drawn and read in every case. What the last case lacks is a text block for
        // it, and without one the picture is kept.
        CFoundBlocks texts;
        if (test.HasTextBlock)
            texts.Add(new CFoundTextBlock(CreateRegion(name).Ptr()));
        const CFoundPictureBlock picture(CreateRegion(head).Ptr(), Scrivo::PIK_Picture);
        EXPECT_EQ(!isFalse(maker, picture, texts), test.IsKept) << &test - cases;
    }
}

// A list whose lines were not all read.
TEST(FalsePicturesExpert, DropsUnreadLinesOfAList) {
    // Three of five or two of three lines read are enough to drop the picture, two of five are
    // not. With two of two, no line is left unread.
    const struct {
        int LinesCount;
        int ReadCount; // of its lines
        int LastStep; // from the line before the last to the last one
        bool HasRule; // along the side
        bool IsKept;
    } cases[] = {
        {5, 3, 70, false, false},
        {5, 2, 70, false, true}, // a picture of text
        {2, 2, 70, false, true},
        {3, 2, 70, false, false},
        {3, 2, 120, false, true}, // no list
        {5, 3, 70, true, true},
    };
    constexpr int Step = 70;
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect lines;
        for (int i = 0; i < test.LinesCount; i++) {
            // Only the last line moves with LastStep. Three lines with a last step of 120 stand at
            // 400, 470 and 590, where an even list would end at 540.
            const int baseLine = i < test.LinesCount - 1 ? 400 + Step * i : 400 + Step * (i - 1) + test.LastStep;
            lines.UnionRect(maker.AddLine(100, baseLine, u"Member"));
            // Each line is a single word, so taking off the last word makes just this line unread.
            if (i >= test.ReadCount)
                maker.Description.Words.pop_back();
        }
        if (test.HasRule)
            maker.AddVertRule(lines.Left - 20, lines.Top, lines.Bottom);
        lines = {lines.Left - 20, lines.Top, 850, lines.Bottom};
        EXPECT_EQ(!isFalsePicture(maker, lines), test.IsKept) << &test - cases;
    }
}

// A word that covers only a part of its line leaves letters of it, each 20 pixels wide here.
TEST(FalsePicturesExpert, DropsRestsOfLines) {
    const struct {
        int LettersCount;
        int Height;
        int Raised; // every second one
        int Gap; // to the word
        bool IsKept;
    } cases[] = {
        {6, 40, 0, 10, false}, {3, 40, 0, 10, false}, {2, 40, 0, 10, true}, {6, 40, 0, 39, false}, {6, 40, 0, 41, true},
        {6, 36, 4, 10, false}, {6, 32, 8, 10, true}, // a drawing
        {6, 41, 0, 11, true}, // a logo beside its name
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect word = maker.AddLine(500, 300, u"name");
        Kst::CRect rest;
        for (int i = 0; i < test.LettersCount; i++) {
            // The letters run from the word to the left in steps of 30, which leaves 10 pixels
            // between them. With a gap of 10 they end 10, 40 and 70 pixels before the word.
            const int right = word.Left - test.Gap - 30 * i;
            // Every second letter is lifted. Height and lift add up to 40 in both lifted cases, 36
            // + 4 and 32 + 8, so the whole stays 40 high and only the unevenness decides.
            const int bottom = 300 - i % 2 * test.Raised;
            rest.UnionRect(maker.AddBlackRect({right - 20, bottom - test.Height, right, bottom}));
        }
        EXPECT_EQ(!isFalsePicture(maker, rest), test.IsKept) << &test - cases;
    }
}

// Marks of the size of letters stand among it, as before the lines of a list.
TEST(FalsePicturesExpert, DropsTextWithSigns) {
    const struct {
        int LinesCount;
        bool HasDrawing;
        bool IsChart;
        bool IsKept;
    } cases[] = {
        {4, false, false, false},
        {4, true, false, true},
        {1, false, false, true},
        {4, false, true, false},
        {4, true, true, true},
        {1, false, true, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        // All four marks are drawn in each case, and LinesCount says how many of them have a read
        // line beside them. With one line, three marks stand alone.
        for (int i = 0; i < 4; i++) {
            addUnreadLine(maker, 120, 150 + 60 * i, u"B");
            if (i < test.LinesCount)
                maker.AddLine(170, 150 + 60 * i, u"Next section");
        }
        if (test.HasDrawing)
            addSign(maker, {500, 120, 600, 330});
        const Kst::CPtr<Image::IRegion> region = CreateRegion(Kst::CRect(100, 100, 620, 350));
        // A chart must get the same verdict as a picture over the same region, as the two halves
        // of the cases show. Both branches are turned into the base pointer because the
        // conditional needs one common type.
        const Kst::CPtr<CFoundBlock> block = test.IsChart
            ? Kst::CPtr<CFoundBlock>(new CFoundChartBlock(new CGraphicChart, region.Ptr()))
            : Kst::CPtr<CFoundBlock>(new CFoundPictureBlock(region.Ptr(), Scrivo::PIK_Picture));
        EXPECT_EQ(!isFalse(maker, *block), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesExpert, KeepsPicturesOfTheDocument) {
    const Kst::CPtr<Sidelo::IDocumentImage> image = new Support::CFakeDocumentImage;
    EXPECT_FALSE(isFalsePicture(Support::CPageMaker(), {100, 100, 600, 150}, image.Ptr()));
    // The page is blank in both checks, so only the image makes the difference.
    EXPECT_TRUE(isFalsePicture(Support::CPageMaker(), {100, 100, 600, 150}));
}
