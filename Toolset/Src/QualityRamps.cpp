#include <QualityRamps.h>

namespace Folian {

namespace {

// (a - b) / (c - d)
CQuality getShare(std::int64_t a, std::int64_t b, std::int64_t c, std::int64_t d) {
    return CQuality(a - b, c - d);
}

CQuality getShare(const Kst::rational& a, const Kst::rational& b, const Kst::rational& c, const Kst::rational& d) {
    const Kst::rational share = (a - b) / (c - d);
    return CQuality(share.Numerator(), share.Denominator());
}

template <class T> CQuality fall(const T& value, const CQualityRange<T>& range) {
    if (value <= range.First)
        return CQuality::BestQuality;
    if (value >= range.Second)
        return CQuality::WorstQuality;
    return getShare(range.Second, value, range.Second, range.First);
}

template <class T> CQuality rise(const T& value, const CQualityRange<T>& range) {
    if (value <= range.First)
        return CQuality::WorstQuality;
    if (value >= range.Second)
        return CQuality::BestQuality;
    return getShare(value, range.First, range.Second, range.First);
}

}

CQuality FallingQuality(long long value, const CQualityRange<long long>& range) {
    return fall(value, range);
}

CQuality FallingQuality(const Kst::rational& value, const CQualityRange<Kst::rational>& range) {
    return fall(value, range);
}

CQuality RisingQuality(long long value, const CQualityRange<long long>& range) {
    return rise(value, range);
}

CQuality RisingQuality(const Kst::rational& value, const CQualityRange<Kst::rational>& range) {
    return rise(value, range);
}

int RisingCost(long long value, const CQualityRange<long long>& range, int cost) {
    if (value <= range.First)
        return 0;
    if (value >= range.Second)
        return cost;
    return static_cast<int>(cost * (value - range.First) / (range.Second - range.First));
}

}
