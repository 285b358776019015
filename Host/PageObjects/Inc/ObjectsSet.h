#pragma once

#include <Errors.h>

#include <atomic>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <new>
#include <utility>

namespace Folian {

// A set of indices >= 0, kept as an ascending list of pages of `PageSize` bits. Made to be filled and walked in
// ascending order, both in constant time for each index:
//
//     for (int index = set.FindFirst(); index >= 0; index = set.FindNext(index))
//
// `Allocator` gives the memory of the pages: static `Alloc(size)` and `Free(page)`.
template <int PageSize, class Allocator> class CDynamicPagedBitSetForFL {
public:
    CDynamicPagedBitSetForFL() = default;
    CDynamicPagedBitSetForFL(const CDynamicPagedBitSetForFL& other) { UniteWith(other); }
    CDynamicPagedBitSetForFL(CDynamicPagedBitSetForFL&& other) noexcept { swap(other); }
    CDynamicPagedBitSetForFL& operator=(CDynamicPagedBitSetForFL other) noexcept {
        swap(other);
        return *this;
    }
    ~CDynamicPagedBitSetForFL() {
        while (first != nullptr)
            Allocator::Free(std::exchange(first, first->Next));
    }

    void Include(int index) {
        Kst::Check(index >= 0);
        CPage* page = getPage(index / PageSize, last);
        page->Words[index % PageSize / 64] |= std::uint64_t(1) << index % 64;
    }

    void UniteWith(const CDynamicPagedBitSetForFL& other) {
        CPage* page = nullptr;
        for (const CPage* from = other.first; from != nullptr; from = from->Next) {
            page = getPage(from->Number, page);
            for (int i = 0; i < WordsCount; i++)
                page->Words[i] |= from->Words[i];
        }
    }

    bool IsEmpty() const { return first == nullptr; }

    // These walk through the set in ascending order; -1 at the end.
    int FindFirst() const { return FindNext(-1); }
    int FindNext(int index) const {
        const int from = index + 1;
        const CPage* page = visited.load(std::memory_order_relaxed);
        if (page == nullptr || page->Number > from / PageSize)
            page = first;
        while (page != nullptr && page->Number < from / PageSize)
            page = page->Next;
        for (; page != nullptr; page = page->Next) {
            const int begin = page->Number == from / PageSize ? from % PageSize : 0;
            const int bit = findBit(*page, begin);
            if (bit >= 0) {
                visited.store(page, std::memory_order_relaxed);
                return page->Number * PageSize + bit;
            }
        }
        return -1;
    }

    int Count() const {
        int count = 0;
        for (const CPage* page = first; page != nullptr; page = page->Next)
            for (const std::uint64_t word : page->Words)
                count += std::popcount(word);
        return count;
    }

private:
    static_assert(PageSize > 0 && PageSize % 64 == 0);
    static constexpr int WordsCount = PageSize / 64;

    struct CPage {
        CPage* Next;
        int Number;
        std::uint64_t Words[WordsCount];
    };

    // No page is empty, and none leaves the set before its end.
    CPage* first = nullptr;
    CPage* last = nullptr;
    mutable std::atomic<const CPage*> visited = nullptr; // where the last search ended

    // The page of this number, made when it is missing. The search begins at `hint` when that is not behind it.
    CPage* getPage(int number, CPage* hint) {
        CPage* previous = hint != nullptr && hint->Number <= number ? hint : nullptr;
        if (previous != nullptr && previous->Number == number)
            return previous;
        CPage* next = previous != nullptr ? previous->Next : first;
        while (next != nullptr && next->Number < number)
            previous = std::exchange(next, next->Next);
        if (next != nullptr && next->Number == number)
            return next;

        CPage* page = new (Allocator::Alloc(sizeof(CPage))) CPage{next, number, {}};
        (previous != nullptr ? previous->Next : first) = page;
        if (next == nullptr)
            last = page;
        return page;
    }

    static int findBit(const CPage& page, int begin) {
        std::uint64_t mask = ~std::uint64_t(0) << begin % 64;
        for (int i = begin / 64; i < WordsCount; i++) {
            const std::uint64_t word = page.Words[i] & mask;
            if (word != 0)
                return i * 64 + std::countr_zero(word);
            mask = ~std::uint64_t(0);
        }
        return -1;
    }

    void swap(CDynamicPagedBitSetForFL& other) noexcept {
        std::swap(first, other.first);
        std::swap(last, other.last);
        visited = nullptr;
        other.visited = nullptr;
    }
};

// Takes the pages from the process heap, so that a set may outlive an analysis.
class CObjectsSetPageAllocator {
public:
    static void* Alloc(std::size_t size);
    static void Free(void* page);
};

// The answer of a spatial map.
using CObjectsSet = CDynamicPagedBitSetForFL<128, CObjectsSetPageAllocator>;

}
