#include "Session/Mending/PictureSurroundings.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <PageObjectsSource.h>

using namespace Folian;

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
