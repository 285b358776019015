/*
 * Checks that a word read across two lines is cut into a piece for each. CPageWithJoinedWords
 * draws a column of six lines and merges two words that stand one above the other into a single
 * one with a black stroke between them. The first test runs the whole extraction and looks at
 * where the cut lies. The second stops after BuildLines, for which the fragments must have been
 * taken from the page first, and looks at the list of fragments and their marks.
 */
#include "Finders/Lines/Extraction/FragmentsIntake.h"
#include "Finders/Lines/Extraction/LinesBuilding.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Segmentation/Finders/Lines/LinesExtraction.h"
#include <algorithm>
#include <RectObjects.h>

using namespace Folian;
using Support::CLinesExtraction;
using Support::CPageMaker;

namespace {

// A column in which a word of the third line and the one below it are joined by a stroke and were read as one.
struct CPageWithJoinedWords {
    CPageMaker Maker;
    Kst::CRect JoinedRect;

    CPageWithJoinedWords() {
        Maker.AddColumn(100, 100, 700, 6);
        std::vector<Scrivo::CDescribedWord>& words = Maker.Description.Words;
        const int upperRow = 100 + 2 * Maker.GetLineStep();
        // Gives the first word in the list that spans x and does not begin above the row, with
        // five pixels of tolerance. The column's words are searched in their order in the list, so
        // the row asked for must come before those below it.
        const auto findWord = [&words](int x, int top) {
            return std::find_if(words.begin(), words.end(), [x, top](const Scrivo::CDescribedWord& word) {
                return word.Rect.Left <= x && x < word.Rect.Right - 5 && word.Rect.Top >= top - 5;
            });
        };
        const auto upper = findWord(400, upperRow);
        // The lower word begins no further right than ten pixels into the upper one and ends more
        // than 15 pixels into it. So the stroke, which is three pixels wide and starts at the
        // larger left edge, lies within the lower word.
        const auto lower = findWord(upper->Rect.Left + 10, upperRow + Maker.GetLineStep());
        const int x = std::max(upper->Rect.Left, lower->Rect.Left);
        Maker.AddBlackRect({x, upper->Rect.Top + 10, x + 3, lower->Rect.Bottom - 10});
        JoinedRect = upper->Rect;
        JoinedRect.UnionRect(lower->Rect);
        upper->Rect = JoinedRect;
        upper->Text = u"";
        upper->Confidence = 10;
        // Comes last, because the lower word is read until here and erasing it makes its iterator
        // invalid.
        words.erase(lower);
    }
};

}

TEST(CrossingFragments, AreCutBetweenTheirLines) {
    const CPageWithJoinedWords page;
    CLinesExtraction extraction(page.Maker.Build(), {80, 80, 720, 500});
    const CExtractedLines& result = extraction.Extract();
    ASSERT_EQ(result.Lines.Size(), 6);
    EXPECT_TRUE(result.Fragments.IsEmpty());

    // Both pieces together are the joined words.
    CSRect pieces[2];
    for (const int i : {0, 1}) {
        for (const Kst::CPtr<CWordFragment>& word : result.Lines[2 + i]->GetFragments()) {
            EXPECT_NE(word->GetRect(), CSRect(page.JoinedRect));
            const CSRect& rect = word->GetRect();
            // Other words of the line are skipped: a piece lies within the left and right edges of
            // the joined word.
            if (page.JoinedRect.Left <= rect.Left && rect.Right <= page.JoinedRect.Right)
                pieces[i].UnionRect(rect);
        }
    }
    EXPECT_EQ(pieces[0].Top, page.JoinedRect.Top);
    // The cut is one straight row, so the pieces neither overlap nor leave rows out.
    EXPECT_EQ(pieces[0].Bottom, pieces[1].Top);
    EXPECT_EQ(pieces[1].Bottom, page.JoinedRect.Bottom);
    // The cut must fall into the white between the kernels of the third line and the fourth.
    EXPECT_GT(pieces[0].Bottom, result.Lines[2]->GetBaseLine());
    EXPECT_LT(pieces[1].Top, result.Lines[3]->GetUpperLine());
}

// So that the pieces are free when their line is given up later.
TEST(CrossingFragments, LeaveTheirPiecesAmongTheFragments) {
    const CPageWithJoinedWords page;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects = page.Maker.Build();
    CLinesExtractionContext context(CreateRegion({80, 80, 720, 500}).Ptr(), pageObjects.Ptr(), nullptr, false);
    TakeFragmentsOfPage(context);
    CLineRecords records;
    Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>> dropCaps;
    CEmptyKernels emptyKernels;
    Kst::CArray<Kst::CPtr<CWordFragment>> fragments;
    BuildLines(context, records, dropCaps, emptyKernels, fragments);
    // Two more for the two pieces. The joined word keeps its place in the list, or there would be
    // only one more.
    EXPECT_EQ(fragments.Size(), context.Fragments->Size() + 2);
    EXPECT_TRUE(AreObjectsSortedByPosition(fragments, true));
    for (const CLineRecord* record : records) {
        for (const Kst::CPtr<CWordFragment>& fragment : record->Fragments) {
            EXPECT_TRUE(IsFragmentUsed(*fragment));
            EXPECT_NE(fragments.Find(fragment), -1);
        }
    }
}
