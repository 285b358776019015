#pragma once

#include "Errors.h"
#include <bit>
#include <climits>
#include <concepts>

namespace Kst {

// An exact fraction, always reduced, with a denominator of at least 1. It mixes with integers; floating-point numbers
// must go through FromDouble:
//
//     const Kst::rational MaxGapToHeight(3, 2);
//     if (gap > MaxGapToHeight * height) ...
//
// Terms have 64 bits. A result that needs more loses the low bits of both terms. Denominator 0 is an internal error.
// Conversions to int stop at its limits.
class rational {
public:
    constexpr rational() = default;
    template <std::integral T> constexpr rational(T value) : rational(reduce(value, 1)) {}
    constexpr rational(int value) : numerator(value) {}
    template <std::integral T, std::integral S>
    constexpr rational(T numerator, S denominator) : rational(reduce(numerator, denominator)) {}
    template <std::floating_point T> rational(T) = delete;
    template <class T, class S>
    requires(std::floating_point<T> || std::floating_point<S>) rational(T, S)
    = delete;

    // The simplest fraction of the number's continued fraction that is as near as the tolerance.
    static rational FromDouble(double value, double tolerance = 1e-6);

    constexpr long long Numerator() const { return numerator; }
    constexpr long long Denominator() const { return denominator; }

    constexpr double ToDouble() const { return static_cast<double>(numerator) / static_cast<double>(denominator); }
    constexpr int Floor() const { return toInt(floor()); }
    constexpr int Ceil() const { return toInt(floor() + (denominator != 1)); }
    constexpr int Truncate() const { return toInt(numerator / denominator); }
    // To the nearest integer, halves upward.
    constexpr int Round() const { return toInt(round()); }
    // To the nearest integer, halves away from zero.
    constexpr int RoundAwayFromZero() const { return toInt(numerator < 0 ? -(-*this).round() : round()); }

    constexpr rational operator-() const { return rational(-numerator, denominator, CReduced()); }
    friend constexpr rational operator+(const rational& a, const rational& b) {
        return reduce(TWide(a.numerator) * b.denominator + TWide(b.numerator) * a.denominator,
            TWide(a.denominator) * b.denominator);
    }
    friend constexpr rational operator-(const rational& a, const rational& b) { return a + -b; }
    friend constexpr rational operator*(const rational& a, const rational& b) {
        return reduce(TWide(a.numerator) * b.numerator, TWide(a.denominator) * b.denominator);
    }
    friend constexpr rational operator/(const rational& a, const rational& b) {
        return reduce(TWide(a.numerator) * b.denominator, TWide(a.denominator) * b.numerator);
    }
    constexpr rational& operator+=(const rational& other) { return *this = *this + other; }
    constexpr rational& operator-=(const rational& other) { return *this = *this - other; }
    constexpr rational& operator*=(const rational& other) { return *this = *this * other; }
    constexpr rational& operator/=(const rational& other) { return *this = *this / other; }

    friend constexpr bool operator==(const rational& a, const rational& b) = default;
    friend constexpr bool operator<(const rational& a, const rational& b) {
        return TWide(a.numerator) * b.denominator < TWide(b.numerator) * a.denominator;
    }
    friend constexpr bool operator>(const rational& a, const rational& b) { return b < a; }
    friend constexpr bool operator<=(const rational& a, const rational& b) { return !(b < a); }
    friend constexpr bool operator>=(const rational& a, const rational& b) { return !(a < b); }

private:
    using TWide = __int128;
    struct CReduced {};

    long long numerator = 0; // never LLONG_MIN, so that its sign can change
    long long denominator = 1;

    constexpr rational(long long numerator, long long denominator, CReduced)
        : numerator(numerator), denominator(denominator) {}

    static constexpr rational reduce(TWide numerator, TWide denominator) {
        if (denominator == 0)
            GenerateInternalError("Rational", __LINE__);
        if (denominator < 0) {
            numerator = -numerator;
            denominator = -denominator;
        }
        if (numerator > LLONG_MAX || numerator < -LLONG_MAX || denominator > LLONG_MAX)
            return reduceWide(numerator, denominator);
        const long long n = static_cast<long long>(numerator);
        const long long d = static_cast<long long>(denominator);
        if (d == 1)
            return rational(n, 1, CReduced());
        const long long divisor = findCommonDivisor(n < 0 ? -n : n, d);
        return divisor == 1 ? rational(n, d, CReduced()) : rational(n / divisor, d / divisor, CReduced());
    }
    static rational reduceWide(TWide numerator, TWide denominator);

    // The binary algorithm: no divisions, and no branch that could be guessed wrongly. b is not 0.
    static constexpr long long findCommonDivisor(unsigned long long a, unsigned long long b) {
        if (a == 0)
            return static_cast<long long>(b);
        const int commonTwos = std::countr_zero(a | b);
        a >>= std::countr_zero(a);
        b >>= std::countr_zero(b);
        while (a != b) {
            const unsigned long long difference = a - b;
            const bool isLess = a < b;
            b = isLess ? a : b;
            a = (isLess ? -difference : difference) >> std::countr_zero(difference);
        }
        return static_cast<long long>(a << commonTwos);
    }

    constexpr long long floor() const {
        const long long quotient = numerator / denominator;
        return quotient - (quotient * denominator > numerator);
    }
    constexpr long long round() const {
        const long long whole = floor();
        const long long rest = numerator - whole * denominator;
        return whole + (rest >= denominator - rest);
    }
    static constexpr int toInt(long long value) {
        return value > INT_MAX ? INT_MAX : value < INT_MIN ? INT_MIN : static_cast<int>(value);
    }
};

// a * b / c without overflow in between, to the nearest integer, halves away from zero. -1 when c is 0 or the result is
// no int.
constexpr int MulDiv(int a, int b, int c) {
    if (c == 0)
        return -1;
    const long long product = static_cast<long long>(a) * b;
    const long long divisor = c < 0 ? -static_cast<long long>(c) : c;
    const long long magnitude = ((product < 0 ? -product : product) + divisor / 2) / divisor;
    const long long result = (product < 0) == (c < 0) ? magnitude : -magnitude;
    return result >= INT_MIN && result <= INT_MAX ? static_cast<int>(result) : -1;
}

}
