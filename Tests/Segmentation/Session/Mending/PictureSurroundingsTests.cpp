#include "Session/Mending/PictureSurroundings.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <vector>

using namespace Folian;

TEST(PictureSurroundings, LeavesTheTextAroundADrawingOut) {
    const CSRect drawing(600, 500, 900, 800);
    const struct {
        std::vector<Kst::CPoint> TextStarts;
        CSRect Picture;
        CSRect Expected;
        bool HasPageRule = false;
    } cases[] = {
        {{{975, 650}}, {600, 500, 1190, 800}, drawing},
        {{{974, 650}}, {600, 500, 1190, 800}, {600, 500, 1190, 800}}, // a label
        {{{100, 650}}, {100, 500, 900, 800}, drawing},
        {{{650, 425}}, {600, 400, 900, 800}, drawing},
        {{{650, 426}}, {600, 400, 900, 800}, {600, 400, 900, 800}},
        {{{650, 895}}, {600, 500, 900, 900}, drawing},
        {{{650, 894}}, {600, 500, 900, 900}, {600, 500, 900, 900}},
        {{{650, 425}, {650, 895}, {974, 650}}, {600, 400, 1190, 900}, {600, 500, 1190, 800}},
        {{{920, 650}}, {580, 480, 1200, 820}, {580, 480, 1200, 820}},
        {{{920, 650}}, {580, 480, 1201, 820}, drawing}, // the room of a line of text
        {{{920, 650}}, {580, 480, 1201, 820}, drawing, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddBlackRect({600, 500, 900, 600});
        maker.AddBlackRect({600, 700, 900, 800});
        for (const Kst::CPoint& start : test.TextStarts)
            maker.AddLine(start.X, start.Y, u"name near us");
        if (test.HasPageRule)
            maker.AddHorzRule(100, 810, 1500);
        EXPECT_EQ(CutTextOff(test.Picture, *maker.Build()->GetExtractedObjects()), test.Expected) << &test - cases;
    }
}

// Its own labels were not read.
TEST(PictureSurroundings, LeavesReadTextOutOfPicturesWithUnreadLabels) {
    const struct {
        const char16_t* Label;
        Kst::CPoint TextStart;
        bool IsLabelRead;
        bool IsCut;
    } cases[] = {
        {u"acme", {200, 490}, false, true}, {u"acm", {200, 490}, false, false}, {u"acme", {200, 490}, true, false},
        {u"acme", {650, 650}, false, false}, // in the drawing
    };
    for (const auto& test : cases) {
        const CSRect drawing(600, 500, 900, 800);
        const CSRect picture(200, 450, 900, 800);
        Support::CPageMaker maker;
        maker.AddBlackRect({600, 500, 900, 540});
        maker.AddBlackRect({600, 760, 900, 800});
        maker.AddLine(700, 700, test.Label);
        if (!test.IsLabelRead)
            maker.Description.Words.clear();
        maker.AddLine(test.TextStart.X, test.TextStart.Y, u"name");
        const CSRect rest = CutForeignTextOff(picture, *maker.Build()->GetExtractedObjects());
        EXPECT_EQ(rest, test.IsCut ? drawing : picture) << &test - cases;
    }
}

// The name beside a logo, or below it, may be a link.
TEST(PictureSurroundings, LeavesTheNameBesideALogoOut) {
    const struct {
        int LogoRight;
        int WordsCount;
        bool IsUnderlined;
        bool IsCut;
    } cases[] = {
        {900, 5, false, true}, {900, 6, false, false}, // the labels of a chart
        {900, 5, true, true}, {700, 5, false, false}, // two marks
    };
    for (const auto& test : cases) {
        const CSRect drawing(600, 300, 900, 600);
        const CSRect picture(100, 300, 900, 660);
        Support::CPageMaker maker;
        maker.AddBlackRect({600, 300, test.LogoRight, 450});
        maker.AddBlackRect({600, 300, 650, 600});
        if (test.LogoRight < drawing.Right)
            maker.AddBlackRect({850, 400, 900, 600});
        const Kst::CRect name = maker.AddLine(110, 590, u"name of it");
        if (test.IsUnderlined)
            maker.AddHorzRule(name.Left, 594, name.Right);
        maker.AddLine(110, 650, test.WordsCount == 5 ? u"at last" : u"at long last");
        const CSRect rest = CutForeignTextOff(picture, *maker.Build()->GetExtractedObjects());
        EXPECT_EQ(rest, test.IsCut ? drawing : picture) << &test - cases;
    }
}

TEST(PictureSurroundings, TakesNoRestOfALineForALogo) {
    for (const int size : {49, 50}) {
        const CSRect mark(600, 300, 600 + size, 300 + size);
        const CSRect picture(400, 300, 650, 350);
        Support::CPageMaker maker;
        maker.AddBlackRect(mark);
        maker.AddLine(410, 340, u"name");
        const CSRect rest = CutForeignTextOff(picture, *maker.Build()->GetExtractedObjects());
        EXPECT_EQ(rest, size == 50 ? mark : picture);
    }
}
