#pragma once

#include <MemoryManagers.h>

#include <cstddef>
#include <cstring>
#include <type_traits>

namespace Image {

// Regions and images may be changed during an analysis and outlive it, whatever heap is current. So the objects of this
// module and their buffers always come from the process heap.

inline void* AllocOnProcessHeap(std::size_t size) {
    return Kst::GetDefaultMemoryManager()->Alloc(size);
}

// Base of the module's objects.
class CProcessHeapObject {
public:
    static void* operator new(std::size_t size) { return AllocOnProcessHeap(size); }
    static void operator delete(void* object) noexcept { Kst::doFree(object); }
};

// Scope for objects whose members allocate for themselves.
class CProcessHeapScope {
public:
    CProcessHeapScope() : switcher(nullptr) {}

private:
    Kst::CMemoryManagerSwitcher switcher;
};

// A growing array of plain values with room for N of them inside the object.
template <class T, int N> class CScratchArray {
    static_assert(std::is_trivially_copyable_v<T>);

public:
    CScratchArray() : items(inside) {}
    ~CScratchArray() {
        if (items != inside)
            Kst::doFree(items);
    }
    CScratchArray(const CScratchArray&) = delete;
    CScratchArray& operator=(const CScratchArray&) = delete;

    int Size() const { return size; }
    T* GetPtr() { return items; }
    const T* GetPtr() const { return items; }
    T& operator[](int index) { return items[index]; }
    const T& operator[](int index) const { return items[index]; }
    T& Last() { return items[size - 1]; }
    T* begin() { return items; }
    T* end() { return items + size; }

    void Add(const T& item) { *Reserve(1) = item, size++; }
    // The place of the next element, with room for `count` elements.
    T* Reserve(int count) {
        if (capacity - size < count) [[unlikely]]
            grow(count);
        return items + size;
    }
    void SetSize(int newSize) {
        if (newSize > size)
            Reserve(newSize - size);
        size = newSize;
    }
    void DeleteAll() { size = 0; }
    void FreeBuffer() {
        if (items != inside)
            Kst::doFree(items);
        items = inside;
        size = 0;
        capacity = N;
    }

private:
    T* items;
    int size = 0;
    int capacity = N;
    T inside[N];

    void grow(int count) {
        const std::size_t needed = static_cast<std::size_t>(size) + count;
        const std::size_t newCapacity = needed + needed / 2;
        T* const newItems = static_cast<T*>(AllocOnProcessHeap(newCapacity * sizeof(T)));
        std::memcpy(newItems, items, size * sizeof(T));
        if (items != inside)
            Kst::doFree(items);
        items = newItems;
        capacity = static_cast<int>(newCapacity);
    }
};

}
