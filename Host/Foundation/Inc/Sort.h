#pragma once

#include <bit>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace Kst {

// Elements that fit into a register. A wrong guess of the processor about their order costs more than many comparisons,
// so the sort takes them without branches. It leads to the same order.
template <class T>
constexpr bool IsSortedWithoutBranches =
    std::is_trivially_copyable_v<T> && !std::is_pointer_v<T> && (sizeof(T) == 4 || sizeof(T) == 8);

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

// The exchanges of QuickSortPartition between `l` and `r`; answers the last `r`. Instead of looking for one pair after
// the other, it lists the places of all elements that are not before the pivot, from the left, and of those that are not
// behind it, from the right, and exchanges them pair by pair: in blocks at both ends at first, then in what is left.
template <class T, class Less> int ExchangeWithoutBranches(T* a, int l, int r, const T pivot, Less& less) {
    using std::swap;
    constexpr int BlockSize = 64;
    unsigned char left[2 * BlockSize], right[2 * BlockSize];
    int leftBegin = 0, leftEnd = 0, rightBegin = 0, rightEnd = 0;
    while (r - l > 2 * BlockSize) {
        if (leftBegin == leftEnd) {
            leftBegin = leftEnd = 0;
            for (int i = 0; i < BlockSize; i++) {
                left[leftEnd] = static_cast<unsigned char>(i);
                leftEnd += !less(a[l + 1 + i], pivot);
            }
        }
        if (rightBegin == rightEnd) {
            rightBegin = rightEnd = 0;
            for (int i = 0; i < BlockSize; i++) {
                right[rightEnd] = static_cast<unsigned char>(i);
                rightEnd += !less(pivot, a[r - 1 - i]);
            }
        }
        while (leftBegin < leftEnd && rightBegin < rightEnd)
            swap(a[l + 1 + left[leftBegin++]], a[r - 1 - right[rightBegin++]]);
        if (leftBegin == leftEnd)
            l += BlockSize;
        if (rightBegin == rightEnd)
            r -= BlockSize;
    }
    if (leftBegin < leftEnd)
        l += left[leftBegin];
    if (rightBegin < rightEnd)
        r -= right[rightBegin];

    T* const rest = a + l + 1;
    const int size = r - l - 1;
    leftEnd = rightEnd = 0;
    for (int i = 0; i < size; i++) {
        left[leftEnd] = right[rightEnd] = static_cast<unsigned char>(i);
        leftEnd += !less(rest[i], pivot);
        rightEnd += !less(pivot, rest[i]);
    }
    left[leftEnd] = static_cast<unsigned char>(size);
    int end = size;
    for (leftBegin = 0; rightEnd > 0 && left[leftBegin] < right[rightEnd - 1]; leftBegin++) {
        end = right[--rightEnd];
        swap(rest[left[leftBegin]], rest[end]);
    }
    return l + (left[leftBegin] < end ? left[leftBegin] : end);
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
    if constexpr (IsSortedWithoutBranches<T>) {
        r = ExchangeWithoutBranches(a, i, r, a[i], less);
    } else {
        for (int l = i;;) {
            for (l++; l < r && less(a[l], a[i]); l++) {}
            for (r--; r >= l && less(a[i], a[r]); r--) {}
            if (r < l)
                break;
            swap(a[l], a[r]);
        }
    }
    if (r != i && less(a[r], a[i]))
        swap(a[r], a[i]);
    return r;
}

// Exchanges the largest element and the last one. Of equal elements it takes the last one.
template <class T, class Less> void MoveLargestToEnd(T* a, int n, Less& less) {
    using std::swap;
    int largest = n - 1;
    if constexpr (IsSortedWithoutBranches<T>) {
        using CBits = std::conditional_t<sizeof(T) == 4, std::uint32_t, std::uint64_t>;
        const CBits last = std::bit_cast<CBits>(a[n - 1]);
        CBits value = last;
        for (int i = n - 2; i >= 0; i--) {
            const CBits other = std::bit_cast<CBits>(a[i]);
            const bool isLarger = less(std::bit_cast<T>(value), std::bit_cast<T>(other));
            largest = isLarger ? i : largest;
            value = isLarger ? other : value;
        }
        a[largest] = std::bit_cast<T>(last);
        a[n - 1] = std::bit_cast<T>(value);
    } else {
        for (int i = n - 2; i >= 0; i--) {
            if (less(a[largest], a[i]))
                largest = i;
        }
        if (largest != n - 1)
            swap(a[largest], a[n - 1]);
    }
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
            for (int length = n; length >= 2; length--)
                MoveLargestToEnd(a, length, less);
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
