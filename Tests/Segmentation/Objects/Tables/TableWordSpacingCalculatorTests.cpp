#include "Objects/Tables/TableWordSpacingCalculator.h"

#include <gtest/gtest.h>
#include <Support/TableMaker.h>

using namespace Folian;
using Support::CTableMaker;

TEST(TableWordSpacingCalculator, MeasuresSpacesBetweenWords) {
    const struct {
        Kst::CArray<CSRect> Words;
        std::vector<int> Columns;
        int TextHeight;
        int Spacing;
    } cases[] = {
        {{}, {}, 20, 13}, // two thirds of the text height
        {{{0, 0, 50, 20}, {60, 0, 110, 20}}, {}, 20, 10},
        {{{0, 0, 50, 20}, {60, 0, 110, 20}}, {55}, 20, 13}, // a cut between two columns
        {{{0, 0, 50, 20}, {90, 0, 140, 20}}, {}, 20, 13}, // too wide
        {{{0, 0, 10, 20}, {20, 0, 70, 20}}, {}, 20, 13}, // beside a mark
        // Weights 10 and 5 for 10 and 30.
        {{{0, 0, 50, 20}, {60, 0, 110, 20}, {0, 30, 50, 50}, {80, 30, 130, 50}}, {}, 20, 16}, {{}, {}, 1, 1},
        {{}, {}, -1, 27}, // 10 points at 300 dpi
    };
    for (const auto& c : cases) {
        CTableMaker maker({0, 0, 200, 100});
        maker.TextHeight = c.TextHeight;
        for (const CSRect& word : c.Words)
            maker.AddText(word);
        EXPECT_EQ(maker.Make(c.Columns, {})->GetWordSpacingInPuncts(), c.Spacing) << c.Words.Size();
    }
}
