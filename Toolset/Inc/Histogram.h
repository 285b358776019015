#pragma once

#include <Array.h>
#include <Rational.h>
#include <Rect.h>

#include <functional>

namespace Folian {

// Statistics of profiles, histograms and lists of measures.
//
// Functions over (values, from, to) look at the elements [from, to) of a plain array. A missing array or an empty range
// is an internal error unless told otherwise, and so is an empty array where order statistics are asked.

// Places of extreme values; of equal ones the first or the last.
int FindMinIndex(const int* values, int from, int to);
int FindMaxIndex(const int* values, int from, int to);
int FindLastMinIndex(const int* values, int from, int to);
int FindLastMaxIndex(const int* values, int from, int to);

// The first or last place of a value that fits. None: `to` for the first, from - 1 for the last.
int FindFirstEqual(const int* values, int from, int to, int value);
int FindFirstNotEqual(const int* values, int from, int to, int value);
int FindFirstNotLess(const int* values, int from, int to, int threshold);
int FindFirstNotGreater(const int* values, int from, int to, int threshold);
int FindLastNotEqual(const int* values, int from, int to, int value);
int FindLastNotLess(const int* values, int from, int to, int threshold);
int FindLastNotGreater(const int* values, int from, int to, int threshold);

// The place behind a rise of at least `step` from one value to the next. None: `to` for the first, `from` for the last.
int FindFirstRiseNotBelow(const int* values, int from, int to, int step);
int FindLastRiseNotBelow(const int* values, int from, int to, int step);

struct CExtremum {
    int Index;
    bool IsMaximum;

    bool operator==(const CExtremum&) const = default;
};

struct CMaximum {
    int Index;
    int Value;

    bool operator==(const CMaximum&) const = default;
};

// Finds where the values turn, maxima and minima in alternation; a plateau turns at its end. `startRising` says from
// which direction the range is entered. The list ends with a maximum or a minimum, as asked, and may be empty.
void FindLocalExtremums(
    const int* values, int from, int to, bool startRising, bool endWithMaximum, Kst::CArray<CExtremum>& extremums);
// Appends the maxima. `padWithZeros` lets them lie at the ends of the range as well.
void FindLocalMaxima(const int* values, int from, int to, bool padWithZeros, Kst::CArray<CMaximum>& maxima);

// The deepest valley between the largest value and a peak on one of its sides, the middle one of equally deep places.
// False leaves the positions as they are: there is no valley.
bool FindDeepestValleyBesideMaximum(const int* values, int from, int to, int& leftPeak, int& valley, int& rightPeak);

long long CalculateSum(const int* values, int from, int to);
// Every value becomes the sum up to it; and back.
void AccumulateInPlace(int* values, int from, int to);
void DifferenceInPlace(int* values, int from, int to);

// The variance of the indices, weighted with the values. Without any weight 0.
double CalculateIndexVariance(const int* weights, int from, int to);
// `to` -1 means up to the end.
void CalculateMeanAndDeviation(
    const Kst::CArray<int>& values, double& mean, double& deviation, int from = 0, int to = -1);
// Measures the indices, weighted with the counts, which must have a sum.
void CalculateHistogramMeanAndDeviation(const Kst::CArray<int>& counts, double& mean, double& deviation);

// The upper median; the first form sorts the array.
int CalculateMedian(Kst::CArray<int>& values);
int GetMedianOfSorted(const Kst::CArray<int>& values);
// The median of the values that a function or a method gives for the things.
template <class TThings, class TGetValue>
int MedianOf(const TThings& things, const TGetValue& getValue, int whenEmpty = -1) {
    Kst::CFastArray<int, 32> values;
    for (const auto& thing : things)
        values.Add(std::invoke(getValue, thing));
    return values.IsEmpty() ? whenEmpty : CalculateMedian(values);
}
// The element at size * q, 0 < q < 1; the first form sorts the array.
int CalculateQuantile(Kst::CArray<int>& values, const Kst::rational& q);
int GetQuantileOfSorted(const Kst::CArray<int>& values, const Kst::rational& q);
// Finds the quantile of many values, and leaves them in any order.
int SelectQuantile(Kst::CArray<int>& values, const Kst::rational& q);
// The share of smaller elements and half of the equal ones, 0 to 1.
Kst::rational GetPercentileRankOfSorted(const Kst::CArray<int>& values, int value);
// The index where the share q of the counts, 0 <= q < 1, is passed. A histogram without any count gives 0.
int FindHistogramQuantileIndex(const Kst::CArray<int>& counts, const Kst::rational& q);

// A value that counts so often.
struct CWeightedValue {
    int Value = 0;
    int Weight = 0;

    auto operator<=>(const CWeightedValue&) const = default;
};

// Sorts by value and adds up the weights of equal values.
void SortAndMergeValueCounts(Kst::CArray<CWeightedValue>& values);
// The first value by which half of the weight is reached. Sorts the array; negative weights are an internal error.
int CalculateWeightedMedian(Kst::CArray<CWeightedValue>& values);

// Every value becomes the sum of the 2 * radius values around it, the one at -radius included. An array that is not
// longer than the radius stays as it is.
void SmoothBySlidingSum(Kst::CArray<int>& values, int radius);
// Every value becomes the mean of the values up to `radius` away, truncated.
void SmoothByMovingAverage(int* values, int count, int radius);

// These append the longest possible runs. The first two take an empty range as well.
void FindZeroRuns(const int* values, int from, int to, Kst::CArray<CShortInterval>& runs);
void FindNonZeroRuns(const int* values, int from, int to, Kst::CArray<CShortInterval>& runs);
void FindRunsAbove(const int* values, int from, int to, int threshold, Kst::CArray<CShortInterval>& runs);

}
