/*
 * Checks text lines built from words and a pair of base lines that bound their kernel. Calculate
 * sorts the words, narrows the kernel and measures the gaps; adding a word afterwards makes the
 * measures unavailable until it runs again. Further tests rate how well a word or rectangle fits
 * the kernel of a finished line, in units of the kernel's height.
 */
#include "LineMaker.h"
#include "Support/Exceptions.h"
#include <FuzzyInterval.h>
#include <gtest/gtest.h>
#include <Rational.h>
#include <vector>

using namespace Folian;
using namespace Support;

namespace {

// Words of height 18 with the given white between them, on a kernel of height 10.
Kst::CPtr<CLineDocumentModelObject> makeLineWithGaps(const CLineMaker& maker, const std::vector<int>& gaps) {
    const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(maker.Page.Ptr());
    line->SetBaseLines(110, 120);
    int left = 0;
    line->AddFragment(maker.MakeWord({left, 105, left + 30, 123}).Ptr());
    for (const int gap : gaps) {
        // Words are 30 wide, so a gap of 40 puts the next one 70 further on, and a negative gap
        // makes the two overlap.
        left += 30 + gap;
        line->AddFragment(maker.MakeWord({left, 105, left + 30, 123}).Ptr());
    }
    line->Calculate(maker.PageInfo.Ptr(), false, false);
    return line;
}

}

TEST(LineDocumentModelObject, MeasuresGapsOfSimilarWidth) {
    const CLineMaker maker;
    // Only gaps similar to one another count as typical. Of 40, 10, 14 and 12 the widest is left
    // out, and the others give a median of 12 and a sum of 36, while the maximum remains 40. Next
    // to 10, a gap of 20 still counts and one of 30 does not.
    const struct {
        std::vector<int> Gaps;
        int Typical;
        int Count;
        int Sum;
        int Max;
    } cases[] = {
        {{}, 0, 0, 0, 0},
        {{0, -5, 5}, 0, 0, 0, 0}, // none is wider than half the kernel
        {{40, 10, 14, 12}, 12, 3, 36, 40},
        {{30, 10}, 10, 1, 10, 30},
        {{10, 20}, 20, 2, 30, 20},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CLineDocumentModelObject> line = makeLineWithGaps(maker, test.Gaps);
        EXPECT_EQ(line->GetTypicalGap(), test.Typical);
        EXPECT_EQ(line->GetTypicalGapCount(), test.Count);
        EXPECT_EQ(line->GetTypicalGapsSum(), test.Sum);
        EXPECT_EQ(line->GetMaxGap(), test.Max);
    }
}

TEST(LineDocumentModelObject, LosesQualityByWideGaps) {
    const CLineMaker maker;
    EXPECT_EQ(makeLineWithGaps(maker, {40})->GetQuality(), CQuality::BestQuality);
    // Beyond 40, a further 60 costs a sixth: 100 leaves 5/6 of 1024 and 160 leaves 2/3, both
    // rounded down.
    EXPECT_EQ(makeLineWithGaps(maker, {100})->GetQuality(), 853);
    EXPECT_EQ(makeLineWithGaps(maker, {160})->GetQuality(), 682);
}

TEST(LineDocumentModelObject, NarrowsKernelToItsWords) {
    CLineMaker maker;
    const auto line = maker.MakeLine({{60, 20, 90, 40}, {0, 22, 50, 38}}, 10, 50);
    EXPECT_EQ(line->GetRect(), CSRect(0, 20, 90, 40));
    EXPECT_EQ(line->GetKernelRect(), CSRect(0, 20, 90, 40));
    EXPECT_EQ(line->GetFragments().First()->GetLeft(), 0);

    maker.IsVertical = true;
    const auto vertical = maker.MakeLine({{20, 60, 40, 90}, {22, 0, 38, 50}}, 25, 50);
    // For vertical text the kernel is bounded in x. The line at 25 already lies within the words
    // and stays, while 50 is drawn in to 40.
    EXPECT_EQ(vertical->GetKernelRect(), CSRect(25, 0, 40, 90));
    EXPECT_EQ(vertical->GetFragments().First()->GetTop(), 0);
    EXPECT_EQ(vertical->GetMaxGap(), 10);
}

TEST(LineDocumentModelObject, IsDegenerateWithoutCommonKernel) {
    const CLineMaker maker;
    // The word ends at 40, just where the kernel begins, so they have nothing in common and the
    // measures become -1.
    const auto outside = maker.MakeLine({{0, 20, 50, 40}}, 40, 50);
    EXPECT_EQ(outside->GetUpperLine(), -1);
    EXPECT_EQ(outside->GetBaseLine(), -1);
    EXPECT_EQ(outside->GetTypicalGap(), -1);
    EXPECT_EQ(outside->GetQuality(), CQuality::WorstQuality);

    const auto empty = CLineDocumentModelObject::Create(maker.Page.Ptr());
    empty->Calculate(maker.PageInfo.Ptr(), false, false);
    EXPECT_EQ(empty->GetQuality(), CQuality::WorstQuality);
    // Being sure outweighs the measured quality, even for a line with no words.
    empty->SetSure(true);
    EXPECT_EQ(empty->GetQuality(), CQuality::BestQuality);
}

