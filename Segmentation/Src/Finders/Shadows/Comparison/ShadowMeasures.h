#pragma once

#include "Finders/Shadows/Comparison/ShadowHypothesesPair.h"
#include <algorithm>
#include <array>
#include <cstddef>
#include <functional>
#include <numeric>

namespace Folian {

// What several comparisons of shadow hypotheses measure. Areas are told in squares of the text height, by ranges of
// rationals: there is no limit to them.

inline int GetScore(CQuality quality) { // 0 to 100
    return static_cast<int>(quality.Scale(100));
}
inline long long GetSquaredTextHeight(const CComparatorsCommonData& data) {
    return static_cast<long long>(data.ContextObjects->TextHeight) * data.ContextObjects->TextHeight;
}

// Measures the distance to the nearer side of a frame: the left and the right one are vertical.
int CalculateBorderDistance(const CSRect& rect, const CSRect& frame, bool isVertical);

// Lines below it may be no text.
inline constexpr CQuality MinSureLineQuality = 716;

// Is a structure wide enough for the text that begins in it? Every sure line that it cuts speaks against it. A line may
// reach over the edge, or into the structure, by so many line heights.
CQuality CalculateUncutTextQuality(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines, int tolerance);

inline int SubtractMeasures(int a, int b) {
    return a - b;
}
template <std::size_t N>
std::array<double, N> SubtractMeasures(std::array<double, N> a, const std::array<double, N>& b) {
    for (std::size_t i = 0; i < N; i++)
        a[i] -= b[i];
    return a;
}

// Compares hypotheses by the damage that they do.
template <class TMeasure> auto CompareDamage(const CShadowHypothesesPair& pair, const TMeasure& measure) {
    return SubtractMeasures(measure(pair.Second), measure(pair.First));
}
// Compares hypotheses by what each does better than the other one.
template <class TMeasure> auto CompareMerits(const CShadowHypothesesPair& pair, const TMeasure& measure) {
    return SubtractMeasures(measure(pair.First, pair.Second), measure(pair.Second, pair.First));
}

// How much more of a rectangle the first document keeps than the second one, in pixels.
long long CalculateKeptAreaDifference(const CShadowHypothesesPair& pair, const CSRect& rect);
inline double ConvertToSquareInches(long long area, const CComparatorsCommonData& data) {
    return static_cast<double>(area) / data.Resolution / data.Resolution;
}

// How surely is this a chart?
CQuality CalculateChartQuality(const CChart& chart);

// The qualities by which an object is judged, and their product.
template <std::size_t N> std::array<CQuality, N + 1> AppendProduct(const std::array<CQuality, N>& qualities) {
    std::array<CQuality, N + 1> result;
    std::copy(qualities.begin(), qualities.end(), result.begin());
    result[N] = std::accumulate(qualities.begin(), qualities.end(), CQuality::BestQuality, std::multiplies());
    return result;
}

// Adds to each sum the weight of an object as far as the quality goes.
template <std::size_t N>
void AddQualities(const std::array<CQuality, N>& qualities, double weight, std::array<double, N>& sums) {
    for (std::size_t i = 0; i < N; i++)
        sums[i] += qualities[i].ToDouble() * weight;
}

}
