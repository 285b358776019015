/*
 * Tests how far the white around a rectangle reaches in a black-and-white image before ink stops
 * it, and how the margins of the four sides are combined into one measure of isolation. Rows are
 * scanned in the image itself and columns in a transposed copy, so both images are needed for left
 * and right as well as above and below. An inverted measurement takes white for ink.
 */
#include <WhiteMargins.h>

#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <ImageWrapper.h>
#include <vector>

#include "Support/PageMaker.h"

using namespace Folian;

namespace {

// The number of black pixels at which ink becomes an obstacle, added up over rows that follow each
// other directly.
constexpr int InkLimit = 40;
// Where nothing stands in the way, the results below end at twice this size.
constexpr int SearchSize = 20;

// 72 dpi: specks of 2 pixels do not count.
Kst::CPtr<Image::IImage> makeImage(const std::vector<Kst::CRect>& blackRects, int resolution = 72) {
    Support::CPageMaker maker(200, 200, resolution);
    for (const Kst::CRect& rect : blackRects)
        maker.AddBlackRect(rect);
    return maker.CreateImage();
}

// Scans down from the given row, within columns 50 to 100.
int measureBelow(const std::vector<Kst::CRect>& blackRects, int start = 100) {
    return MeasureWhiteLines(start, 50, 100, *makeImage(blackRects), InkLimit, false, SearchSize, false);
}

int measureIsolation(const CSRect& rect, const std::vector<Kst::CRect>& blackRects, bool allSides) {
    const Kst::CPtr<Image::IImage> image = makeImage(blackRects);
    return MeasureRectIsolation(rect, InkLimit, *image, *TransposeBWImage(*image), SearchSize, allSides);
}

}

TEST(WhiteMargins, CountsWhiteRowsUpToObstacle) {
    EXPECT_EQ(measureBelow({}), 2 * SearchSize);
    EXPECT_EQ(measureBelow({}, 190), 10); // the image ends
    EXPECT_EQ(measureBelow({{50, 110, 90, 111}}), 10); // one row is enough
    // 39 pixels stay below the limit of 40, so the scan passes them, but their row is not counted
    // as white.
    EXPECT_EQ(measureBelow({{50, 110, 89, 111}}), 2 * SearchSize - 1); // not quite: goes on behind it
    // 20 + 20 pixels reach the limit, and the margin ends where this ink began.
    EXPECT_EQ(measureBelow({{50, 110, 70, 112}}), 10); // two rows together
    EXPECT_EQ(measureBelow({{50, 110, 70, 111}, {50, 112, 70, 113}}), 2 * SearchSize - 2); // a white one between
    EXPECT_EQ(measureBelow({{50, 100, 52, 200}}), 2 * SearchSize); // specks
    // At 3 pixels a row the limit is reached after 14 rows, but the ink began in the first one, so
    // nothing is white.
    EXPECT_EQ(measureBelow({{50, 100, 53, 200}}), 0); // a stroke
    EXPECT_EQ(measureBelow({{0, 100, 50, 200}, {100, 100, 200, 200}}), 2 * SearchSize); // beside the columns
}

TEST(WhiteMargins, MeasuresAllDirections) {
    const CSRect rect(80, 90, 130, 110);
    // The distances to the rectangle are 80 - 70 = 10 at the left, 142 - 130 = 12 at the right and
    // 90 - 75 = 15 above, with nothing below.
    const Kst::CPtr<Image::IImage> image = makeImage({{0, 0, 70, 200}, {142, 0, 200, 200}, {0, 0, 200, 75}});
    const Kst::CPtr<Image::IImage> transposed = TransposeBWImage(*image);
    const int limit = 10;
    EXPECT_EQ(MeasureHorizontalWhiteMargin(rect, limit, *transposed, SearchSize, false, true), 10);
    EXPECT_EQ(MeasureHorizontalWhiteMargin(rect, limit, *transposed, SearchSize, false, false), 12);
    EXPECT_EQ(MeasureVerticalWhiteMargin(rect, limit, *image, SearchSize, false, true), 15);
    EXPECT_EQ(MeasureVerticalWhiteMargin(rect, limit, *image, SearchSize, false, false), 2 * SearchSize);
    EXPECT_EQ(MeasureVerticalWhiteMargin(rect, limit, *image, SearchSize, true, false), 0); // all is ink now
    // Backward, the topmost row is never looked at.
    EXPECT_EQ(MeasureWhiteLines(9, 80, 130, *makeImage({}), limit, true, SearchSize, false), 9);

    Support::CPageMaker maker;
    maker.AddBlackRect({400, 400, 600, 500});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    // The block covers columns 400 to 600 and rows 400 to 500, so the margins are 610 - 600 = 10
    // to its right and 400 - 393 = 7 above it.
    EXPECT_EQ(MeasureHorizontalWhiteMargin(CSRect(610, 420, 700, 480), limit, objects, SearchSize, true), 10);
    EXPECT_EQ(MeasureVerticalWhiteMargin(CSRect(420, 300, 580, 393), limit, objects, SearchSize, false), 7);
}

TEST(WhiteMargins, RateIsolationByLongSides) {
    const CSRect wide(60, 90, 140, 110);
    const CSRect tall(90, 60, 110, 140);
    const Kst::CRect below(0, 115, 200, 200);
    const Kst::CRect atLeft(0, 0, 60, 200);
    // Without allSides, the smaller margin of the two long sides counts, but the larger one of the
    // two short sides, so one short side may be blocked. Here 5 is below and the rest is free.
    EXPECT_EQ(measureIsolation(wide, {below}, false), 5);
    EXPECT_EQ(measureIsolation(wide, {below, atLeft}, false), 5); // free at the right
    EXPECT_EQ(measureIsolation(wide, {below, atLeft}, true), 0);
    // Both short sides are blocked now, so even the larger of their margins is 0.
    EXPECT_EQ(measureIsolation(wide, {atLeft, {140, 0, 200, 200}}, false), 0);
    EXPECT_EQ(measureIsolation(tall, {{0, 0, 90, 200}}, false), 0);
    // For a tall rectangle the top is a short side, and the free bottom makes up for it.
    EXPECT_EQ(measureIsolation(tall, {{0, 0, 200, 60}}, false), 2 * SearchSize);
    EXPECT_EQ(measureIsolation(tall, {{0, 0, 200, 53}, {0, 0, 81, 200}}, true), 7);

    // Light on dark.
    const Kst::CPtr<Image::IImage> image = makeImage({{55, 84, 148, 119}});
    const Kst::CPtr<Image::IImage> transposed = TransposeBWImage(*image);
    // The dark area reaches 5 beyond the rectangle at the left, 6 above, 8 at the right and 9
    // below. All sides together give 5; otherwise it is the smaller of 6 above and 8 at the right.
    EXPECT_EQ(MeasureInvertedRectIsolation(wide, InkLimit, *image, *transposed, SearchSize, true), 5);
    EXPECT_EQ(MeasureInvertedRectIsolation(wide, InkLimit, *image, *transposed, SearchSize, false), 6);
}
