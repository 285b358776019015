/*
 * Gives the body builder two blocks, one above the other, and checks whether it joins them, with
 * pairs of cases on both sides of its limits for indent, text size and free words between the
 * blocks.
 */
#include "Models/BusinessDocuments/Letter/LetterBodyBuilder.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

// Below a text of five lines, 20 pixels high, from x = 100 to 1100 and down to y = 200.
TEST(LetterBodyBuilder, JoinsWhatLooksLikeTheTextAbove) {
    // The limits show between neighbouring cases. An indent of 147 pixels joins and 148 does not;
    // a size of 26 over 20 joins and 27 does not. A free word parts the blocks when it is 80 wide
    // and 160 high, but not when it is 79 wide or only 41 high.
    const struct {
        const char* Name;
        CLetterBlock Lower;
        bool IsJoined;
        int UpperLinesCount = 5;
        CSRect FreeWord = {};
    } cases[] = {
        {"the same", {{100, 230, 1100, 330}, 20, 3, true}, true},
        {"indented", {{247, 230, 1100, 330}, 20, 3, true}, true},
        {"indented more", {{248, 230, 1100, 330}, 20, 3, true}, false},
        {"larger", {{100, 230, 1100, 330}, 26, 3, true}, true},
        {"much larger", {{100, 230, 1100, 330}, 27, 3, true}, false},
        {"badly read", {{100, 230, 600, 252}, 20, 1, false}, true},
        {"badly read, below a few lines", {{100, 230, 600, 252}, 20, 1, false}, false, 4},
        {"behind a large free word", {{100, 400, 1100, 500}, 20, 3, true}, false, 5, {300, 220, 380, 380}},
        {"behind a narrower one", {{100, 400, 1100, 500}, 20, 3, true}, true, 5, {300, 220, 379, 380}},
        {"behind a lower one", {{100, 400, 1100, 500}, 20, 3, true}, true, 5, {300, 220, 380, 261}},
    };
    const auto area = CreateRegion(CSRect(0, 0, 2000, 3000));
    for (const auto& test : cases) {
        Kst::CArray<Kst::CPtr<CWordFragment>> freeWords;
        if (!test.FreeWord.IsEmpty())
            freeWords.Add(new CWordFragment(test.FreeWord));
        CLetterBodyBuilder::CBlocks blocks{{{100, 100, 1100, 200}, 20, test.UpperLinesCount, true}, test.Lower};
        // Build changes the array in place.
        CLetterBodyBuilder(*area, freeWords).Build(blocks);
        EXPECT_EQ(blocks.Size(), test.IsJoined ? 1 : 2) << test.Name;
        // Joined blocks add up their lines, 5 + 3 = 8; otherwise the upper block keeps its own
        // count.
        EXPECT_EQ(blocks[0].LinesCount, test.UpperLinesCount + (test.IsJoined ? test.Lower.LinesCount : 0));
    }
}
