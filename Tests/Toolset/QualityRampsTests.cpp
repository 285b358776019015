/*
 * Checks the linear ramps that turn a value into a quality from 0 to 1024 or into a cost up to a
 * given whole. Falling and rising ramps are tried over the same bounds, with integers, fractions
 * and 64-bit values.
 */
#include <QualityRamps.h>

#include <climits>
#include <gtest/gtest.h>

using namespace Folian;

TEST(QualityRamps, IntegersAndFractionsFollowTheSameRamps) {
    // For 3 between 0 and 10 the exact results are 716.8 and 307.2. Both are cut, so the two ramps
    // need not add up to 1024. In the last row the width of the range exceeds an int, so it must
    // be computed in a wider type.
    const struct {
        int Value;
        int First;
        int Second;
        int Falling;
        int Rising;
    } cases[] = {
        {3, 0, 10, 716, 307}, // both truncated
        {0, 0, 10, 1024, 0},
        {10, 0, 10, 0, 1024},
        {-5, -10, 0, 512, 512},
        {5, 5, 5, 1024, 0}, // a step
        {6, 5, 5, 0, 1024},
        {7, 9, 5, 1024, 0}, // bounds the wrong way round: the first one decides
        {0, INT_MIN, INT_MAX, 511, 512},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FallingQuality(c.Value, {c.First, c.Second}), c.Falling) << c.Value;
        EXPECT_EQ(RisingQuality(c.Value, {c.First, c.Second}), c.Rising) << c.Value;
        EXPECT_EQ(FallingQuality(c.Value, {c.First, c.Second}), c.Falling) << c.Value;
        EXPECT_EQ(RisingQuality(c.Value, {c.First, c.Second}), c.Rising) << c.Value;
    }
    const CQualityRange<Kst::rational> range{{11, 10}, {15, 10}};
    // 1.2 lies a quarter of the way from 1.1 to 1.5, which leaves 768 of 1024.
    EXPECT_EQ(FallingQuality({12, 10}, range), 768);
    EXPECT_EQ(RisingQuality({12, 10}, range), 256);
}

TEST(QualityRamps, CostsRiseUpToTheWhole) {
    const struct {
        // The last range does not fit into 32 bits. At 17 the cost is 7/20 of 600, which is 210.
        long long Value;
        CQualityRange<long long> Range;
        int Cost;
    } cases[] = {{9, {10, 30}, 0}, {10, {10, 30}, 0}, {17, {10, 30}, 210}, {30, {10, 30}, 600}, {31, {10, 30}, 600},
        {5, {5, 5}, 0}, {6, {5, 5}, 600}, {3'000'000'000, {0, 4'000'000'000}, 450}};
    for (const auto& c : cases)
        EXPECT_EQ(RisingCost(c.Value, c.Range, 600), c.Cost) << c.Value;
}
