/*
 * Checks that pieces of a broken rule are merged into one rectangle under the limits handed to the
 * builder. The tests describe pieces as CPiece values, and merge() turns them into a list, runs
 * the builder on it and collects the rectangles that remain. It does so for the layout as given
 * and for its transposed copy, and expects equal results, so one expected value covers both
 * directions.
 */
#include <MergedSeparator.h>

#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

struct CPiece {
    CSRect Rect;
    bool IsSeed = true;
    bool IsJoined = false;
    bool IsVertical = false;
};

// Rules of a page and the same turned by a quarter must merge alike.
std::vector<CSRect> merge(const std::vector<CPiece>& pieces, bool* isFirstJoined = nullptr) {
    std::vector<CSRect> results[2];
    // The unturned pass comes last, so the flag written through isFirstJoined is the one of the
    // layout as given.
    for (const bool isTurned : {true, false}) {
        const auto turn = [&](const CSRect& rect) {
            // Swapping the axes is its own inverse, so the same function later turns the results
            // back.
            return isTurned ? CSRect(rect.Top, rect.Left, rect.Bottom, rect.Right) : rect;
        };
        Kst::CList<CMergedSeparator> list;
        for (const CPiece& piece : pieces) {
            list.Append(
                new CMergedSeparator(turn(piece.Rect), piece.IsVertical != isTurned, piece.IsSeed, piece.IsJoined));
        }
        CMergedSeparatorBuilder(3, 0, isTurned).Build(list);
        for (const CMergedSeparator* node = list.GetFirst(); node != nullptr; node = list.GetNext(node))
            results[isTurned].push_back(turn(node->GetRect()));
        // The first node is read without a check, so a caller that passes isFirstJoined needs at
        // least one piece.
        if (isFirstJoined != nullptr)
            *isFirstJoined = list.GetFirst()->IsJoined;
    }
    EXPECT_EQ(results[0], results[1]);
    return results[0];
}

using CRects = std::vector<CSRect>;

}

TEST(MergedSeparatorBuilder, JoinsPiecesOfBrokenRule) {
    const CSRect piece(0, 10, 50, 12);
    // The gap of 53 - 50 = 3 equals the first limit given to the builder, and across the rule the
    // pieces touch at 12, which the second limit of 0 still allows.
    EXPECT_EQ(merge({{piece}, {CSRect(53, 12, 90, 14)}}), (CRects{CSRect(0, 10, 90, 14)}));
    EXPECT_EQ(merge({{piece}, {CSRect(54, 12, 90, 14)}}).size(), 2u); // too far along
    EXPECT_EQ(merge({{piece}, {CSRect(53, 13, 90, 14)}}).size(), 2u); // beside each other
    EXPECT_EQ(merge({{piece}, {CSRect(50, 10, 90, 12), true, false, true}}).size(), 2u); // of different kinds
}

TEST(MergedSeparatorBuilder, StartsFromSeeds) {
    const CPiece left = {CSRect(0, 10, 50, 12), false, true};
    const CPiece right = {CSRect(50, 10, 90, 12), false, true};
    // The pieces touch and lie in line, yet neither is a seed, so nothing starts a merge.
    EXPECT_EQ(merge({left, right}).size(), 2u);
    bool isJoined = false;
    EXPECT_EQ(merge({left, {CSRect(90, 10, 120, 12)}, right}, &isJoined), (CRects{CSRect(0, 10, 120, 12)}));
    EXPECT_TRUE(isJoined);
}

TEST(MergedSeparatorBuilder, TriesAgainWhatGrownPieceReaches) {
    // The seed meets only the last piece, which leads it to the middle one, and this one back to the first.
    EXPECT_EQ(merge({{CSRect(100, 8, 120, 11), false}, {CSRect(0, 10, 20, 12)}, {CSRect(52, 10, 98, 12), false},
                  {CSRect(20, 11, 50, 13), false}}),
        (CRects{CSRect(0, 8, 120, 13)}));
}
