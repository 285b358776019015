/*
 * Tests a map that allows several entries per key and a hash table of unique elements, both walked
 * in the order of adding. The map tests run a mixed series of additions, changes and deletions and
 * compare the whole content as text, once with ordinary hashes and once with all keys colliding.
 * Larger runs check that values stay at their addresses and that one key can have very many
 * entries. The last tests fix exact hash values and index sizes, so changing a hash formula means
 * changing the expected numbers too.
 */
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <Map.h>
#include <string>

using Kst::CHashTable;
using Kst::CMap;

namespace {

// Puts all keys into one chain, leaving IsEqual alone to tell them apart.
struct CSameHash {
    static unsigned GetHash(int) { return 7; }
    static bool IsEqual(int first, int second) { return first == second; }
};

template <class TMap> std::string text(const TMap& map) {
    std::string result;
    for (const auto& [key, value] : map)
        result += std::to_string(key) + value + " ";
    return result;
}

class CWord {
public:
    explicit CWord(const CSRect& rect) : rect(rect) {}
    const CSRect& GetRect() const { return rect; }

private:
    CSRect rect;
};

}

// The order must depend neither on hashes nor on the size of the index.
template <class TMap> class Maps : public testing::Test {};
using TMaps = testing::Types<CMap<int, std::string>, CMap<int, std::string, CSameHash>>;
TYPED_TEST_SUITE(Maps, TMaps);

TYPED_TEST(Maps, IsWalkedInTheOrderOfAdding) {
    // Starts with the smallest index, so that it has to grow while entries are added.
    TypeParam map(1);
    // Add never replaces. The letter comes from the size before the call, so the three entries of
    // key 5 get b, d and e.
    for (const int key : {900, 5, 70, 5, 5, 8})
        map.Add(key, std::string(1, static_cast<char>('a' + map.Size())));
    EXPECT_EQ(text(map), "900a 5b 70c 5d 5e 8f ");
    EXPECT_EQ(map.Get(5), "b");
    // Set changes the first entry of the key and leaves the others; GetOrAdd(1) finds nothing and
    // appends an empty value.
    map.Set(5, "B");
    map.GetOrAdd(70) += "!";
    map.GetOrAdd(1);
    EXPECT_EQ(text(map), "900a 5B 70c! 5d 5e 8f 1 ");
    // With a value given, all entries of the key are searched: "e" belongs to the third.
    EXPECT_TRUE(map.Has(5, "e") && !map.Has(5, "f") && !map.Has(6));

    Kst::CArray<std::string*> values;
    map.GetAll(5, values);
    ASSERT_EQ(values.Size(), 3);
    EXPECT_EQ(*values[0] + *values[1] + *values[2], "Bde");

    const TypeParam copy = map;
    map.Delete(map.GetNext(map.GetFirst()));
    EXPECT_EQ(map.Get(5), "d");
    // The argument is the key inside the first entry to be deleted, yet the second entry with key
    // 5 must still be found after that one is gone.
    EXPECT_EQ(map.Delete(map.GetNext(map.GetNext(map.GetFirst()))->Key), 2) << "the key is part of what is deleted";
    EXPECT_EQ(map.Delete(5), 0);
    // The key is missing by now, so Set appends it at the end instead of using its former place.
    map.Set(5, "z");
    EXPECT_EQ(text(map), "900a 70c! 8f 1 5z ");
    EXPECT_EQ(text(copy), "900a 5B 70c! 5d 5e 8f 1 ");

    TypeParam moved = std::move(map);
    // A map that was moved from is empty but usable, and is assigned to next.
    EXPECT_TRUE(map.IsEmpty() && map.Find(5) == nullptr && map.GetFirst() == nullptr);
    map = moved;
    moved.DeleteAll();
    moved.Add(3, "x");
    EXPECT_EQ(text(moved), "3x ");
    EXPECT_EQ(map.Size(), 5);
}

TEST(Map, ManyEntriesKeepTheirAddress) {
    CMap<int, int> map;
    constexpr int Count = 5000;
    Kst::CArray<int*> values;
    for (int i = 0; i < Count; i++)
        values.Add(&map.Add(i * 65536 + i / 3, i));
    for (int i = 0; i < Count; i += 2)
        EXPECT_EQ(map.Delete(i * 65536 + i / 3), 1);
    // Refills the map to its former size with new negative keys, giving it the chance to reuse the
    // freed places.
    for (int i = 0; i < Count; i += 2)
        map.Add(-i - 1, i);
    EXPECT_EQ(map.Size(), Count);
    for (int i = 1; i < Count; i += 2)
        EXPECT_EQ(map.Find(i * 65536 + i / 3), values[i]);
    // The surviving odd values come first, 1 to 4999, then the even ones from 0 on, because new
    // entries go to the end wherever they are stored.
    int expected = 1;
    for (const auto& entry : map) {
        EXPECT_EQ(entry.Value, expected);
        expected = expected == Count - 1 ? 0 : expected + 2;
    }
}

