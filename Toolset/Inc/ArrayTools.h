#pragma once

#include <Array.h>

#include <algorithm>

namespace Folian {

// Takes out the elements that the predicate names. The others keep their order.
template <class T, class TPredicate> void RemoveIf(Kst::CArray<T>& elements, const TPredicate& predicate) {
    elements.SetSize(static_cast<int>(std::remove_if(elements.begin(), elements.end(), predicate) - elements.begin()));
}

// Merges pairs of elements until no two belong together. `tryMerge(kept, other)` makes the first one stand for both, and
// the other one goes; false: they stay apart.
template <class T, class TTryMerge> void MergePairs(Kst::CArray<T>& elements, const TTryMerge& tryMerge) {
    for (int oldSize = -1; oldSize != elements.Size();) {
        oldSize = elements.Size();
        for (int i = 0; i < elements.Size(); i++) {
            for (int j = elements.Size() - 1; j > i; j--) {
                if (tryMerge(elements[i], elements[j]))
                    elements.DeleteAt(j);
            }
        }
    }
}

}
