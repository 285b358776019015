/*
 * Pins down QuickSort, including the places where equal elements end. The order is not stable, but
 * it is fixed, and small elements sorted by a separate way must reproduce it exactly. Further
 * tests compare with std::sort, feed the sort contradictory comparers between guard values, and
 * try the ready-made comparers.
 */
#include <algorithm>
#include <Array.h>
#include <gtest/gtest.h>
#include <Rect.h>
#include <Sort.h>
#include <string>

namespace {

struct CItem {
    int Key;
    char Letter;

    int GetKey() const { return Key; }
    bool operator<(const CItem& other) const { return Key < other.Key; }
};

// Keys repeat with period keyCount while letters run on, so the text shows where each of the equal
// elements went.
std::string sortedText(int count, int keyCount) {
    Kst::CArray<CItem> items;
    for (int i = 0; i < count; i++)
        items.Add({i % keyCount, static_cast<char>('a' + i)});
    items.QuickSort();
    std::string text;
    for (const CItem& item : items)
        text += std::to_string(item.Key) + item.Letter;
    return text;
}

}

TEST(QuickSort, EqualElementsHaveTheirFixedPlaces) {
    // A stable sort would begin with 0a0d0g0j. The literal records the actual order, so a change
    // of pivot or partitioning shows up here.
    EXPECT_EQ(sortedText(12, 3), "0a0g0j0d1h1b1k1e2c2i2f2l");
    EXPECT_EQ(sortedText(10, 1), "0a0f0h0g0i0e0d0c0b0j");
}

TEST(QuickSort, SortsAllShapes) {
    for (int n = 0; n < 200; n++) {
        for (const unsigned shape : {0u, 1u, 2u, 3u, 4u}) {
            Kst::CArray<int> numbers;
            unsigned random = 12345 + n;
            for (int i = 0; i < n; i++) {
                random = random * 1664525 + 1013904223;
                // The shapes are rising, falling, rising then falling, random, and random with
                // only the four values 0 to 3, which makes many duplicates.
                const int values[] = {i, n - i, i < n / 2 ? i : n - i, int(random >> 16), int(random >> 30)};
                numbers.Add(values[shape]);
            }
            Kst::CArray<int> expected = numbers;
            std::sort(expected.begin(), expected.end());
            numbers.QuickSort();
            EXPECT_TRUE(std::equal(numbers.begin(), numbers.end(), expected.begin())) << n << " " << shape;
        }
    }
}

// Small elements are sorted in a way of their own. Equal ones must not end anywhere else for it.
TEST(QuickSort, SmallElementsGetTheSameOrder) {
    unsigned random = 1;
    // The step grows with n, so short arrays are covered densely and long ones only in samples.
    for (int n = 4; n < 3000; n += 1 + n / 8) {
        for (const int keyCount : {1, 3, 20, 1000, 30000}) {
            Kst::CArray<CSPoint> points;
            // The added int makes the element larger than a bare point, so it takes the general
            // way and serves as the reference.
            Kst::CArray<std::pair<CSPoint, int>> largeItems;
            for (int i = 0; i < n; i++) {
                random = random * 1664525 + 1013904223;
                // The count 1000 stands for presorted input with runs of three equal keys.
                // Otherwise keys are random but stay below 30000, within the 16 bits of a
                // coordinate.
                const int key = keyCount == 1000 ? i / 3 : static_cast<int>(random >> 8) % keyCount;
                points.Add(CSPoint(key, i));
                largeItems.Add({points.Last(), 0});
            }
            points.QuickSort([](const CSPoint& a, const CSPoint& b) { return a.X < b.X; });
            largeItems.QuickSort([](const auto& a, const auto& b) { return a.first.X < b.first.X; });
            for (int i = 0; i < n; i++)
                ASSERT_EQ(points[i], largeItems[i].first) << n << " " << keyCount;
        }
    }
}

// A comparer that contradicts itself must not lead out of the array, whatever it answers.
TEST(QuickSort, StaysInsideWithBadComparers) {
    constexpr int Outside = -1;
    for (int n = 0; n < 400; n += 1 + n / 50) {
        for (unsigned seed = 0; seed < 20; seed++) {
            Kst::CArray<int> numbers;
            // Only the middle n of 3n elements are sorted. The -1 values around them reveal a step
            // outside, both when the comparer receives one and when one has been overwritten.
            for (int i = -n; i < 2 * n; i++)
                numbers.Add(i >= 0 && i < n ? i : Outside);
            unsigned random = seed;
            const auto isBefore = [&](const int& a, const int& b) {
                EXPECT_TRUE(a != Outside && b != Outside);
                random = random * 1664525 + 1013904223;
                // Seed 0 answers true each time and seed 1 false each time; the others answer by a
                // random bit, regardless of the arguments.
                return seed == 0 || (seed > 1 && random >> 31 != 0);
            };
            Kst::QuickSort(numbers.GetPtr() + n, n, isBefore);
            // The order after a bad comparer is arbitrary, but a proper sort must bring back 0 to
            // n - 1, which proves that no element was lost or doubled.
            Kst::QuickSort(numbers.GetPtr() + n, n);
            for (int i = -n; i < 2 * n; i++)
                ASSERT_EQ(numbers[n + i], i >= 0 && i < n ? i : Outside);
        }
    }
}

TEST(QuickSort, Comparers) {
    CItem one{1, 'a'};
    CItem two{2, 'b'};
    Kst::CArray<CItem> items{one, two};
    Kst::CArray<CItem*> pointers{&one, &two};
    // Each sort in this test reverses the order left by the one before, so a comparer without
    // effect would be noticed.
    items.QuickSort(Kst::Descending<CItem>());
    EXPECT_EQ(items[0].Key, 2);
    items.QuickSort(Kst::AscendingByMethod<CItem, int, &CItem::GetKey>());
    EXPECT_EQ(items[0].Key, 1);
    items.QuickSort(Kst::DescendingByMethod<CItem, int, &CItem::GetKey>());
    EXPECT_EQ(items[0].Key, 2);
    pointers.QuickSort(Kst::DescendingPtrByMethod<CItem, int, &CItem::GetKey>());
    EXPECT_EQ(pointers[0], &two);
    pointers.QuickSort(Kst::AscendingPtrByMethod<CItem, int, &CItem::GetKey>());
    EXPECT_EQ(pointers[0], &one);
}
