/*
 * Follows text in the page margins from its discovery to the finished layout. CMarginSidesFinder
 * looks for a column behind a white gap on either side of the main text, BuildMarginLines joins
 * words into lines, the generator offers readings with one or both margins split off, and the
 * instance puts the blocks in order. Most pages here start from makePage, with main text from x
 * 400 to 1200, and add notes or obstacles. Objects must be added before the page is built, as the
 * finders work on the built page.
 */
#include "Models/Columns/MarginLines.h"
#include "Models/Columns/MarginSidesFinder.h"
#include "Models/Columns/MarginTextDocumentModelGenerator.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Segmentation/Models/Columns/MultyColumn/TestArea.h"
#include "Session/AnalysisCaches.h"
#include "Support/ColumnMaker.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageKind.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

// Main text from x 400 to 1200.
Support::CPageMaker makePage() {
    Support::CPageMaker maker;
    maker.AddColumn(400, 100, 1200, 20);
    return maker;
}

// Two groups of lines from x 60 to 280, far enough apart to become two objects. They leave 120
// pixels of white before the main text at 400.
void addLeftNotes(Support::CPageMaker& maker) {
    maker.AddColumn(60, 200, 280, 3);
    maker.AddColumn(60, 600, 280, 2);
}

// Builds the page again on each call, so a test can add objects to the same maker and ask once
// more. Both sides are searched even though one is returned.
CMarginSide findSide(const Support::CPageMaker& maker, bool isLeft) {
    const auto page = maker.Build();
    const CDocumentModelContext context = Support::MakeContextWithPageCuts(page.Ptr());
    CMarginSide left;
    CMarginSide right;
    CMarginSidesFinder(context).FindSides(left, right);
    return isLeft ? left : right;
}

}

TEST(MarginText, StandsBehindAWhiteGap) {
    Support::CPageMaker maker = makePage();
    addLeftNotes(maker);
    const CMarginSide left = findSide(maker, true);
    // The gap runs from the right edge of the notes to the left edge of the main text.
    EXPECT_EQ(left.GapStart, 280);
    EXPECT_EQ(left.GapEnd, 400);
    ASSERT_NE(left.Column, nullptr);
    EXPECT_EQ(left.Column->GetObjects().Size(), 2);
    // A side without margin text is marked by -1, not by an empty gap.
    EXPECT_EQ(findSide(maker, false).GapStart, -1);

    maker.AddLine(1260, 300, u"A note");
    const CMarginSide right = findSide(maker, false);
    // The gap is given from the margin towards the main text on both sides. On the right its start
    // is therefore the greater number, 1260 against 1200, and subtracting them as on the left
    // would give a negative width.
    EXPECT_EQ(right.GapStart, 1260);
    EXPECT_EQ(right.GapEnd, 1200);
    EXPECT_NE(right.Column, nullptr);
}

TEST(MarginText, NothingElseStandsBesideTheMainText) {
    // Each case adds something to the main text that must not pass for a margin. The pieces of
    // lines end at 360 and leave 40 pixels of white instead of 120; the lone letter stands at x 2,
    // far from the text.
    const std::pair<const char*, void (*)(Support::CPageMaker&)> cases[] = {
        {"nothing", [](Support::CPageMaker&) {}},
        {"pieces of lines", [](Support::CPageMaker& maker) { maker.AddColumn(120, 200, 360, 3); }},
        {"two rules across the gap",
            [](Support::CPageMaker& maker) {
                // The notes alone would be accepted, so it must be the rules that turn the side
                // down.
                addLeftNotes(maker);
                maker.AddHorzRule(60, 40, 1200);
                maker.AddHorzRule(60, 75, 1200);
            }},
        {"a headline across the gap",
            [](Support::CPageMaker& maker) {
                addLeftNotes(maker);
                // The black area and the word share one rectangle, from x 200 to 700, so the
                // headline covers the whole gap from 280 to 400 in the image and in the text
                // alike.
                maker.AddBlackRect({200, 20, 700, 80});
                maker.Description.Words.push_back({{200, 20, 700, 80}, u"Headline"});
            }},
        {"far away", [](Support::CPageMaker& maker) { maker.AddLine(2, 300, u"a"); }},
    };
    for (const auto& [name, addObjects] : cases) {
        Support::CPageMaker maker = makePage();
        addObjects(maker);
        EXPECT_EQ(findSide(maker, true).Column, nullptr) << name;
    }
}

TEST(MarginText, ABorderOfAShadeIsNoRuleOnADigitalPage) {
    for (const bool isDigital : {false, true}) {
        Support::CPageMaker maker = makePage();
        addLeftNotes(maker);
        maker.Options.InfoKind = isDigital ? PIK_Digital : 0;
        // The same two rules that deny the margin in the test above. Here their exact rectangles
        // are also listed as borders of a shade, which excuses them on the digital page but not on
        // the other.
        for (const int top : {40, 75}) {
            const CSRect rule(maker.AddHorzRule(60, top, 1200));
            maker.Options.HorzGradientSeparators.Add(rule);
        }
        EXPECT_EQ(findSide(maker, true).Column != nullptr, isDigital);
    }
}

