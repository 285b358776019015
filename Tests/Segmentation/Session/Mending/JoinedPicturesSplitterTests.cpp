#include "FoundLayout/FoundPictureBlock.h"
#include "Session/Mending/JoinedPicturesSplitter.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// The pictures that one becomes.
Kst::CArray<CSRect> split(const Support::CPageMaker& maker, const Kst::CRect& picture) {
    CFoundPictures pictures = {new CFoundPictureBlock(CreateRegion(picture).Ptr(), CFoundPictureBlock::PictureKind)};
    CJoinedPicturesSplitter(maker.Build().Ptr()).Split(pictures);
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<CFoundPictureBlock>& part : pictures)
        rects.Add(part->GetRect());
    return rects;
}

}

TEST(JoinedPicturesSplitter, CutsAtLinesOfText) {
    const Kst::CRect picture(100, 100, 700, 600);
    const Kst::CRect above(150, 100, 600, 250);
    const Kst::CRect below(100, 400, 700, 600);
    const struct {
        const char16_t* Text; // between the drawings
        Kst::CRect Below;
        bool HasLine; // from one drawing to the other
        std::vector<Kst::CRect> Parts;
        Kst::CPoint TextStart = {150, 320};
    } cases[] = {
        {u"A line of text", below, false, {above, below}}, {u"", below, false, {picture}},
        {u"Headline", below, false, {above, below}, {610, 260}}, // beside the foot of the first one
        {u"Headline", below, false, {picture}, {500, 255}}, // on it
        {u"As", below, false, {picture}}, // a label
        {u"A line of text", below, true, {picture}},
        {u"A line of text", {100, 555, 700, 600}, false, {picture}}, // may be text that nobody has read
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddBlackRect(above);
        maker.AddBlackRect(test.Below);
        if (test.HasLine)
            maker.AddVertRule(500, 240, 420);
        maker.AddLine(test.TextStart.X, test.TextStart.Y, test.Text);
        const Kst::CArray<CSRect> parts = split(maker, picture);
        ASSERT_EQ(parts.Size(), static_cast<int>(test.Parts.size())) << &test - cases;
        for (int i = 0; i < parts.Size(); i++)
            EXPECT_EQ(parts[i], CSRect(test.Parts[i])) << &test - cases;
    }
}

// It stands lower than the text, so that this is not between the drawings. A legend has its signs before the words.
TEST(JoinedPicturesSplitter, CutsAtALineThatEndsWithASign) {
    const struct {
        bool IsBehind;
        int SignHeight;
        int PartsCount;
    } cases[] = {{true, 40, 2}, {true, 70, 1}, {false, 40, 1}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect picture = maker.AddBlackRect({100, 100, 700, 240});
        const Kst::CRect text = maker.AddLine(150, 325, u"Headline");
        const int left = test.IsBehind ? text.Right + 10 : text.Left - 50;
        maker.AddBlackRect({left, 290, left + 40, 290 + test.SignHeight});
        picture.UnionRect(maker.AddBlackRect({100, 400, 700, 600}));
        EXPECT_EQ(split(maker, picture).Size(), test.PartsCount) << &test - cases;
    }
}

TEST(JoinedPicturesSplitter, LeavesLegendsToTheirCharts) {
    const Kst::CRect chart(100, 100, 700, 600);
    Support::CPageMaker maker;
    for (const int left : {100, 400}) {
        maker.AddBlackRect({left, 100, left + 30, 130});
        maker.AddLine(left + 40, 130, u"Villeneuve");
    }
    maker.AddBlackRect({100, 180, 700, 600});
    const Kst::CArray<CSRect> parts = split(maker, chart);
    ASSERT_EQ(parts.Size(), 1);
    EXPECT_EQ(parts[0], CSRect(chart));
}

TEST(JoinedPicturesSplitter, LeavesFieldsOut) {
    for (const bool hasFrame : {true, false}) {
        Support::CPageMaker maker;
        const Kst::CRect sign = maker.AddBlackRect({150, 100, 600, 250});
        maker.AddLine(150, 320, u"A line of text");
        const Kst::CRect letters = maker.AddBlackRect({110, 420, 300, 450});
        if (hasFrame)
            maker.AddGrid({100, 600}, {410, 460});
        const Kst::CArray<CSRect> parts = split(maker, Kst::CRect(100, 100, 700, 470));
        ASSERT_EQ(parts.Size(), 1);
        EXPECT_EQ(parts[0] == CSRect(sign), hasFrame);
        EXPECT_EQ(parts[0].IncludesRect(CSRect(letters)), !hasFrame);
    }
}

