#include "Rational.h"
#include <cmath>
#include <utility>

namespace Kst {

// Reduces terms that do not fit otherwise.
rational rational::reduceWide(TWide numerator, TWide denominator) {
    using TUnsignedWide = unsigned __int128;
    const bool isNegative = numerator < 0;
    TUnsignedWide n = isNegative ? -static_cast<TUnsignedWide>(numerator) : static_cast<TUnsignedWide>(numerator);
    TUnsignedWide d = static_cast<TUnsignedWide>(denominator);

    TUnsignedWide divisor = d;
    for (TUnsignedWide rest = n; rest != 0;) {
        const TUnsignedWide next = divisor % rest;
        divisor = rest;
        rest = next;
    }
    n /= divisor;
    d /= divisor;

    while (n > LLONG_MAX || d > LLONG_MAX) {
        n >>= 1;
        d >>= 1;
    }
    if (d == 0)
        d = 1;
    const long long magnitude = static_cast<long long>(n);
    return rational(isNegative ? -magnitude : magnitude, static_cast<long long>(d));
}

rational rational::FromDouble(double value, double tolerance) {
    constexpr double Limit = 2147483648.0;
    constexpr double MaxExact = 9007199254740992.0; // 2^53: a double holds all integers up to it
    const double magnitude = std::fabs(value);
    if (!(magnitude <= Limit))
        GenerateInternalError("Rational", __LINE__);
    double previousNumerator = 0;
    double numerator = 1;
    double previousDenominator = 1;
    double denominator = 0;
    for (double rest = magnitude;;) {
        const double whole = std::floor(rest);
        const double nextNumerator = whole * numerator + previousNumerator;
        const double nextDenominator = whole * denominator + previousDenominator;
        // A tolerance finer than the digits of the number is met as well as they allow.
        if (!(nextNumerator <= MaxExact && nextDenominator <= MaxExact))
            break;
        previousNumerator = std::exchange(numerator, nextNumerator);
        previousDenominator = std::exchange(denominator, nextDenominator);
        if (std::fabs(numerator / denominator - magnitude) <= tolerance)
            break;
        rest = 1 / (rest - whole);
    }
    return rational(static_cast<long long>(value < 0 ? -numerator : numerator), static_cast<long long>(denominator));
}

}
