#pragma once

#include <atomic>
#include <cstddef>

// Every `new` takes its memory from the manager that is current in the thread, and every `delete` returns the block to
// the manager that it came from, whichever is current then:
//
//     Kst::CStackManager arena;
//     Kst::CMemoryManagerSwitcher switcher(&arena);
//     BuildGraph(); // allocates in the arena until the end of the scope
namespace Kst {

// Implemented only here: `delete` must be able to find the manager of a block.
class IMemoryManager {
public:
    // Aligned to 16 bytes; never null. Exhausted memory throws CMemoryException.
    virtual void* Alloc(std::size_t size) = 0;
    virtual void Free(void* block) = 0;

protected:
    ~IMemoryManager() = default;
};

void* doAlloc(std::size_t size);
void doFree(void* block) noexcept;

// The C runtime heap; never destroyed.
IMemoryManager* GetDefaultMemoryManager();

// Makes a manager current in this thread for the time of a scope. A new thread starts with the default one.
class CMemoryManagerSwitcher {
public:
    explicit CMemoryManagerSwitcher(IMemoryManager* manager); // null: the default one
    CMemoryManagerSwitcher(const CMemoryManagerSwitcher&) = delete;
    CMemoryManagerSwitcher& operator=(const CMemoryManagerSwitcher&) = delete;
    ~CMemoryManagerSwitcher();

    static IMemoryManager* CurrentManager(); // never null

private:
    IMemoryManager* previous;
};

// A private heap, for several threads. It holds nothing until it is created and can give everything back at once.
class CHeapManager final : public IMemoryManager {
public:
    constexpr CHeapManager() = default;
    CHeapManager(const CHeapManager&) = delete;
    CHeapManager& operator=(const CHeapManager&) = delete;
    ~CHeapManager();

    void Create(std::size_t initialSize);
    // Gives the memory back. With `freeAll` the blocks still in use go too, without destructors; else there must be
    // none. The heap can be created again afterwards.
    void Destroy(bool freeAll);
    int GetBlockCount() const; // blocks in use

    void* Alloc(std::size_t size) override;
    void Free(void* block) override;

private:
    struct CRegion;
    struct CBlock;
    class CLock;

    static constexpr int SizeClassCount = 39;

    mutable std::atomic<bool> isLocked = false;
    bool isCreated = false;
    int blockCount = 0;
    CRegion* regions = nullptr;
    char* freeBegin = nullptr; // the part of the newest region that was never used
    char* freeEnd = nullptr;
    CBlock* freeBlocks[SizeClassCount] = {};

    void startRegion(std::size_t size);
    CRegion* addRegion(std::size_t size);
    void releaseRegion(CRegion* region);
    CBlock* takeBlock(int sizeClass);
    CBlock* takeLargeBlock(std::size_t size);
};

// An arena: blocks are never freed one by one but all together, without destructors, by Reset or the destructor.
class CStackManager final : public IMemoryManager {
public:
    explicit CStackManager(int pageSize = 65536);
    CStackManager(const CStackManager&) = delete;
    CStackManager& operator=(const CStackManager&) = delete;
    ~CStackManager();

    void Reset();

    void* Alloc(std::size_t size) override;
    void Free(void*) override {}

private:
    struct CPage;

    std::size_t pageSize;
    CPage* pages = nullptr;
    char* freeBegin = nullptr;
    char* freeEnd = nullptr;

    CPage* addPage(std::size_t size);
};

// A pool of blocks of one size. A larger request is an internal error. The destructor drops all blocks.
class CBlockManager final : public IMemoryManager {
public:
    explicit CBlockManager(int blockSize, int blocksPerPage = 1024);
    CBlockManager(const CBlockManager&) = delete;
    CBlockManager& operator=(const CBlockManager&) = delete;
    ~CBlockManager();

    void* Alloc(std::size_t size) override;
    void Free(void* block) override;

private:
    struct CPage;
    struct CFreeBlock;

    std::size_t blockSize;
    std::size_t pageSize;
    CPage* pages = nullptr;
    CFreeBlock* freeBlocks = nullptr;
    char* freeBegin = nullptr; // the part of the newest page that was never used
    char* freeEnd = nullptr;

    void addPage();
};

// Makes a pool the source of all new objects of the class T in this thread for the time of a scope.
template <class T> class CBlockManagerSwitcher {
public:
    explicit CBlockManagerSwitcher(CBlockManager& pool) : previous(current()) { current() = &pool; }
    CBlockManagerSwitcher(const CBlockManagerSwitcher&) = delete;
    CBlockManagerSwitcher& operator=(const CBlockManagerSwitcher&) = delete;
    ~CBlockManagerSwitcher() { current() = previous; }

    static CBlockManager* CurrentPool() { return current(); } // null: none

private:
    CBlockManager* previous;

    static CBlockManager*& current() {
        static constinit thread_local CBlockManager* pool = nullptr;
        return pool;
    }
};

}

// The base of a class T whose objects come from the pool set by Kst::CBlockManagerSwitcher<T>, without one from the
// current memory manager:
//
//     class CVertex : public CAllocatedOnBlockManager<CVertex> { ... };
//
//     Kst::CBlockManager pool(sizeof(CVertex));
//     Kst::CBlockManagerSwitcher<CVertex> switcher(pool);
//
// An object returns to the pool that it came from.
template <class T> class CAllocatedOnBlockManager {
public:
    static void* operator new(std::size_t size) {
        Kst::CBlockManager* const pool = Kst::CBlockManagerSwitcher<T>::CurrentPool();
        return pool != nullptr ? pool->Alloc(size) : Kst::doAlloc(size);
    }
    static void* operator new(std::size_t, void* place) noexcept { return place; }
    static void operator delete(void* object) noexcept { Kst::doFree(object); }
    static void operator delete(void*, void*) noexcept {}
};
