#include <algorithm>
#include <bit>
#include <climits>
#include <cstdint>
#include <gtest/gtest.h>
#include <string>
#include <Support/Exceptions.h>
#include <vector>
#include <WhiteRectsFinder.h>

namespace {

using namespace Folian;

using CWhiteRects = Kst::CArray<CIndexedWhiteRect>;

std::string getText(const CIndexedWhiteRect& found) {
    const CSRect& rect = found.Rect;
    std::string text = std::to_string(found.LeftIndex) + std::to_string(found.RightIndex) + ":";
    for (const int side : {rect.Left, rect.Top, rect.Right, rect.Bottom})
        text += " " + std::to_string(side);
    return text;
}

std::string find(const Kst::CArray<CSRect>& rects) {
    CWhiteRects found;
    FindWhiteRects(rects, found);
    std::string text;
    for (const CIndexedWhiteRect& whiteRect : found)
        text += (text.empty() ? "" : ", ") + getText(whiteRect);
    return text;
}

}

TEST(WhiteRectsFinder, Cases) {
    struct {
        const char* Name;
        Kst::CArray<CSRect> Rects;
        const char* Expected; // left index, right index: rectangle
    } const cases[] = {
        {"side by side", {{0, 0, 10, 10}, {20, 5, 30, 15}}, "01: 10 5 20 10"},
        {"broken by a third one", {{0, 0, 10, 10}, {20, 5, 30, 15}, {12, 7, 15, 20}}, "02: 10 7 12 10, 21: 15 7 20 15"},
        {"the third one only touches", {{0, 0, 10, 10}, {20, 5, 30, 15}, {12, 10, 15, 20}},
            "01: 10 5 20 10, 21: 15 10 20 15"},
        {"below each other", {{0, 0, 10, 10}, {20, 10, 30, 20}}, ""},
        {"overlapping", {{0, 0, 10, 10}, {5, 5, 30, 15}}, ""},
        {"touching", {{0, 0, 10, 10}, {10, 5, 30, 15}}, ""},
        {"two with the same right side", {{0, 0, 10, 10}, {5, 2, 10, 20}, {20, 5, 30, 15}},
            "02: 10 5 20 10, 12: 10 5 20 15"},
        {"equal sides in their fixed order",
            {{30, 0, 40, 20}, {10, 0, 20, 30}, {30, 0, 40, 30}, {30, 0, 40, 30}, {10, 10, 20, 40}},
            "40: 20 10 30 20, 10: 20 0 30 20, 12: 20 0 30 30, 13: 20 0 30 30, 43: 20 10 30 30, 42: 20 10 30 30"},
        {"not found when the third one ends", {{0, 0, 10, 30}, {12, 0, 15, 10}, {20, 0, 30, 30}},
            "01: 10 0 12 10, 12: 15 0 20 10"},
        {"without width", {{0, 0, 10, 10}, {20, 0, 20, 10}, {30, 0, 40, 10}}, "01: 10 0 20 10, 12: 20 0 30 10"},
        {"turned around, with a gap on both sides", {{0, 0, 5, 20}, {10, 0, 20, 10}, {10, 0, 5, 10}},
            "01: 5 0 10 10, 21: 5 0 10 10, 02: 5 0 10 10"},
        {"the same, closed first", {{0, 0, 5, 20}, {10, 0, 5, 10}, {10, 0, 20, 10}},
            "12: 5 0 10 10, 01: 5 0 10 10, 02: 5 0 10 10"},
    };
    for (const auto& [name, rects, expected] : cases)
        EXPECT_EQ(find(rects), expected) << name;
    EXPECT_TRUE(Support::IsInternalError([] { find({{0, 5, 10, 5}}); }));
}

// Remembered answers are those of the same rectangles, also when others have the same hash.
TEST(WhiteRectsFinder, RemembersWhatItFound) {
    const Kst::CArray<CSRect> rects = {{0, 0, 10, 10}, {20, 5, 30, 15}};
    // From the end of the calculation back to the second rectangle that gives the same hash behind another first one.
    constexpr std::uint64_t Factor = 0x9E3779B97F4A7C15;
    std::uint64_t inverse = Factor;
    for (int i = 0; i < 5; i++)
        inverse *= 2 - Factor * inverse;
    const auto add = [](std::uint64_t hash, const CSRect& rect) {
        return ((hash ^ std::bit_cast<std::uint64_t>(rect)) * Factor) ^ (hash >> 32);
    };
    const std::uint64_t hash = add(add(2, rects[0]), rects[1]);
    Kst::CArray<CSRect> others;
    for (short right = 1; others.IsEmpty(); right++) {
        const CSRect first(0, 0, right, SHRT_MAX);
        const std::uint64_t start = add(2, first);
        const auto second = std::bit_cast<CSRect>(((hash ^ (start >> 32)) * inverse) ^ start);
        if (second.Left > right && second.Left < second.Right && 0 <= second.Top && second.Top < second.Bottom)
            others = {first, second};
    }
    EXPECT_EQ(add(add(2, others[0]), others[1]), hash);

    const std::string gap = find(rects);
    const std::string otherGap = find(others);
    EXPECT_NE(gap, otherGap);
    CreateWhiteRectsCache();
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(find(rects), gap);
        EXPECT_EQ(find(rects), gap);
        EXPECT_EQ(find(others), otherGap);
    }
    DestroyWhiteRectsCache();
}

// The gaps between objects that are apart from each other are the pairs with nothing between.
TEST(WhiteRectsFinder, FindsAllGapsThatAreFree) {
    unsigned random = 1;
    const auto take = [&](int limit) {
        random = random * 1664525 + 1013904223;
        return static_cast<int>((random >> 8) % limit);
    };
    for (int i = 0; i < 200; i++) {
        Kst::CArray<CSRect> rects;
        for (int j = 0; j < 60; j++) {
            const int left = take(100), top = take(100);
            const CSRect rect(left, top, left + 1 + take(20), top + 1 + take(20));
            if (std::none_of(rects.begin(), rects.end(), [&](const CSRect& other) { return other.Intersects(rect); }))
                rects.Add(rect);
        }
        std::vector<std::string> expected;
        for (int left = 0; left < rects.Size(); left++) {
            for (int right = 0; right < rects.Size(); right++) {
                const CSRect gap(rects[left].Right, std::max(rects[left].Top, rects[right].Top), rects[right].Left,
                    std::min(rects[left].Bottom, rects[right].Bottom));
                const auto isBetween = [&](const CSRect& other) { return other.Intersects(gap); };
                if (!gap.IsEmpty() && std::none_of(rects.begin(), rects.end(), isBetween))
                    expected.push_back(getText({gap, left, right}));
            }
        }
        CWhiteRects found;
        FindWhiteRects(rects, found);
        std::vector<std::string> actual;
        for (const CIndexedWhiteRect& whiteRect : found) {
            EXPECT_LE(found.First().Rect.Bottom, whiteRect.Rect.Bottom);
            actual.push_back(getText(whiteRect));
        }
        std::sort(expected.begin(), expected.end());
        std::sort(actual.begin(), actual.end());
        ASSERT_EQ(actual, expected);
    }
}
