#pragma once

#include <utility>

namespace Kst {

template <class T, class Less> void SortThree(T& a, T& b, T& c, Less& less) {
    using std::swap;
    if (!less(b, a)) {
        if (less(c, b)) {
            swap(b, c);
            if (less(b, a))
                swap(a, b);
        }
    } else if (less(c, b)) {
        swap(a, c);
    } else {
        swap(a, b);
        if (less(c, b))
            swap(b, c);
    }
}

// Puts the smaller elements before the pivot and the larger ones behind it. Answers the pivot's place.
template <class T, class Less> int QuickSortPartition(T* a, int n, Less& less) {
    using std::swap;
    const int mid = n / 2;
    SortThree(a[0], a[mid], a[n - 1], less);
    int i = 1;
    while (i < mid && less(a[i], a[mid]))
        i++;
    int r = n - 1;
    if (i < mid) {
        swap(a[i], a[mid]); // the pivot is at i from here on
        r = n - 2;
        while (r > mid && less(a[i], a[r]))
            r--;
        if (r > mid)
            swap(a[mid], a[r]);
    }
    for (int l = i;;) {
        for (l++; l < r && less(a[l], a[i]); l++) {}
        for (r--; r >= l && less(a[i], a[r]); r--) {}
        if (r < l)
            break;
        swap(a[l], a[r]);
    }
    if (r != i && less(a[r], a[i]))
        swap(a[r], a[i]);
    return r;
}

// The one sort of the system: less(a, b) says that a goes before b. It is not stable, but the same array always gets
// the same order. Many results depend on where it leaves equal elements, so the order of its steps must not change.
// A `less` that is no strict order gives some order of the elements and never leads out of the array.
template <class T, class Less> void QuickSort(T* a, int n, Less less) {
    constexpr int SmallLength = 8;
    using std::swap;
    struct CPart {
        T* Start;
        int Length;
    };
    CPart waiting[32]; // each is at most half as long as the one before
    for (int depth = 0;;) {
        if (n > SmallLength) {
            const int pivot = QuickSortPartition(a, n, less);
            const CPart left{a, pivot};
            const CPart right{a + pivot + 1, n - pivot - 1};
            const bool isLeftLater = left.Length >= right.Length;
            const CPart& later = isLeftLater ? left : right;
            const CPart& next = isLeftLater ? right : left;
            if (later.Length >= 2)
                waiting[depth++] = later;
            if (next.Length >= 2) {
                a = next.Start;
                n = next.Length;
                continue;
            }
        } else if (n == 2) {
            if (less(a[1], a[0]))
                swap(a[0], a[1]);
        } else if (n == 3) {
            SortThree(a[0], a[1], a[2], less);
        } else {
            for (int end = n - 1; end >= 1; end--) {
                int largest = end; // the last one of equal elements
                for (int i = end - 1; i >= 0; i--) {
                    if (less(a[largest], a[i]))
                        largest = i;
                }
                if (largest != end)
                    swap(a[largest], a[end]);
            }
        }
        if (depth == 0)
            return;
        depth--;
        a = waiting[depth].Start;
        n = waiting[depth].Length;
    }
}

// Comparers. Those with a method compare its result, of type R, for elements or for what the elements point to:
//
//     words.QuickSort(Kst::AscendingPtrByMethod<CWord, int, &CWord::GetLeft>());

template <class T> struct Ascending {
    bool operator()(const T& a, const T& b) const { return a < b; }
};

template <class T> struct Descending {
    bool operator()(const T& a, const T& b) const { return b < a; }
};

template <class T, class R, auto Method> struct AscendingByMethod {
    bool operator()(const T& a, const T& b) const {
        return static_cast<R>((a.*Method)()) < static_cast<R>((b.*Method)());
    }
};

template <class T, class R, auto Method> struct DescendingByMethod {
    bool operator()(const T& a, const T& b) const { return AscendingByMethod<T, R, Method>()(b, a); }
};

template <class T, class R, auto Method> struct AscendingPtrByMethod {
    template <class TPointer> bool operator()(const TPointer& a, const TPointer& b) const {
        return AscendingByMethod<T, R, Method>()(*a, *b);
    }
};

template <class T, class R, auto Method> struct DescendingPtrByMethod {
    template <class TPointer> bool operator()(const TPointer& a, const TPointer& b) const {
        return AscendingByMethod<T, R, Method>()(*b, *a);
    }
};

template <class T> void QuickSort(T* a, int n) {
    QuickSort(a, n, Ascending<T>());
}

}
