#pragma once

#include "Errors.h"
#include "MemoryManagers.h"
#include "Sort.h"
#include <climits>
#include <cstddef>
#include <cstring>
#include <initializer_list>
#include <new>
#include <type_traits>
#include <utility>

namespace Kst {

template <class T, int N> class CFastArray;

// A row of elements in one buffer, which comes from the memory manager that is current when it grows. A bad index or
// count is an internal error, but plain access to elements is checked in debug builds only. Adding may move the
// elements.
template <class T> class CArray {
public:
    CArray() noexcept = default;
    CArray(std::initializer_list<T> elements) : CArray() {
        assign(elements.begin(), static_cast<int>(elements.size()));
    }
    CArray(const CArray& other) : CArray() { assign(other.data, other.size); }
    CArray(CArray&& other) noexcept { takeFrom(other); }
    ~CArray() {
        DeleteAll();
        releaseBuffer();
    }

    CArray& operator=(const CArray& other) {
        if (this != &other) {
            DeleteAll();
            assign(other.data, other.size);
        }
        return *this;
    }
    CArray& operator=(CArray&& other) noexcept {
        if (this != &other) {
            DeleteAll();
            takeFrom(other);
        }
        return *this;
    }

    int Size() const { return size; }
    bool IsEmpty() const { return size == 0; }

    T& operator[](int index) {
        checkIndex(index);
        return data[index];
    }
    const T& operator[](int index) const {
        checkIndex(index);
        return data[index];
    }
    T& First() { return (*this)[0]; }
    const T& First() const { return (*this)[0]; }
    T& Last() { return (*this)[size - 1]; }
    const T& Last() const { return (*this)[size - 1]; }

    T* GetPtr() { return data; }
    const T* GetPtr() const { return data; }
    T* begin() { return data; }
    const T* begin() const { return data; }
    T* end() { return data + size; }
    const T* end() const { return data + size; }

    void Add(T element) {
        const int index = size;
        if (index == capacity)
            grow(index + 1);
        new (data + index) T(std::move(element));
        size = index + 1;
    }
    void Append(const CArray& other) {
        Check(this != &other);
        appendCopies(other.data, other.size);
    }
    void InsertAt(T element, int index) {
        Check(index >= 0 && index <= size);
        if (size == capacity)
            grow(size + 1);
        const int newSize = size + 1;
        moveTail(index, index + 1);
        new (data + index) T(std::move(element));
        size = newSize;
    }

    // The order of the others stays.
    void DeleteAt(int index, int count = 1) {
        Check(index >= 0 && count >= 0 && count <= size - index);
        const int newSize = size - count;
        destroy(data + index, count);
        moveTail(index + count, index);
        size = newSize;
    }
    void DeleteLast() {
        Check(size > 0);
        size--;
        data[size].~T();
    }
    // Keeps the buffer.
    void DeleteAll() {
        if constexpr (std::is_trivially_destructible_v<T>) {
            size = 0;
        } else {
            while (size > 0) {
                size--;
                data[size].~T();
            }
        }
    }
    void FreeBuffer() {
        DeleteAll();
        releaseBuffer();
    }

    // New elements are T(): numbers are 0.
    void SetSize(int newSize) {
        Check(newSize >= 0);
        if (newSize > size) {
            if (newSize > capacity)
                grow(newSize);
            for (T *element = data + size, *end = data + newSize; element != end; element++) {
                new (element) T();
                if constexpr (!std::is_nothrow_default_constructible_v<T>)
                    size++;
            }
        } else {
            destroy(data + newSize, size - newSize);
        }
        size = newSize;
    }
    // Makes room for so many elements; never takes room away.
    void SetBufferSize(int newCapacity) {
        Check(newCapacity >= 0);
        if (newCapacity > capacity)
            setCapacity(newCapacity);
    }

    // The first equal element, else -1.
    int Find(const T& element) const {
        for (int i = 0; i < size; i++) {
            if (data[i] == element)
                return i;
        }
        return -1;
    }

    // See Sort.h.
    template <class Less> void QuickSort(Less less) { Kst::QuickSort(data, size, std::move(less)); }
    void QuickSort() { Kst::QuickSort(data, size); }

private:
    template <class, int> friend class CFastArray;

    T* data = nullptr;
    int size = 0;
    int capacity = 0;
    int roomSize = 0; // of a CFastArray
    bool isInRoom = false; // the buffer belongs to the array itself

    // A buffer that is being filled, and afterwards the old one. What is in it goes with it.
    struct CBuffer {
        T* Ptr;
        int Size;
        ~CBuffer() {
            destroy(Ptr, Size);
            if (Ptr != nullptr)
                doFree(Ptr);
        }
    };

    void checkIndex([[maybe_unused]] int index) const {
#ifdef KST_DEBUG
        if (index < 0 || index >= size)
            GenerateInternalError("Array", __LINE__);
#endif
    }

    [[gnu::noinline]] void grow(int newSize) {
        int added = capacity / 2;
        for (const int atLeast : {newSize - capacity, 8, roomSize}) {
            if (added < atLeast)
                added = atLeast;
        }
        setCapacity(added <= INT_MAX - capacity ? capacity + added : newSize);
    }

    void setCapacity(int newCapacity) {
        static_assert(alignof(T) <= 16);
        CBuffer buffer{static_cast<T*>(doAlloc(static_cast<std::size_t>(newCapacity) * sizeof(T))), 0};
        copyOrMove<T>(data, size, buffer.Ptr, buffer.Size);
        std::swap(data, buffer.Ptr);
        capacity = newCapacity;
        if (isInRoom) {
            destroy(buffer.Ptr, std::exchange(buffer.Size, 0));
            buffer.Ptr = nullptr;
            isInRoom = false;
        }
    }

    void releaseBuffer() {
        if (isInRoom || data == nullptr)
            return;
        doFree(data);
        data = nullptr;
        capacity = 0;
    }

    void appendCopies(const T* elements, int count) {
        if (count > INT_MAX - size)
            throw new CMemoryException;
        if (count > capacity - size)
            grow(size + count);
        copyOrMove<const T>(elements, count, data, size);
    }

    // The array is empty and takes no more memory than it needs.
    void assign(const T* elements, int count) {
        SetBufferSize(count);
        copyOrMove<const T>(elements, count, data, size);
    }

    // Makes new elements behind the first `size` ones of `to`, and counts them in `size`.
    template <class TSource> static void copyOrMove(TSource* from, int count, T* to, int& size) {
        if constexpr (std::is_trivially_copyable_v<T>) {
            if (count > 0)
                std::memcpy(static_cast<void*>(to + size), from, static_cast<std::size_t>(count) * sizeof(T));
            size += count;
        } else {
            for (int i = 0; i < count; i++, size++)
                new (to + size) T(std::move(from[i]));
        }
    }

    // The array is empty, and so is the other one afterwards.
    void takeFrom(CArray& other) noexcept {
        if (!other.isInRoom) {
            releaseBuffer();
            data = std::exchange(other.data, nullptr);
            size = std::exchange(other.size, 0);
            capacity = std::exchange(other.capacity, 0);
            isInRoom = false;
            return;
        }
        if (other.size > capacity)
            setCapacity(other.size);
        copyOrMove<T>(other.data, other.size, data, size);
        other.DeleteAll();
    }

    static void destroy(T* elements, int count) {
        if constexpr (!std::is_trivially_destructible_v<T>) {
            while (count > 0)
                elements[--count].~T();
        }
    }

    // Moves the elements from `from` on to the free place `to`. The array ends before both meanwhile, so that a copy
    // that fails leaves it sound; the caller sets the size.
    void moveTail(int from, int to) {
        const int count = size - from;
        if (count == 0 || from == to)
            return;
        if constexpr (std::is_trivially_copyable_v<T>) {
            std::memmove(static_cast<void*>(data + to), data + from, static_cast<std::size_t>(count) * sizeof(T));
        } else {
            size = from < to ? from : to;
            const int step = from < to ? -1 : 1;
            T* source = data + (from < to ? from + count - 1 : from);
            for (int i = 0; i < count; i++, source += step) {
                new (source + (to - from)) T(std::move(*source));
                source->~T();
            }
        }
    }
};

// An array with room for N elements inside. It allocates only when it outgrows them.
template <class T, int N> class CFastArray : public CArray<T> {
public:
    CFastArray() noexcept { useRoom(); }
    CFastArray(std::initializer_list<T> elements) : CFastArray() {
        this->assign(elements.begin(), static_cast<int>(elements.size()));
    }
    CFastArray(const CArray<T>& other) : CFastArray() { CArray<T>::operator=(other); }
    CFastArray(CArray<T>&& other) noexcept : CFastArray() { CArray<T>::operator=(std::move(other)); }
    CFastArray(const CFastArray& other) : CFastArray() { CArray<T>::operator=(other); }
    CFastArray(CFastArray&& other) noexcept : CFastArray() { *this = std::move(other); }
    ~CFastArray() { this->DeleteAll(); }

    CFastArray& operator=(const CFastArray& other) {
        CArray<T>::operator=(other);
        return *this;
    }
    CFastArray& operator=(CFastArray&& other) noexcept {
        CArray<T>::operator=(std::move(other));
        if (other.data == nullptr)
            other.useRoom();
        return *this;
    }

    void FreeBuffer() {
        CArray<T>::FreeBuffer();
        useRoom();
    }

private:
    static_assert(N > 0);
    alignas(T) unsigned char room[N * sizeof(T)];

    void useRoom() {
        this->data = reinterpret_cast<T*>(room);
        this->capacity = N;
        this->roomSize = N;
        this->isInRoom = true;
    }
};

template <class T, int N> using CPreallocatedArray = CFastArray<T, N>;

// Owns the objects that its entries point to: what leaves the array is deleted, unless it is detached. Entries may be
// null. The array can be moved but not copied.
template <class T> class CPointerArray {
public:
    CPointerArray() noexcept = default;
    CPointerArray(CPointerArray&&) noexcept = default;
    ~CPointerArray() { DeleteAll(); }

    CPointerArray& operator=(CPointerArray&& other) noexcept {
        if (this != &other) {
            DeleteAll();
            pointers = std::move(other.pointers);
        }
        return *this;
    }

    int Size() const { return pointers.Size(); }
    bool IsEmpty() const { return pointers.IsEmpty(); }
    T* operator[](int index) const { return pointers[index]; }
    T* First() const { return pointers.First(); }
    T* Last() const { return pointers.Last(); }
    T* const* GetPtr() const { return pointers.GetPtr(); }
    T* const* begin() const { return pointers.begin(); }
    T* const* end() const { return pointers.end(); }
    int Find(const T* object) const { return pointers.Find(const_cast<T*>(object)); }

    void Add(T* object) { pointers.Add(object); }
    void InsertAt(T* object, int index) { pointers.InsertAt(object, index); }
    // Moves all entries of the other array to the end of this one.
    void AppendAllFrom(CPointerArray& other) {
        pointers.Append(other.pointers);
        other.pointers.DeleteAll();
    }
    void SetSize(int newSize) { // new entries are null
        while (Size() > newSize && newSize >= 0)
            DeleteLast();
        pointers.SetSize(newSize);
    }
    void SetBufferSize(int newCapacity) { pointers.SetBufferSize(newCapacity); }

    void ReplaceAt(int index, T* object) {
        Check(index >= 0 && index < Size());
        if (pointers[index] != object)
            delete std::exchange(pointers[index], object);
    }
    void DeleteAt(int index, int count = 1) {
        Check(index >= 0 && count >= 0 && count <= Size() - index);
        for (int i = index + count - 1; i >= index; i--)
            delete std::exchange(pointers[i], nullptr);
        pointers.DeleteAt(index, count);
    }
    void DeleteLast() { delete DetachAt(Size() - 1); }
    void DeleteAll() {
        while (!IsEmpty())
            DeleteLast();
    }
    void FreeBuffer() {
        DeleteAll();
        pointers.FreeBuffer();
    }

    // Gives the object to the caller and closes the gap.
    T* DetachAt(int index) {
        Check(index >= 0 && index < Size());
        T* const object = pointers[index];
        pointers.DeleteAt(index);
        return object;
    }
    // Gives the object to the caller and leaves null in its place.
    T* DetachSlot(int index) {
        Check(index >= 0 && index < Size());
        return std::exchange(pointers[index], nullptr);
    }

    template <class Less> void QuickSort(Less less) { pointers.QuickSort(std::move(less)); }

private:
    CArray<T*> pointers;
};

}
