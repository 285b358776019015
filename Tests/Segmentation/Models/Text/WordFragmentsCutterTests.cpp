/*
 * Checks how a word is split where black separators run through it. The word has to be in the list
 * of parts before the call, because the cut replaces it there by what is left of it. The list of
 * separators can change too: a box that frames a word gives way to its four sides.
 */
#include "Models/Text/WordFragmentsCutter.h"

#include <gtest/gtest.h>
#include <Separators.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

TEST(WordFragmentsCutter, CutsWhereSeparatorsRunThrough) {
    const struct {
        CSRect Separator;
        bool IsVertical;
        std::vector<CSRect> Parts;
    } cases[] = {
        {{0, 50, 200, 52}, false, {{100, 53, 200, 80}, {100, 20, 200, 49}}},
        {{150, 0, 152, 99}, true, {{100, 20, 149, 80}, {153, 20, 200, 80}}},
        {{0, 18, 200, 21}, false, {{100, 22, 200, 80}}}, // along the upper edge
        {{0, 80, 200, 82}, false, {{100, 20, 200, 80}}},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment({100, 20, 200, 80});
        Kst::CArray<Kst::CPtr<CBlackSeparator>> separators = {new CBlackSeparator(test.Separator, test.IsVertical)};
        Kst::CArray<Kst::CPtr<CWordFragment>> parts = {word};
        CutFragmentAtBlackSeparators(*word, separators, parts);
        std::vector<CSRect> rects;
        for (const Kst::CPtr<CWordFragment>& part : parts)
            rects.push_back(part->GetRect());
        EXPECT_EQ(rects, test.Parts) << &test - cases;
    }
}

TEST(WordFragmentsCutter, BoxesAroundWordsCutWithTheirFrames) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment({0, 20, 100, 40});
    Kst::CArray<Kst::CPtr<CBlackSeparator>> separators = {
        new CBlackSeparator({25, 0, 200, 60}, false), new CBlackSeparator({300, 0, 310, 60}, true)};
    Kst::CArray<Kst::CPtr<CWordFragment>> parts = {word};
    CutFragmentAtBlackSeparators(*word, separators, parts);
    EXPECT_EQ(separators.Size(), 2);
    EXPECT_TRUE(parts.IsEmpty()); // three quarters: a rule

    // Moved by one point, the word has 101 - 25 = 76 of its 100 points in the box, which now
    // counts as a frame. Its left side takes 25 to 26, hence the pieces that end at 24 and start
    // at 27. The list of separators is used again, which works because the first call left it as
    // it was.
    const Kst::CPtr<CWordFragment> innerWord = new CWordFragment({1, 20, 101, 40});
    parts = {innerWord};
    CutFragmentAtBlackSeparators(*innerWord, separators, parts);
    ASSERT_EQ(parts.Size(), 2);
    EXPECT_EQ(parts[0]->GetRect(), CSRect(1, 20, 24, 40));
    EXPECT_EQ(parts[1]->GetRect(), CSRect(27, 20, 101, 40));
    ASSERT_EQ(separators.Size(), 5); // the other one and four sides
    EXPECT_EQ(separators[4]->GetRect(), CSRect(199, 0, 200, 60));
}
