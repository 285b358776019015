/*
 * Checks who owns memory and how long it lives, for a cache of objects and for a counted pointer.
 * The cache is filled while a temporary heap is current and read after that heap is gone. The
 * pointer is followed through a counter that goes up and down with the life of the object.
 */
#include "Support/Exceptions.h"
#include <ObjectsCache.h>
#include <RefCountPtr.h>

#include <gtest/gtest.h>

using namespace Folian;

namespace {

struct CEntry {
    int Key;
    Kst::CArray<int> Values;
};

class CValuesCache : public CObjectsCache<CEntry> {
public:
    void Store(int key, const Kst::CArray<int>& values) { addEntry(key, values); }
    const Kst::CPointerArray<CEntry>& GetEntries() const { return getEntries(); }
};

}

TEST(ObjectsCache, OutlivesTheHeapOfTheCallThatFillsIt) {
    CValuesCache cache;
    cache.Enable();
    Kst::CHeapManager heap;
    heap.Create(65536);
    {
        // Within this scope allocations go to the temporary heap, the array of values included.
        const Kst::CMemoryManagerSwitcher switcher(&heap);
        const Kst::CArray<int> values = {1, 2, 3};
        for (int key = 0; key < 20; key++)
            cache.Store(key, values);
    }
    // No block may be left here: an entry kept in this heap would dangle after Destroy.
    EXPECT_EQ(heap.GetBlockCount(), 0);
    heap.Destroy(true);
    ASSERT_EQ(cache.GetEntries().Size(), 20);
    EXPECT_EQ(cache.GetEntries()[19]->Key, 19);
    EXPECT_EQ(cache.GetEntries()[19]->Values[2], 3);
    cache.Disable();
    EXPECT_FALSE(cache.IsEnabled());
    EXPECT_TRUE(cache.GetEntries().IsEmpty());
}

TEST(RefCountPtr, SharesOneObject) {
    struct CCounted {
        explicit CCounted(int& count) : Count(count) { Count++; }
        ~CCounted() { Count--; }
        int& Count;
    };
    int count = 0;
    CRefCountPtr<CCounted> empty;
    {
        const CRefCountPtr<CCounted> first(Kst::CPtrOwner<CCounted>(new CCounted(count)));
        empty = first;
        // Both pointers must yield the same address, so the assignment has not copied the object.
        EXPECT_EQ(&*empty, &*first);
    }
    // The first pointer has gone out of scope, and the second alone keeps the object alive.
    EXPECT_EQ(count, 1);
    empty = {};
    EXPECT_EQ(count, 0);
    EXPECT_TRUE(Support::IsInternalError([&] { empty->Count++; }));
}
