#include "FoundLayout/FoundPictureBlock.h"
#include "Session/Mending/JoinedPicturesSplitter.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// The pictures that one becomes.
Kst::CArray<CSRect> split(const Support::CPageMaker& maker, const Kst::CRect& picture) {
    CFoundBlocks pictures = {new CFoundPictureBlock(CreateRegion(picture).Ptr(), CFoundPictureBlock::PictureKind)};
    CJoinedPicturesSplitter(maker.Build().Ptr()).Split(pictures);
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<CFoundBlock>& part : pictures)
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
