#pragma once

#include <HashTable.h>
#include <MapMergeableObjectsContainer.h>
#include <PriorityQueue.h>
#include <Quality.h>

namespace Folian {

template <class T> class IMergeQualityCalculator {
public:
    // How good it is to merge two neighbours. What cannot reach the minimum may be answered as `WorstQuality`.
    virtual CQuality CalculateMergeQuality(T& a, T& b, CQuality minimumQuality) = 0;
    // The object was merged into another one. Whoever remembers things about objects forgets them here.
    virtual void OnObjectRemoved(const T& /*object*/) {}

protected:
    ~IMergeQualityCalculator() = default;
};

// Merges neighbouring objects, always the best pair next, until no pair reaches the minimum quality:
//
//     CBestFoundBuilder<CTextBlockPart>(calculator, 490).Run(container);
//
// Of equally good pairs the one whose rectangles come first is taken. T is a counted object with a rectangle.
template <class T> class CBestFoundBuilder {
public:
    CBestFoundBuilder(IMergeQualityCalculator<T>& calculator, CQuality minimumQuality)
        : calculator(calculator), minimumQuality(minimumQuality) {}

    void Run(IMergeableObjectsContainer<T>& container) {
        Kst::CArray<Kst::CPtr<T>> neighbours;
        for (T* object = container.GetFirstObject(); object != nullptr; object = container.GetNextObject(*object)) {
            container.GetNeighbours(*object, neighbours);
            for (const Kst::CPtr<T>& neighbour : neighbours) {
                if (object->GetRect() < neighbour->GetRect())
                    addRequest(*object, *neighbour);
            }
        }
        // References keep the merged objects from being taken for new ones at the same address.
        Kst::CHashTable<Kst::CPtr<T>> mergedObjects;
        while (!queue.IsEmpty()) {
            const Kst::CPtrOwner<CRequest> request(queue.Pop());
            if (mergedObjects.Has(request->First) || mergedObjects.Has(request->Second))
                continue;
            mergedObjects.Add(request->First);
            mergedObjects.Add(request->Second);
            const Kst::CPtr<T> merged = container.Merge(*request->First, *request->Second);
            container.GetNeighbours(*merged, neighbours);
            calculator.OnObjectRemoved(*request->First);
            calculator.OnObjectRemoved(*request->Second);
            for (const Kst::CPtr<T>& neighbour : neighbours)
                addRequest(*merged, *neighbour);
        }
    }

private:
    struct CRequest {
        CRequest(T& a, T& b, CQuality quality)
            : First(a.GetRect() < b.GetRect() ? &a : &b),
              Second(a.GetRect() < b.GetRect() ? &b : &a),
              Quality(quality) {
            Kst::Check(&a != &b);
        }

        Kst::CPtr<T> First; // the one with the smaller rectangle
        Kst::CPtr<T> Second;
        CQuality Quality;

        bool AreRectsEqual() const { return First->GetRect() == Second->GetRect(); }
    };

    // Objects at the same place are merged before all others.
    struct CRequestComparer {
        bool operator()(const CRequest* a, const CRequest* b) const {
            if (a->AreRectsEqual() || b->AreRectsEqual())
                return a->AreRectsEqual();
            if (a->Quality != b->Quality)
                return a->Quality > b->Quality;
            if (a->First->GetRect() != b->First->GetRect())
                return a->First->GetRect() < b->First->GetRect();
            return a->Second->GetRect() < b->Second->GetRect() || a->Second->GetRect() == b->Second->GetRect();
        }
    };

    IMergeQualityCalculator<T>& calculator;
    const CQuality minimumQuality;
    Gavrel::CPointerPriorityQueue<CRequest, CRequestComparer> queue;

    void addRequest(T& a, T& b) {
        const CQuality quality = calculator.CalculateMergeQuality(a, b, minimumQuality);
        if (quality >= minimumQuality)
            queue.Push(new CRequest(a, b, quality));
    }
};

}
