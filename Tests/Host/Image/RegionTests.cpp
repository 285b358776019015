/*
 * Checks regions against a slow but simple model, a set of pixels. CRandomRegions supplies
 * rectangles; the same operation is done on an IRegion and on its CPixels, and hasPixels compares
 * the two, including the form in which the region lists its rectangles. Tests with fixed numbers
 * cover what the model does not reach, such as the limits of coordinates, polygons, stored data
 * and memory. The random numbers start from a fixed seed, so the counters printed with a failure
 * lead back to the same case.
 */
#include <Archive.h>
#include <MemoryManagers.h>
#include <ObjectFactory.h>
#include <Region.h>

#include <algorithm>
#include <functional>
#include <map>
#include <random>
#include <set>
#include <vector>

#include <gtest/gtest.h>

#include "Support/Exceptions.h"

namespace {

using Image::CRleRun;
using Image::IRegion;
using CRects = Kst::CArray<Kst::CRect>;
using CPixel = std::pair<int, int>; // y, x: in the order of rows
using CPixels = std::set<CPixel>;
using CRegionPtr = Kst::CPtr<IRegion>;

CRects toArray(const std::vector<Kst::CRect>& rects) {
    CRects result;
    for (const Kst::CRect& rect : rects)
        result.Add(rect);
    return result;
}

// Uses SetRects, so the rectangles may overlap, be empty or come in any order. Without an argument
// the region is empty.
CRegionPtr createRegion(const std::vector<Kst::CRect>& rects = {}) {
    const CRegionPtr region = Kst::CreateObject<IRegion>(u"Image.Region");
    region->SetRects(toArray(rects));
    return region;
}

using CNumbers = std::vector<std::vector<int>>;

// Plain numbers in the order left, top, right, bottom, which the test framework can compare and
// print. getPixels relies on this order.
CNumbers toNumbers(const CRects& rects) {
    CNumbers result;
    for (const Kst::CRect& rect : rects)
        result.push_back({rect.Left, rect.Top, rect.Right, rect.Bottom});
    return result;
}

CNumbers list(const IRegion& region) {
    CRects rects;
    region.GetRects(rects);
    return toNumbers(rects);
}

CNumbers listSimplified(const IRegion& region) {
    CRects rects;
    region.GetSimplifiedRects(rects);
    return toNumbers(rects);
}

// Besides collecting the pixels, reports a failure when two rectangles share one, which the
// resulting set alone would hide.
CPixels getPixels(const CNumbers& rects) {
    CPixels pixels;
    for (const std::vector<int>& rect : rects) {
        for (int y = rect[1]; y < rect[3]; y++) {
            for (int x = rect[0]; x < rect[2]; x++)
                EXPECT_TRUE(pixels.insert({y, x}).second) << "rectangles overlap";
        }
    }
    return pixels;
}

// The region has exactly these pixels, all its measures agree, and its form is the normal one.
::testing::AssertionResult hasPixels(const IRegion& region, const CPixels& expected) {
    // The spans and the rectangles are worked out from the expected pixels alone and then compared
    // with what the region answers.
    const CNumbers rects = list(region);
    if (getPixels(rects) != expected)
        return ::testing::AssertionFailure() << "other pixels: " << ::testing::PrintToString(rects);
    Kst::CRect bounds;
    std::map<int, std::vector<int>> rows;
    // The set is sorted by row and then by column, so a pixel either lengthens the last span of
    // its row or opens a new one. Columns 1, 2 and 5 become {1, 3, 5, 6}: starts and exclusive
    // ends in turn.
    for (const auto& [y, x] : expected) {
        bounds.UnionRect({x, y, x + 1, y + 1});
        std::vector<int>& row = rows[y];
        if (!row.empty() && row.back() == x)
            row.back()++;
        else
            row.insert(row.end(), {x, x + 1});
    }
    // Starts one row above the region and ends one row below it, where no runs may appear. For a
    // row without pixels rows[y] adds an empty list, which matches a lone terminator.
    for (int y = bounds.Top - 1; y <= bounds.Bottom; y++) {
        std::vector<int> row;
        for (const CRleRun* run = region.GetRowRuns(y); !(*run == Image::RleRowEnd); run++)
            row.insert(row.end(), {run->Start, run->End});
        if (row != rows[y])
            return ::testing::AssertionFailure() << "other runs in row " << y;
    }
    // Builds the normal form. A row with the same spans as the row above makes the rectangles of
    // that band one row taller; any other row opens a rectangle for each span. Two equal rows {1,
    // 3, 5, 6} at the top 0 give {1, 0, 3, 2} and {5, 0, 6, 2}.
    CNumbers bands;
    for (int y = bounds.Top; y < bounds.Bottom; y++) {
        if (y > bounds.Top && rows[y] == rows[y - 1]) {
            // The rectangles of the current band are the last ones in the list, one for every two
            // numbers of the row. For an empty row there is nothing to lengthen.
            for (std::size_t i = 0; i < rows[y].size() / 2; i++)
                bands[bands.size() - 1 - i][3]++;
            continue;
        }
        for (std::size_t i = 0; i < rows[y].size(); i += 2)
            bands.push_back({rows[y][i], y, rows[y][i + 1], y + 1});
    }
    if (bands != rects)
        return ::testing::AssertionFailure() << "not in normal form: " << ::testing::PrintToString(rects);
    // An empty region counts as rectangular too, hence <= 1.
    const bool areMeasuresRight = region.GetBoundingRect() == bounds &&
        region.GetArea() == static_cast<int>(expected.size()) && region.IsEmpty() == expected.empty() &&
        region.IsRectangular() == (rects.size() <= 1);
    if (!areMeasuresRight)
        return ::testing::AssertionFailure() << "wrong measures of " << ::testing::PrintToString(rects);
    return ::testing::AssertionSuccess();
}

// Small regions of every kind: empty, one rectangle, a few large ones, specks and rows of words.
class CRandomRegions {
public:
    // Both limits can come up.
    int Next(int min, int max) { return std::uniform_int_distribution<int>(min, max)(random); }

