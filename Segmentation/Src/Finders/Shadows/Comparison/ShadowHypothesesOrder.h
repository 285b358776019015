#pragma once

#include <Array.h>
#include <utility>

namespace Folian {

// Puts `count` hypotheses in their order, best first, as far as `maxCount` of them are wanted (-1: all). So few are asked
// about that the rest stands in no certain order. Those that are no real choice beside a better one come last.
//
//     isFirstBetter(i, j)      is the i-th better than the j-th?
//     shouldDropSecond(i, j)   is the j-th no choice beside the i-th?
template <class TIsFirstBetter, class TShouldDropSecond>
Kst::CArray<int> OrderShadowHypotheses(
    int count, int maxCount, TIsFirstBetter isFirstBetter, TShouldDropSecond shouldDropSecond) {
    Kst::CArray<int> order;
    Kst::CArray<bool> isDropped;
    isDropped.SetSize(count);
    for (int i = 0; i < count; i++) {
        order.Add(i);
        bool isRising = true;
        for (int j = i; j > 0 && isRising; j--) {
            int& upper = order[j - 1];
            int& lower = order[j];
            if (isDropped[upper] || (maxCount != -1 && j > maxCount)) {
                std::swap(upper, lower);
                continue;
            }
            isRising = isFirstBetter(lower, upper);
            if (isRising)
                std::swap(upper, lower);
            if (shouldDropSecond(upper, lower))
                isDropped[lower] = true;
        }
    }

    Kst::CArray<int> result;
    for (const bool isLast : {false, true}) {
        for (const int index : order) {
            if (isDropped[index] == isLast)
                result.Add(index);
        }
    }
    return result;
}

}
