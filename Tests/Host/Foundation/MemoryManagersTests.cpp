/*
 * Tests the managers behind new and delete: a general heap, an arena that is emptied as a whole,
 * and a pool of equal blocks. A switcher makes a manager current for its scope and its thread; new
 * takes memory from the current one, while delete returns a block to the manager it came from.
 * Most checks rest on this split, allocating under a switcher and freeing after it has ended.
 * Block counts, addresses and byte patterns show where memory came from and whether it was
 * damaged. A manager must outlive the blocks and switchers that use it.
 */
#include "Support/Exceptions.h"
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <Errors.h>
#include <gtest/gtest.h>
#include <limits>
#include <MemoryManagers.h>
#include <new>
#include <set>
#include <string>
#include <thread>
#include <vector>

using namespace Kst;

namespace {

bool isAligned(const void* block) {
    return reinterpret_cast<std::uintptr_t>(block) % 16 == 0;
}

struct CVertex : CAllocatedOnBlockManager<CVertex> {
    int Values[8] = {};
};

// Inherits the operator new of CVertex but is too large for a pool made for CVertex.
struct CLargeVertex : CVertex {
    int MoreValues[100] = {};
};

}

TEST(MemoryManagers, NewUsesTheCurrentManagerAndDeleteTheBlocksOwn) {
    CHeapManager outer;
    CHeapManager inner;
    outer.Create(0);
    inner.Create(100000);
    EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), GetDefaultMemoryManager());
    std::string* text = nullptr;
    int* volatile number = nullptr; // volatile: else the compiler leaves the allocation out
    {
        const CMemoryManagerSwitcher outerSwitcher(&outer);
        // One block for the string object and one for its characters, which are too many to be
        // kept inside it.
        text = new std::string(1000, 'a'); // two blocks
        {
            const CMemoryManagerSwitcher innerSwitcher(&inner);
            number = new int[10];
            EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), &inner);
            // A null manager selects the default one, so the int below does not appear in the
            // count of the inner heap.
            const CMemoryManagerSwitcher defaultSwitcher(nullptr);
            EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), GetDefaultMemoryManager());
            delete new int;
        }
        EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), &outer);
        // The current manager belongs to a thread: a new thread starts with the default although
        // outer is current here. The temporary joins at the end of the statement.
        std::jthread([] { EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), GetDefaultMemoryManager()); });
    }
    EXPECT_EQ(outer.GetBlockCount(), 2);
    EXPECT_EQ(inner.GetBlockCount(), 1);
    // Neither heap is current any more, yet both counts must fall to zero.
    delete text;
    delete[] number;
    EXPECT_EQ(outer.GetBlockCount(), 0);
    EXPECT_EQ(inner.GetBlockCount(), 0);
}

TEST(MemoryManagers, HeapBlocksOfAllSizesKeepTheirContents) {
    CHeapManager heap;
    heap.Create(0);
    std::vector<std::pair<unsigned char*, std::size_t>> blocks;
    // Fills the block with a byte derived from its size, so that a neighbour writing over it can
    // be noticed later.
    const auto fill = [&](std::size_t size) {
        unsigned char* const block = static_cast<unsigned char*>(heap.Alloc(size));
        ASSERT_TRUE(isAligned(block));
        std::memset(block, static_cast<int>(size % 251), size);
        blocks.push_back({block, size});
    };
    for (int round = 0; round < 3; round++) {
        // Many of these sizes lie at or next to a power of two, where a change of size class or an
        // error by one is likely to show.
        for (std::size_t size :
            {0, 1, 15, 16, 17, 511, 512, 513, 1024, 1025, 16384, 32767, 32768, 32769, 70000, 3000000})
            fill(size);
        for (std::size_t size = 0; size < 2000; size += 7)
            fill(size);
        for (std::size_t i = 0; i < blocks.size(); i++) {
            const auto [block, size] = blocks[i];
            ASSERT_TRUE(std::all_of(block, block + size, [&](int value) { return value == int(size % 251); })) << size;
            // Freeing every second block leaves gaps for the next round to fill between living
            // blocks.
            if (i % 2 == 0)
                doFree(block);
        }
        // Erasing moves the rest down by one while i goes up by one, so the blocks at the old
        // indices 0, 2, 4 and so on leave the list, exactly those freed above.
        for (std::size_t i = 0; i < blocks.size(); i++)
            blocks.erase(blocks.begin() + i);
        EXPECT_EQ(heap.GetBlockCount(), static_cast<int>(blocks.size()));
    }
    // Blocks are still alive here, which Destroy(false) would refuse.
    heap.Destroy(true);
}

TEST(MemoryManagers, HeapLifeCycle) {
    CHeapManager heap;
    EXPECT_TRUE(Support::IsInternalError([&] { heap.Alloc(1); }));
    heap.Create(0);
    EXPECT_TRUE(Support::IsInternalError([&] { heap.Create(0); }));
    void* const block = heap.Alloc(10);
    // The refusal must leave the heap working, since the block is freed and the heap destroyed
    // properly right after.
    EXPECT_TRUE(Support::IsInternalError([&] { heap.Destroy(false); }));
    heap.Free(block);
    heap.Destroy(false);

    heap.Create(0);
    EXPECT_EQ(heap.GetBlockCount(), 0);
    heap.Alloc(10);
    heap.Alloc(100000);
    // Drops the two living blocks, and the next life of the heap starts from a count of zero.
    heap.Destroy(true);
    heap.Create(0);
    EXPECT_EQ(heap.GetBlockCount(), 0);
}

