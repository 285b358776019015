/*
 * Checks how pairs and chains of vertical rules, or rules that meet in a corner, are recognized as
 * frames, and how a block is then cut along them. CFramesBuilderTest owns the rules and words of
 * an area and returns the type of frame found, or -1, leaving the frames in Frames. The splitter
 * tests draw similar rules on a page, fill a block with words and look at the blocks that result.
 * The layouts are shared by both groups.
 */
#include "Finders/PageCuts/RxycSplitterBySeparatorsFrames.h"
#include "Finders/Separators/SeparatorsFramesBuilder.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

#include <vector>

using namespace Folian;

namespace {

using CRects = std::vector<CSRect>;

constexpr int TextHeight = 20;
// Bit n allows frames of type n, as in 1U << SFT_Corner.
constexpr unsigned AllTypes = 0x1F;

// Rules and words of an area of 1000 by 1000 pixels.
struct CFramesCase {
    const char* Name;
    CRects Rules;
    CRects Words;
    int Type; // -1: no frames
    CRects Frames;
};

// Two rules over the same rows, 400 to 600.
const CRects SideBySide{{300, 400, 303, 600}, {700, 400, 703, 600}};
// The same pair with a rule above and one below, both placed between the two and 10 pixels away
// from their ends.
const CRects WithExtensions{{300, 400, 303, 600}, {700, 400, 703, 600}, {500, 0, 503, 390}, {400, 610, 403, 1000}};
// The left rule starts at the upper edge and the right one reaches the lower edge. They share rows
// 400 to 600.
const CRects Shifted{{300, 0, 303, 600}, {700, 400, 703, 1000}};
// One divider in three pieces that changes from x = 500 to 600 and back, with gaps of 10 rows at
// the bends.
const CRects Zigzag{{500, 0, 503, 300}, {600, 310, 603, 600}, {501, 610, 504, 1000}};
// Two pairs of rules that cut off the upper left and the lower right corner of the area.
const CRects Corners{{400, 0, 403, 300}, {0, 300, 403, 303}, {600, 700, 603, 1000}, {600, 697, 1000, 700}};

const CSRect WordAbove(400, 300, 480, 320);
// Covers rows 390 to 410 and so runs across the upper end of the pair, at 400.
const CSRect WordAcrossTop(400, 390, 480, 410);

class CFramesBuilderTest {
public:
    CFramesBuilderTest(const CRects& ruleRects, const CRects& wordRects) {
        for (const CSRect& rect : ruleRects)
            rules.Add(new CBlackSeparator(rect, rect.Height() > rect.Width()));
        for (const CSRect& rect : wordRects) {
            const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
            word->SetQuality(CQuality::BestQuality);
            words->AddObject(word.Ptr());
        }
    }

    int BuildFrames(unsigned allowedTypes, int textHeight = TextHeight) {
        CSeparatorsFramesBuilder builder(
            CreateRegion(Kst::CRect(0, 0, 1000, 1000)).Ptr(), *words, textHeight, allowedTypes);
        for (const Kst::CPtr<CBlackSeparator>& rule : rules)
            builder.AddSeparator(rule.Ptr());
        return builder.BuildFrames(Frames);
    }

    Kst::CPointerArray<CSeparatorsFrame> Frames;

private:
    Kst::CArray<Kst::CPtr<CBlackSeparator>> rules;
    const Kst::CPtr<CWordFragments> words = new CWordFragments;
};

}

