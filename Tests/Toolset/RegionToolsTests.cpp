/*
 * Checks operations on regions: combining, connecting, filling and measuring gaps. Regions are
 * drawn as rows of characters: toRegion() reads such a drawing through a black and white image,
 * and toRows() paints the rectangles of a region back, so that whole shapes can be compared.
 */
#include "Host/Image/ImageSupport.h"
#include "Support/Exceptions.h"
#include <RegionTools.h>

#include <gtest/gtest.h>

using namespace Folian;
using ImageTest::CRows;
using CRegionPtr = Kst::CPtr<Image::IRegion>;

namespace {

CRegionPtr toRegion(const CRows& rows) {
    return ImageTest::GetServices()->CreateRegionFromImage(*ImageTest::CreateBWImage(rows));
}

CRows toRows(const Image::IRegion& region, int width, int height) {
    CRows rows(height, std::string(width, '.'));
    // Starts with an entry without area, which paints nothing, so the array handed over is not
    // empty.
    Kst::CArray<CSRect> rects = {{1, 1, 1, 1}};
    GetRegionRects(region, rects);
    for (const CSRect& rect : rects) {
        for (int y = rect.Top; y < rect.Bottom; y++)
            std::fill(rows.at(y).begin() + rect.Left, rows.at(y).begin() + rect.Right, '#');
    }
    return rows;
}

}

TEST(RegionTools, CombineWithoutChangingTheirInput) {
    const CRegionPtr a = CreateRegion({0, 0, 3, 2});
    // The two rectangles overlap at column 2 of row 1, and the region must still hold that pixel
    // once.
    const CRegionPtr b = CreateRegionFromRects(Kst::CArray<CSRect>{{2, 1, 4, 2}, {2, 1, 3, 3}});
    EXPECT_EQ(toRows(*UniteRegions(*a, *b), 4, 3), (CRows{"###.", "####", "..#."}));
    EXPECT_EQ(toRows(*IntersectRegions(*a, *b), 4, 3), (CRows{"....", "..#.", "...."}));
    // Looks at both operands again after the calls, which must have built new regions.
    EXPECT_EQ(toRows(*a, 4, 3), (CRows{"###.", "###.", "...."}));
    EXPECT_EQ(toRows(*b, 4, 3), (CRows{"....", "..##", "..#."}));
}

TEST(RegionTools, ConnectAcrossTheGap) {
    // Overlapping regions are simply united. With a gap between them the filling spans their
    // common width or height, so three rows are filled side by side although B has only one. At a
    // corner only the block of 2 by 2 around it is filled, not the whole bounding box.
    const struct {
        const char* Name;
        CRows A;
        CRows B;
        CRows Connected;
    } cases[] = {
        {"overlapping", {"##..", "##..", "...."}, {"....", ".##.", ".##."}, {"##..", "###.", ".##."}},
        {"one below the other", {"..##..", "......", "......"}, {"......", "......", ".####."},
            {".####.", ".####.", ".####."}},
        {"side by side", {"##....", "##....", "##...."}, {"......", "....##", "......"},
            {"######", "######", "######"}},
        {"touching at a corner", {"#...", "....", "...."}, {"....", ".###", "...."}, {"##..", "####", "...."}},
        {"one is empty", {"....", "...."}, {"..#.", "...."}, {"..#.", "...."}},
    };
    for (const auto& c : cases) {
        // The size is taken from A, so the three drawings of a case must be equally large.
        const int width = static_cast<int>(c.A[0].size());
        const int height = static_cast<int>(c.A.size());
        const CRegionPtr a = toRegion(c.A);
        const CRegionPtr b = toRegion(c.B);
        EXPECT_EQ(toRows(*ConnectRegions(*a, *b), width, height), c.Connected) << c.Name;
        // Swapping the operands must not change the result.
        EXPECT_EQ(toRows(*ConnectRegions(*b, *a), width, height), c.Connected) << c.Name;
    }
}

TEST(RegionTools, FillRowsUpToABorder) {
    const CRegionPtr region = toRegion({"......", "..#.#.", "......", "#.....", "....##"});
    // Each row is filled from the border at 1 up to its first run. Empty rows stay empty, and so
    // does the fourth, whose run begins left of the border.
    EXPECT_EQ(
        toRows(*CreateLeftFillRegion(1, *region), 6, 5), (CRows{"......", ".#....", "......", "......", ".###.."}));
    // Fills from the end of the last run to the border at 6. The gap between the two runs of the
    // second row stays open.
    EXPECT_EQ(
        toRows(*CreateRightFillRegion(*region, 6), 6, 5), (CRows{"......", ".....#", "......", ".#####", "......"}));
    EXPECT_TRUE(CreateLeftFillRegion(0, *CreateRegion())->IsEmpty());
}

TEST(RegionTools, FillGapsAndHoles) {
    const CRows ring = {"###.#", "#.#..", "###.#"};
    CRegionPtr region = toRegion(ring);
    // The ring is one component, and the two single pixels on the right are the others.
    EXPECT_EQ(CountRegionComponents(*region), 3);
    NormalizeRegion(*region);
    EXPECT_EQ(toRows(*region, 5, 3), ring);
    // Only the enclosed pixel is filled. The column between the ring and the single pixels is open
    // to the outside.
    FillRegionHoles(*region);
    EXPECT_EQ(toRows(*region, 5, 3), (CRows{"###.#", "###..", "###.#"}));
    // Now the gaps within rows close as well, which leaves one run in each row.
    SimplifyRegion(*region);
    EXPECT_EQ(toRows(*region, 5, 3), (CRows{"#####", "###..", "#####"}));
}

TEST(RegionTools, FindWideGaps) {
    const CRegionPtr region = toRegion({"######", "#...##", "#.#..#", "######", "#...##"});
    // The widest gaps of the rows are 0, 3, 2, 0 and 3. The answer is true if more than MaxRows
    // successive rows have a gap wider than MaxGap. With 0 and 2 only the second and third row
    // follow each other, and 2 is not more than 2. The fifth row does not add to them, as the
    // fourth interrupts.
    const struct {
        int MaxGap;
        int MaxRows;
        bool Expected;
    } cases[] = {{0, 0, true}, {0, 1, true}, {0, 2, false}, {1, 1, true}, {2, 0, true}, {2, 1, false}, {3, 0, false}};
    for (const auto& c : cases)
        EXPECT_EQ(HasWideRowGaps(*region, c.MaxGap, c.MaxRows), c.Expected) << c.MaxGap << " " << c.MaxRows;
    EXPECT_FALSE(HasWideRowGaps(*CreateRegion(), 0, 0));
    EXPECT_TRUE(Support::IsInternalError([&] { HasWideRowGaps(*region, -1, 0); }));
}