// Adding or deleting at a cost that grows with the number of equal keys would make this run very
// slow.
TEST(Map, ManyValuesOfOneKey) {
    CMap<int, int> map;
    for (int i = 0; i < 200000; i++)
        map.Add(1, i);
    EXPECT_EQ(map.Get(1), 0);
    for (auto* entry = map.GetFirst(); entry != nullptr;) {
        // Must be read before the entry is deleted.
        auto* const next = map.GetNext(entry);
        map.Delete(entry);
        entry = next;
    }
    EXPECT_TRUE(map.IsEmpty());
}

TEST(Map, MissingKeyIsAnInternalErrorOfTheGivenLine) {
    const CMap<int, int> map;
    const auto error = Support::Catch([&] { map.Get(1); });
    ASSERT_NE(error, nullptr);
    EXPECT_TRUE(error->GetSource() == u"Map");
    // 601 is the line reported when the caller gives none; a second argument replaces it.
    EXPECT_EQ(error->GetLine(), 601);
    EXPECT_EQ(Support::Catch([&] { map.Get(1, 593); })->GetLine(), 593);
    EXPECT_TRUE(Support::IsInternalError([] { CMap<int, int>(0); }));
}

TEST(HashTable, KeepsElementsInTheirPlaces) {
    CHashTable<CSRect> rects;
    for (const int x : {5, 3, 9})
        EXPECT_TRUE(rects.Add(CSRect(x, 0, 10, 10)));
    EXPECT_FALSE(rects.Add(CSRect(3, 0, 10, 10)));
    CHashTable<CSRect> same;
    for (const int x : {9, 5, 3})
        same.Set(CSRect(x, 0, 10, 10));
    // Setting an element that is present keeps its place, so 9 is still the first.
    same.Set(CSRect(9, 0, 10, 10));
    // Equality ignores order: 5, 3, 9 against 9, 5, 3.
    EXPECT_TRUE(rects == same);
    EXPECT_EQ((*same.begin()).Left, 9);
    EXPECT_TRUE(same.Delete(CSRect(9, 0, 10, 10)));
    EXPECT_FALSE(same.Delete(CSRect(9, 0, 10, 10)));
    EXPECT_FALSE(rects == same);
    // Both tables have three elements again, so comparing sizes is not enough.
    same.Add(CSRect(8, 0, 10, 10));
    EXPECT_FALSE(rects == same);
}

TEST(HashTable, Hashes) {
    EXPECT_EQ(Kst::CalculateHash(-1), 0xFFFFFFFF);
    // The halves of a point are added: 2 * 65536 - 1 = 0x1FFFF.
    EXPECT_EQ(Kst::CalculateHash(CSPoint(2, -1)), 0x1FFFFu);
    EXPECT_EQ(Kst::CalculateHash(CSRect(1, 2, 3, 4)), 0x10002u * 33 + 0x30004);
    // In a rectangle each pair is joined by OR instead: 0x10000 | 0xFFFFFFFE stays 0xFFFFFFFE,
    // where a sum would give 0xFFFE. The multiplication wraps at 32 bits.
    EXPECT_EQ(Kst::CalculateHash(CSRect(1, -2, 3, 4)), 0xFFFFFFFEu * 33 + 0x30004);
    EXPECT_EQ(Kst::CalculateHash(Kst::CUnicodeString(u"ab")), 97u * 33 + 98);
    // A pair multiplies by 32, not 33: 3 * 32 + 5 = 101.
    EXPECT_EQ((Kst::CDefaultHash<std::pair<int, CSPoint>>::GetHash({3, {0, 5}})), 101u);
    CWord word(CSRect(1, 2, 3, 4));
    CWord other = word;
    CHashTable<CWord*, Kst::CObjectRectHash<CWord*>> words;
    // Both words have the same rectangle and so the same hash, but they are different pointers and
    // both are accepted.
    EXPECT_TRUE(words.Add(&word) && words.Add(&other) && words.Has(&word));
}

TEST(HashTable, UpperPrimeNumber) {
    // The result is strictly greater than the number, so 31 gives 61, and it need not be the
    // nearest prime, as 37 is skipped. The largest int has nothing above it and is returned for
    // itself.
    const int cases[][2] = {{-5, 31}, {30, 31}, {31, 61}, {61, 127}, {250, 251}, {1020, 1021}, {1021, 2039},
        {1073741789, 2147483647}, {2147483647, 2147483647}};
    for (const auto& [number, prime] : cases)
        EXPECT_EQ(Kst::UpperPrimeNumber(number), prime);
}
