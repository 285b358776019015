#include "Rational.h"
#include <cmath>
#include <utility>

namespace Kst {

// For terms that do not fit before they are reduced.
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
    const double magnitude = std::fabs(value);
    if (!(magnitude <= Limit))
        GenerateInternalError("Rational", __LINE__);
    long long previousNumerator = 0;
    long long numerator = 1;
    long long previousDenominator = 1;
    long long denominator = 0;
    for (double rest = magnitude;;) {
        const double whole = std::floor(rest);
        const long long factor = static_cast<long long>(whole);
        previousNumerator = std::exchange(numerator, factor * numerator + previousNumerator);
        previousDenominator = std::exchange(denominator, factor * denominator + previousDenominator);
        const double error = static_cast<double>(numerator) / static_cast<double>(denominator) - magnitude;
        // With a tolerance finer than the number itself the fraction ends where its digits do.
        if (std::fabs(error) <= tolerance || rest - whole < 1e-12 || denominator > INT_MAX)
            break;
        rest = 1 / (rest - whole);
    }
    return value < 0 ? rational(-numerator, denominator) : rational(numerator, denominator);
}

}
