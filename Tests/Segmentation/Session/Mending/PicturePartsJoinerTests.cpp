#include "FoundLayout/FoundMarkBlocks.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/PicturePartsJoiner.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <RectTools.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

Kst::CPtr<CFoundPictureBlock> createPicture(const Kst::CRect& rect) {
    return new CFoundPictureBlock(CreateRegion(rect).Ptr(), CFoundPictureBlock::PictureKind);
}

}

TEST(PicturePartsJoiner, JoinsWhatStandsCloserThanTwoPictures) {
    enum TBetween { Nothing, Rule, RuleBeside, RuleOfWindow, Text, DarkGround };
    const struct {
        std::vector<Kst::CRect> Pictures;
        bool ArePhotos;
        TBetween Between;
        int PicturesCount;
        int LineLength = 400; // in the first picture
    } cases[] = {
        {{{100, 100, 500, 200}, {100, 260, 400, 400}, {100, 440, 500, 600}}, false, Nothing, 1}, // the rows of a window
        {{{100, 100, 500, 200}, {100, 265, 400, 400}}, false, Nothing, 2},
        {{{100, 100, 700, 200}, {150, 500, 400, 600}}, false, Nothing, 1}, // title and buttons of a window
        {{{100, 100, 700, 200}, {150, 505, 400, 600}}, false, Nothing, 2},
        {{{100, 100, 900, 449}, {100, 600, 900, 950}}, false, Nothing, 1, 800},
        {{{100, 100, 900, 450}, {100, 600, 900, 950}}, false, Nothing, 2, 800}, // two windows
        {{{100, 100, 700, 200}, {150, 500, 400, 600}}, false, Nothing, 2, 290}, // letters without a frame
        {{{100, 100, 695, 200}, {150, 400, 400, 500}}, false, Nothing, 2}, // too narrow for one
        {{{100, 100, 700, 200}, {67, 400, 400, 500}}, false, Nothing, 1},
        {{{100, 100, 700, 200}, {66, 400, 400, 500}}, false, Nothing, 2}, // sticks out of it
        {{{100, 100, 700, 200}, {150, 400, 400, 500}}, false, Text, 2},
        {{{100, 100, 500, 200}, {400, 240, 700, 400}}, false, Nothing, 2}, // a third in common
        {{{100, 100, 500, 500}, {530, 100, 930, 500}}, false, Nothing, 1},
        {{{100, 100, 160, 200}, {210, 100, 270, 200}}, false, Nothing, 1},
        {{{100, 100, 160, 200}, {211, 100, 271, 200}}, false, Nothing, 2}, // signs that stand for themselves
        {{{100, 100, 900, 300}, {150, 340, 400, 600}, {500, 330, 800, 650}}, false, Nothing,
            1}, // each in the others' way
        {{{100, 100, 500, 500}, {100, 554, 500, 954}}, false, Nothing, 1},
        {{{100, 100, 500, 500}, {100, 555, 500, 955}}, false, Nothing, 2}, // two large ones
        {{{100, 100, 500, 500}, {530, 100, 930, 500}}, true, Nothing, 2},
        {{{100, 100, 500, 500}, {300, 100, 700, 500}}, true, Nothing, 2}, // half of it in common
        {{{100, 100, 500, 500}, {299, 100, 699, 500}}, true, Nothing, 1},
        {{{100, 100, 500, 200}, {100, 240, 400, 400}}, false, Rule, 2},
        {{{100, 100, 500, 200}, {300, 240, 700, 400}}, false, Rule, 2},
        {{{100, 100, 500, 200}, {300, 240, 700, 400}}, false, RuleBeside, 1}, // of another part
        {{{100, 100, 500, 200}, {100, 240, 400, 400}}, false, RuleOfWindow, 1},
        {{{100, 100, 500, 400}, {150, 504, 400, 587}}, false, Nothing, 1}, // a label
        {{{100, 100, 500, 400}, {150, 505, 400, 587}}, false, Nothing, 2},
        {{{100, 100, 500, 400}, {150, 504, 400, 588}}, false, Nothing, 2}, // too high
        {{{100, 100, 500, 400}, {99, 504, 400, 587}}, false, Nothing, 2}, // stands out
        {{{100, 100, 500, 200}, {100, 300, 400, 400}}, false, DarkGround, 1},
        {{{100, 100, 500, 200}, {100, 301, 400, 400}}, false, DarkGround, 2},
        {{{100, 100, 500, 200}, {100, 240, 400, 400}}, false, Text, 2},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        CFoundPictures pictures;
        Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
        for (const Kst::CRect& picture : test.Pictures) {
            if (test.ArePhotos)
                maker.AddBlackRect(picture);
            pictures.Add(createPicture(picture));
        }
        maker.AddHorzRule(100, 100, std::min(100 + test.LineLength, test.Pictures[0].Right));
        if (test.Between == Rule)
            maker.AddHorzRule(50, 220, 500);
        if (test.Between == RuleOfWindow)
            maker.AddHorzRule(100, 220, 500);
        if (test.Between == RuleBeside)
            maker.AddHorzRule(550, 150, 700);
        if (test.Between == DarkGround) {
            maker.AddDarkArea({50, 50, 1500, 1000});
            maker.AddLine(100, 900, u"Light text");
        }
        if (test.Between == Text)
            others.Add(new CFoundTextBlock(CreateRegion(Kst::CRect(100, 210, 300, 230)).Ptr()));
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, others);
        EXPECT_EQ(pictures.Size(), test.PicturesCount) << &test - cases;
    }
}