TEST(JoinedPicturesSplitter, PartsSigns) {
    const struct {
        Kst::CRect First;
        Kst::CRect Second;
        int PartsCount;
    } cases[] = {
        {{100, 100, 200, 200}, {245, 100, 345, 200}, 2}, // in a row
        {{100, 100, 200, 200}, {244, 100, 344, 200}, 1}, {{100, 100, 200, 200}, {100, 220, 200, 320}, 2}, // in a column
        {{100, 100, 200, 200}, {100, 219, 200, 319}, 1},
        {{100, 100, 350, 350}, {463, 100, 713, 350}, 2}, // as large as a sign may be
        {{100, 100, 351, 351}, {470, 100, 721, 351}, 1}, {{100, 100, 150, 150}, {245, 100, 295, 150}, 2},
        {{100, 100, 149, 149}, {245, 100, 294, 149}, 1}, // letters
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect picture = maker.AddBlackRect(test.First);
        picture.UnionRect(maker.AddBlackRect(test.Second));
        const Kst::CArray<CSRect> parts = split(maker, picture);
        EXPECT_EQ(parts.Size(), test.PartsCount) << &test - cases;
    }
}

TEST(JoinedPicturesSplitter, PartsSignsOfOneSize) {
    const struct {
        int SignsCount;
        int Width;
        int Gap;
        int PartsCount;
    } cases[] = {
        {3, 100, 10, 3},
        {3, 100, 9, 1},
        {2, 100, 10, 1},
        {3, 80, 10, 3},
        {3, 79, 10, 1}, // letters
        {3, 120, 10, 3},
        {3, 121, 10, 1},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect picture;
        for (int i = 0; i < test.SignsCount; i++) {
            const int left = 100 + i * (test.Width + test.Gap);
            picture.UnionRect(maker.AddBlackRect({left, 100, left + test.Width, 200}));
        }
        EXPECT_EQ(split(maker, picture).Size(), test.PartsCount) << &test - cases;
    }
}

TEST(JoinedPicturesSplitter, CutsAtAFrameThatTheyReachInto) {
    for (const int frameBottom : {695, 705}) {
        Support::CPageMaker maker;
        const Kst::CRect photo = maker.AddBlackRect({150, 100, 600, 350});
        const Kst::CRect sign = maker.AddBlackRect({150, 420, 250, 500});
        maker.AddGrid({100, 697}, {400, frameBottom});
        const Kst::CArray<CSRect> parts = split(maker, {100, 100, 700, 550});
        ASSERT_EQ(parts.Size(), frameBottom == 705 ? 2 : 1);
        EXPECT_EQ(parts[0] == CSRect(photo) && parts[parts.Size() - 1] == CSRect(sign), parts.Size() == 2);
    }
}

TEST(JoinedPicturesSplitter, PartsPhotosOfASheet) {
    const Kst::CRect first(100, 100, 500, 290);
    const Kst::CRect second(510, 100, 910, 290);
    const Kst::CRect third(100, 310, 500, 500);
    const struct {
        std::vector<Kst::CRect> Photos;
        int PartsCount;
    } cases[] = {
        {{first, second, third, {510, 310, 910, 500}}, 4},
        {{first, second, third, {510, 310, 910, 520}}, 1}, // higher
        {{first, second, third, {510, 310, 880, 500}}, 1}, // does not fill its place
        {{first, second, third}, 1},
        {{first, second}, 1},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect picture;
        for (const Kst::CRect& photo : test.Photos)
            picture.UnionRect(maker.AddBlackRect(photo));
        const Kst::CArray<CSRect> parts = split(maker, picture);
        EXPECT_EQ(parts.Size(), test.PartsCount) << &test - cases;
    }
}

// They fill their cells, below headings.
TEST(JoinedPicturesSplitter, FindsPhotosInTheCellsOfATable) {
    const struct {
        bool HasHeadings;
        bool HasRule; // between the photos
        Kst::CRect Second;
        int PicturesCount;
    } cases[] = {
        {true, true, {550, 200, 950, 580}, 2},
        {false, true, {550, 200, 950, 580}, 1}, // panes of a window
        {true, false, {550, 200, 950, 580}, 1},
        {true, true, {550, 200, 750, 580}, 1},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        if (test.HasRule)
            maker.AddGrid({100, 530, 997}, {100, 180, 597});
        else
            maker.AddGrid({100, 997}, {100, 180, 597});
        if (test.HasHeadings) {
            maker.AddLine(120, 150, u"Before");
            maker.AddLine(550, 150, u"Behind");
        }
        const Kst::CRect first = maker.AddBlackRect({120, 200, 520, 580});
        const Kst::CRect second = maker.AddBlackRect(test.Second);
        const Kst::CArray<CSRect> parts = split(maker, {100, 100, 1000, 600});
        ASSERT_EQ(parts.Size(), test.PicturesCount) << &test - cases;
        if (test.PicturesCount == 2) {
            EXPECT_EQ(parts[0], CSRect(first));
            EXPECT_EQ(parts[1], CSRect(second));
        }
    }
}

