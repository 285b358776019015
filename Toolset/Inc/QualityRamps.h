#pragma once

#include <Quality.h>
#include <Rational.h>

namespace Folian {

// How a measure becomes a quality: the best at one bound of a range, the worst at the other, evenly between them and
// truncated. Equal bounds make a plain step, at which the value itself still belongs to the lower side.
//
//     quality = FallingQuality(gap, {height / 2, 2 * height}) * quality;
template <class T> struct CQualityRange {
    T First;
    T Second;
};

// Small values are good: {good, bad}.
CQuality FallingQuality(long long value, const CQualityRange<long long>& range);
CQuality FallingQuality(const Kst::rational& value, const CQualityRange<Kst::rational>& range);

// Large values are good: {low, high}.
CQuality RisingQuality(long long value, const CQualityRange<long long>& range);
CQuality RisingQuality(const Kst::rational& value, const CQualityRange<Kst::rational>& range);
// The share of a cost: none of it up to `low`, all from `high` on.
int RisingCost(long long value, const CQualityRange<long long>& range, int cost);

// How good something is that is as bad as given, and the other way round.
constexpr CQuality GetOppositeQuality(CQuality badness) {
    const int quality = 1024 - badness.GetValue();
    return quality < 0 ? -quality : quality;
}

}
