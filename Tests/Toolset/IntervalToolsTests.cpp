/*
 * Checks the tools for lists of half-open intervals: merging, overlap, clipping, total length and
 * gaps, and a minimum that skips undefined values.
 */
#include <IntervalTools.h>

#include <gtest/gtest.h>
#include <Support/Exceptions.h>

using namespace Folian;

namespace {

using CIntervals = Kst::CArray<CShortInterval>;

void expectEqual(const CIntervals& intervals, const CIntervals& expected) {
    // A fatal check, because the loop indexes both arrays by the size of the first.
    ASSERT_EQ(intervals.Size(), expected.Size());
    for (int i = 0; i < intervals.Size(); i++)
        EXPECT_TRUE(intervals[i] == expected[i]) << i << ": " << intervals[i].Begin << ", " << intervals[i].End;
}

}

TEST(IntervalTools, MergesIntervalsUpToTheGap) {
    const struct {
        CIntervals Intervals;
        // Neighbours are joined if the gap is at most this: 5 - 2 = 3 is joined at 3, 10 - 6 = 4
        // is not. At -1 even touching ones stay apart. The order of the input does not matter.
        int MaxGap;
        CIntervals Merged;
    } cases[] = {
        {{{5, 8}, {0, 5}}, 0, {{0, 8}}},
        {{{5, 8}, {0, 5}}, -1, {{0, 5}, {5, 8}}},
        {{{0, 10}, {2, 4}}, 0, {{0, 10}}}, // a contained interval does not shorten the end
        {{{0, 2}, {5, 6}, {10, 12}}, 3, {{0, 6}, {10, 12}}},
        {{{-30000, -29000}, {30000, 31000}}, 100, {{-30000, -29000}, {30000, 31000}}},
        {{{7, 7}}, 0, {{7, 7}}},
        {{}, 0, {}},
    };
    for (const auto& c : cases) {
        CIntervals intervals = c.Intervals;
        MergeIntervals(intervals, c.MaxGap);
        expectEqual(intervals, c.Merged);
    }
    // An empty interval is refused beside another one, although it passes when alone.
    CIntervals intervals = {{0, 5}, {6, 6}};
    EXPECT_TRUE(Support::IsInternalError([&] { MergeIntervals(intervals, 0); }));
}

TEST(IntervalTools, FindsOverlapsOnly) {
    const struct {
        CIntervals Intervals;
        CShortInterval Interval;
        // Sharing an end is no overlap, and an empty interval overlaps nothing, even inside
        // another.
        bool Intersects;
    } cases[] = {
        {{{0, 5}, {8, 9}}, {5, 8}, false}, // touching
        {{{0, 6}}, {5, 8}, true},
        {{{0, 5}, {7, 9}}, {5, 8}, true},
        {{{0, 6}}, {3, 3}, false},
        {{{3, 3}}, {0, 6}, false},
        {{}, {0, 6}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(IntersectsSortedIntervals(c.Intervals, c.Interval), c.Intersects) << c.Interval.Begin;
}

TEST(IntervalTools, ClipsAndFindsGaps) {
    CIntervals intervals = {{0, 3}, {4, 5}, {7, 9}, {3, 3}};
    // The first interval is shortened, 7 to 9 lies outside, and the empty one is dropped.
    ClipIntervals({2, 6}, intervals);
    expectEqual(intervals, {{2, 3}, {4, 5}});
    EXPECT_EQ(CalculateIntervalsLength(intervals), 2);
    EXPECT_TRUE(Support::IsInternalError([&] { ClipIntervals({2, 2}, intervals); }));

    // The old entry must vanish, since gaps are replaced and not appended.
    CIntervals gaps = {{1, 2}};
    GetIntervalGaps({{0, 2}, {5, 6}, {10, 12}}, gaps);
    expectEqual(gaps, {{2, 5}, {6, 10}});
    GetIntervalGaps({{0, 2}}, gaps);
    expectEqual(gaps, {});
}

TEST(IntervalTools, SmallerOfKnownMeasures) {
    EXPECT_EQ(MinIgnoringUndefined(-1, 7), 7);
    EXPECT_EQ(MinIgnoringUndefined(7, -1), 7);
    EXPECT_EQ(MinIgnoringUndefined(7, 5), 5);
    EXPECT_EQ(MinIgnoringUndefined(5, 7), 5);
    // -1 means undefined, and it is the result only if both are.
    EXPECT_EQ(MinIgnoringUndefined(-1, -1), -1);
}