TEST(JoinedPicturesSplitter, PartsSignsThatStandBesideTheirText) {
    for (const int gap : {33, 32}) {
        for (const bool isListed : {true, false}) { // else the text runs on beside them
            Support::CPageMaker maker;
            Kst::CRect whole;
            for (int i = 0; i < 3; i++) {
                const int top = 100 + (100 + gap) * i;
                whole.UnionRect(maker.AddBlackRect({100, top, 400, top + 50}));
                maker.AddBlackRect({100, top + 50, 250, top + 100});
                whole.UnionRect({100, top, 400, top + 100});
                if (isListed) {
                    maker.AddLine(600, top + 60, u"Name of the sign");
                    maker.AddLine(600, top + 110, u"on two lines");
                }
            }
            if (!isListed)
                maker.AddColumn(600, 100, 1400, 8);
            EXPECT_EQ(split(maker, whole).Size(), isListed && gap == 33 ? 3 : 1) << gap;
        }
    }
}

// A stroke is no sign.
TEST(JoinedPicturesSplitter, KeepsALogoWithABarBesideTexts) {
    for (const int barHeight : {49, 50}) {
        Support::CPageMaker maker;
        Kst::CRect logo = maker.AddBlackRect({100, 100, 400, 100 + barHeight});
        for (const int top : {250, 400})
            logo.UnionRect(maker.AddBlackRect({100, top, 400, top + 60}));
        for (const int baseLine : {140, 290, 440})
            maker.AddLine(600, baseLine, u"Text beside it");
        EXPECT_EQ(split(maker, logo).Size(), barHeight == 49 ? 1 : 3);
    }
}

TEST(JoinedPicturesSplitter, KeepsBoxesWithArrowsBetween) {
    for (const bool hasArrows : {true, false}) {
        Support::CPageMaker maker;
        Kst::CRect chart;
        for (const int top : {100, 250, 400}) {
            chart.UnionRect(maker.AddBlackRect({100, top, 400, top + 60}));
            maker.AddLine(600, top + 40, u"Name of the sign");
        }
        if (hasArrows) {
            maker.AddVertRule(250, 160, 250);
            maker.AddVertRule(250, 310, 400);
        }
        EXPECT_EQ(split(maker, chart).Size(), hasArrows ? 1 : 3);
    }
}

// A letter may have two parts, which stand closer.
TEST(JoinedPicturesSplitter, PartsSquareSignsInARowOfAList) {
    for (const int gap : {6, 5}) {
        Support::CPageMaker maker;
        Kst::CRect whole = maker.AddBlackRect({100, 100, 160, 160});
        maker.AddBlackRect({160 + gap, 100, 220 + gap, 160});
        for (const int top : {233, 366})
            whole.UnionRect(maker.AddBlackRect({100, top, 400, top + 60}));
        for (const int top : {100, 233, 366})
            maker.AddLine(600, top + 40, u"Name of the sign");
        EXPECT_EQ(split(maker, whole).Size(), gap == 6 ? 4 : 3);
    }
}

// The parts of a picture may stand further from each other than two pictures.
TEST(JoinedPicturesSplitter, PartsPicturesThatStandBesideTheirTexts) {
    const struct {
        int Gap; // between the pictures
        int FirstText;
        int SecondText;
        int PartsCount;
    } cases[] = {
        {34, 245, 619, 2},
        {32, 245, 617, 1},
        {34, 200, 619, 1},
        {34, 245, 574, 1},
        {34, 245, 245, 1},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const int secondTop = 440 + test.Gap;
        maker.AddBlackRect({100, 100, 600, 140});
        maker.AddBlackRect({100, 190, 600, 440});
        maker.AddBlackRect({100, secondTop, 600, secondTop + 40});
        maker.AddBlackRect({100, secondTop + 90, 600, secondTop + 340});
        maker.AddLine(800, test.FirstText + 40, u"The first one");
        maker.AddLine(800, test.SecondText + 40, u"The second one");
        const Kst::CArray<CSRect> parts = split(maker, {100, 100, 600, secondTop + 340});
        ASSERT_EQ(parts.Size(), test.PartsCount) << &test - cases;
        if (test.PartsCount == 2) {
            EXPECT_EQ(parts[0], CSRect(100, 100, 600, 440));
            EXPECT_EQ(parts[1], CSRect(100, secondTop, 600, secondTop + 340));
        }
    }
}

