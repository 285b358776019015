/*
 * Checks that each counter numbers from 0 independently of the other, and that one global reset
 * restarts them both.
 */
#include <gtest/gtest.h>
#include <InstanceCounter.h>

using namespace Folian;

TEST(InstanceCounter, NumbersRunPerCounterAndBeginAgainTogether) {
    CInstanceCounter charts;
    CInstanceCounter tables;
    EXPECT_EQ(charts.TakeId(), 0);
    EXPECT_EQ(charts.TakeId(), 1);
    EXPECT_EQ(tables.TakeId(), 0);
    ResetInstanceCounters();
    EXPECT_EQ(charts.TakeId(), 0);
    EXPECT_EQ(tables.TakeId(), 0);
}