TEST(MemoryManagers, HeapServesSeveralThreads) {
    CHeapManager heap;
    heap.Create(0);
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; i++) {
            threads.emplace_back([&heap, i] {
                // Has to be set inside the thread, as the switcher of one thread does not affect
                // another. It is declared before the vectors so that it ends after them.
                const CMemoryManagerSwitcher switcher(&heap);
                std::vector<std::vector<int>> values(200);
                // 200 and 97 have no common factor, so a vector gets another size at its next
                // turn: the first has 1 element in round 0 and 7 in round 200. This keeps blocks
                // being freed and allocated.
                for (int round = 0; round < 20000; round++)
                    values[round % 200].assign(round % 97 + 1, i);
                for (const std::vector<int>& value : values)
                    EXPECT_EQ(std::ranges::count(value, i), static_cast<int>(value.size()));
            });
        }
    }
    // The threads were joined at the end of the block above, and this call fails if one of them
    // left a block behind.
    heap.Destroy(false);
}

TEST(MemoryManagers, ExhaustedMemoryIsReported) {
    // So close to the largest size that adding a header or rounding up could wrap round to a small
    // number. The request must fail instead of yielding a tiny block.
    constexpr std::size_t tooMuch = std::numeric_limits<std::size_t>::max() - 100;
    volatile std::size_t size = tooMuch;
    CHeapManager heap;
    heap.Create(0);
    CStackManager arena;
    EXPECT_TRUE(Support::Catch<CMemoryException>([&] { heap.Alloc(size); }) != nullptr);
    EXPECT_TRUE(Support::Catch<CMemoryException>([&] { arena.Alloc(size); }) != nullptr);
#ifndef __SANITIZE_ADDRESS__ // it ends the process instead
    EXPECT_TRUE(Support::Catch<CMemoryException>([&] { doFree(doAlloc(size)); }) != nullptr);
    EXPECT_EQ(operator new(size, std::nothrow), nullptr);
#endif
    // A failed request must not be counted.
    EXPECT_EQ(heap.GetBlockCount(), 0);
}

TEST(MemoryManagers, ArenaKeepsBlocksUntilReset) {
    CStackManager arena;
    for (int round = 0; round < 3; round++) {
        const CMemoryManagerSwitcher switcher(&arena);
        {
            // The vectors must be gone before Reset, because their memory is.
            std::vector<std::vector<int>> values; // grows through several pages, and past the size of one
            for (int i = 0; i < 3000; i++)
                values.emplace_back(i % 50 + 1, i);
            for (int i = 0; i < 3000; i++)
                ASSERT_TRUE(values[i].size() == i % 50u + 1 && values[i].front() == i && values[i].back() == i);
        }
        int* const freed = static_cast<int*>(doAlloc(sizeof(int)));
        *freed = 17;
        doFree(freed);
        // Four ints are 16 bytes, one alignment step: the new block follows the freed one instead
        // of replacing it.
        EXPECT_EQ(static_cast<int*>(doAlloc(sizeof(int))) - freed, 4);
        EXPECT_EQ(*freed, 17) << "an arena frees nothing alone";
        arena.Reset();
    }
}

TEST(MemoryManagers, PoolReusesBlocksOfItsSizeOnly) {
    CBlockManager pool(20, 10);
    std::set<void*> blocks;
    for (int i = 0; i < 10000; i++) {
        void* const block = pool.Alloc(20);
        ASSERT_TRUE(isAligned(block));
        std::memset(block, 1, 20);
        blocks.insert(block);
    }
    // A block handed out twice while in use would make the set smaller.
    EXPECT_EQ(blocks.size(), 10000u);
    doFree(*blocks.begin());
    // The freed block is the next to be served, even for a smaller request.
    EXPECT_EQ(pool.Alloc(1), *blocks.begin());
    // 20 bytes rounded up to the alignment of 16 make 32, so 33 cannot fit.
    EXPECT_TRUE(Support::IsInternalError([&] { pool.Alloc(33); }));
    EXPECT_TRUE(Support::IsInternalError([] { CBlockManager(0); }));
}

TEST(MemoryManagers, ClassObjectsComeFromTheInnermostPoolAndReturnToTheirs) {
    CBlockManager outer(sizeof(CVertex));
    CBlockManager inner(sizeof(CVertex));
    const CBlockManagerSwitcher<CVertex> outerSwitcher(outer);
    CVertex* const outerVertex = new CVertex;
    {
        const CBlockManagerSwitcher<CVertex> innerSwitcher(inner);
        CVertex* const innerVertex = new CVertex;
        // The inner pool is current, but the place must go back to the outer one, as the last line
        // of the test confirms.
        delete outerVertex;
        CVertex* const next = new CVertex;
        EXPECT_EQ(next - innerVertex, 1) << "from the inner pool, not the place just freed in the outer one";
        // The object would run over the end of a pool block, so the allocation itself must fail.
        EXPECT_TRUE(Support::IsInternalError([] { delete new CLargeVertex; }));
        delete next;
        delete innerVertex;
    }
    EXPECT_EQ(outer.Alloc(1), outerVertex);
}

TEST(MemoryManagers, ClassObjectsWithoutPoolUseTheCurrentManager) {
    CHeapManager heap;
    heap.Create(0);
    CVertex* vertex = nullptr;
    {
        const CMemoryManagerSwitcher switcher(&heap);
        vertex = new CVertex;
    }
    EXPECT_EQ(heap.GetBlockCount(), 1);
    // The switcher has ended, and the object still finds its way back to the heap.
    delete vertex;
    EXPECT_EQ(heap.GetBlockCount(), 0);
}
