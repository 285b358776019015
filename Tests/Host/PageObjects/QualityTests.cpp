/*
 * Pins down the arithmetic of qualities, which are whole numbers with 1024 standing for 1, and of
 * the fuzzy intervals that yield them. Pieces are combined by weight into an arithmetic or a
 * geometric mean, and the exact expected numbers fix the rounding of each operation. Input without
 * a meaning must raise an internal error instead of giving a number.
 */
#include <gtest/gtest.h>
#include <PageObjects.h>
#include <Support/Exceptions.h>

#include <initializer_list>

namespace Folian {
namespace {

TEST(Quality, CombinesPiecesByWeight) {
    const int undefined = CQuality::UndefinedQuality.GetValue();
    const struct {
        std::initializer_list<CQualityPerPiece> Pieces;
        int Arithmetic;
        int Geometric;
    } cases[] = {
        {{{1024, 1}, {512, 1}, {0, 0}}, 768, 724},
        {{{1023, 1}, {1024, 2}}, 1023, 1024},
        {{{1024, 5}, {512, 1}}, 938, 912},
        {{{1024, 1}, {256, 1}}, 640, 512},
        {{{0, 0}, {700, 3}}, 700, 700},
        {{{0, 1}, {1024, 1000}}, 1022, 0},
        {{{900, 5'000'000'000'000}, {500, 5'000'000'000'000}}, 700, 671},
        {{}, 0, 1024},
        {{{300, 0}}, 0, 1024},
        {{{CQuality::UndefinedQuality, 0}, {300, 1}}, 300, 300},
        {{{CQuality::UndefinedQuality, 1}, {300, 1}}, undefined, undefined},
    };
    // With no weight at all the arithmetic mean is 0 and the geometric one 1024, the value of an
    // empty product.
    for (const auto& test : cases) {
        const Kst::CArray<CQualityPerPiece> pieces = test.Pieces;
        EXPECT_EQ(CQuality::CombineQualities(pieces).GetValue(), test.Arithmetic);
        EXPECT_EQ(CQuality::CombineGeometricQualities(pieces).GetValue(), test.Geometric);
    }
    EXPECT_EQ(CQuality::CombineQualities(1024, 1, 512, 3).GetValue(), 640);
}

TEST(Quality, ProductsAndUnions) {
    EXPECT_EQ((CQuality(512) * 768).GetValue(), 384);
    // A union is a + b - ab: 512 + 512 - 256 = 768.
    EXPECT_EQ((CQuality(512) | 512).GetValue(), 768);
    // The product is rounded down, not towards zero, so -1/1024 becomes -1.
    EXPECT_EQ(CQuality::Multiply(-1, 1), -1);
    EXPECT_EQ(-1024 + 682 - CQuality::Multiply(-1024, 682), 340);
    EXPECT_TRUE(CQuality(3) < 4 && 5 > CQuality(4) && CQuality::UndefinedQuality < CQuality::WorstQuality);
}

TEST(Quality, ConversionsRoundAsAgreed) {
    EXPECT_EQ(CQuality(7, 10).GetValue(), 716);
    EXPECT_EQ(CQuality::FromRatio(0.9999).GetValue(), 1023);
    // Scale rounds to the nearest number with halves going up, so 2.5 gives 3, whereas the
    // conversions above cut the fraction.
    EXPECT_EQ(CQuality(512).Scale(5), 3);
    EXPECT_EQ(CQuality(511).Scale(1), 0);
    EXPECT_EQ(CQuality(256).ToDouble(), 0.25);
}

TEST(Quality, RefusesWhatMakesNoSense) {
    EXPECT_TRUE(Support::IsInternalError([] { CQuality(3, 2); }));
    EXPECT_TRUE(Support::IsInternalError([] { CQuality(0, 0); }));
    EXPECT_TRUE(Support::IsInternalError([] { CQuality::FromRatio(1.01); }));
    EXPECT_TRUE(Support::IsInternalError([] { CQuality().ToInt(); }));
    EXPECT_TRUE(Support::IsInternalError([] { CQuality(5) * CQuality(); }));
    EXPECT_TRUE(Support::IsInternalError([] { CQuality(5).Scale(-1); }));
    // Each weight is checked by itself, as the sum of -1 and 3 would pass.
    EXPECT_TRUE(Support::IsInternalError([] { CQuality::CombineQualities(5, -1, 5, 3); }));
    // The flat top would begin at 11 and end at 10.
    EXPECT_TRUE(Support::IsInternalError([] { CFuzzyIntervalBase<int>(0, 11, 10, 20); }));
}

TEST(FuzzyInterval, RisesAndFallsEvenly) {
    const CFuzzyIntervalBase<int> interval(0, 10, 20, 30);
    const std::pair<int, int> cases[] = {{-5, 0}, {0, 0}, {5, 512}, {10, 1024}, {20, 1024}, {25, 512}, {30, 0}};
    for (const auto& [value, quality] : cases)
        EXPECT_EQ(interval.CalculateQuality(value).GetValue(), quality) << value;

    const CFuzzyIntervalBase<Kst::rational> fractions(0, Kst::rational(1, 3), 1, 2);
    // A quarter lies three quarters of the way up the slope from 0 to 1/3, hence 768; rationals
    // keep this exact.
    EXPECT_EQ(fractions.CalculateQuality(Kst::rational(1, 4)).GetValue(), 768);
    EXPECT_EQ(fractions.CalculateQuality(Kst::rational(7, 4)).GetValue(), 256);
    // A step without a slope
    EXPECT_EQ(CFuzzyIntervalBase<int>(5, 5, 5, 5).CalculateQuality(5).GetValue(), 0);
}

}
}