TEST(PicturePartsJoiner, KeepsTheImagesOfTheDocument) {
    Support::CPageMaker maker;
    const Kst::CPtr<Sidelo::IDocumentImage> images[] = {
        new Support::CFakeDocumentImage, new Support::CFakeDocumentImage};
    CFoundPictures pictures;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
    for (int i = 0; i < 2; i++) {
        const Kst::CPtr<CFoundPictureBlock> picture =
            new CFoundPictureBlock(CreateRegion(Kst::CRect(100, 100 + 150 * i, 500, 200 + 150 * i)).Ptr(), 0);
        picture->AddDocumentImage(images[i].Ptr());
        pictures.Add(picture);
    }
    CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, others);
    ASSERT_EQ(pictures.Size(), 1);
    const auto& shown = pictures[0]->GetDocumentImages();
    EXPECT_TRUE(shown.Has(images[0].Ptr()) && shown.Has(images[1].Ptr()));
}

TEST(PicturePartsJoiner, ReachesAsFarAsTheDrawing) {
    const Kst::CRect picture(400, 400, 600, 600);
    enum TAround { Mark, Line, Frame, Axes };
    const struct {
        TAround Around;
        Kst::CRect Place;
        bool HasText;
        Kst::CRect Whole;
    } cases[] = {
        {Mark, {420, 650, 560, 700}, false, {400, 400, 600, 700}}, // ink that nobody has read
        {Mark, {420, 650, 560, 700}, true, picture},
        {Mark, {420, 705, 560, 755}, false, picture},
        {Mark, {615, 480, 645, 500}, false, {400, 400, 645, 600}}, // a letter
        {Mark, {616, 480, 646, 500}, false, picture},
        {Mark, {602, 480, 614, 490}, false, {400, 400, 614, 600}},
        {Mark, {602, 480, 613, 490}, false, picture}, // a speck
        {Line, {500, 500, 900, 503}, false, {400, 400, 900, 600}}, // runs into the drawing
        {Line, {500, 500, 900, 503}, true, picture},
        {Line, {700, 500, 900, 503}, false, picture},
        {Line, {400, 336, 600, 339}, false, {400, 336, 600, 600}}, // a stroke
        {Line, {400, 334, 600, 337}, false, picture},
        {Line, {399, 336, 600, 339}, false, picture}, // longer than the drawing
        {Frame, {350, 300, 700, 700}, false, {350, 300, 700, 700}},
        {Frame, {350, 300, 700, 700}, true, picture},
        {Frame, {300, 200, 900, 700}, false, picture}, // of a page
        {Axes, {350, 300, 750, 700}, false, {350, 300, 750, 700}},
        {Axes, {350, 300, 750, 700}, true, picture},
        {Axes, {350, 300, 752, 700}, false, picture},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect& place = test.Place;
        if (test.Around == Mark)
            maker.AddBlackRect(place);
        if (test.Around == Line)
            maker.AddHorzRule(place.Left, place.Top, place.Right);
        if (test.Around == Axes) {
            maker.AddVertRule(place.Left, place.Top, place.Bottom);
            maker.AddHorzRule(place.Left, place.Bottom - 3, place.Right);
        }
        if (test.Around == Frame) {
            for (const int y : {place.Top, place.Bottom - 3})
                maker.AddHorzRule(place.Left, y, place.Right);
            for (const int x : {place.Left, place.Right - 3})
                maker.AddVertRule(x, place.Top, place.Bottom);
        }
        CFoundPictures pictures;
        Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
        pictures.Add(createPicture(picture));
        if (test.HasText) {
            const Kst::CRect text(place.Right - 40, place.Bottom - 40, place.Right - 10, place.Bottom - 10);
            others.Add(new CFoundTextBlock(CreateRegion(text).Ptr()));
        }
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, others);
        EXPECT_EQ(pictures[0]->GetRect(), CSRect(test.Whole)) << &test - cases;
    }
}

