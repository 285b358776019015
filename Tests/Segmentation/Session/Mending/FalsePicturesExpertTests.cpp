#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Charts/GraphicChart.h"
#include "Session/Mending/FalsePicturesExpert.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

bool isFalse(const Support::CPageMaker& maker, const CFoundBlock& block) {
    return CFalsePicturesExpert(maker.Build().Ptr()).IsFalsePicture(block);
}

bool isFalsePicture(
    const Support::CPageMaker& maker, const Kst::CRect& rect, const Sidelo::IDocumentImage* image = nullptr) {
    const Kst::CPtr<CFoundPictureBlock> picture =
        new CFoundPictureBlock(CreateRegion(rect).Ptr(), CFoundPictureBlock::PictureKind);
    if (image != nullptr)
        picture->AddDocumentImage(image);
    return isFalse(maker, *picture);
}

// An angle that fills three quarters of its rectangle.
void addSign(Support::CPageMaker& maker, const Kst::CRect& rect) {
    maker.AddBlackRect({rect.Left, rect.Top, (rect.Left + rect.Right) / 2, rect.Bottom});
    maker.AddBlackRect({rect.Left, (rect.Top + rect.Bottom) / 2, rect.Right, rect.Bottom});
}

void addUnreadLine(Support::CPageMaker& maker, int left, int baseLine, const char16_t* text) {
    const auto wordsCount = maker.Description.Words.size();
    maker.AddLine(left, baseLine, text);
    maker.Description.Words.resize(wordsCount);
}

}

