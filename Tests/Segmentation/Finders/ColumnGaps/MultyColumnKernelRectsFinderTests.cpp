/*
 * Draws pages of words and checks for which column counts the finder gives a rectangle, and how
 * far it reaches to the left and right. The helpers differ in the page they draw: lines that go
 * across the gap, or columns with white inside. They end in the findKernelRects that takes a
 * maker, which builds the page, runs the finder and turns its map into one string to compare.
 */
#include "Finders/ColumnGaps/MultyColumnKernelRectsFinder.h"
#include "Support/PageMaker.h"

#include <gtest/gtest.h>
#include <RegionTools.h>

namespace {

using namespace Folian;

// A map entry becomes count:left-right, and an empty map gives an empty string. Top and bottom are
// left out, so no test here notices a change in them.
std::string findKernelRects(const Support::CPageMaker& maker, int bottom = 1150, int maxCount = 8) {
    Kst::CMap<int, CSRect> rects;
    CMultyColumnKernelRectsFinder(
        maker.Build(), CreateRegion(Kst::CRect(50, 50, 1550, bottom)), {20, 20, 20}, 2, maxCount)
        .FindKernelRects(rects);
    std::string text;
    for (const auto& [count, rect] : rects)
        text += (text.empty() ? "" : " ") + std::to_string(count) + ":" + std::to_string(rect.Left) + "-" +
            std::to_string(rect.Right);
    return text;
}

TEST(MultyColumnKernelRectsFinder, DividesTextWhereItIsWhite) {
    const struct {
        int Columns;
        int Gap;
        const char* Rects;
    } cases[] = {
        {1, 60, ""},
        {2, 60, "2:100-1500"},
        {3, 60, "3:100-1498"},
        {4, 60, "2:100-1500 4:100-1500"},
        {2, 14, "2:100-1500"},
    };
    for (const auto& [columns, gap, expected] : cases) {
        Support::CPageMaker maker;
        // The division drops the remainder: three columns 60 apart are 1280 / 3 = 426 wide, so the
        // last one ends at 100 + 2 * 486 + 426 = 1498 and not at 1500.
        const int width = (1400 - gap * (columns - 1)) / columns;
        for (int i = 0; i < columns; i++)
            maker.AddColumn(100 + i * (width + gap), 100, 100 + i * (width + gap) + width, 20);
        EXPECT_EQ(findKernelRects(maker), expected) << columns << " columns " << gap << " apart";
    }
}

// Two columns of twenty lines, each one word wide; every so many lines one goes across both.
std::string findKernelRects(int gap, int linesPerGap) {
    Support::CPageMaker maker;
    for (int i = 0; i < 20; i++) {
        const int top = 100 + 40 * i;
        if (i % (linesPerGap + 1) == linesPerGap) {
            maker.Description.Words.push_back({{100, top, 1500, top + 20}, u"across", 100});
            continue;
        }
        maker.Description.Words.push_back({{100, top, 800, top + 20}, u"left", 100});
        maker.Description.Words.push_back({{800 + gap, top, 1500, top + 20}, u"right", 100});
    }
    return findKernelRects(maker, 890);
}

TEST(MultyColumnKernelRectsFinder, WantsHighGaps) {
    EXPECT_EQ(findKernelRects(8, 20), "2:100-1500");
    EXPECT_EQ(findKernelRects(7, 20), "");
    EXPECT_EQ(findKernelRects(40, 3), "2:100-1500");
    EXPECT_EQ(findKernelRects(40, 2), "");
}

// Two columns with words at their edges and white between them.
std::string findKernelRectsOfHollowColumns(int leftGap, int rightGap) {
    Support::CPageMaker maker;
    for (int top = 100; top < 900; top += 40) {
        // The first column ends at 796 and the second begins at 804. The white between them is
        // thus 8 pixels wide, the narrowest that WantsHighGaps still finds.
        for (const auto& [left, gap] : {std::pair(100, leftGap), std::pair(804, rightGap)}) {
            maker.Description.Words.push_back({{left, top, left + 600 - gap, top + 20}, u"first", 100});
            maker.Description.Words.push_back({{left + 600, top, left + 696, top + 20}, u"last", 100});
        }
    }
    return findKernelRects(maker, 890, 2);
}

TEST(MultyColumnKernelRectsFinder, WantsTextInAboutAThirdOfTheWidth) {
    EXPECT_EQ(findKernelRectsOfHollowColumns(0, 540), "2:100-1500"); // one column makes up for the other
    // A row holds 2 * (180 + 96) = 552 pixels of words in 1400, about 39 percent. With gaps of 480
    // it holds 432, about 31 percent, which is too little.
    EXPECT_EQ(findKernelRectsOfHollowColumns(420, 420), "2:100-1500");
    EXPECT_EQ(findKernelRectsOfHollowColumns(480, 480), "");
}

TEST(MultyColumnKernelRectsFinder, IsNotWidenedBySpecks) {
    const struct {
        int Size;
        const char* Rects;
    } cases[] = {{4, "2:100-1500"}, {5, "2:60-1500"}};
    for (const auto& [size, expected] : cases) {
        Support::CPageMaker maker;
        maker.AddColumn(100, 100, 770, 20);
        maker.AddColumn(830, 100, 1500, 20);
        maker.Description.Words.push_back({{60, 500, 60 + size, 500 + size}, u"x", 100});
        EXPECT_EQ(findKernelRects(maker), expected) << size;
    }
}

}
