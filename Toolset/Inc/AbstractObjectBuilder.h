#pragma once

#include <List.h>

// Grows the objects of a list by merging their neighbours into them, until nothing more fits. The order of the list
// decides who is a neighbour: from each object the scan goes on, forward and backward, as long as objects are in reach.
// What a grown object reaches anew is tried again.
template <class T, class TList = Kst::CList<T>> class CAbstractObjectBuilder {
public:
    virtual ~CAbstractObjectBuilder() = default;

    void Build(TList& list);

protected:
    virtual void SortObjects(TList& list) = 0;

    // May the object take in others? Asked once.
    virtual bool CanStartMerging(const T& /*object*/) const { return true; }

    // On success the other object is in `object` and deleted. `object` may have moved towards the start of the list, to
    // the place where the other one was.
    virtual bool TryMerge(T& object, T* other) = 0;

    // Is the next, or the previous, object still in reach? The scan ends at the first one that is not.
    virtual bool CanFollow(const T& object, const T& next) const = 0;
    virtual bool CanPrecede(const T& /*object*/, const T& /*previous*/) const { return false; }

private:
    bool mergeFollowing(TList& list, T& object);
    bool mergePreceding(TList& list, T& object);
};

template <class T, class TList> void CAbstractObjectBuilder<T, TList>::Build(TList& list) {
    SortObjects(list);
    for (T* object = list.GetFirst(); object != nullptr; object = list.GetNext(object)) {
        if (!CanStartMerging(*object))
            continue;
        do {
            while (mergeFollowing(list, *object)) {}
        } while (mergePreceding(list, *object));
    }
}

template <class T, class TList> bool CAbstractObjectBuilder<T, TList>::mergeFollowing(TList& list, T& object) {
    bool hasMerged = false;
    T* next = list.GetNext(&object);
    while (next != nullptr && CanFollow(object, *next)) {
        T* const other = next;
        next = list.GetNext(other);
        if (other != &object && TryMerge(object, other))
            hasMerged = true;
    }
    return hasMerged;
}

template <class T, class TList> bool CAbstractObjectBuilder<T, TList>::mergePreceding(TList& list, T& object) {
    bool hasMerged = false;
    T* previous = list.GetPrev(&object);
    while (previous != nullptr && CanPrecede(object, *previous)) {
        T* const other = previous;
        previous = list.GetPrev(other);
        if (other != &object && TryMerge(object, other))
            hasMerged = true;
    }
    return hasMerged;
}