    // Widths and heights start at -1, so empty and inverted rectangles occur as well, and so do
    // negative coordinates. getUnion finds no pixels in such rectangles, and a region must not
    // either.
    Kst::CRect NextRect() {
        const int left = Next(-3, 16);
        const int top = Next(-3, 12);
        return {left, top, left + Next(-1, 9), top + Next(-1, 7)};
    }

    std::vector<Kst::CRect> NextRects() {
        // About one list in six is long, with 6 to 40 rectangles; the others have at most five.
        std::vector<Kst::CRect> rects(Next(0, 5) == 0 ? Next(6, 40) : Next(0, 5));
        const bool areSpecks = Next(0, 2) == 0;
        for (Kst::CRect& rect : rects) {
            rect = NextRect();
            // Keeps only the corner, so even an empty rectangle turns into a speck of 2 by 1
            // pixels.
            if (areSpecks)
                rect = {rect.Left, rect.Top, rect.Left + 2, rect.Top + 1};
        }
        return rects;
    }

private:
    // Each object starts from the same seed and so repeats the same sequence. An extra call of
    // Next in a test changes all the cases after it.
    std::mt19937 random{7};
};

CPixels getUnion(const std::vector<Kst::CRect>& rects) {
    CPixels pixels;
    for (const Kst::CRect& rect : rects) {
        for (int y = rect.Top; y < rect.Bottom; y++) {
            for (int x = rect.Left; x < rect.Right; x++)
                pixels.insert({y, x});
        }
    }
    return pixels;
}

// Goes only through pixels of a or b, so a rule must be false where both are. A pixel in both is
// visited twice, which the set absorbs.
template <class TRule> CPixels combine(const CPixels& a, const CPixels& b, TRule rule) {
    CPixels result;
    for (const CPixels* pixels : {&a, &b}) {
        for (const CPixel& pixel : *pixels) {
            if (rule(a.contains(pixel), b.contains(pixel)))
                result.insert(pixel);
        }
    }
    return result;
}

// The pixel with dx more on the left and right and dy more above and below: dx = 1 and dy = 0 give
// three pixels in a row.
CPixels getBox(const CPixel& pixel, int dx, int dy) {
    return getUnion({{pixel.second - dx, pixel.first - dy, pixel.second + dx + 1, pixel.first + dy + 1}});
}

// Negative distances shrink and positive ones grow, each axis for itself. Shrinking comes first,
// so dx = -1 with dy = 2 first narrows the region and then makes the rest taller; in the other
// order the result could differ.
CPixels inflate(const CPixels& pixels, int dx, int dy) {
    CPixels result;
    for (const CPixel& pixel : pixels) {
        // A pixel stays only if its whole box is in the region. With dx = -1, columns 4 to 6 of a
        // single row leave column 5. std::includes needs sorted ranges, which sets are.
        const CPixels shrinkBox = getBox(pixel, std::max(0, -dx), std::max(0, -dy));
        if (std::includes(pixels.begin(), pixels.end(), shrinkBox.begin(), shrinkBox.end()))
            result.insert(pixel);
    }
    CPixels grown;
    for (const CPixel& pixel : result)
        grown.merge(getBox(pixel, std::max(0, dx), std::max(0, dy)));
    return grown;
}

// The parts in the order of their first pixels.
std::vector<CPixels> split(CPixels pixels, bool areCornersJoined) {
    // Takes a pixel that is left, spreads from it to its neighbours until none remains, and begins
    // again. The argument is a copy, as pixels are erased once they have been reached.
    std::vector<CPixels> parts;
    while (!pixels.empty()) {
        CPixels part;
        // The smallest pixel is the first in the order of rows, which gives the parts their order.
        // The tests expect GetComponents and GetHoles to keep to it.
        std::vector<CPixel> open{*pixels.begin()};
        while (!open.empty()) {
            const CPixel pixel = open.back();
            open.pop_back();
            // The list can name a pixel twice, or one outside the region. Nothing is erased then,
            // and this also ends the search.
            if (pixels.erase(pixel) == 0)
                continue;
            part.insert(pixel);
            for (const CPixel& near : getBox(pixel, 1, 1)) {
                // A neighbour in the same row or column shares an edge; the other four touch only
                // at a corner.
                if (areCornersJoined || near.first == pixel.first || near.second == pixel.second)
                    open.push_back(near);
            }
        }
        parts.push_back(part);
    }
    return parts;
}

}

