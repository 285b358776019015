/*
 * Checks the histogram functions on small tables whose results can be worked out by hand. Ranges
 * are half-open, from a first index up to but excluding an end, and values just outside are often
 * chosen so that reading them would change the result. Some functions replace their output array
 * while others append to it, and some reject an empty range while others accept it; the cases pin
 * down which does what.
 */
#include <Histogram.h>

#include <gtest/gtest.h>
#include <Support/Exceptions.h>

#include <climits>
#include <vector>

using namespace Folian;

namespace {

// Standard vectors compare item by item, and gtest prints their items when a check fails.
template <class T> std::vector<T> toVector(const Kst::CArray<T>& values) {
    return std::vector<T>(values.begin(), values.end());
}

using CNumbers = std::vector<int>;

}

TEST(Histogram, FindsPlaces) {
    // The range 1 to 5 holds 5, 7, 7, 5. The 9 before it and the 0 after it would win a search for
    // the maximum or minimum that left the range. A forward search without a result returns the
    // end; a backward one returns the index before the start, except the search for the last rise,
    // which returns the start.
    const int values[] = {9, 5, 7, 7, 5, 0};
    const struct {
        const char* Name;
        int Found;
        int Expected;
    } cases[] = {
        {"min", FindMinIndex(values, 1, 5), 1},
        {"last min", FindLastMinIndex(values, 1, 5), 4},
        {"max", FindMaxIndex(values, 1, 5), 2},
        {"last max", FindLastMaxIndex(values, 1, 5), 3},
        {"equal", FindFirstEqual(values, 1, 5, 7), 2},
        {"no equal", FindFirstEqual(values, 1, 5, 9), 5},
        {"not equal", FindFirstNotEqual(values, 1, 5, 5), 2},
        {"not less", FindFirstNotLess(values, 1, 5, 7), 2},
        {"none not less", FindFirstNotLess(values, 1, 5, 8), 5},
        {"not greater", FindFirstNotGreater(values, 2, 5, 5), 4},
        {"last not equal", FindLastNotEqual(values, 1, 5, 5), 3},
        {"last not less", FindLastNotLess(values, 1, 5, 7), 3},
        {"last none not less", FindLastNotLess(values, 1, 5, 8), 0},
        {"last not greater", FindLastNotGreater(values, 0, 4, 5), 1},
        {"rise", FindFirstRiseNotBelow(values, 0, 6, 2), 2},
        {"no rise", FindFirstRiseNotBelow(values, 0, 6, 3), 6},
        {"last rise", FindLastRiseNotBelow(values, 0, 6, 0), 3},
        {"no last rise", FindLastRiseNotBelow(values, 1, 6, 3), 1},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.Found, c.Expected) << c.Name;
    // An empty range has no minimum to point at, and a null array is refused for a range that is
    // not empty.
    EXPECT_TRUE(Support::IsInternalError([&] { FindMinIndex(values, 2, 2); }));
    EXPECT_TRUE(Support::IsInternalError([&] { FindFirstEqual(nullptr, 0, 2, 0); }));
}

TEST(Histogram, FindsExtremums) {
    const struct {
        CNumbers Values;
        // The direction assumed before the first value. If the first change goes the other way,
        // the start itself is an extremum: 4, 3 after a rise has its maximum at 0.
        bool StartRising;
        // Selects what may close the list at the end of the range: a maximum after a rise if true,
        // a minimum after a fall if false. A row that never turns, as 1, 1, 2, stays without
        // extremums even so. On a plateau the last index counts: 1, 3, 3, 2 has its maximum at 2.
        bool EndWithMaximum;
        std::vector<CExtremum> Extremums;
    } cases[] = {
        {{1, 3, 3, 2, 4}, true, true, {{2, true}, {3, false}, {4, true}}}, // the end is appended
        {{1, 3, 3, 2, 4}, true, false, {{2, true}, {3, false}}},
        {{1, 3, 2, 2}, false, false, {{0, false}, {1, true}, {3, false}}},
        {{1, 3, 2, 3, 3, 1, 1}, true, true, {{1, true}, {2, false}, {4, true}}},
        {{4, 3, 5, 5}, true, false, {{0, true}, {1, false}}}, // turns at its very start
        {{1, 2, 1}, false, false, {{0, false}, {1, true}, {2, false}}},
        {{3, 2, 2}, true, true, {{0, true}}},
        {{1, 1, 2}, true, true, {}},
    };
    for (const auto& c : cases) {
        // The entry 77 must be gone afterwards, since the function replaces what the array held.
        Kst::CArray<CExtremum> extremums = {{77, true}};
        FindLocalExtremums(
            c.Values.data(), 0, static_cast<int>(c.Values.size()), c.StartRising, c.EndWithMaximum, extremums);
        EXPECT_EQ(toVector(extremums), c.Extremums) << &c - cases;
    }
}

