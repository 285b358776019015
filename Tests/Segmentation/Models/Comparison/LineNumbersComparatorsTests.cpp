#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenInstance.h"
#include "Models/Comparison/LineNumbersComparators.h"
#include "Objects/Text/NumberingColumnDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

class LineNumbersComparators : public testing::Test {
protected:
    Support::CReadingsMaker readings;

    // Text, then ten numbers 20 pixels high and 10 apart.
    Support::CReadingsMaker::CInstance makeNumberedText(
        CQuality quality = 1024, int decoratedCount = -1, int textLinesCount = 10) const {
        CLineObjects lines;
        for (int i = 0; i < 10; i++)
            lines.Add(readings.Objects.MakeLine(CSRect(700, 100 + 30 * i, 730, 120 + 30 * i)));
        CRecognizedColumnQuality recognized;
        recognized.DecoratedNumberLines = decoratedCount;
        const Kst::CPtr<CNumberingColumnDocumentModelObject> numbers =
            new CNumberingColumnDocumentModelObject(CreateRegion(Kst::CRect(700, 100, 730, 390)).Ptr(), lines,
                recognized, quality, readings.Objects.Page.Ptr());
        const auto text =
            readings.MakeTextColumn({readings.Objects.MakeParagraph({100, 100, 650, 120}, textLinesCount)});
        return new CTwoColumnsWithLineNumbersColumnBetweenInstance(
            readings.Context, text.Ptr(), nullptr, numbers.Ptr(), 900);
    }
};

}

TEST_F(LineNumbersComparators, CutBetweenTwoBlocks) {
    const struct {
        int UpperBottom; // of the numbers that the upper block takes
        int LowerTop;
        CQuality Quality;
        int Votes;
    } cases[] = {
        {240, 250, 1024, 100}, // five on each side
        {120, 130, 1024, 20},
        {240, 250, 512, 50},
        {250, 250, 1024, 0}, // no cut
        {390, 400, 1024, 0},
    };
    for (const auto& test : cases) {
        const auto blocks = readings.Make({readings.MakeText(CSRect(690, 90, 740, test.UpperBottom)),
            readings.MakeText(CSRect(690, test.LowerTop, 740, 500))});
        EXPECT_EQ(readings.Compare(CompareByLineNumbersColumn, *makeNumberedText(test.Quality), *blocks, LNF_HorzSplit),
            test.Votes)
            << test.UpperBottom;
    }
}

TEST_F(LineNumbersComparators, TextReadWithItsNumbers) {
    const auto compare = [&](int decoratedCount, const CSRect& block, int textLinesCount = 10) {
        return readings.Compare(CompareByLineNumbersColumn, *makeNumberedText(1024, decoratedCount, textLinesCount),
            *readings.Make({readings.MakeText(block)}), LNF_MergeWithText);
    };
    EXPECT_EQ(compare(-1, {90, 90, 800, 600}), 100);
    EXPECT_EQ(compare(2, {90, 90, 800, 600}), 100);
    EXPECT_EQ(compare(5, {90, 90, 800, 600}), 50); // half way from 2 to 8
    EXPECT_EQ(compare(8, {90, 90, 800, 600}), 0); // no plain numbers
    EXPECT_EQ(compare(-1, {90, 90, 720, 600}), 0); // the numbers stick out
    EXPECT_EQ(compare(-1, {690, 90, 800, 600}), 0); // without the text
    EXPECT_EQ(compare(-1, {90, 90, 800, 245}), 100); // with half of it
    EXPECT_EQ(compare(-1, {90, 90, 800, 244}), 0);
    EXPECT_EQ(compare(-1, {90, 90, 800, 600}, 4), 47); // 110 pixels beside the numbers, where 232 are enough
}

TEST_F(LineNumbersComparators, NumbersThatAreAColumnOfATable) {
    const struct {
        std::vector<int> Columns;
        int Bottom;
        int Votes;
    } cases[] = {
        {{690, 740}, 600, 50}, {{300, 500, 690, 740}, 600, 100}, {{690, 710}, 600, 0}, // a border cuts the numbers
        {{690, 740}, 317, 0}, // only three quarters of the numbers
    };
    for (const auto& test : cases) {
        const auto table = readings.Make({readings.MakeTable({90, 90, 1000, test.Bottom}, test.Columns, {})});
        EXPECT_EQ(readings.Compare(CompareByFalseNumberingColumnOnTable, *table, *makeNumberedText()), test.Votes);
    }
}