// A light field lies so near to the edge that the ground above it looks like a rule.
TEST(PicturePartsJoiner, EndsBeforeTheEdgeOfDarkGround) {
    for (const bool hasGround : {true, false}) {
        Support::CPageMaker maker;
        maker.AddBlackRect({100, 100, 1000, 112});
        if (hasGround) {
            maker.AddBlackRect({100, 112, 130, 200});
            maker.AddBlackRect({970, 112, 1000, 200});
            maker.AddDarkArea({100, 200, 1000, 900});
            maker.AddColumn(120, 300, 980, 8);
        }
        CFoundPictures pictures;
        pictures.Add(createPicture({130, 110, 970, 200}));
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures[0]->GetRect().Width(), hasGround ? 840 : 900);
    }
}

TEST(PicturePartsJoiner, TakesDrawingsInARowForOneFigure) {
    const struct {
        Kst::CRect Second;
        int PicturesCount;
        std::vector<int> TextStarts = {}; // below
        bool ArePhotos = false;
        Kst::CRect Legend = {};
    } cases[] = {
        {{591, 100, 991, 500}, 1},
        {{592, 100, 992, 500}, 2},
        {{580, 200, 980, 500}, 1},
        {{580, 201, 980, 500}, 2},
        {{580, 100, 980, 500}, 1, {150, 270, 390, 510, 630, 750}}, // a common caption
        {{580, 100, 980, 500}, 2, {150, 750}},
        {{580, 100, 980, 500}, 2, {150, 430, 750}}, // wider than its drawing
        {{580, 100, 980, 500}, 2, {}, true},
        {{700, 100, 1100, 500}, 1, {}, false, {590, 200, 610, 204}},
        {{700, 100, 1100, 500}, 2, {}, false, {590, 510, 610, 514}},
    };
    for (const auto& test : cases) {
        const Kst::CRect first(100, 100, 500, 500);
        Support::CPageMaker maker;
        CFoundPictures pictures;
        for (const Kst::CRect& picture : {first, test.Second}) {
            if (test.ArePhotos)
                maker.AddBlackRect(picture);
            pictures.Add(createPicture(picture));
        }
        if (!test.Legend.IsEmpty())
            maker.AddBlackRect(test.Legend);
        for (const int start : test.TextStarts)
            maker.AddLine(start, 550, u"Figure");
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures.Size(), test.PicturesCount) << &test - cases;
    }
}

// The sky in them is white.
TEST(PicturePartsJoiner, KeepsLightPhotosOfDifferentHeightsApart) {
    const struct {
        int Shade;
        int Top;
        int PicturesCount;
    } cases[] = {{140, 121, 2}, {140, 120, 1}, {120, 121, 1}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        CFoundPictures pictures;
        for (const Kst::CRect& photo : {Kst::CRect(100, 100, 500, 500), Kst::CRect(580, test.Top, 980, 500)}) {
            maker.AddBlackRect({photo.Left, photo.Bottom - test.Shade, photo.Right, photo.Bottom});
            pictures.Add(createPicture(photo));
        }
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures.Size(), test.PicturesCount) << test.Shade << " " << test.Top;
    }
}