TEST(LineDocumentModelObject, MustBeCalculatedAgainAfterNewWord) {
    const CLineMaker maker;
    const auto line = maker.MakeLine({{0, 20, 50, 40}}, 20, 40);
    const Kst::CPtr<CWordFragment> word = maker.MakeWord({70, 20, 90, 40});
    line->AddFragment(word.Ptr());
    line->AddFragment(word.Ptr());
    EXPECT_TRUE(IsInternalError([&] { line->GetTypicalGap(); }));
    line->Calculate(maker.PageInfo.Ptr(), false, false);
    EXPECT_EQ(line->GetFragments().Size(), 2); // the same word counts once
    EXPECT_EQ(line->GetTypicalGap(), 20);

    word->SetInverted(true);
    // A word must be inverted like its line, and the upper line must lie above the base line, so a
    // kernel of no height is refused.
    EXPECT_TRUE(IsInternalError([&] { line->AddFragment(word.Ptr()); }));
    EXPECT_TRUE(IsInternalError([&] { line->SetBaseLines(30, 30); }));
}

TEST(LineDocumentModelObject, MeasuresDistanceToNextLine) {
    const CLineMaker maker;
    const auto first = maker.MakeLine({0, 20, 50, 40});
    EXPECT_EQ(first->GetInterlineDistance(*maker.MakeLine({0, 65, 50, 80})), 25);
    // Overlapping lines would give 30 - 40 = -10, but the distance does not fall below 1. A next
    // line that begins higher than this one is an error.
    EXPECT_EQ(first->GetInterlineDistance(*maker.MakeLine({0, 30, 50, 50})), 1);
    EXPECT_TRUE(IsInternalError([&] { first->GetInterlineDistance(*maker.MakeLine({0, 10, 50, 30})); }));
}

// Kernel [100, 120).
TEST(LineDocumentModelObject, RatesWordsByKernelAndKindOfLetters) {
    const CLineMaker maker;
    const auto line = maker.MakeLine({0, 100, 100, 120});
    // With a kernel of 20, a height of 45 gives (60 - 45) / 20 of 1024, which is 768. Wide
    // tolerances allow the top at 70, where only the height of 55 still counts and leaves a
    // quarter. Page kind 2 accepts heights of 59 and 50 in full.
    const struct {
        CSRect Word;
        int LanguageKind;
        int PageKind;
        bool AreTolerancesWide;
        int Quality;
    } cases[] = {
        {{0, 90, 50, 125}, 0, 0, false, 1024},
        {{0, 80, 50, 125}, 0, 0, false, 768}, // 45 high, 40 to 60 allowed
        {{0, 77, 50, 110}, 0, 0, false, 0}, // ends half a kernel above the base line
        {{0, 100, 3, 120}, 0, 0, false, 512}, // narrow
        {{0, 100, 50, 140}, 0, 0, false, 120}, // 2/17 inside the lowest edge
        {{0, 141, 50, 150}, 0, 0, false, 0}, // beyond a kernel below the line
        {{0, 60, 50, 125}, 0, 0, false, 0},
        {{0, 62, 50, 125}, 9, 0, false, 204},
        {{0, 70, 50, 125}, 0, 0, true, 256}, // 55 high
        {{0, 66, 50, 125}, 0, 2, false, 1024},
        {{0, 60, 50, 110}, 0, 2, false, 1024},
    };
    for (const auto& test : cases) {
        // The call gets the plain pointer, while holder owns the object and releases it at the end
        // of each pass.
        const CTestPageInfo* const info = new CTestPageInfo(test.LanguageKind, test.PageKind);
        const Kst::CPtr<const CTestPageInfo> holder = info;
        EXPECT_EQ(
            line->CalculateFragmentQuality(*maker.MakeWord(test.Word), info, true, test.AreTolerancesWide).GetValue(),
            test.Quality)
            << test.Word.Top << ' ' << test.Word.Bottom << " of kind " << test.LanguageKind;
    }
}

TEST(LineDocumentModelObject, ComparesKernelsOnDigitalPages) {
    const CLineMaker maker;
    const auto line = maker.MakeLine({0, 100, 100, 120});
    const Kst::CPtr<Scrivo::IPageInfo> info = new CTestPageInfo(0, 2);
    const Kst::CPtr<CWordFragment> word = maker.MakeWord({0, 90, 50, 125});
    // The word's rectangle gets full quality in the first case of the previous test. Here its own
    // kernel is compared, and a shift of 5 against a height of 20 costs a quarter.
    word->SetKernelLines(105, 125);
    EXPECT_EQ(line->CalculateFragmentQuality(*word, info.Ptr(), true, false), 768);
    // This kernel begins below the base line at 120, so the two do not overlap.
    word->SetKernelLines(121, 125);
    EXPECT_EQ(line->CalculateFragmentQuality(*word, info.Ptr(), true, false), CQuality::WorstQuality);
}

TEST(LineDocumentModelObject, RatesRectByIntervalsInKernelHeights) {
    const CLineMaker maker;
    const auto line = maker.MakeLine({0, 100, 100, 120});
    // Offsets are divided by the kernel height of 20. A top at 85 is -3/4, halfway up the ramp
    // from -1 to -1/2, which gives 512. A bottom at 115 is -1/4, halfway as well, and the two
    // halves multiply to 256. A bottom at 140 is 1, the end of the base interval, and gives
    // nothing.
    const CFuzzyIntervalBase<Kst::rational> upper(-1, Kst::rational(-1, 2), 0, Kst::rational(1, 2));
    const CFuzzyIntervalBase<Kst::rational> base(Kst::rational(-1, 2), 0, Kst::rational(1, 4), 1);
    EXPECT_EQ(line->CalculateRectFitQuality(CSRect(0, 90, 9, 125), upper, base), CQuality::BestQuality);
    EXPECT_EQ(line->CalculateRectFitQuality(CSRect(0, 85, 9, 125), upper, base), 512);
    EXPECT_EQ(line->CalculateRectFitQuality(CSRect(0, 85, 9, 115), upper, base), 256);
    EXPECT_EQ(line->CalculateRectFitQuality(CSRect(0, 90, 9, 140), upper, base), CQuality::WorstQuality);
}
