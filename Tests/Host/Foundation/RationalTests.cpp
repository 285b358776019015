/*
 * Fixes the arithmetic of rational and of MulDiv at the edges of their ranges. Terms come out
 * reduced with the sign in the numerator, results that do not fit lose precision instead of
 * failing, and rounding stops at the limits of int. Input that is no fraction raises an internal
 * error, while MulDiv answers with a plain -1.
 */
#include "Support/Exceptions.h"
#include <climits>
#include <cmath>
#include <gtest/gtest.h>
#include <Rational.h>
#include <type_traits>

using Kst::rational;

// Floating-point values must go through FromDouble; otherwise a double could silently lose its
// fraction on the way to an integer term.
static_assert(!std::is_constructible_v<rational, double> && !std::is_constructible_v<rational, int, double>);

namespace {

void expectTerms(const rational& value, long long numerator, long long denominator) {
    EXPECT_EQ(value.Numerator(), numerator);
    EXPECT_EQ(value.Denominator(), denominator);
}

}

TEST(Rational, IsAlwaysReduced) {
    expectTerms(rational(6, -4), -3, 2);
    expectTerms(rational(0, -7), 0, 1);
    expectTerms(rational(1, 6) + rational(1, 3), 1, 2);
    expectTerms(rational(1, 6) - rational(2, 3), -1, 2);
    expectTerms(rational(-4, 9) * rational(3, 2), -2, 3);
    expectTerms(rational(4, 9) / rational(-2, 3), -2, 3);
    expectTerms(3 - rational(1, 2) * 4, 1, 1);
    // LLONG_MIN has no positive counterpart in 64 bits, so reducing cannot simply negate both
    // terms.
    expectTerms(rational(LLONG_MIN, LLONG_MIN), 1, 1);
    // The plain product of the numerators, 3 * 2^62, exceeds 64 signed bits although the result is
    // just 2.
    expectTerms(rational(1LL << 62, 3) * rational(3, 1LL << 61), 2, 1);
}

TEST(Rational, DropsLowBitsOfWhatDoesNotFit) {
    const rational big(LLONG_MAX, 3);
    const rational small(1, LLONG_MAX);
    EXPECT_NEAR((big * rational(5, 7)).ToDouble() / (big.ToDouble() * 5 / 7), 1, 1e-15);
    // The true value is about 333 times what a numerator can hold, so only the rough size and the
    // sign can be expected.
    EXPECT_NEAR((-big * 1000).ToDouble() / static_cast<double>(LLONG_MIN), 1, 1) << "the largest terms";
    expectTerms(small * small, 0, 1);
    EXPECT_LT(small, rational(1, LLONG_MAX - 1)) << "comparisons are exact";
}

TEST(Rational, ComparesWithIntegers) {
    EXPECT_TRUE(rational(7, 2) > 3 && rational(7, 2) < 4 && 3 <= rational(3) && rational(6, 2) == 3);
    EXPECT_TRUE(rational(-1, 2) < rational(-1, 3) && rational(1, 3) >= rational(33, 100));
}

TEST(Rational, RoundsToIntegers) {
    struct {
        rational Value;
        // Round sends halves upwards, so -5/2 gives -2, while RoundAwayFromZero gives -3. Both
        // still go to the nearest integer otherwise: 7/3 gives 2. Values beyond int end at INT_MAX
        // or INT_MIN.
        int Floor, Ceil, Truncate, Round, RoundAwayFromZero;
    } const cases[] = {
        {{5, 2}, 2, 3, 2, 3, 3},
        {{-5, 2}, -3, -2, -2, -2, -3},
        {{7, 3}, 2, 3, 2, 2, 2},
        {{-8, 3}, -3, -2, -2, -3, -3},
        {-4, -4, -4, -4, -4, -4},
        {{LLONG_MAX, 2}, INT_MAX, INT_MAX, INT_MAX, INT_MAX, INT_MAX},
        {{-LLONG_MAX, 2}, INT_MIN, INT_MIN, INT_MIN, INT_MIN, INT_MIN},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(test.Value.Floor(), test.Floor);
        EXPECT_EQ(test.Value.Ceil(), test.Ceil);
        EXPECT_EQ(test.Value.Truncate(), test.Truncate);
        EXPECT_EQ(test.Value.Round(), test.Round);
        EXPECT_EQ(test.Value.RoundAwayFromZero(), test.RoundAwayFromZero);
    }
}

TEST(Rational, ComesFromTheContinuedFraction) {
    expectTerms(rational::FromDouble(0.46986728582451703), 460, 979);
    expectTerms(rational::FromDouble(0.8713249502578659), 2045, 2347);
    expectTerms(rational::FromDouble(0.063832798245138), 449, 7034);
    expectTerms(rational::FromDouble(-0.46986728582451703), -460, 979);
    expectTerms(rational::FromDouble(0), 0, 1);
    expectTerms(rational::FromDouble(-2147483648.0), -2147483648, 1);
    // With a tolerance of 0 the result is still 1/10, although the double nearest to 0.1 is not
    // exactly a tenth.
    expectTerms(rational::FromDouble(0.1, 0), 1, 10);
    EXPECT_NEAR(rational::FromDouble(M_PI, 0).ToDouble(), M_PI, 1e-15);
}

TEST(Rational, RefusesWhatIsNoFraction) {
    EXPECT_TRUE(Support::IsInternalError([] { rational(1, 0); }));
    EXPECT_TRUE(Support::IsInternalError([] { rational(1) / 0; }));
    EXPECT_TRUE(Support::IsInternalError([] { rational::FromDouble(NAN); }));
    // 3e9 would fit the 64-bit terms, yet it is refused because it lies beyond int.
    EXPECT_TRUE(Support::IsInternalError([] { rational::FromDouble(3e9); }));
}

TEST(Rational, MulDiv) {
    // Halves go away from zero: 7 * 3 / 2 = 10.5 gives 11 and -10.5 gives -11. A zero divisor or a
    // result beyond int gives -1, as for INT_MIN / -1, but a large product alone is no obstacle.
    const int cases[][4] = {{7, 3, 2, 11}, {-7, 3, 2, -11}, {7, 3, -2, -11}, {-7, -3, 2, 11}, {10, 1, 3, 3},
        {11, 1, 3, 4}, {INT_MAX, INT_MAX, INT_MAX, INT_MAX}, {INT_MIN, 1, 1, INT_MIN}, {INT_MIN, 1, -1, -1},
        {INT_MAX, 2, 1, -1}, {5, 5, 0, -1}, {INT_MIN, INT_MIN, INT_MIN, INT_MIN}};
    for (const auto& [a, b, c, expected] : cases)
        EXPECT_EQ(Kst::MulDiv(a, b, c), expected) << a << " * " << b << " / " << c;
}
