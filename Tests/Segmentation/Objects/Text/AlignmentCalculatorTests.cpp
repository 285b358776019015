/*
 * Checks how well a set of text lines fits left, right, centred or justified alignment. Rectangles
 * are added from top to bottom, then Calculate has to run before a quality can be asked for.
 */
#include "Objects/Text/AlignmentCalculator.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Rows of height 10 from top to bottom, given by their ends.
CAlignmentCalculator makeCalculator(std::initializer_list<CShortInterval> rows, bool isVertical = false) {
    // For vertical text the axes are swapped: the ends of a row run along y, and the rows follow
    // one another along x.
    CAlignmentCalculator calculator(isVertical);
    int top = 0;
    for (const CShortInterval& row : rows) {
        calculator.AddRectangle(
            isVertical ? CSRect(top, row.Begin, top + 10, row.End) : CSRect(row.Begin, top, row.End, top + 10));
        top += 20;
    }
    calculator.Calculate();
    return calculator;
}

}

TEST(AlignmentCalculator, RatesStartOfLine) {
    const struct {
        int Start;
        int Quality;
    } cases[] = {{100, 1024}, {105, 1024}, {106, 1010}, {120, 819}, {180, 512}, {94, 994}, {80, 585}, {60, 512}};
    for (const auto& test : cases) {
        for (const bool isVertical : {false, true}) {
            // The reference is the second of nine sorted starts, the first line not counted.
            const CAlignmentCalculator calculator =
                makeCalculator({{200, 300}, {test.Start, 300}, {100, 300}, {100, 300}, {100, 300}, {100, 300},
                                   {100, 300}, {100, 300}, {100, 300}},
                    isVertical);
            EXPECT_EQ(calculator.GetAlignmentQuality(PA_Left).GetValue(), test.Quality) << test.Start;
        }
    }
}

TEST(AlignmentCalculator, AllowsIndentAndShortLastLine) {
    const CAlignmentCalculator justified = makeCalculator({{150, 300}, {100, 300}, {100, 300}, {100, 180}});
    EXPECT_EQ(justified.GetAlignmentQuality(PA_Left), CQuality::BestQuality);
    EXPECT_EQ(justified.GetAlignmentQuality(PA_Justified), CQuality::BestQuality);
    EXPECT_EQ(justified.GetAlignmentQuality(PA_Right), 512); // the last line ends far too early
    // The centres are 225, 200, 200 and 140, so two lines are off, and each halves the quality.
    EXPECT_EQ(justified.GetAlignmentQuality(PA_Centre), 256); // first and last line

    // The widths differ, but the three centres are all 200.
    const CAlignmentCalculator centred = makeCalculator({{150, 250}, {100, 300}, {190, 210}});
    EXPECT_EQ(centred.GetAlignmentQuality(PA_Centre), CQuality::BestQuality);
    EXPECT_EQ(makeCalculator({{150, 250}}).GetAlignmentQuality(PA_Justified), CQuality::BestQuality);
    // Text may begin beyond the edge of the page.
    EXPECT_EQ(makeCalculator({{-1, 200}, {-1, 200}}).GetAlignmentQuality(PA_Justified), CQuality::BestQuality);
}

TEST(AlignmentCalculator, MustBeCalculatedAgainAfterNewLine) {
    CAlignmentCalculator calculator = makeCalculator({{0, 10}, {0, 10}});
    // The calculator has already been calculated, so it is the alignment PA_None itself that is
    // refused.
    EXPECT_TRUE(Support::IsInternalError([&] { calculator.GetAlignmentQuality(PA_None); }));
    calculator.AddRectangle(CSRect(0, 50, 10, 60));
    EXPECT_TRUE(Support::IsInternalError([&] { calculator.GetAlignmentQuality(PA_Left); }));
}