// In rows 5 to 9 both rectangles are present, so that band has two spans. The simplified list
// keeps one rectangle a band, from the first start to the last end: {0, 5, 30, 10} also covers the
// gap.
TEST(Region, ListsItsBandsAndTheSpansOfItsRows) {
    const CRegionPtr region = createRegion({{20, 5, 30, 15}, {0, 0, 10, 10}});
    EXPECT_EQ(list(*region), (CNumbers{{0, 0, 10, 5}, {0, 5, 10, 10}, {20, 5, 30, 10}, {20, 10, 30, 15}}));
    EXPECT_EQ(listSimplified(*region), (CNumbers{{0, 0, 10, 5}, {0, 5, 30, 10}, {20, 10, 30, 15}}));
    CRects normalized;
    region->GetNormalizedRects(normalized);
    EXPECT_EQ(toNumbers(normalized), list(*region));
}

// The two squares touch only at the point (2, 2). With false they are one part, with true two. The
// second call replaces the parts of the first.
TEST(Region, SplitsIntoPartsThatCornersConnect) {
    const CRegionPtr region = createRegion({{0, 0, 2, 2}, {2, 2, 4, 4}});
    Kst::CArray<CRegionPtr> parts;
    region->GetComponents(parts, false);
    EXPECT_EQ(parts.Size(), 1);
    EXPECT_TRUE(region->IsConnected());
    region->GetComponents(parts, true);
    ASSERT_EQ(parts.Size(), 2);
    EXPECT_EQ(list(*parts[1]), (CNumbers{{2, 2, 4, 4}}));
}

// The ring is three pixels thick. Shrinking by one moves its outer edge inwards to {1, 1, 8, 8}
// and widens the hole to {2, 2, 7, 7}, so one pixel of thickness is left.
TEST(Region, ShrinksARingToItsMiddle) {
    const CRegionPtr ring = createRegion({{0, 0, 9, 9}});
    ring->SubtractRect({3, 3, 6, 6});
    Kst::CArray<CRegionPtr> holes;
    ring->GetHoles(holes, false);
    ASSERT_EQ(holes.Size(), 1);
    EXPECT_EQ(list(*holes[0]), (CNumbers{{3, 3, 6, 6}}));
    EXPECT_EQ(listSimplified(*ring), (CNumbers{{0, 0, 9, 9}}));
    ring->Inflate(-1, -1);
    const CRegionPtr middle = createRegion({{1, 1, 8, 8}});
    middle->SubtractRect({2, 2, 7, 7});
    EXPECT_TRUE(ring->Equals(*middle));
}