// As in the picture of a dialog, whose texts may stand far apart in a row. Signs that are higher than letters stand for
// themselves.
TEST(PicturePartsJoiner, JoinsThePartsOfAWriting) {
    const struct {
        int GapX;
        int GapY;
        int PartsCount;
        int LetterHeight = 58;
        int LettersCount = 4; // in the second one
    } cases[] = {
        {-1, 175, 1}, {-1, 176, 2}, {-1, 175, 2, 59}, {900, -1, 1}, {901, -1, 2}, {900, -1, 2, 59},
        {300, -1, 2, 58, 3}, // a sign, unless it was found as a picture
    };
    for (const bool isFound : {true, false}) { // or just letters
        for (const auto& test : cases) {
            Support::CPageMaker maker;
            const auto addWord = [&](int left, int top, int lettersCount) {
                Kst::CRect word;
                for (int i = 0; i < lettersCount; i++)
                    word.UnionRect(
                        maker.AddBlackRect({left + 40 * i, top, left + 40 * i + 30, top + test.LetterHeight}));
                return word;
            };
            const Kst::CRect first = addWord(100, 100, 8);
            const Kst::CRect second = addWord(test.GapX == -1 ? first.Left : first.Right + test.GapX,
                test.GapY == -1 ? first.Top : first.Bottom + test.GapY, test.LettersCount);
            CFoundPictures pictures = {createPicture(first)};
            if (isFound)
                pictures.Add(createPicture(second));
            CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
            EXPECT_EQ(pictures[0]->GetRect().IncludesRect(CSRect(second)),
                test.PartsCount == 1 || (isFound && test.LettersCount == 3))
                << &test - cases << isFound;
        }
    }
}

// What is written in them may be all that is drawn.
TEST(PicturePartsJoiner, TellsChartsInTheirFramesFromWriting) {
    enum TLines { None, AboveAndBelow, Beside, AboveAndBeside };
    for (const TLines lines : {None, AboveAndBelow, Beside, AboveAndBeside}) {
        Support::CPageMaker maker;
        CFoundPictures pictures;
        for (const int left : {100, 700}) {
            const Kst::CRect chart(left, 100, left + 300, 300);
            for (int i = 0; i < 4; i++)
                maker.AddBlackRect({left + 60 + 40 * i, 180, left + 90 + 40 * i, 220});
            if (lines == AboveAndBelow || lines == AboveAndBeside)
                maker.AddHorzRule(chart.Left, chart.Top, chart.Right);
            if (lines == AboveAndBelow)
                maker.AddHorzRule(chart.Left, chart.Bottom - 3, chart.Right);
            if (lines == Beside || lines == AboveAndBeside)
                maker.AddVertRule(chart.Left, chart.Top, chart.Bottom);
            if (lines == Beside)
                maker.AddVertRule(chart.Right - 3, chart.Top, chart.Bottom);
            pictures.Add(createPicture(chart));
        }
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures.Size(), lines == AboveAndBelow || lines == Beside ? 2 : 1) << lines;
    }
}

TEST(PicturePartsJoiner, TakesNoRowOfDotsForAPart) {
    for (const int dotsCount : {14, 16}) {
        const Kst::CRect picture(400, 400, 600, 600);
        Support::CPageMaker maker;
        for (int i = 0; i < dotsCount; i++)
            maker.AddBlackRect({400 + 14 * i, 620, 410 + 14 * i, 630});
        CFoundPictures pictures = {createPicture(picture)};
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures[0]->GetRect().Bottom, dotsCount == 14 ? 630 : 600);
    }
}

// The second one reaches the first by a mark that is too small to reach it by itself.
TEST(PicturePartsJoiner, JoinsWhatHasComeNear) {
    for (const bool hasMark : {false, true}) {
        Support::CPageMaker maker;
        if (hasMark)
            maker.AddBlackRect({240, 200, 280, 230});
        CFoundPictures pictures = {createPicture({100, 100, 200, 400}), createPicture({300, 100, 500, 400})};
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures.Size(), hasMark ? 1 : 2);
    }
}

