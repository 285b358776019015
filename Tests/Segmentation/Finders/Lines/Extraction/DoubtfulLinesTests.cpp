/*
 * Checks when a finished line is given up or loses quality because something else on the page
 * speaks against it: free fragments over it, inverted zones, weak words or a place outside the
 * region. Each case builds a few line records, passes them through reject and looks at what is
 * left. A line that is given up must vanish from the records, free its words and leave its kernel
 * among the empty kernels, so the three are checked together in the first test.
 */
#include "Finders/Lines/Extraction/DoubtfulLines.h"
#include "LineRecordsMaker.h"
#include <gtest/gtest.h>

using namespace Folian;
using Support::CLineRecordsMaker;

namespace {

// The middle one of three lines; its kernel is {10, 100, 110, 120}, and its words are 20 pixels high.
constexpr CSRect Word = {10, 100, 110, 120};

CLineRecordsMaker makeLines(const Support::CPageMaker& page = Support::CPageMaker(400, 200), bool isInverted = false) {
    return CLineRecordsMaker(page, isInverted);
}

// Copies the page's fragments into an array sorted by their top edges, as a list from top to
// bottom. Words with the same top may come in either order.
void reject(CLineRecordsMaker& maker, CEmptyKernels& emptyKernels) {
    Kst::CArray<Kst::CPtr<CWordFragment>> fragments;
    for (CWordFragment* fragment : *maker.Context.Fragments)
        fragments.Add(fragment);
    fragments.QuickSort(
        [](const Kst::CPtr<CWordFragment>& a, const Kst::CPtr<CWordFragment>& b) { return a->GetTop() < b->GetTop(); });
    RejectDoubtfulLines(maker.Context, fragments, maker.Records, emptyKernels);
}

}

TEST(DoubtfulLines, AreCoveredByFreeFragments) {
    // Quality falls with the share of the word's width that is covered. A cover from 10 to 60
    // hides 50 of 100 pixels and leaves 512 of 1024; one up to 89 hides 79 and leaves 215. At 81
    // hidden pixels the line is given up. A cover 21 pixels wide just counts and leaves 79
    // percent, which is 808 when rounded down.
    const struct {
        CSRect Cover;
        bool IsUsed;
        int Quality; // of the kept line; -1: it is given up
    } cases[] = {
        {{10, 60, 60, 120}, false, 512},
        {{10, 60, 60, 120}, true, 1024},
        {{10, 60, 89, 120}, false, 215},
        {{10, 60, 91, 120}, false, -1},
        {{10, 60, 30, 120}, false, 1024}, // no larger than a word is high
        {{10, 60, 31, 120}, false, 808},
    };
    for (const auto& test : cases) {
        CLineRecordsMaker maker = makeLines();
        maker.AddLine(100, 120, {Word});
        // Taken before the call, because the record may be gone afterwards and the word's mark is
        // still to be checked.
        const Kst::CPtr<CWordFragment> word = maker.Records.First()->Fragments.First();
        // The same cover does no harm when it already belongs to a line.
        SetFragmentUsed(*maker.AddWord(test.Cover, 0), test.IsUsed);
        CEmptyKernels emptyKernels;
        reject(maker, emptyKernels);
        ASSERT_EQ(maker.Records.IsEmpty(), test.Quality == -1) << test.Cover.Right;
        EXPECT_EQ(IsFragmentUsed(*word), test.Quality != -1);
        if (test.Quality != -1) {
            EXPECT_EQ(maker.Records.First()->Quality, test.Quality);
            EXPECT_TRUE(emptyKernels.IsEmpty());
        } else {
            ASSERT_EQ(emptyKernels.Size(), 1);
            EXPECT_EQ(emptyKernels.First(), CShortInterval(100, 120));
        }
    }
}

TEST(DoubtfulLines, AreHiddenWithTheLineBelow) {
    // The picture covers most of the lower line, which is given up, and little of the upper one.
    for (const bool reachesLowerLine : {false, true}) {
        CLineRecordsMaker maker = makeLines();
        maker.AddLine(50, 70, {{10, 50, 110, 70}});
        maker.AddLine(100, 120, {Word});
        // Hides 25 of the 100 pixels of the upper line, too little to give it up by itself. With
        // its bottom at 110 it also overlaps the lower line, and then the upper line goes too.
        maker.AddWord({10, 40, 35, reachesLowerLine ? 110 : 95}, 0);
        maker.AddWord({20, 90, 110, 130}, 0);
        CEmptyKernels emptyKernels;
        reject(maker, emptyKernels);
        EXPECT_EQ(maker.Records.Size(), reachesLowerLine ? 0 : 1);
    }
}

TEST(DoubtfulLines, AreCoveredByInvertedZones) {
    Support::CPageMaker page(400, 200);
    page.Description.InvertedZones.push_back({10, 80, 60, 140});
    for (const bool isInverted : {false, true}) {
        CLineRecordsMaker maker = makeLines(page, isInverted);
        maker.AddLine(100, 120, {Word});
        CEmptyKernels emptyKernels;
        reject(maker, emptyKernels);
        ASSERT_EQ(maker.Records.Size(), 1);
        // The zone hides the left half of the word. That costs more than a free fragment of the
        // same width, which leaves 512, but nothing when the lines themselves are inverted.
        EXPECT_EQ(maker.Records.First()->Quality, isInverted ? 1024 : 256);
    }
}

TEST(DoubtfulLines, AreWeakOrReachOutOfRegion) {
    const struct {
        CSRect Word;
        int Quality;
        bool IsKept;
    } cases[] = {
        {{10, 100, 110, 120}, 1024, true},
        {{10, 100, 110, 120}, 0, false},
        {{-1, 100, 110, 120}, 1024, true}, // within the tolerance
        {{-2, 100, 110, 120}, 1024, false},
    };
    for (const auto& test : cases) {
        CLineRecordsMaker maker = makeLines();
        maker.AddLine(100, 120, {test.Word});
        maker.Records.First()->Fragments.First()->SetQuality(test.Quality);
        CEmptyKernels emptyKernels;
        reject(maker, emptyKernels);
        EXPECT_EQ(maker.Records.Size(), test.IsKept ? 1 : 0) << test.Word.Left << ' ' << test.Quality;
    }
}
