#include "MemoryManagers.h"
#include "Errors.h"
#include "Regions.h"
#include <cstdint>
#include <cstdlib>
#include <new>
#ifdef _WIN32
#include <windows.h>
#endif

namespace Kst {

namespace {

class CDefaultManager final : public IMemoryManager {
public:
    void* Alloc(std::size_t size) override {
        void* const block = std::malloc(size != 0 ? size : 1);
        if (block == nullptr)
            ThrowMemoryException();
        return block;
    }
    void Free(void* block) override { std::free(block); }
};

constinit CDefaultManager defaultManager;

// Null stands for the default manager. The host library is loaded with the program, so its thread-local data may be
// reached the short way.
#ifndef _WIN32
[[gnu::tls_model("initial-exec")]]
#endif
constinit thread_local IMemoryManager* currentManager = nullptr;

// The owners of the regions, by the upper 32 of the 48 bits of an address. The second level is made on demand and kept;
// each is for a gigabyte, since most programs need no second one.
constexpr int OwnersCount = 1 << 14;
constexpr int TableSize = 1 << 18;

struct COwners {
    std::atomic<IMemoryManager*> Managers[OwnersCount];
};

constinit std::atomic<COwners*> ownersTable[TableSize] = {};

std::uintptr_t getUnitIndex(const void* address) {
    return reinterpret_cast<std::uintptr_t>(address) / RegionUnit;
}

IMemoryManager* findOwner(const void* block) {
    const std::uintptr_t unit = getUnitIndex(block);
    const COwners* const owners = ownersTable[unit / OwnersCount % TableSize].load(std::memory_order_acquire);
    return owners != nullptr ? owners->Managers[unit % OwnersCount].load(std::memory_order_relaxed) : nullptr;
}

COwners* getOwners(std::uintptr_t unit) {
    std::atomic<COwners*>& entry = ownersTable[unit / OwnersCount];
    COwners* owners = entry.load(std::memory_order_acquire);
    if (owners != nullptr)
        return owners;
    COwners* const newOwners = static_cast<COwners*>(std::calloc(1, sizeof(COwners)));
    if (newOwners != nullptr && !entry.compare_exchange_strong(owners, newOwners, std::memory_order_acq_rel)) {
        std::free(newOwners);
        return owners;
    }
    return newOwners;
}

// Notes who owns the region. False when memory for the table is exhausted.
bool setOwner(const void* region, std::size_t size, IMemoryManager* owner) {
    const std::uintptr_t first = getUnitIndex(region);
    for (std::uintptr_t unit = first; unit < first + size / RegionUnit; unit++) {
        COwners* const owners = getOwners(unit);
        if (owners == nullptr)
            return false;
        owners->Managers[unit % OwnersCount].store(owner, std::memory_order_relaxed);
    }
    return true;
}

void* allocAlignedMemory(std::size_t size) {
#ifdef _WIN32
    return VirtualAlloc(nullptr, size, MEM_RESERVE | MEM_COMMIT, PAGE_READWRITE);
#else
    return std::aligned_alloc(RegionUnit, size);
#endif
}

void freeAlignedMemory(void* memory) {
#ifdef _WIN32
    VirtualFree(memory, 0, MEM_RELEASE);
#else
    std::free(memory);
#endif
}

}

void* doAlloc(std::size_t size) {
    IMemoryManager* const manager = currentManager;
    return manager == nullptr ? defaultManager.Alloc(size) : manager->Alloc(size);
}

void doFree(void* block) noexcept {
    if (block == nullptr)
        return;
    IMemoryManager* const owner = findOwner(block);
    if (owner == nullptr)
        std::free(block);
    else
        owner->Free(block);
}

IMemoryManager* GetDefaultMemoryManager() {
    return &defaultManager;
}

CMemoryManagerSwitcher::CMemoryManagerSwitcher(IMemoryManager* manager) : previous(currentManager) {
    currentManager = manager == &defaultManager ? nullptr : manager;
}

CMemoryManagerSwitcher::~CMemoryManagerSwitcher() {
    currentManager = previous;
}

IMemoryManager* CMemoryManagerSwitcher::CurrentManager() {
    return currentManager != nullptr ? currentManager : &defaultManager;
}

void* AllocRegion(std::size_t& size, IMemoryManager* owner) {
    size = RoundUp(size, RegionUnit);
    void* const region = allocAlignedMemory(size);
    if (region == nullptr)
        ThrowMemoryException();
    if (!setOwner(region, size, owner)) {
        FreeRegion(region, size);
        ThrowMemoryException();
    }
    return region;
}

void FreeRegion(void* region, std::size_t size) {
    Unpoison(region, size);
    setOwner(region, size, nullptr);
    freeAlignedMemory(region);
}

void ThrowMemoryException() {
    throw new CMemoryException;
}

// CStackManager

struct alignas(BlockAlignment) CStackManager::CPage {
    CPage* Next;
    std::size_t Size;

