#pragma once

#include "Array.h"
#include "Map.h"

namespace Gavrel {

// What both kinds of priority queues share: a binary heap of pointers. Comparer()(a, b) says that a is nearer the top.
// The steps below decide which of equal elements comes first, and with it many results: they must stay as they are.
template <class T, class Comparer> class CPriorityQueueBase {
public:
    CPriorityQueueBase() = default;
    CPriorityQueueBase(const CPriorityQueueBase&) = delete;
    CPriorityQueueBase& operator=(const CPriorityQueueBase&) = delete;
    virtual ~CPriorityQueueBase() = default;

    int Size() const { return heap.Size(); }
    bool IsEmpty() const { return heap.IsEmpty(); }

    // The top element. An empty queue is an internal error.
    T* Peek() const {
        Kst::Check(!IsEmpty());
        return heap[0];
    }
    void Push(T* element) {
        append(element);
        rise(Size() - 1);
    }
    // Takes the top element out.
    T* Pop() {
        T* const top = Peek();
        replaceByLast(0);
        if (!IsEmpty())
            sink(0);
        return top;
    }

    // Hears of every new place of an element in the heap, -1 when it leaves.
    virtual void OnIndexChanged(T*, int) {}

protected:
    Kst::CArray<T*> heap;

    void append(T* element) {
        heap.Add(element);
        OnIndexChanged(element, Size() - 1);
    }

    void rebuild() {
        for (int i = Size() / 2 - 1; i >= 0; i--)
            sink(i);
    }

    // True when it moved.
    bool rise(int index) {
        const int start = index;
        while (index > 0) {
            const int parent = (index - 1) / 2;
            if (!isBefore(index, parent))
                break;
            exchange(index, parent);
            index = parent;
        }
        if (index == start)
            return false;
        OnIndexChanged(heap[index], index);
        return true;
    }

    void sink(int index) {
        const int start = index;
        const int size = Size();
        for (int left = 2 * index + 1; left < size; left = 2 * index + 1) {
            const int right = left + 1;
            if (!isBefore(left, index) && (right >= size || !isBefore(right, index)))
                break;
            const int child = right >= size || isBefore(left, right) ? left : right; // of equal ones the right one
            exchange(index, child);
            index = child;
        }
        if (index != start)
            OnIndexChanged(heap[index], index);
    }

    // The last element takes the place, unless it is the one that leaves.
    void replaceByLast(int index) {
        T* const element = heap[index];
        T* const last = heap.Last();
        heap.DeleteLast();
        if (index < Size()) {
            heap[index] = last;
            OnIndexChanged(last, index);
        }
        OnIndexChanged(element, -1);
    }

private:
    bool isBefore(int first, int second) const { return Comparer()(heap[first], heap[second]); }

    // The element that goes on moving is told its place at the end.
    void exchange(int moving, int other) {
        std::swap(heap[moving], heap[other]);
        OnIndexChanged(heap[moving], moving);
    }
};

// A tag for queues whose memory comes from the current manager, as that of all queues does.
struct CurrentMemoryManager {};

// Owns its elements. What Pop answers belongs to the caller.
template <class T, class Comparer, class Manager = CurrentMemoryManager>
class CPointerPriorityQueue : public CPriorityQueueBase<T, Comparer> {
public:
    ~CPointerPriorityQueue() override {
        while (!this->heap.IsEmpty()) {
            T* const last = this->heap.Last();
            this->heap.DeleteLast();
            delete last;
        }
    }

    // Moves all objects of the array in. Quicker than one by one.
    void AppendAndRebuild(Kst::CPointerArray<T>& objects) {
        this->heap.SetBufferSize(this->Size() + objects.Size());
        for (int i = 0; i < objects.Size(); i++)
            this->append(objects.DetachSlot(i));
        objects.DeleteAll();
        this->rebuild();
    }
};

// Owns nothing, and any element can leave it or change its place.
template <class T, class Comparer> class CDeletionPriorityQueue : public CPriorityQueueBase<T, Comparer> {
public:
    void AppendAndRebuild(const Kst::CArray<T*>& elements) {
        for (T* const element : elements)
            this->append(element);
        this->rebuild();
    }

    bool Has(const T* element) const { return indices.Has(element); }
    // An element that is not there is an internal error.
    void Remove(T* element) {
        const int* const found = indices.Find(element);
        Kst::Check(found != nullptr);
        const int index = *found;
        this->replaceByLast(index);
        if (index < this->Size() && !this->rise(index))
            this->sink(index);
    }
    // Must be called after the element's key has changed.
    void Update(T* element) {
        Remove(element);
        this->Push(element);
    }

    void OnIndexChanged(T* element, int index) override {
        if (index >= 0)
            indices.Set(element, index);
        else
            indices.Delete(element);
    }

private:
    Kst::CMap<const T*, int> indices;
};

}
