#pragma once

#include <Errors.h>
#include <Quality.h>
#include <Rational.h>

namespace Folian {

// An interval with soft ends: values in the core belong to it fully, values outside the support not at all, and
// between them the quality runs evenly. Made for `int` and `Kst::rational`.
template <class T> class CFuzzyIntervalBase {
public:
    CFuzzyIntervalBase(T supportBegin, T coreBegin, T coreEnd, T supportEnd)
        : SupportBegin(supportBegin), CoreBegin(coreBegin), CoreEnd(coreEnd), SupportEnd(supportEnd) {
        Kst::Check(coreBegin <= coreEnd);
    }

    CQuality CalculateQuality(T value) const { return rise(value) * fall(value); }
    CQuality& CalculateQuality(CQuality& quality, T value) const { return quality = CalculateQuality(value); }

    T SupportBegin;
    T CoreBegin;
    T CoreEnd;
    T SupportEnd;

private:
    CQuality rise(T value) const {
        if (value <= SupportBegin)
            return CQuality::WorstQuality;
        if (value >= CoreBegin)
            return CQuality::BestQuality;
        return getShare(value, SupportBegin, CoreBegin, SupportBegin);
    }

    CQuality fall(T value) const {
        if (value <= CoreEnd)
            return CQuality::BestQuality;
        if (value >= SupportEnd)
            return CQuality::WorstQuality;
        return getShare(SupportEnd, value, SupportEnd, CoreEnd);
    }

    // (a - b) / (c - d)
    static CQuality getShare(int a, int b, int c, int d) {
        return CQuality(static_cast<std::int64_t>(a) - b, static_cast<std::int64_t>(c) - d);
    }
    static CQuality getShare(
        const Kst::rational& a, const Kst::rational& b, const Kst::rational& c, const Kst::rational& d) {
        const Kst::rational share = (a - b) / (c - d);
        return CQuality(share.Numerator(), share.Denominator());
    }
};

}
