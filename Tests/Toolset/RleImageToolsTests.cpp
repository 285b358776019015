/*
 * Checks tools for run-length coded images: merging, counting black pixels, measuring runs,
 * cutting out data and following contours. Images are drawn as rows of characters, so most
 * expected numbers can be counted by hand. Areas that reach outside the image must raise an
 * internal error, while empty ones give an ordinary result.
 */
#include "Host/Image/ImageSupport.h"
#include "Support/Exceptions.h"
#include <RegionTools.h>
#include <RleImageTools.h>

#include <gtest/gtest.h>

using namespace Folian;
using ImageTest::CreateBWImage;
using ImageTest::CRows;
using Support::IsInternalError;

TEST(RleImageTools, MergeImagesOfOneSize) {
    const auto image = CreateBWImage({"##...", ".....", "#.#.#"});
    const auto other = CreateBWImage({"..##.", ".#...", ".#.#."});
    EXPECT_EQ(ImageTest::ReadImage(*MergeRleImages(*image, *other)), (CRows{"####.", ".#...", "#####"}));
    EXPECT_TRUE(IsInternalError([&] { MergeRleImages(*image, *CreateBWImage({"##...", "....."})); }));
    EXPECT_TRUE(IsInternalError([&] { MergeRleImages(*image, *CreateBWImage({"#....", ".....", "....."}, 200)); }));
    // The size fits, but a gray image cannot be merged with a black and white one.
    EXPECT_TRUE(IsInternalError([&] {
        MergeRleImages(*image, *ImageTest::CreateGrayImage({"00000", "00000", "00000"}));
    }));
}

TEST(RleImageTools, CountBlackPixels) {
    const auto image = CreateBWImage({"####.", ".##.#", "....."});
    EXPECT_EQ(CountBlackPixels(*image), 7);
    // Two pixels from each of the first two rows: columns 2 and 3, then 2 and 4.
    EXPECT_EQ(CountBlackPixelsInRect(*image, {2, 0, 5, 2}), 4);
    EXPECT_EQ(CountBlackPixelsInRect(*image, {2, 1, 2, 2}), 0);
    // The left part holds one black pixel, the right part two.
    EXPECT_EQ(CountBlackPixelsInRegion(*image, *ImageTest::CreateRegion({{0, 0, 1, 3}, {3, 0, 5, 2}})), 3);
    EXPECT_EQ(CountBlackPixelsInRegion(*image, *CreateRegion()), 0);
    EXPECT_TRUE(IsInternalError([&] { CountBlackPixelsInRect(*image, {0, 0, 6, 1}); }));
    // The region ends at row 4, but the image has only 3 rows.
    EXPECT_TRUE(IsInternalError([&] { CountBlackPixelsInRegion(*image, *CreateRegion({0, 2, 1, 4})); }));
}

TEST(RleImageTools, MeasureTheLongerRunsOfRowsAndColumns) {
    const auto image = CreateBWImage({"####.", ".##.#", ".##.#", "....#"});
    // The mean run is taken for rows and for columns, and the larger one counts: in the first case
    // 11/5 against 11/6. In the third the rows give 6/4 and the columns 2. Without black pixels
    // there is no mean, and the result is -1.
    const struct {
        Kst::CRect Rect;
        Kst::rational Length;
    } cases[] = {
        {{0, 0, 5, 4}, {11, 5}}, // columns of 1, 3, 3, 1 and 3 pixels against rows of 4, 2, 1, 2, 1 and 1
        {{0, 0, 4, 1}, 4},
        {{1, 1, 5, 3}, 2},
        {{1, 0, 3, 3}, 3},
        {{0, 3, 4, 4}, -1},
        {{2, 2, 2, 2}, -1},
    };
    for (const auto& [rect, length] : cases)
        EXPECT_EQ(CalculateMeanRunLength(*image, rect), length) << rect.Left << ' ' << rect.Top;
    EXPECT_TRUE(IsInternalError([&] { CalculateMeanRunLength(*image, {0, 0, 6, 1}); }));
}

TEST(RleImageTools, GetDataOfAPartOrTheWhole) {
    const auto image = CreateBWImage({"####.", ".##.#"});
    Kst::CRect rect;
    // An empty rectangle asks for the whole image and is set to its bounds.
    EXPECT_EQ(GetRleImageData(*image, rect)->Width, 5);
    EXPECT_EQ(rect, Kst::CRect(0, 0, 5, 2));
    rect = {1, 1, 5, 2};
    // The runs count from the left edge of the rectangle, so the pixel in column 4 becomes the run
    // from 3 to 4.
    EXPECT_EQ(GetRleImageData(*image, rect)->GetData()[1], (Image::CRleRun{3, 4}));
    rect.Bottom = 3;
    EXPECT_TRUE(IsInternalError([&] { GetRleImageData(*image, rect); }));
}

TEST(RleImageTools, FollowContours) {
    // Lengths count pixel edges: the bar of 10 by 3 has 2 * (10 + 3) = 26, and the ring has 12
    // outside plus 4 around its hole. Two pixels that meet at a corner keep 4 edges each. For the
    // bars the thickness is their shorter side, whatever white surrounds them. An image without
    // black gives 0 throughout.
    const struct {
        CRows Rows;
        int Corners;
        int Diagonals;
        int Length;
        double Thickness;
    } cases[] = {
        {{"..."}, 0, 0, 0, 0},
        {{"#"}, 4, 0, 4, 1},
        {{"##########", "##########", "##########"}, 4, 0, 26, 3},
        {{"............", ".##########.", "............"}, 4, 0, 22, 1},
        {{"#.", ".#"}, 6, 2, 8, 0.751},
        {{"..#", ".#.", "#.."}, 8, 4, 12, 0.732},
        {{"###", "#.#", "###"}, 4, 4, 16, 1.025},
    };
    for (const auto& c : cases) {
        const auto image = CreateBWImage(c.Rows);
        Kst::CRect rect;
        int corners = 0;
        int diagonals = 0;
        int length = 0;
        CalculateRleContourCounts(*GetRleImageData(*image, rect), corners, diagonals, length);
        EXPECT_EQ(corners, c.Corners) << c.Rows[0];
        EXPECT_EQ(diagonals, c.Diagonals) << c.Rows[0];
        EXPECT_EQ(length, c.Length) << c.Rows[0];
        EXPECT_NEAR(CalculateStrokeThickness(*image), c.Thickness, 0.001) << c.Rows[0];
    }
}
