/*
 * Checks the steps by which free words reach a line: gathering those in the rows around its
 * kernel, judging whether one may be captured, and giving a word that several lines could have to
 * the nearest. For the gathering, TakeFragments has to fill the context first; the other two steps
 * get their words directly from the test.
 */
#include "Finders/Lines/Extraction/FragmentsIntake.h"
#include "Finders/Lines/Extraction/LineFragmentsCapture.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

Kst::CPtr<Scrivo::IPageObjects> makePage(int languageKind) {
    Support::CPageMaker maker(200, 200);
    maker.Description.LanguageKind = languageKind;
    return maker.Build();
}

}

TEST(LineFragmentsCapture, LooksAroundKernelUpToBarriers) {
    // Words of one row each stand in all rows; the kernel is [90, 102).
    const Support::CLineMaker maker;
    Kst::CArray<Kst::CPtr<CWordFragment>> words;
    for (int y = 0; y < 200; y++)
        words.Add(maker.MakeWord({10, y, 20, y + 1}));
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 200, 200});

    // With kind 0 the reach is one kernel height, 12 rows, on both sides: 90 - 12 = 78 and 102 +
    // 12 = 114. Kind 9 gets 16 rows above and 15 below. A barrier cuts the reach, but its nearest
    // row still counts: [70, 85) leaves row 84 and [105, 110) leaves row 105, hence [84, 106).
    const struct {
        int LanguageKind;
        Kst::CArray<CShortInterval> Barriers;
        CShortInterval Rows;
    } cases[] = {
        {0, {}, {78, 114}}, {9, {}, {74, 117}}, {0, {{40, 50}, {70, 85}, {105, 110}, {150, 160}}, {84, 106}},
        {0, {{95, 98}}, {78, 114}}, // inside the kernel
    };
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = makePage(test.LanguageKind);
        CLinesExtractionContext context(region.Ptr(), page.Ptr(), &test.Barriers, false);
        TakeFragments(context, words);
        // A word with this mark is not collected, so one word less than the number of rows is
        // expected: 35 for [78, 114).
        words[100]->Marks = FM_Crossing;
        const Kst::CPtrOwner<CLineRecord> record = context.CreateRecord(90, 102);
        CFragmentsList found;
        CollectFreeFragmentsNearLine(context, *record, found);
        ASSERT_EQ(found.Size(), test.Rows.Length() - 1);
        EXPECT_EQ(found.First()->GetTop(), test.Rows.Begin);
        EXPECT_EQ(found.Last()->GetBottom(), test.Rows.End);
    }
}

TEST(LineFragmentsCapture, LooksAroundKernelAtEndOfLongestPage) {
    const Support::CLineMaker maker;
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 200, 32767});
    CLinesExtractionContext context(region.Ptr(), maker.Page.Ptr(), nullptr, false);
    // One kernel height below 32750 would be row 32800, past 32767, the largest signed 16-bit
    // number. If the sum wrapped, this word would be missed.
    TakeFragments(context, {maker.MakeWord({10, 32700, 100, 32760})});
    CFragmentsList found;
    CollectFreeFragmentsNearLine(context, *context.CreateRecord(32700, 32750), found);
    EXPECT_EQ(found.Size(), 1);
}

TEST(LineFragmentsCapture, TakesUnreadCharactersOnCjkPagesOnly) {
    // The kernel is [90, 110).
    const struct {
        int LanguageKind;
        CSRect Rect;
        // Kind 0 needs a quality above 0. Kind 5 also takes a word if both values are 0, but then
        // its size counts: for a kernel of 20 rows, a height of 30 passes and 31 does not.
        int Quality, SecondQuality;
        bool IsCapturable;
    } cases[] = {
        {0, {10, 90, 30, 110}, 1, 0, true}, {0, {10, 90, 30, 110}, 0, 0, false}, {5, {10, 90, 30, 110}, 0, 0, true},
        {5, {10, 90, 30, 110}, 0, 1, false}, {5, {10, 85, 30, 115}, 0, 0, true},
        {5, {10, 84, 30, 115}, 0, 0, false}, // too high
        {5, {10, 90, 30, 103}, 0, 0, false}, // too low
        {5, {10, 90, 17, 110}, 0, 0, false}, // too narrow
    };
    const Support::CLineMaker maker;
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 200, 200});
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = makePage(test.LanguageKind);
        const CLinesExtractionContext context(region.Ptr(), page.Ptr(), nullptr, false);
        const Kst::CPtr<CWordFragment> word = maker.MakeWord(test.Rect);
        word->SetQuality(test.Quality);
        word->SetSecondQuality(test.SecondQuality);
        EXPECT_EQ(IsCapturable(context, *context.CreateRecord(90, 110)->Line, *word), test.IsCapturable);
    }
}

TEST(NearestLines, GiveFragmentToVerticallyNearest) {
    const Support::CLineMaker maker;
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 200, 200});
    const CLinesExtractionContext context(region.Ptr(), maker.Page.Ptr(), nullptr, false);
    const Kst::CPtrOwner<CLineRecord> upper = context.CreateRecord(20, 40);
    const Kst::CPtrOwner<CLineRecord> lower = context.CreateRecord(60, 80);
    context.AddFragmentToLine(maker.MakeWord({10, 20, 100, 40}).Ptr(), *upper);
    context.AddFragmentToLine(maker.MakeWord({10, 60, 100, 80}).Ptr(), *lower);
    // This word is 5 rows from either line, 45 - 40 and 60 - 55, and the tie goes to the upper
    // line, which is also added first. The next word is 6 rows from the upper line and 5 from the
    // lower.
    const Kst::CPtr<CWordFragment> middle = maker.MakeWord({20, 45, 30, 55});
    const Kst::CPtr<CWordFragment> nearLower = maker.MakeWord({20, 46, 30, 55});
    CNearestLines nearest;
    for (CLineRecord* record : {upper.Ptr(), lower.Ptr()}) {
        nearest.Add(middle.Ptr(), record);
        nearest.Add(nearLower.Ptr(), record);
    }
    // Has to follow the adding of both lines for both words, since the nearest line is known only
    // then.
    nearest.Apply(context);
    ASSERT_EQ(upper->Fragments.Size(), 2);
    EXPECT_EQ(upper->Fragments.Last(), middle);
    ASSERT_EQ(lower->Fragments.Size(), 2);
    EXPECT_EQ(lower->Fragments.Last(), nearLower);
    EXPECT_TRUE(IsFragmentUsed(*middle));
}
