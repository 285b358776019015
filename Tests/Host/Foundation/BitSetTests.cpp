/*
 * Builds small sets of numbers, changes them and turns them back into text by walking from
 * FindFirst through FindNext, so a lost, extra or misplaced number shows up as a difference
 * between strings. Further checks look at the 32-bit words under the numbers and at how negative
 * numbers are refused. The tests share no state and may run in any order.
 */
#include "Support/Exceptions.h"
#include <BitSet.h>
#include <gtest/gtest.h>
#include <initializer_list>
#include <string>

using Kst::CDynamicBitSet;

namespace {

CDynamicBitSet makeSet(std::initializer_list<int> numbers) {
    CDynamicBitSet set;
    for (const int number : numbers)
        set.Include(number);
    return set;
}

// The walk ends at -1, so an empty set gives an empty string.
std::string text(const CDynamicBitSet& set) {
    std::string result;
    for (int i = set.FindFirst(); i != -1; i = set.FindNext(i))
        result += std::to_string(i) + " ";
    return result;
}

}

TEST(DynamicBitSet, FindsItsNumbers) {
    CDynamicBitSet set = makeSet({200, 0, 31, 32, 95});
    EXPECT_EQ(text(set), "0 31 32 95 200 ");
    EXPECT_EQ(set.FindLast(), 200);
    EXPECT_EQ(set.Count(), 5);
    set.Exclude(200);
    // 5000 was never in the set and lies beyond its words; excluding it has to change nothing.
    set.Exclude(5000);
    EXPECT_EQ(set.FindLast(), 95);
    // 200 sits in word 6 and 95 in word 2 (95 = 2 * 32 + 31), so once 200 is gone words 0 to 2
    // remain: zero words at the end are not counted.
    EXPECT_EQ(set.GetWordCount(), 3);
    EXPECT_TRUE(set.Has(31) && !set.Has(30) && !set.Has(200) && !set.Has(1 << 30));
    EXPECT_TRUE(set == makeSet({0, 31, 32, 95}));
    set.DeleteAll();
    EXPECT_TRUE(set.IsEmpty());
    EXPECT_EQ(set.FindFirst(), -1);
    EXPECT_EQ(set.FindLast(), -1);
}

TEST(DynamicBitSet, SetOperations) {
    const CDynamicBitSet a = makeSet({1, 2, 70});
    const CDynamicBitSet b = makeSet({2, 3, 40, 300});
    CDynamicBitSet set = a;
    EXPECT_EQ(text(set |= b), "1 2 3 40 70 300 ");
    EXPECT_EQ(text(set &= a), "1 2 70 ");
    EXPECT_EQ(text(set -= b), "1 70 ");
    // Inverting takes the new range as well: 0 to 4 are flipped, which drops 1, and 70 goes
    // because it is not below 5.
    set.Invert(5);
    EXPECT_EQ(text(set), "0 2 3 4 ");
    // Four of the 64 numbers were present, so 60 are now.
    set.Invert(64);
    EXPECT_EQ(set.Count(), 60);
    EXPECT_EQ(set.FindLast(), 63);
}

TEST(DynamicBitSet, Words) {
    CDynamicBitSet set;
    set.SetWord(0, 0);
    set.SetWord(1, 4);
    // Writing zero past the end must not lengthen the set, and reading there gives 0.
    set.SetWord(9, 0);
    EXPECT_EQ(set.GetWordCount(), 2);
    EXPECT_EQ(set.GetWord(1), 4u);
    EXPECT_EQ(set.GetWord(7), 0u);
    // The value 4 is bit 2 of word 1, hence 32 + 2 = 34.
    EXPECT_EQ(text(set), "34 ");
}

TEST(DynamicBitSet, NegativeNumbersAreInternalErrors) {
    CDynamicBitSet set;
    EXPECT_TRUE(Support::IsInternalError([&] { set.Include(-1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { set.Exclude(-1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { set.Has(-1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { set.Invert(-1); }));
}