// Some layouts fit several types. WithExtensions also contains the plain pair, but is reported as
// extended.
TEST(SeparatorsFramesBuilder, FindsTheFirstTypeThatTheAreaHas) {
    const CRects farPair{{820, 400, 823, 600}, {960, 400, 963, 600}};
    // A plain pair needs text above or below it, and none that crosses its ends. The ends may
    // differ by the text height, 20, but not by 21, and the frame then covers only the common
    // rows, 420 to 600. Text above the upper extension leaves just the plain pair. Shifted rules
    // with 159 common rows are refused, while 200 are enough. A corner without a word in it gives
    // no frame.
    const CFramesCase cases[] = {
        {"side by side", SideBySide, {WordAbove}, SFT_Simple, {{300, 400, 703, 600}}},
        {"no text above or below", SideBySide, {{400, 450, 480, 470}}, -1, {}},
        {"text runs in from above", SideBySide, {WordAcrossTop, WordAbove}, -1, {}},
        {"ends off by a text height", {{300, 400, 303, 600}, {700, 420, 703, 620}}, {WordAbove}, SFT_Simple,
            {{300, 420, 703, 600}}},
        {"ends off by more", {{300, 400, 303, 600}, {700, 421, 703, 621}}, {WordAbove}, -1, {}},
        {"extended", WithExtensions, {WordAbove}, SFT_Extended, {{300, 0, 703, 1000}}},
        {"text above the upper extension",
            {{300, 400, 303, 600}, {700, 400, 703, 600}, {500, 50, 503, 390}, {400, 610, 403, 1000}},
            {{450, 10, 550, 30}}, SFT_Simple, {{300, 400, 703, 600}}},
        {"shifted", Shifted, {}, SFT_Shifted, {{300, 0, 703, 1000}}},
        {"shifted with a short common part", {{300, 0, 303, 559}, {700, 400, 703, 1000}}, {}, -1, {}},
        {"zigzag", Zigzag, {}, SFT_Zigzag, {{500, 0, 603, 1000}}},
        {"text runs through a bend", Zigzag, {{520, 300, 580, 320}}, -1, {}},
        {"corners", Corners, {{100, 100, 200, 120}, {700, 800, 800, 820}}, SFT_Corner,
            {{0, 0, 400, 300}, {603, 700, 1000, 1000}}},
        {"corner without text", Corners, {{100, 100, 200, 120}}, SFT_Corner, {{0, 0, 400, 300}}},
    };
    for (const CFramesCase& test : cases) {
        CFramesBuilderTest builder(test.Rules, test.Words);
        EXPECT_EQ(builder.BuildFrames(AllTypes), test.Type) << test.Name;
        CRects rects;
        for (const CSeparatorsFrame* frame : builder.Frames)
            rects.push_back(frame->GetRect());
        EXPECT_EQ(rects, test.Frames) << test.Name;
    }
}

TEST(SeparatorsFramesBuilder, LooksOnlyForAllowedTypes) {
    CFramesBuilderTest builder(WithExtensions, {WordAbove});
    // The same rules give the plain pair once the extended type is ruled out.
    EXPECT_EQ(builder.BuildFrames(AllTypes & ~(1U << SFT_Extended)), SFT_Simple);
    EXPECT_EQ(builder.BuildFrames(1U << SFT_Corner), -1);
    EXPECT_TRUE(builder.Frames.IsEmpty());
}

TEST(SeparatorsFramesBuilder, WithoutTextHeightEndsMustFitExactly) {
    // With -1 as the text height there is no tolerance: a difference of one row, 400 against 401,
    // already prevents the frame.
    const auto buildSimpleFrames = [](int rightTop) {
        return CFramesBuilderTest({{300, 400, 303, 600}, {700, rightTop, 703, 600}}, {WordAbove})
            .BuildFrames(1U << SFT_Simple, -1);
    };
    EXPECT_EQ(buildSimpleFrames(400), SFT_Simple);
    EXPECT_EQ(buildSimpleFrames(401), -1);
}

TEST(SeparatorsFramesBuilder, GivesUpOnTooManySeparators) {
    CRects rules = SideBySide;
    // Filler that forms no frame itself, so that only the number of rules changes.
    while (rules.size() < 250)
        rules.push_back({10, 10, 12, 20});
    // 250 rules are still handled. One more and the builder finds nothing, although the pair is
    // there as before.
    EXPECT_EQ(CFramesBuilderTest(rules, {WordAbove}).BuildFrames(AllTypes), SFT_Simple);
    rules.push_back({10, 10, 12, 20});
    EXPECT_EQ(CFramesBuilderTest(rules, {WordAbove}).BuildFrames(AllTypes), -1);
}

TEST(SeparatorsFrame, SidesMustShareRows) {
    const Kst::CPtr<CBlackSeparator> left = new CBlackSeparator({100, 100, 103, 200}, true);
    // The left side ends at 200, where the right one begins. Bottom edges are exclusive, so they
    // have no row in common and the constructor raises an internal error.
    const Kst::CPtr<CBlackSeparator> right = new CBlackSeparator({200, 200, 203, 300}, true);
    EXPECT_TRUE(Support::IsInternalError([&] { CSimpleSeparatorsFrame(left.Ptr(), right.Ptr()); }));
}