TEST(Region, TakesThePixelsWhoseCentresLieInAPolygon) {
    // In the first polygon the right edge is at x = 2 + y / 2. At the centre of row 0 that is
    // 2.25, so the centres 0.5 and 1.5 are inside; in rows 1 and 2 it is 2.75 and 3.25, which adds
    // 2.5; in row 3 it is 3.75, which adds 3.5.
    struct {
        std::vector<Kst::CPoint> Points;
        CNumbers Rects;
    } const cases[] = {
        {{{0, 0}, {2, 0}, {4, 4}, {0, 4}}, {{0, 0, 2, 1}, {0, 1, 3, 3}, {0, 3, 4, 4}}},
        {{{0, 4}, {4, 4}, {2, 0}, {0, 0}}, {{0, 0, 2, 1}, {0, 1, 3, 3}, {0, 3, 4, 4}}}, // the other way round
        {{{0, 0}, {7, 0}, {7, 5}, {0, 5}}, {{0, 0, 7, 5}}},
        {{{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}, {4, 0}, {4, 4}, {0, 4}}, {}}, // twice around is outside
        {{{0, 0}, {6, 0}}, {}}, {{{-100000, 0}, {100000, 0}, {100000, 2}, {-100000, 2}}, {{-32768, 0, 32767, 2}}},
        {{{-1000000000, -1000000000}, {1000000000, -1000000000}, {1000000000, 1000000000}},
            {{-32768, -32768, 32767, -32767}}}, // only its first rows are tested
    };
    for (const auto& polygon : cases) {
        Kst::CArray<Kst::CPoint> points;
        for (const Kst::CPoint& point : polygon.Points)
            points.Add(point);
        const CRegionPtr region = createRegion();
        region->SetPolygon(points);
        // The long edge of this triangle runs along the diagonal, so each row begins one pixel
        // further to the right and would be a band of its own. One row is enough to show that huge
        // coordinates work.
        if (polygon.Points[0].X == -1000000000)
            region->IntersectRect({-32768, -32768, 32767, -32767});
        EXPECT_EQ(list(*region), polygon.Rects);
    }
}

TEST(Region, TakesRunRowsAsTheyCome) {
    constexpr CRleRun End = Image::RleRowEnd;
    // Three rows, each closed by a terminator. In the first, 2..4, 4..6 and 5..7 join into 2..7,
    // while {5, 5} and {9, 8} are empty and vanish. The second row has no runs. The point {100,
    // 10} is added to the result, so the row after it lands at y = 12.
    const CRleRun rows[] = {{2, 4}, {4, 6}, {5, 5}, {5, 7}, {9, 8}, {20, 22}, End, End, {0, 1}, End};
    const CRegionPtr region = createRegion({{0, 0, 50, 50}});
    region->SetRuns(rows, 3, {100, 10});
    EXPECT_EQ(list(*region), (CNumbers{{102, 10, 107, 11}, {120, 10, 122, 11}, {100, 12, 101, 13}}));

    // Runs may touch or overlap, but a start must not lie before the one in front of it. The area
    // 8 checked below is 5 + 2 + 1 from the rows set before.
    const CRleRun descending[] = {{5, 6}, {2, 3}, End};
    EXPECT_TRUE(Support::IsInternalError([&] { region->SetRuns(descending, 1, {0, 0}); }));
    EXPECT_EQ(region->GetArea(), 8) << "a failed operation must leave the region unchanged";

    region->SetRuns(nullptr, 0, {0, 0});
    EXPECT_TRUE(region->IsEmpty());
}

// The rules for nothing: an empty region is rectangular but not connected. An empty rectangle or
// region is contained in any region, wherever it lies, yet intersects none. Intersecting with an
// inverted rectangle leaves the region empty.
TEST(Region, AnswersForEmptyRectanglesAndRegions) {
    const CRegionPtr empty = createRegion();
    const CRegionPtr region = createRegion({{0, 0, 4, 4}, {6, 0, 8, 4}});
    EXPECT_TRUE(empty->IsRectangular());
    EXPECT_FALSE(empty->IsConnected());
    EXPECT_TRUE(empty->ContainsRect({90, 90, 90, 95}));
    EXPECT_FALSE(region->IntersectsRect({1, 1, 1, 3}));
    EXPECT_TRUE(region->ContainsRegion(*empty));
    EXPECT_FALSE(empty->ContainsRegion(*region));
    EXPECT_FALSE(region->Intersects(*empty));
    region->IntersectRect({3, 3, 2, 2});
    EXPECT_TRUE(region->IsEmpty());
    EXPECT_EQ(region->GetBoundingRect(), Kst::CRect());
}

