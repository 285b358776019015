#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/PicturePartsJoiner.h"
#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RectTools.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

Kst::CPtr<CFoundPictureBlock> createPicture(const Kst::CRect& rect) {
    return new CFoundPictureBlock(CreateRegion(rect).Ptr(), Scrivo::PIK_Picture);
}

}

TEST(PicturePartsJoiner, JoinsWhatStandsCloserThanTwoPictures) {
    const struct {
        std::vector<Kst::CRect> Pictures;
        bool ArePhotos;
        bool HasTextBetween;
        int PicturesCount;
    } cases[] = {
        {{{100, 100, 500, 200}, {100, 245, 400, 400}, {100, 440, 500, 600}}, false, false, 1}, // the rows of a window
        {{{100, 100, 500, 200}, {100, 246, 400, 400}}, false, false, 2},
        {{{100, 100, 500, 200}, {100, 240, 400, 400}}, false, true, 2},
        {{{100, 100, 500, 200}, {400, 240, 700, 400}}, false, false, 2}, // a third in common
        {{{100, 100, 500, 500}, {530, 100, 930, 500}}, false, false, 1},
        {{{100, 100, 160, 180}, {200, 100, 260, 180}}, false, false, 1},
        {{{100, 100, 160, 180}, {201, 100, 261, 180}}, false, false, 2}, // signs that stand for themselves
        {{{100, 100, 900, 300}, {150, 340, 400, 600}, {500, 330, 800, 650}}, false, false,
            1}, // each in the others' way
        {{{100, 100, 500, 500}, {530, 100, 930, 500}}, true, false, 2},
        {{{100, 100, 500, 500}, {300, 100, 700, 500}}, true, false, 2}, // half of it in common
        {{{100, 100, 500, 500}, {299, 100, 699, 500}}, true, false, 1},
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
        if (test.HasTextBetween)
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
        const Kst::CPtr<CFoundPictureBlock> picture = new CFoundPictureBlock(
            CreateRegion(Kst::CRect(100, 100 + 140 * i, 500, 200 + 140 * i)).Ptr(), Scrivo::PIK_Picture);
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
        {Mark, {420, 645, 560, 695}, false, {400, 400, 600, 695}}, // ink that nobody has read
        {Mark, {420, 645, 560, 695}, true, picture},
        {Mark, {420, 646, 560, 696}, false, picture},
        {Mark, {615, 480, 645, 500}, false, {400, 400, 645, 600}}, // a letter
        {Mark, {616, 480, 646, 500}, false, picture},
        {Mark, {602, 480, 614, 490}, false, {400, 400, 614, 600}},
        {Mark, {602, 480, 613, 490}, false, picture}, // a speck
        {Line, {500, 500, 900, 503}, false, {400, 400, 900, 600}}, // runs into the drawing
        {Line, {500, 500, 900, 503}, true, picture},
        {Line, {700, 500, 900, 503}, false, picture},
        {Line, {400, 353, 600, 356}, false, {400, 353, 600, 600}}, // a stroke
        {Line, {400, 352, 600, 355}, false, picture},
        {Line, {399, 353, 600, 356}, false, picture}, // longer than the drawing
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