// Their frame may be dotted or open above.
TEST(JoinedPicturesSplitter, PartsSignsInAFrame) {
    const struct {
        int Gap;
        int Width;
        int PartsCount;
    } cases[] = {{9, 100, 4}, {8, 100, 1}, {9, 79, 1}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect frame(100, 100, 1500, 250);
        for (int x = frame.Left; x < frame.Right; x += 8)
            maker.AddBlackRect({x, frame.Bottom - 4, x + 4, frame.Bottom});
        maker.AddBlackRect({frame.Left, frame.Top, frame.Left + 4, frame.Bottom});
        maker.AddBlackRect({frame.Right - 4, frame.Top, frame.Right, frame.Bottom});
        for (int i = 0; i < 4; i++) {
            const int left = 500 + i * (test.Width + test.Gap);
            maker.AddBlackRect({left, 120, left + test.Width, 220});
        }
        EXPECT_EQ(split(maker, frame).Size(), test.PartsCount) << &test - cases;
    }
}

TEST(JoinedPicturesSplitter, KeepsALogoWithItsName) {
    for (const int lettersCount : {4, 3}) {
        Support::CPageMaker maker;
        Kst::CRect logo = maker.AddBlackRect({100, 100, 200, 200});
        for (int i = 0; i < lettersCount; i++)
            logo.UnionRect(maker.AddBlackRect({300 + 70 * i, 100, 360 + 70 * i, 200}));
        EXPECT_EQ(split(maker, logo).Size(), lettersCount == 4 ? 1 : 2);
    }
}

TEST(JoinedPicturesSplitter, PartsPicturesThatStandSideBySide) {
    const struct {
        int Gap;
        std::vector<Kst::CPoint> TextStarts;
        int PartsCount;
        int Width = 200;
    } cases[] = {
        {58, {{150, 440}, {400, 440}}, 2}, // names below
        {57, {{150, 440}, {400, 440}}, 1}, {58, {{150, 80}, {400, 80}}, 2}, // above
        {58, {{150, 440}}, 1}, {58, {{150, 440}, {300, 440}, {400, 440}}, 1}, // a line of text
        {58, {{150, 560}, {400, 560}}, 1}, // too far below
        {58, {{110, 440}, {430, 440}}, 2, 300}, // begins in the gap
        {58, {{110, 440}, {320, 440}}, 1, 149}, {200, {{310, 200}}, 2}, // text between them
        {90, {{310, 200}}, 1}, // a label
        {150, {}, 2, 300}, {149, {}, 1, 300}, {150, {}, 1, 299}, // far from each other
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const int left = 100 + test.Width + test.Gap;
        for (const int start : {100, left}) { // too light for photos
            maker.AddBlackRect({start, 100, start + test.Width, 130});
            maker.AddBlackRect({start, 370, start + test.Width, 400});
            maker.AddBlackRect({start, 100, start + 60, 400});
        }
        for (const Kst::CPoint& start : test.TextStarts)
            maker.AddLine(start.X, start.Y, test.Gap == 90 ? u"As" : u"Name here");
        EXPECT_EQ(split(maker, {100, 100, left + test.Width, 400}).Size(), test.PartsCount) << &test - cases;
    }
}

// Two things in a frame have names below. On the dark ground of a window they are parts of it.
TEST(JoinedPicturesSplitter, KeepsWhatStandsOnOneDarkGround) {
    for (const int frameWidth : {90, 40}) {
        Support::CPageMaker maker;
        const Kst::CRect window(100, 100, 900, 600);
        maker.AddBlackRect({window.Left, window.Top, window.Right, window.Top + frameWidth});
        maker.AddBlackRect({window.Left, window.Bottom - frameWidth, window.Right, window.Bottom});
        maker.AddBlackRect({window.Left, window.Top, window.Left + frameWidth, window.Bottom});
        maker.AddBlackRect({window.Right - frameWidth, window.Top, window.Right, window.Bottom});
        for (const int left : {200, 620}) {
            maker.AddBlackRect({left, 200, left + 180, 500});
            maker.AddLine(left, 640, u"Name");
        }
        EXPECT_EQ(split(maker, window).Size(), frameWidth == 90 ? 1 : 2);
    }
}

// Its second word is lower. On white paper both may be signs.
TEST(JoinedPicturesSplitter, KeepsTheWordsOfALightLogoTogether) {
    for (const bool isDark : {true, false}) {
        Support::CPageMaker maker;
        if (isDark)
            maker.AddDarkArea({100, 100, 1500, 400});
        maker.AddLine(1000, 250, u"Light text");
        maker.TextSize = 80;
        Kst::CRect logo = maker.AddLine(200, 300, u"B");
        maker.TextSize = 50;
        logo.UnionRect(maker.AddLine(400, 300, u"mm"));
        for (int i = 0; i < 2; i++)
            maker.Description.Words.pop_back();
        maker.TextSize = 24;
        EXPECT_EQ(split(maker, logo).Size(), isDark ? 1 : 2);
    }
}