TEST(Histogram, MaximaAtTheEndsNeedPadding) {
    const int values[] = {0, 5, 2, 3, 3, 1, 4, 9};
    Kst::CArray<CMaximum> maxima;
    // Within the range 5, 2, 3, 3, 1, 4 only the plateau has lower values on both sides, and its
    // last index 4 is reported. Padding also admits the 5 and the 4 at the ends; the 9 behind the
    // range does not hide that 4.
    FindLocalMaxima(values, 1, 7, false, maxima);
    EXPECT_EQ(toVector(maxima), (std::vector<CMaximum>{{4, 3}}));
    FindLocalMaxima(values, 1, 7, true, maxima); // appends
    EXPECT_EQ(toVector(maxima), (std::vector<CMaximum>{{4, 3}, {1, 5}, {4, 3}, {6, 4}}));
}

TEST(Histogram, FindsDeepestValley) {
    const struct {
        CNumbers Values;
        // Depth is counted from the lower of the two peaks: in 5, 3, 9, 2, 5 the left valley is 5
        // - 3 = 2 deep and the right one 5 - 2 = 3. The middle of a flat valley is taken, and of
        // two middles the one farther from the maximum. One peak is the maximum itself, so a row
        // falling away from it on both sides has no valley.
        CNumbers Places; // peak, valley, peak
    } cases[] = {
        {{5, 1, 9}, {0, 1, 2}},
        {{9, 1, 5}, {0, 1, 2}},
        {{5, 3, 9, 2, 5}, {2, 3, 4}}, // the right one is deeper
        {{5, 2, 9, 2, 5}, {0, 1, 2}}, // equally deep
        {{5, 2, 9, 2, 2, 5}, {2, 4, 5}}, // equally deep, but longer
        {{5, 2, 2, 2, 9}, {0, 2, 4}},
        {{5, 2, 2, 9}, {0, 1, 3}},
        {{5, 2, 3, 2, 2, 9}, {0, 3, 5}}, // a longer row at the same depth
        {{5, 4, 6, 2, 9}, {2, 3, 4}}, // measured from the nearest peak
        {{1, 2, 9, 4, 1}, {}},
        {{5, 1}, {}},
    };
    for (const auto& c : cases) {
        // The -7 shows that the places are left untouched when no valley is found.
        CNumbers places(3, -7);
        const bool isFound = FindDeepestValleyBesideMaximum(
            c.Values.data(), 0, static_cast<int>(c.Values.size()), places[0], places[1], places[2]);
        EXPECT_EQ(isFound, !c.Places.empty()) << &c - cases;
        EXPECT_EQ(places, isFound ? c.Places : CNumbers(3, -7)) << &c - cases;
    }
}