// Coordinates stay from -32768 to 32767, and what is moved beyond is lost.
TEST(Region, CutsOffWhatLiesOutsideThePixels) {
    const CRegionPtr region = createRegion({{0, 0, 10, 10}, {20, 5, 30, 15}});
    const CRegionPtr moved = region->Copy();
    // The second rectangle would start at 20 + 32750 = 32770 and is dropped as a whole.
    moved->Offset(32750, 0);
    EXPECT_EQ(list(*moved), (CNumbers{{32750, 0, 32760, 10}}));
    moved->Offset(-2000000000, 0);
    EXPECT_TRUE(moved->IsEmpty());
    region->Inflate(2000000000, 2000000000);
    EXPECT_EQ(list(*region), (CNumbers{{-32768, -32768, 32767, 32767}}));
    // The area is more than 32 bits can hold, hence the long long numbers.
    EXPECT_EQ(region->GetArea(), 65535LL * 65535);
    // The first rectangle is cut at 32767 and keeps 32767 - 5 = 32762 pixels; the second adds 2 *
    // 2.
    EXPECT_EQ(createRegion({{5, 5, 2000000000, 6}, {7, 8, 9, 10}})->GetArea(), 32762 + 4);
}

TEST(Region, CombinesAsItsPixelsDo) {
    // Each operation comes in up to three forms: with a region, with a rectangle, and as a rule
    // for a single pixel that says what the result must be.
    struct {
        const char* Name;
        std::function<void(IRegion&, const IRegion&)> Combine;
        std::function<void(IRegion&, const Kst::CRect&)> CombineRect;
        bool (*Rule)(bool, bool);
    } const operations[] = {
        {"intersect", [](IRegion& a, const IRegion& b) { a.Intersect(b); },
            [](IRegion& a, const Kst::CRect& b) { a.IntersectRect(b); }, [](bool a, bool b) { return a && b; }},
        {"unite", [](IRegion& a, const IRegion& b) { a.Unite(b); },
            [](IRegion& a, const Kst::CRect& b) { a.UniteRect(b); }, [](bool a, bool b) { return a || b; }},
        {"subtract", [](IRegion& a, const IRegion& b) { a.SubtractRegion(b); },
            [](IRegion& a, const Kst::CRect& b) { a.SubtractRect(b); }, [](bool a, bool b) { return a && !b; }},
        {"xor", [](IRegion& a, const IRegion& b) { a.Xor(b); }, nullptr, [](bool a, bool b) { return a != b; }},
    };
    CRandomRegions random;
    for (int i = 0; i < 1500; i++) {
        const std::vector<Kst::CRect> rects1 = random.NextRects();
        const std::vector<Kst::CRect> rects2 = random.NextRects();
        const CPixels pixels1 = getUnion(rects1);
        const CPixels pixels2 = getUnion(rects2);
        const CRegionPtr region1 = createRegion(rects1);
        const CRegionPtr region2 = createRegion(rects2);
        ASSERT_TRUE(hasPixels(*region1, pixels1));
        for (const auto& operation : operations) {
            // The operation changes the copy in place. The original is checked again afterwards,
            // since a change must not show through to it.
            const CRegionPtr result = region1->Copy();
            operation.Combine(*result, *region2);
            ASSERT_TRUE(hasPixels(*result, combine(pixels1, pixels2, operation.Rule))) << operation.Name << ", " << i;
            ASSERT_TRUE(hasPixels(*region1, pixels1)) << "the copy changed the original";
            // Xor has no form with a rectangle.
            if (operation.CombineRect == nullptr)
                continue;
            const Kst::CRect rect = random.NextRect();
            const CRegionPtr part = region1->Copy();
            operation.CombineRect(*part, rect);
            ASSERT_TRUE(hasPixels(*part, combine(pixels1, getUnion({rect}), operation.Rule)))
                << operation.Name << " rectangle, " << i;
        }
        // The first entry of the table must stay the intersection, as its rule is used by position
        // here and below.
        const CPixels common = combine(pixels1, pixels2, operations[0].Rule);
        ASSERT_EQ(region1->GetCommonArea(*region2), static_cast<int>(common.size()));
        ASSERT_EQ(region1->Intersects(*region2), !common.empty());
        // One region contains the other exactly when the common pixels are as many as the other
        // has, so an empty one is contained too.
        ASSERT_EQ(region1->ContainsRegion(*region2), common.size() == pixels2.size());
        ASSERT_EQ(region1->Equals(*region2), pixels1 == pixels2);
        const Kst::CRect rect = random.NextRect();
        const CPixels inRect = combine(pixels1, getUnion({rect}), operations[0].Rule);
        ASSERT_EQ(region1->GetPixelCountInRect(rect), static_cast<int>(inRect.size()));
        ASSERT_EQ(region1->IntersectsRect(rect), !inRect.empty());
        // An empty rectangle counts as contained, and its area is not asked for.
        ASSERT_EQ(region1->ContainsRect(rect), rect.IsEmpty() || static_cast<long long>(inRect.size()) == rect.Area());
    }
}