TEST(FalsePicturesExpert, DropsFieldsButNoUnreadText) {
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

// The bar of a page with a light field on it.
TEST(FalsePicturesExpert, DropsHighBarsAcrossThePage) {
    const struct {
        Kst::CRect Bar;
        int FieldWidth;
        bool IsKept;
    } cases[] = {
        {{10, 100, 1580, 210}, 200, false},
        {{10, 100, 1580, 210}, 700, true}, // half of it is light
        {{10, 100, 1500, 210}, 200, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const int fieldLeft = test.Bar.Right - 50 - test.FieldWidth;
        maker.AddBlackRect({test.Bar.Left, test.Bar.Top, fieldLeft, test.Bar.Bottom});
        maker.AddBlackRect({fieldLeft, test.Bar.Top, test.Bar.Right - 50, test.Bar.Top + 15});
        maker.AddBlackRect({fieldLeft, test.Bar.Bottom - 15, test.Bar.Right - 50, test.Bar.Bottom});
        maker.AddBlackRect({test.Bar.Right - 50, test.Bar.Top, test.Bar.Right, test.Bar.Bottom});
        EXPECT_EQ(!isFalsePicture(maker, test.Bar), test.IsKept) << &test - cases;
    }
}

// There a field is a light place, and all that surrounds a logo is as dark as a frame.
TEST(FalsePicturesExpert, TellsLogosFromFieldsOnDarkGround) {
    Support::CPageMaker maker;
    maker.AddDarkArea({100, 100, 1400, 800});
    maker.AddColumn(120, 120, 1300, 8);
    maker.TextSize = 40;
    const auto wordsCount = maker.Description.Words.size();
    const Kst::CRect logo = maker.AddLine(200, 700, u"Logo");
    maker.Description.Words.resize(wordsCount);
    EXPECT_FALSE(isFalsePicture(maker, logo));
}

TEST(FalsePicturesExpert, TakesTheGroundOfALogoForNoBlackBox) {
    Support::CPageMaker maker;
    maker.AddDarkArea({100, 100, 1400, 1100});
    maker.AddColumn(120, 120, 700, 2);
    maker.TextSize = 40;
    const auto wordsCount = maker.Description.Words.size();
    const Kst::CRect logo = maker.AddLine(200, 700, u"Lo");
    maker.Description.Words.resize(wordsCount);
    EXPECT_FALSE(isFalsePicture(maker, logo));
    EXPECT_TRUE(isFalsePicture(maker, {900, 600, 1000, 700}));
}

// Light all over, with a line of text.
TEST(FalsePicturesExpert, DropsHighFieldsOnDarkGround) {
    for (const int height : {175, 176}) {
        for (const bool isOnGround : {true, false}) {
            Support::CPageMaker maker;
            const Kst::CRect field(200, 120, 800, 120 + height);
            const int margin = isOnGround ? 100 : 3;
            maker.AddBlackRect({field.Left - margin, 117, field.Right + margin, field.Top});
            maker.AddBlackRect({field.Left - margin, field.Top, field.Left, field.Bottom});
            maker.AddBlackRect({field.Right, field.Top, field.Right + margin, field.Bottom});
            if (isOnGround) {
                maker.AddDarkArea({field.Left - margin, field.Bottom, field.Right + margin, 800});
                maker.AddColumn(220, 400, 780, 5);
            } else {
                maker.AddHorzRule(field.Left - margin, field.Bottom, field.Right + margin);
            }
            addUnreadLine(maker, 220, 185, u"Fill your whole name in here");
            EXPECT_EQ(isFalsePicture(maker, field), height == 175 && isOnGround) << height << isOnGround;
        }
    }
}

TEST(FalsePicturesExpert, DropsBars) {
    for (const int left : {100, 280}) { // the second one may be a light logo
        Support::CPageMaker maker;
        maker.AddBlackRect({left, 120, 900, 160});
        maker.AddBlackRect({100, 100, 110, 180});
        maker.AddBlackRect({890, 100, 900, 180});
        EXPECT_EQ(isFalsePicture(maker, {100, 100, 900, 180}), left == 100);
    }
}

TEST(FalsePicturesExpert, DropsFieldsBelowEachOther) {
    for (const int middle : {160, 145, 0}) { // the last picture has no line there
        Support::CPageMaker maker;
        addUnreadLine(maker, 120, 140, u"Name it here");
        addUnreadLine(maker, 120, 200, u"Name it here");
        for (const int y : {100, middle, 217}) {
            if (y != 0)
                maker.AddHorzRule(100, y, 570);
        }
        EXPECT_EQ(isFalsePicture(maker, {100, 100, 570, 220}), middle == 160);
        maker.AddBlackRect({350, 100, 570, 220}); // a dark picture
        EXPECT_FALSE(isFalsePicture(maker, {100, 100, 570, 220}));
    }
}

TEST(FalsePicturesExpert, DropsAFieldWithItsButtonBelow) {
    for (const bool hasButton : {true, false}) {
        Support::CPageMaker maker;
        maker.AddGrid({100, 567}, {100, 157});
        addUnreadLine(maker, 120, 200, u"Search");
        if (hasButton) {
            maker.AddHorzRule(100, 217, 270);
            maker.AddVertRule(267, 160, 220);
        }
        EXPECT_EQ(isFalsePicture(maker, {100, 100, 570, 220}), hasButton);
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
        {{50, 100, 1590, 210}, 770, false}, // across the page
        {{50, 100, 1590, 210}, 771, true},
        {{50, 100, 1589, 210}, 700, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect sign = test.Picture;
        sign.Right = sign.Left + test.SignWidth;
        addSign(maker, sign);
        EXPECT_EQ(!isFalsePicture(maker, test.Picture), test.IsKept) << &test - cases;
    }
}

// The names of a page's parts in tabs, above those on a dark strip.
TEST(FalsePicturesExpert, DropsTheHeadOfAPage) {
    const struct {
        int Height;
        const char16_t* Text;
        bool IsKept;
    } cases[] = {
        {200, u"Overview Package Class Tree Index Help", false}, {201, u"Overview Package Class Tree Index Help", true},
        {200, u"Overview Packages Classes Trees Index", true}, {200, u"a b c d e f g h", true}, // labels
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const CSRect head(200, 100, 1400, 100 + test.Height);
        addSign(maker, {head.Left, head.Top, head.Left + 150, head.Bottom});
        maker.AddLine(500, 180, test.Text);
        EXPECT_EQ(!isFalsePicture(maker, head), test.IsKept) << &test - cases;
    }
}

// A list whose lines were not all read.
TEST(FalsePicturesExpert, DropsUnreadLinesOfAList) {
    const struct {
        int LinesCount;
        int Above; // from its base line to the first one of the picture; 0 without
        int Below;
        int ReadCount; // of its lines
        bool HasRule; // along the side
        bool IsKept;
        int TextLeft = 100; // above and below
    } cases[] = {
        {4, 0, 0, 0, false, true}, // a picture of text
        {4, 70, 0, 0, false, false},
        {4, 0, 70, 0, false, false},
        {4, 78, 0, 0, false, false},
        {4, 80, 80, 0, false, true},
        {4, 60, 60, 0, false, true},
        {2, 70, 70, 0, false, true},
        {5, 0, 0, 3, false, false},
        {5, 0, 0, 2, false, true},
        {4, 70, 70, 0, true, true},
        {4, 70, 0, 0, false, true, 60}, // running text
        {4, 0, 70, 0, false, true, 60},
    };
    constexpr int Step = 70;
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect lines;
        for (int i = 0; i < test.LinesCount; i++) {
            lines.UnionRect(maker.AddLine(100, 400 + Step * i, u"Member"));
            if (i >= test.ReadCount)
                maker.Description.Words.pop_back();
        }
        if (test.HasRule)
            maker.AddVertRule(lines.Left - 20, lines.Top, lines.Bottom);
        lines = {lines.Left - 20, lines.Top, 850, lines.Bottom};
        if (test.Above != 0)
            maker.AddLine(test.TextLeft, 400 - test.Above, u"Member Member");
        if (test.Below != 0)
            maker.AddLine(test.TextLeft, 400 + Step * (test.LinesCount - 1) + test.Below, u"Member Member");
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
            const int right = word.Left - test.Gap - 30 * i;
            const int bottom = 300 - i % 2 * test.Raised;
            rest.UnionRect(maker.AddBlackRect({right - 20, bottom - test.Height, right, bottom}));
        }
        EXPECT_EQ(!isFalsePicture(maker, rest), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesExpert, DropsBlackBoxes) {
    for (const int size : {250, 251}) {
        Support::CPageMaker maker;
        const Kst::CRect box = maker.AddBlackRect({100, 100, 100 + size, 100 + size});
        EXPECT_EQ(!isFalsePicture(maker, box), size == 251);
        addSign(maker, {500, 100, 500 + size, 100 + size});
        EXPECT_FALSE(isFalsePicture(maker, {500, 100, 500 + size, 100 + size}));
    }
    for (const int width : {1000, 999}) { // the ground of text that is as dark
        Support::CPageMaker maker;
        EXPECT_EQ(isFalsePicture(maker, maker.AddBlackRect({100, 100, 100 + width, 300})), width == 1000);
    }
    for (const int width : {300, 301}) { // the dark side of a page
        for (const int lightWidth : {30, 31}) {
            Support::CPageMaker maker;
            const Kst::CRect side(100, 100, 100 + width, 1000);
            maker.AddBlackRect({side.Left + lightWidth, side.Top, side.Right, side.Bottom});
            EXPECT_EQ(isFalsePicture(maker, side), width == 300 && lightWidth == 30) << width << " " << lightWidth;
        }
    }
}

TEST(FalsePicturesExpert, DropsWhatStandsOnTheGroundOfText) {
    const struct {
        int GroundHeight;
        int LinesCount;
        bool HasSign;
        Kst::CRect Picture;
        bool IsKept;
    } cases[] = {
        {160, 1, true, {1000, 100, 1200, 260}, false}, // a sign on a bar
        {300, 1, true, {1000, 100, 1200, 400}, true}, // on a page of dark paper
        {300, 5, true, {100, 100, 1400, 400}, false}, // light text
        {300, 1, true, {100, 100, 1400, 400}, true}, // a picture with its name
        {300, 1, false, {100, 100, 1400, 400}, false}, // a line on plain ground
        {160, 1, true, {1000, 100, 1200, 400}, true}, // reaches out of the bar
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddDarkArea({100, 100, 1400, 100 + test.GroundHeight});
        maker.AddColumn(120, 120, 900, test.LinesCount);
        if (test.HasSign) {
            addUnreadLine(maker, 1050, 240, u"Sign");
            maker.AddBlackRect({1050, 300, 1150, 390});
        }
        maker.AddColumn(100, 600, 1400, 8);
        EXPECT_EQ(!isFalsePicture(maker, test.Picture), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesExpert, DropsWhitePaperButNoUnreadText) {
    Support::CPageMaker maker;
    maker.AddLine(700, 150, u"Words beside it");
    EXPECT_TRUE(isFalsePicture(maker, {100, 100, 600, 300}));
    const auto wordsCount = maker.Description.Words.size();
    maker.AddColumn(110, 110, 590, 3);
    maker.Description.Words.resize(wordsCount); // nobody has read them
    EXPECT_FALSE(isFalsePicture(maker, {100, 100, 600, 300}));
}

// All marks were read, or are rules.
TEST(FalsePicturesExpert, DropsWhatHoldsOnlyReadText) {
    const Kst::CRect place(100, 100, 700, 400);
    for (const bool isRead : {true, false}) {
        Support::CPageMaker maker;
        maker.AddGrid({100, 400, 697}, {100, 250, 397});
        maker.AddLine(150, 200, u"Name");
        maker.AddLine(450, 200, u"Street");
        if (!isRead)
            maker.Description.Words.pop_back();
        EXPECT_EQ(!isFalsePicture(maker, place), !isRead);
    }
    Support::CPageMaker maker;
    maker.AddGrid({100, 400, 697}, {100, 250, 397});
    EXPECT_FALSE(isFalsePicture(maker, place));
}

// A frame of dashes is a mark.
TEST(FalsePicturesExpert, DropsDashedFramesWithReadText) {
    const Kst::CRect place(100, 100, 706, 406);
    const struct {
        Kst::CRect Mark;
        bool IsKept;
    } cases[] = {{{}, false}, {{600, 300, 629, 329}, false}, {{600, 300, 632, 332}, true}};
    for (const auto& test : cases) {
        for (const bool isChart : {false, true}) {
            Support::CPageMaker maker;
            for (int i = 0; i < 600; i += 12) {
                for (const int y : {place.Top, place.Bottom - 3})
                    maker.AddBlackRect({place.Left + i, y, place.Left + i + 6, y + 3});
            }
            for (int i = 0; i < 300; i += 12) {
                for (const int x : {place.Left, place.Right - 3})
                    maker.AddBlackRect({x, place.Top + i, x + 3, place.Top + i + 6});
            }
            maker.AddLine(150, 180, u"Contents of the page");
            maker.AddHorzRule(150, 200, 650);
            maker.AddLine(150, 250, u"Introduction");
            maker.AddBlackRect(test.Mark);
            const Kst::CPtr<Image::IRegion> region = CreateRegion(place);
            const Kst::CPtr<CFoundBlock> block = isChart
                ? Kst::CPtr<CFoundBlock>(new CFoundChartBlock(new CGraphicChart, region.Ptr()))
                : Kst::CPtr<CFoundBlock>(new CFoundPictureBlock(region.Ptr(), CFoundPictureBlock::PictureKind));
            EXPECT_EQ(!isFalse(maker, *block), test.IsKept) << &test - cases << isChart;
        }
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
        for (int i = 0; i < 4; i++) {
            addUnreadLine(maker, 120, 150 + 60 * i, u"B");
            if (i < test.LinesCount)
                maker.AddLine(170, 150 + 60 * i, u"Next section");
        }
        if (test.HasDrawing)
            addSign(maker, {500, 120, 600, 330});
        const Kst::CPtr<Image::IRegion> region = CreateRegion(Kst::CRect(100, 100, 620, 350));
        const Kst::CPtr<CFoundBlock> block = test.IsChart
            ? Kst::CPtr<CFoundBlock>(new CFoundChartBlock(new CGraphicChart, region.Ptr()))
            : Kst::CPtr<CFoundBlock>(new CFoundPictureBlock(region.Ptr(), CFoundPictureBlock::PictureKind));
        EXPECT_EQ(!isFalse(maker, *block), test.IsKept) << &test - cases;
    }
}

// With the signs that lead to the pages before and behind, and a dotted line above.
TEST(FalsePicturesExpert, DropsTheSignOfAMenu) {
    const struct {
        int BarsCount;
        int BarHeight;
        int Shift; // of the bars against each other
        bool IsKept;
    } cases[] = {{3, 8, 0, false}, {4, 8, 0, true}, {3, 18, 0, true}, {3, 8, 45, true}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect sign;
        for (int i = 0; i < test.BarsCount; i++) {
            const int left = 100 + i * test.Shift;
            sign.UnionRect(maker.AddBlackRect({left, 100 + 25 * i, left + 80, 100 + 25 * i + test.BarHeight}));
        }
        EXPECT_EQ(!isFalsePicture(maker, sign), test.IsKept) << &test - cases;
    }
}

TEST(FalsePicturesExpert, DropsTheFootOfAPageThatLookedLikeAChart) {
    for (const int wordsCount : {6, 5}) {
        Support::CPageMaker maker;
        addSign(maker, {100, 100, 180, 150});
        addSign(maker, {1320, 100, 1400, 150});
        for (int i = 0; i < wordsCount; i++)
            maker.AddLine(100 + 200 * i, 220, u"Chapter");
        const Kst::CPtr<CFoundBlock> chart =
            new CFoundChartBlock(new CGraphicChart, CreateRegion(Kst::CRect(90, 90, 1410, 250)).Ptr());
        EXPECT_EQ(isFalse(maker, *chart), wordsCount == 6);
    }
}

// A sign stands over the bar with the title of a note.
TEST(FalsePicturesExpert, DropsTheTitleOfANoteWithItsSign) {
    for (const int signWidth : {100, 400}) {
        Support::CPageMaker maker;
        maker.AddBlackRect({10, 130, 50, 180});
        maker.AddBlackRect({50 + signWidth, 130, 1590, 180});
        maker.AddBlackRect({50, 100, 50 + signWidth, 105});
        maker.AddBlackRect({50, 205, 50 + signWidth, 210});
        EXPECT_EQ(isFalsePicture(maker, {10, 100, 1590, 210}), signWidth == 100);
    }
}

TEST(FalsePicturesExpert, KeepsPicturesOfTheDocument) {
    const Kst::CPtr<Sidelo::IDocumentImage> image = new Support::CFakeDocumentImage;
    EXPECT_FALSE(isFalsePicture(Support::CPageMaker(), {100, 100, 600, 150}, image.Ptr()));
    EXPECT_TRUE(isFalsePicture(Support::CPageMaker(), {100, 100, 600, 150}));
}
