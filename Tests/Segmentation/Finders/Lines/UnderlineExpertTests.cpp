#include "Finders/Lines/UnderlineExpert.h"

#include <gtest/gtest.h>
#include <Page.h>
#include <PageObjects.h>
#include <SeparatorVariant.h>
#include <Support/Exceptions.h>
#include <Support/PageMaker.h>

using namespace Folian;

namespace {

using CLineInfo = CUnderlineExpert::CLineInfo;

// A line of words between 100 and 300, its kernel from 110 to 130, that is 20 high.
class UnderlineExpert : public testing::Test {
protected:
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage();
    CUnderlineExpert expert{page->GetExtractedObjects()};
    CLineInfo::CWords words{makeWord(100, 180), makeWord(190, 300)};
    const CLineInfo line{CSRect(100, 105, 300, 135), 130, 110, words};
    const CLineInfo lineWithoutKernel{CSRect(100, 105, 300, 135), words};

    // Nothing but a vertical rule.
    static Kst::CPtr<Scrivo::IPageObjects> makePage() {
        Support::CPageMaker maker;
        maker.AddVertRule(800, 100, 500);
        return maker.Build();
    }

    static Kst::CPtr<CWordFragment> makeWord(int left, int right, CQuality quality = 342) {
        const Kst::CPtr<CWordFragment> word(new CWordFragment(CSRect(left, 105, right, 135)));
        word->SetQuality(quality);
        return word;
    }
};

}

TEST_F(UnderlineExpert, TellsUnderlinesByTheirPlace) {
    const struct {
        const char* Name;
        CSRect Rule;
        bool IsUnderline;
        bool IsTextUnderline;
        bool IsNearBottom;
    } cases[] = {
        {"under all words", {100, 132, 300, 134}, false, true, true},
        {"highest place at the base", {100, 125, 300, 127}, false, true, true},
        {"too high", {100, 124, 300, 126}, false, false, true},
        {"lowest place at the base", {100, 141, 300, 143}, false, true, true},
        {"too low", {100, 142, 300, 144}, false, false, true},
        {"far too low", {100, 150, 300, 152}, false, false, false},
        {"behind the last word", {339, 130, 420, 132}, true, false, true},
        {"too far behind", {340, 130, 420, 132}, false, false, true},
        {"before the first word", {0, 130, 61, 132}, true, false, true},
        {"far away", {391, 130, 460, 132}, false, false, false},
        {"short", {100, 132, 159, 134}, false, false, false},
        {"under the last word", {190, 132, 300, 134}, true, true, true},
        {"longer on one side", {0, 132, 300, 134}, false, true, true},
        {"much longer on one side", {100, 132, 420, 134}, false, false, true},
        {"longer on both sides", {80, 132, 320, 134}, false, false, true},
    };
    for (const auto& c : cases) {
        const CBlackSeparator separator(c.Rule, false);
        EXPECT_EQ(expert.IsUnderline(&separator, line), c.IsUnderline) << c.Name;
        EXPECT_EQ(expert.IsTextUnderline(&separator, line), c.IsTextUnderline) << c.Name;
        EXPECT_EQ(expert.IsUnderlineOrTextUnderline(&separator, line), c.IsUnderline || c.IsTextUnderline) << c.Name;
        EXPECT_EQ(expert.IsUnderlineOrNearLineBottom(&separator, line), c.IsUnderline || c.IsNearBottom) << c.Name;
        EXPECT_EQ(expert.HasUnderlinedLine(&separator, {line}), c.IsUnderline || c.IsTextUnderline || c.IsNearBottom)
            << c.Name;
    }
}

TEST_F(UnderlineExpert, LinesWithoutKernelGoByTheirRectangle) {
    const struct {
        CSRect Rule;
        bool IsTextUnderline;
    } cases[] = {
        {{100, 118, 300, 120}, true}, // four sevenths of the height above the bottom
        {{100, 117, 300, 119}, false},
        {{100, 152, 300, 154}, true},
        {{100, 153, 300, 155}, false},
        {{100, 132, 300, 144}, true}, // the line is 2.5 times as high
        {{100, 132, 300, 145}, false},
        {{190, 132, 250, 134}, true}, // twice as long as the line is high
        {{190, 132, 249, 134}, false},
    };
    const CLineInfo halfKernel(line.Rect, -1, 110, words);
    for (const auto& c : cases) {
        const CBlackSeparator separator(c.Rule, false);
        EXPECT_EQ(expert.IsTextUnderline(&separator, lineWithoutKernel), c.IsTextUnderline) << c.Rule.Top;
        EXPECT_EQ(expert.IsTextUnderline(&separator, halfKernel), c.IsTextUnderline) << c.Rule.Top;
    }
}

TEST_F(UnderlineExpert, BadWordsDoNotCount) {
    const CBlackSeparator behind(CSRect(310, 130, 420, 132), false);
    EXPECT_TRUE(expert.IsUnderline(&behind, line));
    words[1]->SetQuality(341);
    EXPECT_FALSE(expert.IsUnderline(&behind, line));
}