TEST(MarginText, LinesEndAtWideSpacesAndCheckmarks) {
    const struct {
        int Space; // the letters are 20 high
        bool HasCheckmark;
        bool MustWordsBeClose;
        int LinesCount;
    } cases[] = {{10, false, true, 1}, {24, false, true, 2}, {24, false, false, 1}, {24, true, false, 2}};
    // A space of 10 is half the letter height and keeps the line whole. One of 24 is 1.2 times the
    // height and splits it if words must be close. If they need not be, it takes a checkmark to
    // split it.
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const CSRect first(maker.AddLine(100, 200, u"xxxx"));
        const CSRect second(maker.AddLine(first.Right + test.Space, 200, u"xxxx"));
        // Leaves 4 pixels free on both sides, so in a space of 24 the mark is 16 wide and touches
        // no word.
        if (test.HasCheckmark)
            maker.Options.Checkmarks.Add({first.Right + 4, first.Top, second.Left - 4, first.Bottom});
        const auto page = maker.Build();
        const CDocumentModelContext context = Support::MakeContext(page.Ptr());
        CWords words;
        // The pointers belong to the page, which has to stay alive until the lines are built.
        for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments())
            words.Add(word);
        EXPECT_EQ(BuildMarginLines(context, words, context.GetAnalysedAreaRect(), test.MustWordsBeClose)->Size(),
            test.LinesCount)
            << test.Space << test.HasCheckmark << test.MustWordsBeClose;
    }
}

TEST(MarginText, IsReadApartFromTheMainText) {
    // Opened before the page and the generator exist, so it is closed after both are gone.
    const CAnalysisCachesScope cachesScope;
    Support::CPageMaker maker = makePage();
    addLeftNotes(maker);
    maker.AddLine(1260, 300, u"A note");
    const auto page = maker.Build();
    const Kst::CPtr<CDocumentModelGenerator> generator = new CMarginTextDocumentModelGenerator;
    generator->EnsurePrepared(Support::MakeContextWithPageCuts(page.Ptr()));
    std::vector<std::pair<bool, bool>> sides;
    // The worst quality as bound holds no reading back, and a null pointer ends the series.
    while (const auto instance = generator->GetNextInstance(CQuality::WorstQuality)) {
        const auto& reading = Kst::ClassCast<const CMarginTextDocumentModelInstance>(instance);
        const bool hasLeft = reading.GetLeftColumn() != nullptr;
        const bool hasRight = reading.GetRightColumn() != nullptr;
        sides.emplace_back(hasLeft, hasRight);
        const Kst::CRect mainRect = reading.GetMainInstance().GetRegion().GetBoundingRect();
        // With the left notes split off the main text starts at 400. Otherwise they remain part of
        // it and it starts at 60, so no text is lost in either reading.
        EXPECT_EQ(mainRect.Left, hasLeft ? 400 : 60);
        // Checked just for a split right margin: otherwise the edge depends on how wide the note
        // at 1260 turns out.
        if (hasRight) {
            EXPECT_EQ(mainRect.Right, 1200);
        }
    }
    // The right margin is surer than the left one.
    EXPECT_EQ(sides, (std::vector<std::pair<bool, bool>>{{false, true}, {true, true}, {true, false}}));
}

TEST(MarginText, BlocksStandFromLeftToRight) {
    const Support::CColumnMaker maker;
    const auto makeColumn = [&maker](const CSRect& line) {
        const auto column = maker.MakeColumn({maker.MakeParagraph(line, 1)});
        // The instance joins the regions of its parts, so the column needs one that matches its
        // line.
        column->SetRegion(CreateRegion(line).Ptr());
        return column;
    };
    const CDocumentModelContext context = Support::MakeContext(maker.Page.Ptr());
    const Kst::CPtr<CDocumentModelInstance> mainInstance =
        new Support::CTestInstance(context, 900, DM_SingleColumnModel, {60, 10, 140, 190});
    const Kst::CPtr<CDocumentModelInstance> instance = new CMarginTextDocumentModelInstance(
        context, makeColumn({10, 20, 50, 40}).Ptr(), makeColumn({150, 20, 190, 40}).Ptr(), mainInstance.Ptr(), 800);
    std::vector<int> lefts;
    for (const Kst::CPtr<CFoundBlock>& block : instance->GetFoundLayout().GetRoot()->GetBlocks())
        lefts.push_back(block->GetRect().Left);
    EXPECT_EQ(lefts.size(), 3U);
    EXPECT_TRUE(std::is_sorted(lefts.begin(), lefts.end()));
    // The three parts do not overlap, so their areas add up: 14400 for the main text and 800 for
    // each margin, 16000 in all.
    EXPECT_EQ(instance->GetRegion().GetArea(), 80 * 180 + 2 * 40 * 20);
}
