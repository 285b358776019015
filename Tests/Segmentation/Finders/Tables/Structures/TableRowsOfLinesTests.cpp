/*
 * Checks how table rows are judged by the text lines in them, with hand-made words and row cuts in
 * place of a recognised page. The fixture keeps the parameters that both tests fill and then pass
 * to the code under test. One test asks whether rows hold single lines, the other which lines
 * count as filled and which as captions.
 */
#include "Finders/Tables/Structures/FilledLinesRowsClassifier.h"
#include "Finders/Tables/Structures/SingleLineTableStructuresGenerator.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class TableRowsOfLines : public testing::Test {
protected:
    CTableStructuresGeneratorsCommonParams params;

    void SetUp() override {
        params.Rect = {0, 0, 300, 200};
        params.PageObjects = Support::CPageMaker().Build();
        params.Lines = new CLineFragments;
        params.LineHeight = 16;
    }

    // Lines of one word each.
    void addText(const CSRect& rect) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
        word->SetQuality(CQuality::BestQuality);
        word->SetSecondQuality(CQuality::WorstQuality);
        // The same word goes into the page and into a line of its own, so code that reads either
        // place sees the same text.
        const_cast<CWordFragments&>(params.PageObjects->GetExtractedObjects()->GetWordFragments())
            .AddObject(word.Ptr());
        params.Lines->AddObject(new CLineFragment(word.Ptr()));
    }
    static Kst::CPtr<CSplitPoint> makeRowCut(int position, int thickness) {
        // The cut is centred on the position: at 40 a thickness of 14 runs from 33 to 47, and one
        // of 13 from 34 to 47.
        const int top = position - thickness / 2;
        return new CSplitPoint(false, CSRect(0, top, 300, top + thickness), SPK_WhiteGap);
    }
};

}

// Two lines in the row from 30 to 60 make it no row of a single line, unless a shade covers more than half of it.
TEST_F(TableRowsOfLines, AreSingleInShades) {
    params.Rect.Bottom = 90;
    // The first row has two lines side by side that share most of their height, and the third is
    // empty. Neither stops the rows from being single.
    for (const CSRect& rect : {CSRect(10, 5, 100, 25), CSRect(150, 8, 280, 28), CSRect(10, 32, 100, 43)})
        addText(rect);
    const CSplitPoints rows = {makeRowCut(30, 2), makeRowCut(60, 2)};
    EXPECT_TRUE(CSingleLineTableStructuresGenerator::AreSingleLineRows(params, rows, {}, 0));
    // This line runs from 45 to 58 under the one from 32 to 43, so the row between the cuts now
    // holds two.
    addText({10, 45, 100, 58});
    EXPECT_FALSE(CSingleLineTableStructuresGenerator::AreSingleLineRows(params, rows, {}, 0));
    EXPECT_TRUE(CSingleLineTableStructuresGenerator::AreSingleLineRows(params, rows, {}, 2));
    // The shade starts above the row in both rounds, and one unit at its end decides the result.
    for (const int shadeEnd : {46, 47}) {
        params.RowBands.DeleteAll();
        params.RowBands.Add({28, shadeEnd});
        EXPECT_EQ(CSingleLineTableStructuresGenerator::AreSingleLineRows(params, rows, {}, 0), shadeEnd == 47);
    }
}

// The second line has text in the first column only. It is a caption of the lines below when half a line height more
// white stands above it than between the others.
TEST_F(TableRowsOfLines, BeginWithCaptionsBelowWiderGaps) {
    // The fourth line lacks only its last column, so it is the one that tells the two modes apart.
    const std::vector<std::vector<int>> filledColumns = {{0, 1, 2}, {0}, {0, 1, 2}, {0, 1}, {0, 1, 2}};
    for (int line = 0; line < 5; line++) {
        for (const int column : filledColumns[line])
            addText({100 * column + 20, 40 * line + 13, 100 * column + 80, 40 * line + 27});
    }
    // The line height is 16, so a gap of 14 is 8 wider than the others, just half a line, while 13
    // is only 7 wider.
    const struct {
        int Gap; // above the caption; the others are 6 high
        TFilledLinesMode Mode;
        std::vector<int> Filled;
        std::vector<int> Captions;
    } cases[] = {
        {14, FLM_Full, {0, 2, 4}, {1}},
        {13, FLM_Full, {0, 2, 4}, {}},
        {14, FLM_NearlyFull, {0, 2, 3, 4}, {1}},
        {13, FLM_NearlyFull, {0, 2, 3, 4}, {}},
    };
    for (const auto& test : cases) {
        CFilteredTableCuts cuts;
        for (int line = 1; line < 5; line++)
            cuts.Rows.Add(makeRowCut(40 * line, line == 1 ? test.Gap : 6));
        for (const int x : {100, 200})
            cuts.Columns.Add(new CSplitPoint(true, CSRect(x - 5, 0, x + 5, 200), SPK_WhiteGap));
        const CFilledLinesRowsClassifier::CLines lines =
            CFilledLinesRowsClassifier(params, cuts, 0).Classify(test.Mode);
        const auto getIndexes = [](const Kst::CDynamicBitSet& set) {
            std::vector<int> indexes;
            for (int i = 0; i < 5; i++) {
                if (set.Has(i))
                    indexes.push_back(i);
            }
            return indexes;
        };
        EXPECT_EQ(getIndexes(lines.Filled), test.Filled) << &test - cases;
        EXPECT_EQ(getIndexes(lines.Captions), test.Captions) << &test - cases;
    }
}
