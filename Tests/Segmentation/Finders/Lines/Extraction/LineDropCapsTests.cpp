/*
 * Checks when a large letter beside text lines becomes a drop capital and when it stays an
 * ordinary word. The first test draws a letter and lines on a page and runs the whole extraction.
 * The second calls ExtractDropCaps directly on records and letters built by hand, so that their
 * positions are exact to the pixel.
 */
#include "Finders/Lines/Extraction/LineDropCaps.h"
#include "LineRecordsMaker.h"
#include "Segmentation/Finders/Lines/LinesExtraction.h"

using namespace Folian;
using Support::CLinesExtraction;
using Support::CPageMaker;

namespace {

// A letter on the base line of the last of some lines that begin to the right of it.
struct CPageWithLetter {
    CPageMaker Maker;
    Kst::CRect Letter;

    // The lines are laid from the last base line upwards, so the topmost one is at 180 plus one
    // line step for any linesCount. The letter goes first, since its right edge sets where the
    // lines begin.
    CPageWithLetter(int letterSize, int linesCount, int gap) {
        const int lastBaseLine = 180 + linesCount * Maker.GetLineStep();
        Maker.TextSize = letterSize;
        Letter = Maker.AddLine(100, lastBaseLine, u"D");
        Maker.TextSize = 20;
        for (int i = 0; i < linesCount; i++) {
            Maker.AddLine(
                Letter.Right + gap, lastBaseLine - i * Maker.GetLineStep(), u"the words of the first lines stand here");
        }
        Maker.AddColumn(100, lastBaseLine + 20, 900, 3);
    }
};

}

TEST(LineDropCaps, AreLargeLettersBesideTheFirstLines) {
    // The text has size 20, so the least size of a drop capital lies between 1.55 times the text
    // (31) and 1.65 times (33).
    const struct {
        int LetterSize, LinesCount, Gap;
        bool IsDropCap;
    } cases[] = {
        {80, 3, 20, true}, {45, 2, 20, true}, {33, 2, 20, true}, {31, 2, 20, false}, // hardly larger than the text
        {80, 3, 130, false}, // far away
    };
    for (const auto& test : cases) {
        const CPageWithLetter page(test.LetterSize, test.LinesCount, test.Gap);
        for (const bool skipDropCaps : {false, true}) {
            CLinesExtraction extraction(page.Maker.Build(), {50, 50, 1200, 800});
            extraction.Extractor.SetSkipLinesMerging(skipDropCaps);
            const CExtractedLines& result = extraction.Extract();
            extraction.ExpectNoWordLost();
            ASSERT_EQ(result.DropCaps.Size(), test.IsDropCap && !skipDropCaps ? 1 : 0)
                << test.LetterSize << ' ' << test.Gap;
            if (!result.DropCaps.IsEmpty()) {
                EXPECT_EQ(result.DropCaps.First()->GetRect(), CSRect(page.Letter));
                EXPECT_GT(result.DropCaps.First()->GetQuality(), 409);
            }
        }
    }
}

TEST(LineDropCaps, HaveNoRowsInCommon) {
    // The second letter is farther from the lines.
    for (const int secondTop : {90, 110}) {
        // The second letter begins once above the first one and once below its top. It shares rows
        // with it both times, so only one can win: the letter 5 pixels from the lines, not the one
        // 50 pixels away.
        Support::CLineRecordsMaker maker(Support::CPageMaker(400, 300));
        for (const int top : {100, 150, 200})
            maker.AddLine(top, top + 20, {{100, top, 300, top + 20}});
        const Kst::CArray<Kst::CPtr<CWordFragment>> letters = {
            maker.AddDot({55, 100, 95, 220}), maker.AddDot({10, secondTop, 50, 220})};
        Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>> dropCaps;
        ExtractDropCaps(maker.Context, maker.Records, letters, dropCaps);
        ASSERT_EQ(dropCaps.Size(), 1);
        EXPECT_EQ(dropCaps.First()->GetFragments().First(), letters[0]);
        EXPECT_TRUE(IsFragmentUsed(*letters[0]));
        EXPECT_FALSE(IsFragmentUsed(*letters[1]));
    }
}
