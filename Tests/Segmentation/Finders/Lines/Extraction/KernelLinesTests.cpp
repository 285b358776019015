/*
 * Checks how text lines are found from the number of black runs in each row, and how the
 * candidates are then merged or dropped. CBands makes up the row profiles from bands of equal
 * rows, so no image has to be drawn, and builds the kernel lines from them at once. A test then
 * calls one of the clean-up steps on Lines, which changes it in place, and reads the ranges left
 * through Get. Fragments are passed in only where a step has to compare the lines with words.
 */
#include "Finders/Lines/Extraction/KernelLines.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <ImageWrapper.h>
#include <RleImages.h>
#include <vector>

using namespace Folian;

namespace {

// Some rows with the same number of black runs, each run of the given length.
struct CBand {
    int RowsCount;
    int RunsCount;
    int RunLength = 3;
};

// Rows from Upper up to but not including Base. The comparison and the output operator below let
// the test macros compare whole vectors and print them.
struct CRange {
    int Upper, Base;
    bool operator==(const CRange&) const = default;
};

std::ostream& operator<<(std::ostream& out, const CRange& range) {
    return out << '[' << range.Upper << ", " << range.Base << ')';
}

// The kernel lines of rows without any fragments, at 300 dpi.
class CBands {
public:
    // Must stay before Lines, which is built from it: members are initialized in the order of
    // their declaration.
    CKernelSeeds Seeds;
    CKernelLines Lines;

    // The small image gives just the resolution and an object to start from; the rows come from
    // addBands, which runs while Lines is being initialized and so fills the profiles in time.
    CBands(const std::vector<CBand>& bands, int languageKind = 0, const Kst::CArray<CWordFragment*>& fragments = none)
        : Seeds(CExtendedRleImage(CreateRleImage(10, 10, 300).Ptr(), new CExtendedRleImageData), CSRect(0, 0, 10, 10),
              fragments, *Kst::CPtr<Scrivo::IPageInfo>(new Support::CTestPageInfo(languageKind))),
          Lines(addBands(Seeds, bands)) {}

    std::vector<CRange> Get() const {
        std::vector<CRange> result;
        for (const CKernelLine* line : Lines.GetLines())
            result.push_back({line->Upper, line->Base});
        return result;
    }

private:
    // Static, so that a reference to it stays valid after the constructor has ended.
    static const Kst::CArray<CWordFragment*> none;

    static const CKernelSeeds& addBands(CKernelSeeds& seeds, const std::vector<CBand>& bands) {
        for (const CBand& band : bands) {
            for (int i = 0; i < band.RowsCount; i++) {
                seeds.RunsProfile.Add(band.RunsCount);
                // Black pixels of the row: 30 runs of length 3 make 90.
                seeds.BlackProfile.Add(band.RunsCount * band.RunLength);
            }
        }
        return seeds;
    }
};

const Kst::CArray<CWordFragment*> CBands::none;

}

