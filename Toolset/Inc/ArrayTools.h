#pragma once

#include <Array.h>

#include <algorithm>

namespace Folian {

// Takes out the elements that the predicate names. The others keep their order.
template <class T, class TPredicate> void RemoveIf(Kst::CArray<T>& elements, const TPredicate& predicate) {
    elements.SetSize(static_cast<int>(std::remove_if(elements.begin(), elements.end(), predicate) - elements.begin()));
}

}