    char* GetBegin() { return reinterpret_cast<char*>(this + 1); }
    char* GetEnd() { return reinterpret_cast<char*>(this) + Size; }
};

CStackManager::CStackManager(int pageSize) : pageSize(RoundUp(static_cast<unsigned>(pageSize), RegionUnit)) {
    Check(pageSize > 0);
}

CStackManager::~CStackManager() {
    while (pages != nullptr) {
        CPage* const page = pages;
        pages = page->Next;
        FreeRegion(page, page->Size);
    }
}

void CStackManager::Reset() {
    // The current page stays for the next round. Pages of single large blocks stand behind it.
    if (pages == nullptr)
        return;
    while (CPage* const page = pages->Next) {
        pages->Next = page->Next;
        FreeRegion(page, page->Size);
    }
    freeBegin = pages->GetBegin();
    freeEnd = pages->GetEnd();
    Poison(freeBegin, freeEnd - freeBegin);
}

void* CStackManager::Alloc(std::size_t size) {
    if (size > SIZE_MAX / 2)
        ThrowMemoryException();
    const std::size_t blockSize = size == 0 ? BlockAlignment : RoundUp(size, BlockAlignment);
    char* block = freeBegin;
    if (blockSize <= static_cast<std::size_t>(freeEnd - freeBegin)) {
        freeBegin += blockSize;
    } else if (blockSize + sizeof(CPage) > pageSize) {
        block = addPage(blockSize + sizeof(CPage))->GetBegin();
    } else {
        CPage* const page = addPage(pageSize);
        block = page->GetBegin();
        freeBegin = block + blockSize;
        freeEnd = page->GetEnd();
    }
    Unpoison(block, size);
    return block;
}

CStackManager::CPage* CStackManager::addPage(std::size_t size) {
    const bool isForSingleBlock = size > pageSize;
    void* const region = AllocRegion(size, this);
    CPage* const page = new (region) CPage{nullptr, size};
    Poison(page->GetBegin(), size - sizeof(CPage));
    CPage*& place = isForSingleBlock && pages != nullptr ? pages->Next : pages;
    page->Next = place;
    place = page;
    return page;
}

// CBlockManager

struct alignas(BlockAlignment) CBlockManager::CPage {
    CPage* Next;

    char* GetBegin() { return reinterpret_cast<char*>(this + 1); }
};

struct CBlockManager::CFreeBlock {
    CFreeBlock* Next;
};

CBlockManager::CBlockManager(int blockSize, int blocksPerPage)
    : blockSize(RoundUp(static_cast<unsigned>(blockSize), BlockAlignment)),
      pageSize(RoundUp(this->blockSize * static_cast<unsigned>(blocksPerPage) + sizeof(CPage), RegionUnit)) {
    Check(blockSize > 0 && blocksPerPage > 0);
}

CBlockManager::~CBlockManager() {
    while (pages != nullptr) {
        CPage* const page = pages;
        pages = page->Next;
        FreeRegion(page, pageSize);
    }
}

void* CBlockManager::Alloc(std::size_t size) {
    Check(size <= blockSize);
    if (CFreeBlock* const block = freeBlocks) {
        Unpoison(block, blockSize);
        freeBlocks = block->Next;
        return block;
    }
    if (blockSize > static_cast<std::size_t>(freeEnd - freeBegin))
        addPage();
    char* const block = freeBegin;
    freeBegin += blockSize;
    Unpoison(block, blockSize);
    return block;
}

void CBlockManager::Free(void* block) {
    freeBlocks = new (block) CFreeBlock{freeBlocks};
    Poison(block, blockSize);
}

void CBlockManager::addPage() {
    CPage* const page = new (AllocRegion(pageSize, this)) CPage{pages};
    pages = page;
    freeBegin = page->GetBegin();
    freeEnd = reinterpret_cast<char*>(page) + pageSize;
    Poison(freeBegin, freeEnd - freeBegin);
}

}