TEST(KernelLines, AreHumpsOfRunsCounts) {
    // In the second case the kernel begins after 5 + 6 = 11 rows and is 12 rows high, hence [11,
    // 23). A dip from 30 runs to 9 parts two lines, while one to 18 does not. The single row of 10
    // runs between rows of 9 is no line of its own.
    const struct {
        int LanguageKind;
        std::vector<CBand> Bands;
        std::vector<CRange> Lines;
    } cases[] = {
        {0, {{20, 0}}, {}},
        // Ascenders and descenders have fewer runs than the kernel.
        {0, {{5, 0}, {6, 8}, {12, 30}, {5, 6}, {4, 0}}, {{11, 23}}},
        {0, {{10, 30}, {6, 9}, {10, 30}}, {{0, 10}, {16, 26}}},
        // A shallow dip does not end a line.
        {0, {{10, 30}, {2, 18}, {10, 30}}, {{0, 22}}},
        // For this language a dip must last.
        {0, {{10, 30}, {1, 9}, {1, 10}, {1, 9}, {10, 30}}, {{0, 10}, {13, 23}}},
        {9, {{10, 30}, {1, 9}, {1, 10}, {1, 9}, {10, 30}}, {{0, 10}, {13, 23}}},
        {9, {{10, 30}, {1, 9}, {1, 10}, {1, 9}, {1, 8}}, {{0, 10}}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(CBands(test.Bands, test.LanguageKind).Get(), test.Lines);
}

TEST(KernelLines, MergeAcrossDarkNarrowGaps) {
    // A row of the lines has 90 black pixels and a row of the dark gap 9 * 6 = 54, more than half.
    // Six rows are less than two thirds of the line height of 10, seven are more. White rows are
    // bridged only when the gap is very narrow.
    const struct {
        int GapHeight;
        CBand Gap;
        bool IsMerged;
    } cases[] = {
        {6, {6, 9, 6}, true}, // darker than half of the lines
        {7, {7, 9, 6}, false}, // two thirds of their height
        {6, {6, 0}, false}, // white
        {1, {1, 0}, true},
    };
    for (const auto& test : cases) {
        CBands bands({{10, 30}, test.Gap, {10, 30}});
        bands.Lines.SortInterlinesByGap();
        MergeKernelLines(bands.Lines);
        const std::vector<CRange> merged = {{0, 20 + test.GapHeight}};
        // The second line starts below the gap: with six rows between them the lines are [0, 10)
        // and [16, 26), or [0, 26) when merged.
        const std::vector<CRange> apart = {{0, 10}, {10 + test.GapHeight, 20 + test.GapHeight}};
        EXPECT_EQ(bands.Get(), test.IsMerged ? merged : apart) << test.GapHeight;
    }
}

// Numbers one below the other leave hardly any white between them.
TEST(KernelLines, StayApartWhereEachHasAWordOfItsOwn) {
    const Support::CLineMaker maker;
    // The lines are [0, 10) and [11, 21), and a single white row would let them merge. What keeps
    // them apart is a word in each, one above the other. A word that spans both lines, or words
    // that stand side by side, do not.
    const struct {
        std::vector<CSRect> Words;
        int LinesCount;
    } cases[] = {
        {{{0, 0, 10, 11}, {0, 10, 10, 21}}, 2},
        {{{0, 0, 10, 21}, {12, 0, 20, 10}, {12, 11, 20, 21}}, 1}, // a letter with its accent
        {{{0, 0, 10, 10}, {12, 11, 20, 21}}, 1}, // side by side, one a little lower
    };
    for (const auto& test : cases) {
        // Holds the words for as long as the plain pointers in fragments are in use.
        Kst::CArray<Kst::CPtr<CWordFragment>> words;
        Kst::CArray<CWordFragment*> fragments;
        for (const CSRect& rect : test.Words) {
            words.Add(maker.MakeWord(rect));
            fragments.Add(words.Last().Ptr());
        }
        CBands bands({{10, 30}, {1, 0}, {10, 30}}, 0, fragments);
        MergeKernelLines(bands.Lines);
        EXPECT_EQ(bands.Get().size(), test.LinesCount) << &test - cases;
    }
}

TEST(KernelLines, MergedLineTakesRowsBetween) {
    CBands bands({{10, 30}, {2, 9, 6}, {10, 20}, {1, 0}, {10, 25}});
    bands.Lines.SortInterlinesByGap();
    MergeKernelLines(bands.Lines);
    ASSERT_EQ(bands.Get(), (std::vector<CRange>{{0, 33}}));
    const CKernelLine& line = *bands.Lines.GetLines().First();
    // The sum takes in the two dark rows of the first gap as well; the white row of the second
    // adds nothing, which makes 2358.
    EXPECT_EQ(line.BlackSum, 10 * 90 + 2 * 54 + 10 * 60 + 10 * 75);
    EXPECT_EQ(line.MaxBlack, 90);
    EXPECT_EQ(line.Peak, 30);
    // Two gaps at first, and each merge uses one up.
    EXPECT_TRUE(bands.Lines.GetInterlines().IsEmpty());
}

// Accents with 10 runs against 30 are removed when 3 rows away but stay when 8 rows away, and with
// 21 runs they stay even close by.
TEST(KernelLines, LosesAccentsBesideStrongLine) {
    // Accents four rows high, and a line of twenty rows.
    const struct {
        int LanguageKind;
        int GapHeight;
        int AccentRuns;
        bool IsRemoved;
    } cases[] = {
        {0, 3, 10, true},
        {0, 3, 21, false}, // nearly as strong
        {0, 8, 10, false}, // far away
        {9, 3, 10, true},
        {12, 3, 10, true},
    };
    for (const auto& test : cases) {
        for (const bool isAbove : {true, false}) {
            std::vector<CBand> parts = {{4, test.AccentRuns}, {test.GapHeight, 0}, {20, 30}};
            if (!isAbove)
                std::swap(parts.front(), parts.back());
            CBands bands(parts, test.LanguageKind);
            // The accents must count as a line at first, or their removal would prove nothing.
            ASSERT_EQ(bands.Get().size(), 2U);
            RemoveSpuriousKernelLines(bands.Lines);
            EXPECT_EQ(bands.Get().size(), test.IsRemoved ? 1U : 2U) << test.LanguageKind << ' ' << test.GapHeight;
            // The gap beside a removed line has to go with it.
            EXPECT_EQ(bands.Lines.GetInterlines().Size(), test.IsRemoved ? 0 : 1);
        }
    }
}

TEST(KernelLines, LosesLinesLowerThanText) {
    for (const bool isDigital : {false, true}) {
        CBands bands({{6, 30}, {5, 0}, {7, 30}, {5, 0}, {8, 30}, {5, 0}, {9, 30}});
        RemoveThinKernelLines(bands.Lines, isDigital);
        // Of the lines with 6, 7, 8 and 9 rows only the highest stays, but on a digital page just
        // the lowest is lost.
        EXPECT_EQ(bands.Get().size(), isDigital ? 3U : 1U);
    }
}

TEST(KernelLines, LosesLinesMadeOfPartsOfOthers) {
    // Words with eight rows of which four lie in the line [20, 30).
    const struct {
        int LanguageKind;
        int WordsCount;
        int Quality, SecondQuality;
        bool IsRemoved;
    } cases[] = {
        {0, 4, 334, 511, true},
        {0, 3, 334, 511, false},
        {0, 4, 335, 511, false},
        {0, 4, 334, 512, false},
        {9, 4, 716, 511, true},
    };
    for (const auto& test : cases) {
        std::vector<Kst::CPtr<CWordFragment>> words;
        Kst::CArray<CWordFragment*> fragments;
        for (int i = 0; i < test.WordsCount; i++) {
            // Rows 16 to 24, so the upper half of each word lies above the line and the lower half
            // in it.
            words.push_back(new CWordFragment({20 * i, 16, 20 * i + 15, 24}));
            words.back()->SetQuality(test.Quality);
            words.back()->SetSecondQuality(test.SecondQuality);
            fragments.Add(words.back().Ptr());
        }
        CBands bands({{20, 0}, {10, 30}}, test.LanguageKind, fragments);
        RemoveNoiseKernelLines(bands.Lines);
        EXPECT_EQ(bands.Get().size(), test.IsRemoved ? 0U : 1U) << test.WordsCount << ' ' << test.Quality;
    }
}