// One region changes again and again in place, now and then while a copy of it is held.
TEST(Region, KeepsItsFormThroughLongSeriesOfChanges) {
    CRandomRegions random;
    for (int series = 0; series < 60; series++) {
        const CRegionPtr region = createRegion();
        CPixels pixels;
        CRegionPtr copy;
        CPixels copiedPixels;
        for (int step = 0; step < 60; step++) {
            Kst::CRect rect = random.NextRect();
            // In every third series the rectangles wander down one row in two steps, so changes
            // gather near the lower end of the region.
            if (series % 3 == 0) // from top to bottom
                rect.OffsetRect(0, step / 2);
            const CPixels changed = getUnion({rect});
            // Three steps in four add pixels; otherwise the region would soon be empty.
            if (random.Next(0, 3) > 0) {
                region->UniteRect(rect);
                pixels = combine(pixels, changed, [](bool a, bool b) { return a || b; });
            } else {
                region->SubtractRect(rect);
                pixels = combine(pixels, changed, [](bool a, bool b) { return a && !b; });
            }
            ASSERT_TRUE(hasPixels(*region, pixels)) << series << ", " << step;
            ASSERT_TRUE(!copy || hasPixels(*copy, copiedPixels)) << "a copy changed";
            // One step in five takes a new copy. Of the others about a third drop the copy, so the
            // region changes both while a copy exists and while none does.
            if (random.Next(0, 4) == 0) {
                copy = region->Copy();
                copiedPixels = pixels;
            } else if (random.Next(0, 2) == 0) {
                copy = nullptr;
            }
        }
    }
}

// The coordinates stay small, so nothing is cut off and moving back by the same distance restores
// the pixels.
TEST(Region, ChangesItsShapeAsItsPixelsDo) {
    CRandomRegions random;
    for (int i = 0; i < 400; i++) {
        const std::vector<Kst::CRect> rects = random.NextRects();
        const CPixels pixels = getUnion(rects);
        const CRegionPtr region = createRegion(rects);
        const int dx = random.Next(-3, 3);
        const int dy = random.Next(-3, 3);

        const CRegionPtr inflated = region->Copy();
        inflated->Inflate(dx, dy);
        ASSERT_TRUE(hasPixels(*inflated, inflate(pixels, dx, dy))) << i << ": " << dx << ", " << dy;

        CPixels movedPixels;
        CPixels transposedPixels;
        for (const auto& [y, x] : pixels) {
            // Pixels are pairs of y and x, so dy goes to the first number. For the transposed
            // region the two simply change places.
            movedPixels.insert({y + dy, x + dx});
            transposedPixels.insert({x, y});
        }
        const CRegionPtr moved = region->Copy();
        moved->Offset(dx, dy);
        ASSERT_TRUE(hasPixels(*moved, movedPixels));
        moved->Offset(-dx, -dy); // no longer shared
        ASSERT_TRUE(hasPixels(*moved, pixels));
        moved->Transpose();
        ASSERT_TRUE(hasPixels(*moved, transposedPixels));
        ASSERT_TRUE(hasPixels(*region, pixels));
    }
}