// Each of two charts has its title above, which stands within reach of the one before.
TEST(PicturePartsJoiner, GivesLabelsToTheNearestDrawing) {
    Support::CPageMaker maker;
    CFoundPictures pictures;
    Kst::CArray<CSRect> charts;
    for (const int top : {100, 660}) {
        const Kst::CRect title = maker.AddBlackRect({300, top, 700, top + 30});
        const Kst::CRect chart = maker.AddGrid({100, 900}, {top + 50, top + 470});
        pictures.Add(createPicture(title));
        pictures.Add(createPicture(chart));
        charts.Add(UniteRects(CSRect(title), CSRect(chart)));
    }
    CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
    ASSERT_EQ(pictures.Size(), 2);
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(pictures[i]->GetRect(), charts[i]);
}

// A title bar has a frame, too, but is low.
TEST(PicturePartsJoiner, SeesWhereAWindowEnds) {
    for (const int height : {147, 150}) {
        Support::CPageMaker maker;
        CFoundPictures pictures;
        pictures.Add(createPicture(maker.AddGrid({100, 897}, {100, 97 + height})));
        pictures.Add(createPicture({100, 400, 900, 550}));
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures.Size(), height == 150 ? 2 : 1);
    }
}

TEST(PicturePartsJoiner, SeesNoObstacleInACheckBox) {
    const Kst::CRect first(100, 100, 500, 200);
    const Kst::CRect second(100, 240, 400, 400);
    const Kst::CPtr<Image::IRegion> between = CreateRegion(Kst::CRect(420, 300, 450, 330));
    const Kst::CPtr<const CFoundBlock> checkmark = new CFoundCheckmarkBlock(new CCheckmark, between.Ptr(), false);
    const Kst::CPtr<const CFoundBlock> text = new CFoundTextBlock(between.Ptr());
    for (const Kst::CPtr<const CFoundBlock>& block : {checkmark, text}) {
        CFoundPictures pictures = {createPicture(first), createPicture(second)};
        CPicturePartsJoiner(Support::CPageMaker().Build().Ptr()).Join(pictures, {block});
        EXPECT_EQ(pictures.Size(), block->GetType() == FBT_Checkmark ? 1 : 2);
    }
}

// The dark ground goes around a light sheet, so that it is no zone.
TEST(PicturePartsJoiner, JoinsTheLightPartsOfAPhotoBesideASheet) {
    for (const int gap : {100, 130}) {
        Support::CPageMaker maker;
        maker.AddDarkArea({50, 50, 600, 1150});
        for (const Kst::CRect& side :
            {Kst::CRect(600, 50, 1550, 70), Kst::CRect(600, 1130, 1550, 1150), Kst::CRect(1530, 70, 1550, 1130)})
            maker.AddBlackRect(side);
        maker.AddLine(100, 1100, u"Light text");
        const Kst::CRect text = maker.AddColumn(700, 200, 1400, 8);
        maker.TextSize = 150;
        const Kst::CRect first = maker.AddLine(150, 350, u"B");
        const Kst::CRect second = maker.AddLine(150, first.Bottom + gap + first.Height(), u"B");
        for (int i = 0; i < 2; i++)
            maker.Description.Words.pop_back();
        CFoundPictures pictures;
        Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
        for (const Kst::CRect& part : {first, second})
            pictures.Add(createPicture(part));
        others.Add(new CFoundTextBlock(CreateRegion(text).Ptr()));
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, others);
        EXPECT_EQ(pictures.Size(), gap == 100 ? 1 : 2);
    }
}