TEST_F(UnderlineExpert, FindsTheFirstLine) {
    const CLineInfo::CWords lowWords{makeWord(100, 300)};
    const CLineInfo lowLine(CSRect(100, 165, 300, 195), 190, 170, lowWords);
    const CBlackSeparator underLow(CSRect(100, 192, 300, 194), false);
    const CBlackSeparator behindLow(CSRect(310, 190, 400, 192), false);
    EXPECT_EQ(expert.FindTextUnderlinedLine(&underLow, {line, lowLine, lowLine}), 1);
    EXPECT_EQ(expert.FindUnderlinedLine(&underLow, {line, lowLine}), -1);
    EXPECT_EQ(expert.FindUnderlinedLine(&behindLow, {line, lowLine}), 1);
    EXPECT_EQ(expert.FindUnderlinedOrTextUnderlinedLine(&behindLow, {line, lowLine}), 1);
    EXPECT_EQ(expert.FindUnderlinedOrTextUnderlinedLine(&behindLow, {line}), -1);
    EXPECT_EQ(expert.FindUnderlinedLine(&behindLow, {}), -1);
    EXPECT_FALSE(expert.HasUnderlinedLine(&behindLow, {}));
}

TEST_F(UnderlineExpert, SeparatorsOfGridsAreNoUnderlines) {
    const CBlackSeparator vertical(CSRect(100, 132, 300, 134), true);
    EXPECT_FALSE(expert.IsTextUnderline(&vertical, line));
    EXPECT_FALSE(expert.HasUnderlinedLine(&vertical, {line}));

    const CLineInfo::CWords farWords{makeWord(600, 790)};
    const CLineInfo farLine(CSRect(600, 105, 790, 135), 130, 110, farWords);
    const CBlackSeparator close(CSRect(600, 132, 797, 134), false); // twice its height reaches the vertical rule
    const CBlackSeparator apart(CSRect(600, 132, 796, 134), false);
    EXPECT_FALSE(expert.IsTextUnderline(&close, farLine));
    EXPECT_TRUE(expert.IsTextUnderline(&apart, farLine));
    expert.SkipIsolationTest = true;
    EXPECT_TRUE(expert.IsTextUnderline(&close, farLine));
    EXPECT_FALSE(expert.IsTextUnderline(&vertical, line));
}

TEST_F(UnderlineExpert, OneRuleMayUnderlineTwoLines) {
    const CLineInfo beside(CSRect(350, 105, 500, 135), 130, 110, words);
    const CLineInfo tall(CSRect(350, 95, 500, 135), 130, 100, words);
    const CLineInfo flat(CSRect(350, 135, 500, 135), 130, 130, words);
    const CLineInfo withoutBase(CSRect(350, 105, 500, 135), words);
    const struct {
        const char* Name;
        CSRect Rule;
        CLineInfo Second;
        bool IsCommon;
    } cases[] = {
        {"both", {100, 137, 500, 139}, beside, true},
        {"ends a little apart", {85, 137, 510, 139}, beside, true},
        {"starts far before", {60, 137, 500, 139}, beside, false},
        {"ends far behind", {100, 137, 540, 139}, beside, false},
        {"too low", {100, 146, 500, 148}, beside, false},
        {"letters of another size", {100, 137, 500, 139}, tall, false},
        {"no height", {100, 137, 500, 139}, flat, false},
        {"no base", {100, 137, 500, 139}, withoutBase, false},
    };
    for (const auto& c : cases) {
        const CBlackSeparator separator(c.Rule, false);
        EXPECT_EQ(expert.IsCommonUnderline(&separator, line, c.Second), c.IsCommon) << c.Name;
    }
}

TEST_F(UnderlineExpert, TellsRulesJustAboveALine) {
    const struct {
        const char* Name;
        CSRect Rule;
        int ReferenceHeight;
        bool IsAbove;
    } cases[] = {
        {"above", {100, 95, 300, 97}, 20, true},
        {"touching", {100, 103, 300, 105}, 20, false},
        {"half the height away", {100, 93, 300, 95}, 20, false},
        {"the thickness short", {102, 95, 298, 97}, 20, true},
        {"too short", {103, 95, 300, 97}, 20, false},
        {"line too large", {100, 95, 300, 97}, 19, false},
    };
    for (const auto& c : cases) {
        const CBlackSeparator separator(c.Rule, false);
        EXPECT_EQ(expert.IsSeparatorJustAboveLine(&separator, line, c.ReferenceHeight), c.IsAbove) << c.Name;
    }
    const CBlackSeparator separator(CSRect(100, 95, 300, 97), false);
    EXPECT_TRUE(Support::IsInternalError([&] { expert.IsSeparatorJustAboveLine(&separator, line, 0); }));
}