// Rows with many short runs, which the random rectangles above do not produce. Only the height
// changes, both growing and shrinking.
TEST(Region, GrowsAndShrinksWhereRowsHaveManyRuns) {
    CRandomRegions random;
    for (const int width : {64, 150}) {
        std::vector<Kst::CRect> dots;
        // Six dots for each column, spread over as many columns as width says, from -70 on, and
        // over 12 rows. The dots are 1 to 4 pixels tall, so that something is left after
        // shrinking.
        for (int i = 0; i < 12 * width / 2; i++) {
            const int x = random.Next(-70, width - 71);
            const int y = random.Next(-5, 6);
            dots.push_back({x, y, x + 1, y + 1 + i % 4});
        }
        for (const int dy : {3, 1, -1, -2}) {
            const CRegionPtr region = createRegion(dots);
            region->Inflate(0, dy);
            ASSERT_TRUE(hasPixels(*region, inflate(getUnion(dots), 0, dy))) << width << ": " << dy;
        }
    }
}

// About 30 dots are drawn for each row over 100 columns, so rows and columns alike have many runs.
// A height of 1 leaves the single row -5, whose runs become separate bands.
TEST(Region, ExchangesRowsAndColumnsOfManyRuns) {
    CRandomRegions random;
    for (const int height : {1, 64, 150}) {
        std::vector<Kst::CRect> dots;
        for (int i = 0; i < 30 * height; i++) {
            const int x = random.Next(-70, 29);
            const int y = random.Next(-5, height - 6);
            dots.push_back({x, y, x + 1, y + 1});
        }
        CPixels transposedPixels;
        for (const auto& [y, x] : getUnion(dots))
            transposedPixels.insert({x, y});
        const CRegionPtr region = createRegion(dots);
        region->Transpose();
        ASSERT_TRUE(hasPixels(*region, transposedPixels)) << height;
    }
}

// Parts and holes are compared in order with those that split finds in the pixels and in the
// background within the bounds.
TEST(Region, FindsItsPartsAndHoles) {
    CRandomRegions random;
    for (int i = 0; i < 400; i++) {
        const std::vector<Kst::CRect> rects = random.NextRects();
        const CPixels pixels = getUnion(rects);
        const CRegionPtr region = createRegion(rects);
        const Kst::CRect bounds = region->GetBoundingRect();
        const CPixels background = combine(getUnion({bounds}), pixels, [](bool a, bool b) { return a && !b; });
        for (const bool flag : {false, true}) {
            Kst::CArray<CRegionPtr> parts;
            region->GetComponents(parts, flag);
            // The flag works in opposite ways. With false, corners join the parts of the region
            // but not the holes; with true, they join the holes but not the parts. So a diagonal
            // line of pixels closes off a hole only where it holds together itself.
            const std::vector<CPixels> expectedParts = split(pixels, !flag);
            ASSERT_EQ(parts.Size(), static_cast<int>(expectedParts.size()));
            for (int part = 0; part < parts.Size(); part++)
                ASSERT_TRUE(hasPixels(*parts[part], expectedParts[part]));
            // IsConnected agrees with the parts that corners join. An empty region has no parts
            // and is not connected.
            ASSERT_TRUE(flag || region->IsConnected() == (parts.Size() == 1));

            Kst::CArray<CRegionPtr> holes;
            region->GetHoles(holes, flag);
            int found = 0;
            for (const CPixels& part : split(background, flag)) {
                // A background part that reaches the edge of the bounds is open to the outside and
                // is no hole.
                const bool isOpen = std::any_of(part.begin(), part.end(), [&bounds](const CPixel& pixel) {
                    return pixel.first == bounds.Top || pixel.first == bounds.Bottom - 1 ||
                        pixel.second == bounds.Left || pixel.second == bounds.Right - 1;
                });
                if (isOpen)
                    continue;
                ASSERT_LT(found, holes.Size());
                ASSERT_TRUE(hasPixels(*holes[found++], part));
            }
            ASSERT_EQ(found, holes.Size());
        }
    }
}

// The source may be the region that is being changed, so an operation must not spoil its input
// before it has read it. Uniting, intersecting and assigning keep the pixels; subtracting and xor
// leave nothing.
TEST(Region, MayTakeItselfAsTheOtherRegion) {
    const std::vector<Kst::CRect> rects{{0, 0, 4, 4}, {6, 2, 8, 9}};
    const CPixels pixels = getUnion(rects);
    const CRegionPtr region = createRegion(rects);
    region->Unite(*region);
    region->Intersect(*region);
    region->Assign(*region);
    EXPECT_TRUE(hasPixels(*region, pixels));
    EXPECT_TRUE(region->ContainsRegion(*region));
    const CRegionPtr copy = region->Copy();
    copy->SubtractRegion(*copy);
    EXPECT_TRUE(copy->IsEmpty());
    region->Xor(*region);
    EXPECT_TRUE(region->IsEmpty());
}