// Narrow gaps may stand between the words of running lines.
TEST(RxycSplitterBySeparatorsFrames, FramesNeedClearWhiteGaps) {
    // The page has no black rules here, only three columns of text with white gaps. Gaps of 20
    // pixels do not lead to a cut, gaps of 60 do.
    for (const int gap : {20, 60}) {
        Support::CPageMaker pageMaker;
        pageMaker.AddLine(400, 200, u"above");
        for (int row = 0; row < 14; row++) {
            // Each piece starts one gap after the right edge of the one before it.
            for (int x = 100, column = 0; column < 3; column++)
                x = pageMaker.AddLine(x, 340 + row * pageMaker.GetLineStep(), u"men run on").Right + gap;
        }
        Support::CBlockMaker maker({0, 0, 1600, 1200}, pageMaker);
        for (const Scrivo::CDescribedWord& word : pageMaker.Description.Words)
            maker.AddWord(CSRect(word.Rect));
        maker.Block.CalculateTextProperties();
        CRxycSplitResult result;
        EXPECT_EQ(CRxycSplitterBySeparatorsFrames(maker.Block).Split(result), gap == 60) << gap;
    }
}

TEST(RxycSplitterBySeparatorsFrames, CutsBlockAlongFrames) {
    // Blocks next to a rule are cut at its middle, 301 for a rule from 300 to 303. The plain pair
    // keeps its outer edges, 300 and 703, and a corner ends at the inner edges of its rules, 400
    // and 603. The rectangles may overlap, because a block that surrounds another has a larger
    // bounding rectangle than its region fills.
    const struct {
        const char* name;
        CRects rules;
        CRects blocks;
    } cases[] = {
        {"simple", SideBySide, {{300, 400, 703, 600}, {0, 0, 1000, 1000}}},
        {"extended", WithExtensions, {{301, 400, 701, 600}, {0, 0, 501, 1000}, {401, 0, 1000, 1000}}},
        {"shifted", Shifted, {{301, 400, 701, 600}, {0, 0, 701, 1000}, {301, 0, 1000, 1000}}},
        {"zigzag", Zigzag, {{0, 0, 601, 1000}, {501, 0, 1000, 1000}}},
        {"corners", Corners, {{0, 0, 400, 300}, {603, 700, 1000, 1000}, {0, 0, 1000, 1000}}},
        {"no frame", {SideBySide.front()}, {}},
    };
    for (const auto& test : cases) {
        Support::CPageMaker pageMaker;
        for (const CSRect& rect : test.rules)
            pageMaker.AddBlackRect(rect);
        Support::CBlockMaker maker({0, 0, 1000, 1000}, pageMaker);
        // The words suit all the layouts: one lies in each corner, one between the rules of the
        // pair and one above it, as a plain frame needs text there.
        maker.AddWord({100, 100, 200, 120});
        maker.AddWord({720, 800, 800, 820});
        maker.AddWord({450, 500, 500, 520});
        maker.AddWord({310, 330, 350, 350});
        maker.Block.CalculateTextProperties();
        CRxycSplitterBySeparatorsFrames splitter(maker.Block);
        // Leaves only the black rules, so white gaps between the few words cannot cause a cut.
        splitter.SetSkipWhiteSeparators(true);
        CRxycSplitResult result;
        EXPECT_EQ(splitter.Split(result), !test.blocks.empty()) << test.name;

        // The blocks make up the whole block, and each word stands in one.
        CRects blocks;
        // The areas are summed block by block and compared with the area of their union. If two
        // blocks overlapped, the sum would be larger. A sum of 1000 * 1000 also shows that nothing
        // of the block was lost.
        long long area = 0;
        int wordsCount = 0;
        const Kst::CPtr<Image::IRegion> region = CreateRegion();
        for (const CRxycBlock* block : result.NewBlocks) {
            blocks.push_back(block->GetRect());
            area += block->GetRegion()->GetArea();
            region->Unite(*block->GetRegion());
            wordsCount += block->GetWordFragments().Size();
        }
        EXPECT_EQ(blocks, test.blocks) << test.name;
        EXPECT_EQ(area, region->GetArea()) << test.name;
        EXPECT_EQ(area, test.blocks.empty() ? 0 : 1000000) << test.name;
        EXPECT_EQ(wordsCount, test.blocks.empty() ? 0 : 4) << test.name;
    }
}
