/*
 * Checks how well a narrow column passes for line numbers, first by geometry and then by what is
 * read in it. The geometric tests hand made-up lines to CalculateQuality without a recognizer, so
 * distances, edges, white space and rules decide alone. The reading test goes through
 * CalculateRecognizedQuality with a recognizer that returns a prepared text. Page options and
 * rules have to be set before calculate is called, since it builds the page from them.
 */
#include "Models/Columns/LineNumbersColumnQualityCalculator.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <PageRecognizer.h>
#include <vector>

using namespace Folian;

namespace {

// Answers one word a line.
class CLinesRecognizer final : public IPageRecognizer {
public:
    // Each string becomes a line of a single word that has a single variant, so the calculator has
    // no alternative readings to choose from.
    explicit CLinesRecognizer(const std::vector<const char16_t*>& lines) : text(new CRecognizedText) {
        for (const char16_t* const line : lines) {
            CRecognizedWordVariant variant;
            variant.Text = line;
            text->Lines.Add({{{{}, {variant}}}});
        }
    }

    bool IsAvailable() const override { return true; }
    int GetMargin() const override { return 10; }
    // Returns the same text object whatever rectangle is asked for, so the rectangles passed in
    // the tests need not match any drawn text.
    Kst::CPtr<CRecognizedText> Recognize(const CSRect&, bool, int, int) override { return text; }
    void RecognizeVariants(const CSRect&, bool, int, Kst::CArray<CRecognitionVariant>&) override {}
    const CRecognitionLanguages& GetLanguages() const override { return languages; }
    Scrivo::IHandwritingSource* GetHandwritingSource() const override { return nullptr; }
    Kst::IObject* GetImageContext() const override { return nullptr; }

private:
    Kst::CPtr<CRecognizedText> text;
    CRecognitionLanguages languages;
};

class LineNumbersColumnQualityCalculator : public testing::Test {
protected:
    // Not const, unlike maker: tests change its options and add rules between calls of calculate.
    Support::CPageMaker page;
    const Support::CLineMaker maker;

    // Each line is given by its left edge and its lower edge.
    CLineObjects makeLines(const std::vector<std::pair<int, int>>& places, int height = 20) const {
        CLineObjects lines;
        for (const auto& [left, bottom] : places)
            lines.Add(maker.MakeLine({left, bottom - height, left + 30, bottom}));
        return lines;
    }
    CQuality calculate(const CLineObjects& lines) const {
        // Built anew for each call, so changes to page since the last one take effect. The local
        // variable keeps the page alive while the calculator uses its raw pointer.
        const auto built = page.Build();
        return CLineNumbersColumnQualityCalculator(built.Ptr(), nullptr).CalculateQuality({0, 0, 200, 1000}, lines);
    }
};

}

TEST_F(LineNumbersColumnQualityCalculator, NumbersStandAtEvenDistances) {
    // Two lines show a single distance, which has nothing to be compared with; three are the least
    // that can be even.
    EXPECT_EQ(calculate(makeLines({{0, 100}, {0, 150}})), CQuality::WorstQuality);
    EXPECT_EQ(calculate(makeLines({{0, 100}, {0, 150}, {0, 200}})), CQuality::BestQuality);
    // Of five lines that have 31 faults at most.
    const std::vector<int> evenly = {100, 150, 200, 250, 300};
    const std::pair<std::vector<int>, int> cases[] = {
        {evenly, 0}, {{100, 150, 200, 250, 330}, 1}, // the last one is too far away
        {{100, 180, 230, 280, 330}, 1},
        {{100, 150, 175, 200, 250, 300}, 6}, // one too many, and the next one follows it too closely
        {{100, 150, 230, 280, 330}, 5}, {{100, 150, 210, 260, 310}, 3}, // not so far
    };
    for (const auto& [bottoms, faults] : cases) {
        CLineObjects lines;
        for (const int bottom : bottoms)
            lines.Add(maker.MakeLine({0, bottom - 20, 30, bottom}));
        // The most faults possible is 7 * 5 - 4 = 31 for five lines and 7 * 6 - 4 = 38 for the row
        // with six. One fault of 31 costs about 33 of 1024 and leaves 991.
        EXPECT_EQ(calculate(lines), 1024 - CQuality(faults, 7 * lines.Size() - 4).GetValue()) << bottoms[2];
    }
}