// Callers may go on using a pointer from GetRowRuns if an operation changes nothing. Here the same
// rectangles are set again, {1, 1, 3, 3} is already inside, and {4, 0, 6, 20} covers only the gap
// between the runs and free space beside the last rectangle.
TEST(Region, StaysInMemoryWhenTheResultIsTheSame) {
    const CRegionPtr region = createRegion({{0, 0, 4, 4}, {6, 0, 8, 4}, {0, 9, 3, 12}});
    const CRleRun* const row = region->GetRowRuns(1);
    CRects rects;
    region->GetRects(rects);
    region->SetRects(rects);
    region->UniteRect({1, 1, 3, 3});
    region->SubtractRect({4, 0, 6, 20});
    region->Inflate(0, 0);
    EXPECT_EQ(region->GetRowRuns(1), row);
    EXPECT_EQ(row[1].Start, 6);
}

// Equal regions are stored equally, and one added pixel is enough to make the stored forms differ.
TEST(Region, IsStoredAsItsRectangles) {
    const CRegionPtr region = createRegion({{0, 0, 4, 4}, {6, 2, 8, 9}});
    const CRegionPtr copy = Kst::InterfaceCast<IRegion>(Kst::DuplicateObject(region.Ptr()));
    EXPECT_TRUE(copy->Equals(*region));
    EXPECT_TRUE(Kst::IsEqualBySerialization(copy.Ptr(), region.Ptr()));
    copy->UniteRect({20, 20, 21, 21});
    EXPECT_FALSE(Kst::IsEqualBySerialization(copy.Ptr(), region.Ptr()));
}

TEST(Region, RefusesBrokenArchives) {
    const CRegionPtr region = createRegion({{0, 0, 4, 4}});
    // Behind two leading numbers a rectangle takes four. The third list has one without width, {5,
    // 5, 5, 9}; the fourth announces 2000000000 rectangles but brings only one; the last two hold
    // rectangles that overlap.
    for (const std::vector<int>& data : {std::vector<int>{2, 0}, {1, -1}, {1, 1, 5, 5, 5, 9},
             {1, 2000000000, 0, 0, 1, 1}, {1, 2, 0, 5, 20, 6, 5, 0, 6, 20}, {1, 2, 5, 0, 9, 9, 0, 0, 6, 9}}) {
        Kst::CArchive archive(u"data", data.data(), static_cast<int>(data.size() * sizeof(int)));
        const auto error = Support::Catch<Kst::CCheckException>([&] { region->Serialize(archive); });
        ASSERT_NE(error, nullptr) << ::testing::PrintToString(data);
        EXPECT_EQ(error->GetMessageId(), Kst::ERR_BAD_ARCHIVE.GetId());
        // A failed read leaves the region with its 4 * 4 pixels, not half filled.
        EXPECT_EQ(region->GetArea(), 16);
    }
}

// Regions of the host change while an analysis has its own heap, and stay after it.
TEST(Region, OutlivesTheHeapOfAnAnalysis) {
    const CRegionPtr region = createRegion({{0, 0, 4, 4}});
    Kst::CArray<CRegionPtr> parts;
    // Room for the parts is taken before the switch, so the array does not have to grow while the
    // other heap is in use.
    parts.SetBufferSize(8);
    {
        Kst::CHeapManager heap;
        heap.Create(0);
        const Kst::CMemoryManagerSwitcher switcher(&heap);
        region->UniteRect({10, 10, 14, 14});
        region->UniteRect({20, 3, 30, 12});
        region->GetComponents(parts, false);
        // The heap goes while the region and its parts are still held. They are read afterwards,
        // so their runs must not lie in it, although they were made while it was switched on.
        heap.Destroy(true);
    }
    // The three rectangles do not touch: 4 * 4, 4 * 4 and 10 * 9 pixels, each a part of its own.
    EXPECT_EQ(region->GetArea(), 16 + 16 + 90);
    EXPECT_EQ(parts.Size(), 3);
}
