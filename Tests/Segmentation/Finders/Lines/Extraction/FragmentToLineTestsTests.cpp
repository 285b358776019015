/*
 * Checks the questions asked before a fragment is put into a line: whether it continues the line,
 * whether it is an accent of one of its words, and how well a small mark such as a dot fits behind
 * a word. Each case makes a page of its own with one line record, adds the fragment in question as
 * a free word and asks. The answers depend on the kind of language, on whether the page is digital
 * and on what else stands nearby, so these are varied along with the rectangles.
 */
#include "Finders/Lines/Extraction/FragmentToLineTests.h"
#include "LineRecordsMaker.h"
#include <gtest/gtest.h>

using namespace Folian;
using Support::CLineRecordsMaker;

namespace {

Scrivo::CDescribedSeparator makeVertRule(int left, int top, int bottom) {
    Scrivo::CDescribedSeparator rule;
    rule.Rect = {left, top, left + 1, bottom};
    rule.IsVertical = true;
    return rule;
}

}

TEST(FragmentToLine, JoinsWhatContinuesLine) {
    // The kernel is 20 pixels high, so the gap may be 59.
    const struct {
        int LanguageKind;
        bool IsDigital;
        CSRect Rect;
        bool IgnoreGap;
        bool Joins;
    } cases[] = {
        {0, false, {159, 100, 190, 120}, false, true},
        {0, false, {160, 100, 190, 120}, false, false},
        {0, false, {360, 100, 390, 120}, true, true},
        {0, false, {110, 140, 140, 160}, true, false}, // of another line
        {0, true, {110, 92, 120, 103}, false, false}, // small and hardly in the kernel
        {5, true, {110, 92, 120, 103}, false, true},
    };
    for (const auto& test : cases) {
        CLineRecordsMaker maker(CLineRecordsMaker::MakePage(test.LanguageKind, test.IsDigital));
        const CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 100, 120}});
        EXPECT_EQ(CanJoinLine(maker.Context, *record.Line, *maker.AddWord(test.Rect), test.IgnoreGap), test.Joins)
            << test.Rect.Left << ' ' << test.Rect.Top;
        // A factor of zero switches the limit off, so the answer must be the same as when the gap
        // is ignored. The maker is new for each case, so the setting does not reach the next one.
        maker.Context.Options.GapFactor = 0;
        EXPECT_EQ(CanJoinLine(maker.Context, *record.Line, *maker.AddWord(test.Rect), false),
            CanJoinLine(maker.Context, *record.Line, *maker.AddWord(test.Rect), true));
    }
}

TEST(FragmentToLine, BeginsLineWithGoodWord) {
    CLineRecordsMaker maker;
    // A line without fragments has nothing to measure a gap from, so the quality of the word
    // decides, and it must be above 512.
    const CLineRecord& record = maker.AddLine(100, 120, {});
    EXPECT_TRUE(CanJoinLine(maker.Context, *record.Line, *maker.AddWord({10, 100, 40, 120}, 513), false));
    EXPECT_FALSE(CanJoinLine(maker.Context, *record.Line, *maker.AddWord({10, 100, 40, 120}, 512), false));
}

TEST(FragmentToLine, FindsAccentsAboveAndBelowWords) {
    // The word is {10, 100, 50, 120} and all kernel.
    const struct {
        CSRect Rect;
        bool IsAccent;
        bool IsAccentOfRichScript; // of kind 9
    } cases[] = {
        {{20, 92, 24, 96}, true, true}, {{20, 91, 24, 95}, false, true}, // too far
        {{20, 83, 24, 87}, false, false}, {{20, 87, 24, 97}, false, true}, // too high
        {{20, 124, 24, 128}, true, true}, {{20, 125, 24, 129}, false, true}, {{20, 130, 24, 134}, false, false},
        {{45, 92, 65, 96}, true, true}, // sticks out
        {{45, 92, 66, 96}, false, false}, {{5, 92, 15, 96}, true, true}, {{4, 92, 15, 96}, false, false},
        {{20, 106, 24, 112}, false, false}, // in the middle
        {{50, 92, 54, 96}, false, false}, // beside
    };
    for (const auto& test : cases) {
        for (const int languageKind : {0, 9}) {
            CLineRecordsMaker maker(CLineRecordsMaker::MakePage(languageKind, false));
            const CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 50, 120}});
            EXPECT_EQ(IsFragmentOfRecord(maker.Context, *maker.AddWord(test.Rect), record),
                languageKind == 9 ? test.IsAccentOfRichScript : test.IsAccent)
                << languageKind << ": " << test.Rect.Left << ' ' << test.Rect.Top;
        }
    }
}

TEST(FragmentToLine, AccentsStandNextToTheirWord) {
    for (const bool isDigital : {false, true}) {
        CLineRecordsMaker maker(CLineRecordsMaker::MakePage(0, isDigital));
        const CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 50, 120}});
        const Kst::CPtr<CWordFragment> accent = maker.AddWord({20, 92, 24, 96});
        EXPECT_TRUE(IsFragmentOfRecord(maker.Context, *accent, record));
        // This mark lies between the accent, which ends at 96, and the word, which begins at 100.
        // It parts them unless the page is digital.
        maker.AddWord({15, 97, 30, 99});
        EXPECT_EQ(IsFragmentOfRecord(maker.Context, *accent, record), isDigital);
    }
}

TEST(FragmentToLine, MarksLoseFitWithDistanceAndBehindRules) {
    // Three pixels wide, so it fits fully up to a gap of 7 and not at all from 28 on.
    const auto calculateFit = [](int gap, const Support::CPageMaker& page) {
        CLineRecordsMaker maker(page);
        const CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 50, 120}});
        return CalculateMarkFit(maker.Context, *maker.AddDot({50 + gap, 117, 53 + gap, 120}), record).GetValue();
    };
    const Support::CPageMaker page(400, 200);
    EXPECT_GT(calculateFit(7, page), 512);
    EXPECT_EQ(calculateFit(2, page), calculateFit(7, page));
    EXPECT_LT(calculateFit(12, page), calculateFit(7, page));
    EXPECT_EQ(calculateFit(28, page), 0);

    Support::CPageMaker pageWithRule(400, 200);
    pageWithRule.Description.Separators.push_back(makeVertRule(52, 60, 160));
    // The dot begins at 57, behind the rule at 52. With no gap it covers 50 to 53, so the rule is
    // not between it and the word.
    EXPECT_EQ(calculateFit(7, pageWithRule), 0);
    EXPECT_GT(calculateFit(0, pageWithRule), 512);
    Support::CPageMaker pageWithRuleAbove(400, 200);
    pageWithRuleAbove.Description.Separators.push_back(makeVertRule(52, 60, 104));
    // The rule ends at 104, well above the dot with its rows 117 to 120, and so does not part
    // them.
    EXPECT_GT(calculateFit(7, pageWithRuleAbove), 512);
}
