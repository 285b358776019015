/*
 * Checks which loose marks a line takes in: dots, raised or lowered signs and filled boxes. The
 * tests build lines and free fragments by hand, run one pass and count the fragments of the
 * record. The pass for small marks gets all records at once, as it has to choose between lines,
 * while the other two work on a single record.
 */
#include "Finders/Lines/Extraction/LineMarksCapture.h"
#include "LineRecordsMaker.h"
#include <gtest/gtest.h>

using namespace Folian;
using Support::CLineRecordsMaker;

TEST(LineMarksCapture, FollowsRowsOfDotsThatAreNotDense) {
    // Dots of three pixels at 300 dpi, and their distance.
    const struct {
        int Count, Step;
        bool AreMarks;
    } cases[] = {{21, 7, true}, {40, 7, false}, {15, 20, true}};
    // Neither step nor length decides alone. A step of 7 passes with 21 dots and fails with 40,
    // and the 15 dots that pass reach from 55 to 338, even farther than the 40 dots, which end at
    // 331.
    for (const auto& test : cases) {
        CLineRecordsMaker maker;
        const CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 50, 120}});
        for (int i = 0; i < test.Count; i++)
            maker.AddDot({55 + i * test.Step, 117, 58 + i * test.Step, 120});
        CaptureSmallMarks(maker.Context, maker.Records);
        EXPECT_EQ(record.Fragments.Size(), test.AreMarks ? 1 + test.Count : 1) << test.Count << ' ' << test.Step;
    }
}

TEST(LineMarksCapture, GivesMarkToNearestLine) {
    CLineRecordsMaker maker;
    const CLineRecord& upper = maker.AddLine(100, 120, {{10, 100, 50, 120}});
    const CLineRecord& lower = maker.AddLine(134, 154, {{10, 134, 50, 154}});
    // Stands 2 rows below the upper kernel and 8 rows above the lower one, and 2 pixels after the
    // words of both, so only the rows can decide.
    const Kst::CPtr<CWordFragment> dot = maker.AddDot({52, 122, 56, 126});
    CaptureSmallMarks(maker.Context, maker.Records);
    EXPECT_EQ(upper.Fragments.Size(), 2);
    EXPECT_EQ(lower.Fragments.Size(), 1);
    EXPECT_TRUE(IsFragmentUsed(*dot));
}

TEST(LineMarksCapture, TakesRaisedAndLoweredMarksBesideWords) {
    // The words end at 50 and 140.
    const struct {
        CSRect Rect;
        bool IsTaken;
    } cases[] = {
        {{52, 90, 58, 98}, true}, {{56, 90, 62, 98}, true}, {{57, 90, 63, 98}, true}, // between words
        {{146, 90, 152, 98}, true}, {{147, 90, 153, 98}, false}, // more than 3/4 of its height away
        {{52, 122, 58, 130}, true}, {{52, 104, 58, 112}, false}, // in the kernel
        {{15, 90, 45, 98}, false}, // above a word
    };
    // After the last word, a mark 8 rows high may be 6 pixels away, 3/4 of 8: it passes at 146 and
    // fails at 147. Between two words 7 pixels are still accepted, as at 57.
    for (const auto& test : cases) {
        CLineRecordsMaker maker;
        CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 50, 120}, {70, 100, 140, 120}});
        const Kst::CPtr<CWordFragment> mark = maker.AddWord(test.Rect, 300);
        CaptureMarksAboveAndBelow(maker.Context, record);
        EXPECT_EQ(record.Fragments.Size() == 3, test.IsTaken) << test.Rect.Left << ' ' << test.Rect.Top;
        EXPECT_EQ(IsFragmentUsed(*mark), test.IsTaken);

        maker.Context.Options.GapFactor = 0;
        CLineRecord& other = maker.AddLine(100, 120, {{10, 100, 50, 120}, {70, 100, 140, 120}});
        // The first pass may have taken the mark. It has to be free again, or its refusal would
        // not show the effect of the factor 0.
        SetFragmentUsed(*mark, false);
        CaptureMarksAboveAndBelow(maker.Context, other);
        EXPECT_FALSE(IsFragmentUsed(*mark));
    }
}

// The kernel goes from 100 to 120. Each edge of a mark has its limits above the line, and others below it.
TEST(LineMarksCapture, TakesMarksAtTheirHeights) {
    // Above the line, the top may lie from 70 to 100 and the bottom from 90 to 110. Below it, the
    // top may lie from 111 to 130 and the bottom from 121 to 150. The outermost limits, 70 and
    // 150, are 1.5 kernel heights from the kernel. The third pair moves the whole mark, and there
    // the bottom decides, since a top at 83 is well within its limits.
    const struct {
        CShortInterval Taken;
        CShortInterval Refused; // a pixel further
    } cases[] = {{{70, 100}, {69, 100}}, {{100, 105}, {101, 105}}, {{84, 90}, {83, 89}}, {{95, 110}, {95, 111}},
        {{111, 130}, {110, 130}}, {{130, 140}, {131, 140}}, {{115, 121}, {115, 120}}, {{115, 150}, {115, 151}}};
    for (const auto& test : cases) {
        for (const bool isTaken : {true, false}) {
            const CShortInterval& rows = isTaken ? test.Taken : test.Refused;
            CLineRecordsMaker maker;
            CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 50, 120}});
            maker.AddWord({52, rows.Begin, 58, rows.End}, 300);
            CaptureMarksAboveAndBelow(maker.Context, record);
            EXPECT_EQ(record.Fragments.Size() == 2, isTaken) << rows.Begin << ' ' << rows.End;
        }
    }
}

TEST(LineMarksCapture, TakesFilledBoxesInKernel) {
    // A box of 20 x 20 pixels needs more than 300 black ones, 3/4 of its 400. It may begin 210 -
    // 50 = 160 pixels after the word, 8 kernel heights.
    const struct {
        CSRect Rect;
        int BlackPixels, Quality;
        bool IsTaken;
    } cases[] = {
        {{210, 101, 230, 121}, 301, 512, true}, {{211, 101, 231, 121}, 301, 512, false}, // too far away
        {{60, 101, 80, 121}, 300, 512, false}, // hollow
        {{60, 101, 80, 121}, 400, 513, false}, // text
        {{60, 104, 80, 124}, 400, 0, false}, // too low
    };
    for (const auto& test : cases) {
        CLineRecordsMaker maker;
        CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 50, 120}});
        const Kst::CPtr<CWordFragment> box = maker.AddDot(test.Rect);
        box->SetQuality(test.Quality);
        // AddDot has counted the whole rectangle as black, so the number of the case has to be set
        // after it.
        box->GetRasterInfo()->BlackPixels = test.BlackPixels;
        CaptureDarkFragments(maker.Context, record);
        EXPECT_EQ(record.Fragments.Size() == 2, test.IsTaken) << test.Rect.Left << ' ' << test.BlackPixels;
    }
}