TEST(Histogram, SumsAndMoments) {
    int values[] = {100, 1, 2, 3, 100};
    // The sums are 1, 3, 6, and the 100 on either side stays out of them. Taking differences over
    // the same range restores 1, 2, 3.
    AccumulateInPlace(values, 1, 4);
    EXPECT_EQ(values[3], 6);
    EXPECT_EQ(values[4], 100);
    DifferenceInPlace(values, 1, 4);
    EXPECT_EQ(CalculateSum(values, 1, 4), 6);
    EXPECT_EQ(values[2], 2);

    const int weights[] = {7, 1, 0, 1};
    // Indexes 1 and 3 weigh one each, so the mean is 2 and the variance (1 + 1) / 2 = 1. The next
    // range has no weight at all and gives 0 instead of a division by zero.
    EXPECT_DOUBLE_EQ(CalculateIndexVariance(weights, 1, 4), 1);
    EXPECT_DOUBLE_EQ(CalculateIndexVariance(weights, 2, 3), 0);
    const int negative[] = {-1};
    EXPECT_TRUE(Support::IsInternalError([&] { CalculateIndexVariance(negative, 0, 1); }));

    double mean = 0;
    double deviation = 0;
    // Only 1 and 3 are in the range. The deviation 1 divides by the count 2, not by the count less
    // one.
    CalculateMeanAndDeviation({1, 3, 5, 90}, mean, deviation, 0, 2);
    EXPECT_DOUBLE_EQ(mean, 2);
    EXPECT_DOUBLE_EQ(deviation, 1);
    CalculateMeanAndDeviation({9, 2, 4}, mean, deviation, 1);
    EXPECT_DOUBLE_EQ(mean, 3);
    // Here the values are counts of their indexes: 1 occurs twice and 3 twice.
    CalculateHistogramMeanAndDeviation({0, 2, 0, 2}, mean, deviation);
    EXPECT_DOUBLE_EQ(mean, 2);
    EXPECT_DOUBLE_EQ(deviation, 1);
    // Without counts there is no mean, so this is an error, unlike the variance above.
    EXPECT_TRUE(Support::IsInternalError([&] { CalculateHistogramMeanAndDeviation({0, 0}, mean, deviation); }));
    EXPECT_TRUE(Support::IsInternalError([&] { CalculateMeanAndDeviation({1, 2}, mean, deviation, 2); }));
}

TEST(Histogram, MediansAndQuantiles) {
    Kst::CArray<int> values = {4, 1, 3, 2};
    // With an even count the upper of the two middle values is taken: index 4 / 2 = 2 in 1, 2, 3,
    // 4.
    EXPECT_EQ(CalculateMedian(values), 3);
    EXPECT_EQ(GetMedianOfSorted(values), 3);
    Kst::CArray<int> five = {50, 10, 30, 20, 40};
    EXPECT_EQ(CalculateQuantile(five, {1, 2}), 30);
    // The index is 5 * 99 / 100, rounded down to 4. It holds 50 only because the call before has
    // sorted the array, whose last value was 40.
    EXPECT_EQ(GetQuantileOfSorted(five, {99, 100}), 50);
    Kst::CArray<int> unsorted = {50, 10, 40, 20, 30};
    EXPECT_EQ(SelectQuantile(unsorted, {2, 3}), 40);
    // A quantile must lie strictly between 0 and 1.
    for (const Kst::rational& q : {Kst::rational(0), Kst::rational(1)})
        EXPECT_TRUE(Support::IsInternalError([&] { GetQuantileOfSorted(five, q); }));
    EXPECT_TRUE(Support::IsInternalError([] { GetMedianOfSorted({}); }));

    // One value is below 2 and two are equal, which count half: (1 + 2 / 2) / 4 = 1 / 2.
    EXPECT_EQ(GetPercentileRankOfSorted({1, 2, 2, 3}, 2), Kst::rational(1, 2));
    EXPECT_EQ(GetPercentileRankOfSorted({1, 2, 2, 3}, 0), 0);
    EXPECT_EQ(GetPercentileRankOfSorted({1, 2, 2, 3}, 5), 1);
    EXPECT_TRUE(Support::IsInternalError([] { GetPercentileRankOfSorted({2, 1}, 1); }));

    EXPECT_EQ(FindHistogramQuantileIndex({0, 1, 1, 2}, {1, 2}), 3); // 2 counts are passed by the third
    EXPECT_EQ(FindHistogramQuantileIndex({0, 1, 2, 1}, {1, 2}), 2);
    // The running sum has to exceed the wanted count, here 0, so the empty first place is passed
    // over.
    EXPECT_EQ(FindHistogramQuantileIndex({0, 1, 2, 1}, 0), 1);
    EXPECT_EQ(FindHistogramQuantileIndex({0, 1, 2, 1, 0}, {99, 100}), 3); // rounded to all of them
    EXPECT_EQ(FindHistogramQuantileIndex({0, 0}, {1, 2}), 0);
}