TEST_F(LineNumbersColumnQualityCalculator, NumbersHaveACommonEdgeAndWhiteBetweenThem) {
    EXPECT_EQ(calculate(makeLines({{0, 100}, {30, 150}, {60, 200}})), 512); // 30 pixels from the middle one
    EXPECT_EQ(calculate(makeLines({{0, 100}, {0, 124}, {0, 148}})), 512); // 4 pixels, between 1 and 7
    // With this kind of page the same 4 pixels cost nothing.
    page.Options.InfoKind = 2;
    EXPECT_EQ(calculate(makeLines({{0, 100}, {0, 124}, {0, 148}})), CQuality::BestQuality);
}

TEST_F(LineNumbersColumnQualityCalculator, RulesBetweenTheNumbersSpeakOfATable) {
    // At y 120 the rule lies in the white between the first line, which ends at 100, and the
    // second, which starts at 130. It takes away a tenth: 1024 * 0.9 is 921.6.
    page.AddHorzRule(0, 120, 100);
    EXPECT_EQ(calculate(makeLines({{0, 100}, {0, 150}, {0, 200}})), 922);
}

TEST_F(LineNumbersColumnQualityCalculator, ReadsNumbersThatAscend) {
    struct CCase {
        std::vector<const char16_t*> Lines;
        int Quality;
        int Numbers;
        int DecoratedNumbers;
        int RepeatedNumbers;
    };
    // Two lines are too few, so the quality is 0 and the counts stay at -1. Three numbers reach
    // half the quality and four ascending ones in uneven steps all of it, while 1 to 8 without a
    // gap get half again. "10*" still counts as a plain number, but "2." goes to the decorated
    // ones, which are counted apart: 5 and 3 make up the eight lines. Letters, a dash and "123456"
    // are no numbers. Plain repeated numbers leave the repeated count at 0.
    const CCase cases[] = {
        {{u"5", u"10"}, 0, -1, -1, -1},
        {{u"5", u"10", u"15"}, 512, 3, 0, 0},
        {{u"1", u"5", u"10*", u"15"}, 1024, 4, 0, 0},
        {{u"1", u"2", u"3", u"4", u"5", u"6", u"7", u"8"}, 512, 8, 0, 0},
        {{u"1", u"2", u"3", u"4", u"a", u"b", u"123456", u"-"}, 384, 4, 0, 0},
        {{u"1", u"2", u"2", u"2", u"3", u"4", u"5", u"6"}, 504, 8, 0, 0},
        {{u"1", u"2.", u"3.", u"4.", u"4", u"5", u"6", u"7"}, 480, 5, 3, 0},
        {{u"1.", u"2.", u"2", u"2.", u"3", u"4", u"5", u"6"}, 342, 5, 3, 3},
    };
    const auto built = page.Build();
    for (const CCase& i : cases) {
        // Owns the recognizer, because the calculator is given a raw pointer.
        const Kst::CPtr<IPageRecognizer> holder = new CLinesRecognizer(i.Lines);
        const CRecognizedColumnQuality result =
            CLineNumbersColumnQualityCalculator(built.Ptr(), holder.Ptr()).CalculateRecognizedQuality({0, 0, 90, 900});
        EXPECT_EQ(result.Quality, i.Quality) << &i - cases;
        EXPECT_EQ(result.NumberLines, i.Numbers) << &i - cases;
        EXPECT_EQ(result.DecoratedNumberLines, i.DecoratedNumbers) << &i - cases;
        EXPECT_EQ(result.RepeatedNumbers, i.RepeatedNumbers) << &i - cases;
    }
    // Without a recognizer nothing can be read, and that is not held against the column.
    EXPECT_EQ(
        CLineNumbersColumnQualityCalculator(built.Ptr(), nullptr).CalculateRecognizedQuality({0, 0, 90, 900}).Quality,
        CQuality::BestQuality);
}
