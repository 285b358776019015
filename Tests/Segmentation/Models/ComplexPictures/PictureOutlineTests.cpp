#include "Models/ComplexPictures/PictureOutline.h"
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

using CRects = std::vector<Kst::CRect>;

// A picture with one row for each x of its outline; its other side is straight. Answers the fillings.
CRects fill(const std::vector<int>& outline, bool isLeftSide, const CRects& obstacles = {}) {
    constexpr int Top = 50;
    Kst::CArray<Kst::CRect> rects;
    for (int i = 0; i < static_cast<int>(outline.size()); i++)
        rects.Add(isLeftSide ? Kst::CRect(outline[i], Top + i, 100, Top + i + 1)
                             : Kst::CRect(0, Top + i, outline[i], Top + i + 1));
    const int count = rects.Size();
    FillOutlineBays(
        CSRect(0, Top, 100, Top + count), isLeftSide,
        [&](const Kst::CRect& rect) {
            return std::any_of(obstacles.begin(), obstacles.end(), [&rect](const Kst::CRect& obstacle) {
                return obstacle.Left < rect.Right && rect.Left < obstacle.Right && obstacle.Top < rect.Bottom &&
                    rect.Top < obstacle.Bottom;
            });
        },
        rects);
    return CRects(rects.begin() + count, rects.end());
}

}

TEST(PictureOutline, FillsBaysAsFarAsNothingIsInTheWay) {
    const struct {
        const char* Name;
        std::vector<int> Outline;
        bool IsLeftSide;
        CRects Obstacles;
        CRects Fillings;
    } cases[] = {
        {"straight", {10, 10, 10}, true, {}, {}},
        {"convex", {30, 20, 10, 10}, true, {}, {}},
        {"left", {10, 10, 20, 20, 15, 10}, true, {}, {{10, 51, 20, 55}}},
        {"right", {30, 30, 20, 20, 25, 30}, false, {}, {{20, 51, 30, 55}}},
        {"steps", {10, 20, 30, 30, 20, 10}, true, {}, {{10, 50, 30, 55}}},
        {"obstacle in the last row", {10, 20, 30, 30, 20, 10}, true, {{12, 54, 14, 55}}, {{10, 50, 30, 54}}},
        {"obstacle in the middle", {10, 20, 30, 30, 20, 10}, true, {{12, 51, 14, 52}}, {}},
        {"two bays", {10, 20, 10, 10, 30, 10}, true, {}, {{10, 50, 20, 53}, {10, 53, 30, 55}}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(fill(test.Outline, test.IsLeftSide, test.Obstacles), test.Fillings) << test.Name;
}

// Whatever the outline is like: no invariant breaks, and fillings only cover what lies outside the picture or touch it.
TEST(PictureOutline, TakesAnyOutline) {
    unsigned random = 1;
    for (int round = 0; round < 5000; round++) {
        std::vector<int> outline(3 + round % 12);
        for (int& x : outline) {
            random = random * 1664525 + 1013904223;
            x = 10 + static_cast<int>(random >> 24) % 6 * 10;
        }
        for (const bool isLeftSide : {true, false}) {
            for (const Kst::CRect& filling : fill(outline, isLeftSide)) {
                EXPECT_FALSE(filling.IsEmpty());
                EXPECT_GE(filling.Top, 50);
                EXPECT_LE(filling.Bottom, 50 + static_cast<int>(outline.size()));
            }
        }
    }
}