TEST(Histogram, WeightedValues) {
    // Pairs are ordered by value, and the weights of equal values are added: 1 + 4 = 5 for the
    // value 3.
    Kst::CArray<CWeightedValue> values = {{3, 1}, {1, 2}, {3, 4}};
    SortAndMergeValueCounts(values);
    EXPECT_EQ(toVector(values), (std::vector<CWeightedValue>{{1, 2}, {3, 5}}));

    const struct {
        Kst::CArray<CWeightedValue> Values;
        // The first value in ascending order whose running weight reaches half the total, rounded
        // down. For 10, 20, 30 the half is 1, and 10 already reaches it. In the last case it is
        // 3000000000, beyond the range of int.
        int Median;
    } cases[] = {
        {{{30, 1}, {20, 1}, {10, 1}}, 10},
        {{{10, 1}, {20, 1}, {30, 1}, {40, 1}}, 20},
        {{{5, 0}, {7, 10}}, 7},
        {{{5, 0}, {3, 0}}, 3},
        {{{5, 2000000000}, {6, 2000000000}, {7, 2000000000}}, 6},
    };
    for (const auto& c : cases) {
        Kst::CArray<CWeightedValue> pairs = c.Values;
        EXPECT_EQ(CalculateWeightedMedian(pairs), c.Median);
    }
    Kst::CArray<CWeightedValue> none;
    EXPECT_TRUE(Support::IsInternalError([&] { CalculateWeightedMedian(none); }));
    // The total of 4 is positive, yet a single negative weight is refused.
    Kst::CArray<CWeightedValue> negative = {{1, -1}, {2, 5}};
    EXPECT_TRUE(Support::IsInternalError([&] { CalculateWeightedMedian(negative); }));
}

TEST(Histogram, Smooths) {
    const struct {
        CNumbers Values;
        int Radius;
        // The window runs from Radius places before the index to Radius - 1 after it, clipped at
        // the ends. With radius 2 the value at index 3 becomes 10 + 100 + 1000 + 10000. Radius 0
        // sums nothing, and a radius as large as the row leaves it unchanged.
        CNumbers Sums;
    } cases[] = {
        {{1, 1, 1, 1}, 1, {1, 2, 2, 2}},
        {{1, 1, 1, 1}, 4, {1, 1, 1, 1}},
        {{1, 10, 100, 1000, 10000}, 2, {11, 111, 1111, 11110, 11100}},
        {{1, 10, 100}, 2, {11, 111, 111}},
        {{1, 2}, 0, {0, 0}},
    };
    for (const auto& c : cases) {
        Kst::CArray<int> values;
        for (const int value : c.Values)
            values.Add(value);
        SmoothBySlidingSum(values, c.Radius);
        EXPECT_EQ(toVector(values), c.Sums) << &c - cases;
    }
    int values[] = {0, 3, 6};
    // This window is symmetric, and only the values inside the array are averaged, rounded down: 3
    // / 2 = 1, 9 / 3 = 3, 9 / 2 = 4.
    SmoothByMovingAverage(values, 3, 1);
    EXPECT_EQ(CNumbers(values, values + 3), (CNumbers{1, 3, 4}));
    // The sum of two such values already overflows int, though each average fits.
    int largeValues[] = {INT_MAX, INT_MAX - 1, INT_MAX - 5};
    SmoothByMovingAverage(largeValues, 3, 1);
    EXPECT_EQ(CNumbers(largeValues, largeValues + 3), (CNumbers{INT_MAX - 1, INT_MAX - 2, INT_MAX - 3}));
}

TEST(Histogram, FindsRuns) {
    const int values[] = {0, 5, 6, 0, 7, 4};
    Kst::CArray<CShortInterval> runs;
    // These functions append to the same array, so the expected list is in order of the calls. A
    // run is cut at the ends of the range: the 7 at index 4 closes at 5, and the 6 at index 2
    // opens there.
    FindRunsAbove(values, 0, 5, 4, runs);
    FindZeroRuns(values, 0, 6, runs);
    FindNonZeroRuns(values, 2, 6, runs);
    // An empty range adds nothing here, whereas the search for runs above a level refuses it.
    FindNonZeroRuns(values, 2, 2, runs);
    const std::vector<CShortInterval> expected = {{1, 3}, {4, 5}, {0, 1}, {3, 4}, {2, 3}, {4, 6}};
    EXPECT_TRUE(toVector(runs) == expected);
    EXPECT_TRUE(Support::IsInternalError([&] { FindRunsAbove(values, 2, 2, 4, runs); }));
}