// With signs in its upper corners, which move and enlarge it.
TEST(PicturePartsJoiner, JoinsADrawingWithItsTools) {
    const CSRect drawing(100, 600, 1300, 700);
    const struct {
        CSRect First;
        CSRect Second;
        bool HasText;
        bool IsJoined;
    } cases[] = {
        {{59, 200, 259, 400}, {1240, 241, 1341, 300}, false, true},
        {{59, 200, 259, 400}, {1240, 241, 1341, 300}, true, false},
        {{58, 200, 258, 400}, {1240, 241, 1341, 300}, false, false},
        {{59, 200, 259, 400}, {1240, 241, 1342, 300}, false, false},
        {{59, 200, 259, 400}, {1240, 242, 1341, 300}, false, false},
        {{59, 200, 260, 400}, {1240, 241, 1341, 300}, false, false}, // too large for a tool
        {{59, 820, 259, 1020}, {1240, 820, 1341, 900}, false, false}, // below
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        CFoundPictures pictures;
        for (const CSRect& picture : {test.First, test.Second, drawing})
            pictures.Add(createPicture(picture));
        Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
        if (test.HasText)
            others.Add(new CFoundTextBlock(CreateRegion(Kst::CRect(500, 450, 900, 480)).Ptr()));
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, others);
        EXPECT_EQ(pictures.Size(), test.IsJoined ? 1 : 3) << &test - cases;
    }
}

// In letters larger than those of a text, in the middle below the sign.
TEST(PicturePartsJoiner, JoinsASignWithItsName) {
    const struct {
        int SignLeft;
        int Gap;
        int LetterHeight;
        int LettersCount;
        bool IsJoined;
    } cases[] = {
        {240, 70, 140, 4, true}, {240, 71, 140, 4, false}, {282, 70, 140, 4, true}, {284, 70, 140, 4, false},
        {170, 70, 140, 3, false}, {98, 70, 140, 4, false}, // stands out
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect sign = maker.AddBlackRect({test.SignLeft, 100, test.SignLeft + 140, 240});
        Kst::CRect name;
        for (int i = 0; i < test.LettersCount; i++) {
            const int left = 100 + 110 * i;
            name.UnionRect(maker.AddBlackRect({left, 240 + test.Gap, left + 90, 240 + test.Gap + test.LetterHeight}));
        }
        CFoundPictures pictures = {createPicture(sign), createPicture(name)};
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures.Size(), test.IsJoined ? 1 : 2) << &test - cases;
    }
}

// Nothing is drawn between the title of a window and its buttons.
TEST(PicturePartsJoiner, FindsTheEndOfAWindowInItsButtons) {
    const struct {
        int CrossPlace;
        int DashHeight;
        bool HasText;
        bool IsFound;
    } cases[] = {
        {1400, 4, false, true},
        {1425, 4, false, true},
        {1426, 4, false, false}, // at other distances
        {1400, 9, false, false},
        {1400, 4, true, false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddBlackRect({1200, 116, 1232, 116 + test.DashHeight});
        maker.AddBlackRect({1300, 100, 1332, 132});
        const CSRect cross(maker.AddBlackRect({test.CrossPlace, 100, test.CrossPlace + 32, 132}));
        const CSRect menu(100, 100, 400, 400);
        CFoundPictures pictures = {createPicture(menu)};
        Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
        if (test.HasText)
            others.Add(new CFoundTextBlock(CreateRegion(Kst::CRect(600, 200, 900, 230)).Ptr()));
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, others);
        EXPECT_EQ(pictures[0]->GetRect(), test.IsFound ? UniteRects(menu, cross) : menu) << &test - cases;
    }
}

// Which may stand farther from it than the parts of a drawing.
TEST(PicturePartsJoiner, JoinsASignWithTheNameBehindIt) {
    const struct {
        int Gap;
        int SignTop;
        int LettersCount;
        bool IsJoined;
    } cases[] = {
        {150, 100, 5, true}, {151, 100, 5, false}, {150, 140, 5, true}, {150, 141, 5, false},
        {150, 100, 3, false}, // three signs
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect sign = maker.AddBlackRect({100, test.SignTop, 300, test.SignTop + 200});
        Kst::CRect name;
        for (int i = 0; i < test.LettersCount; i++) {
            const int left = sign.Right + test.Gap + 150 * i;
            name.UnionRect(maker.AddBlackRect({left, 100, left + 110, 300}));
        }
        CFoundPictures pictures = {createPicture(sign), createPicture(name)};
        CPicturePartsJoiner(maker.Build().Ptr()).Join(pictures, {});
        EXPECT_EQ(pictures.Size(), test.IsJoined ? 1 : 2) << &test - cases;
    }
}
