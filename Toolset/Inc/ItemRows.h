#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

// Things that stand side by side.
template <class TItem> struct CItemRow {
    CSRect Rect;
    Kst::CArray<TItem> Items; // from top to bottom
};

// Parts things into rows, from top to bottom. A row ends above the first thing whose middle lies below it.
template <class TItem, class TGetRect>
Kst::CArray<CItemRow<TItem>> FindItemRows(Kst::CArray<TItem> items, const TGetRect& getRect) {
    const auto getMiddle = [&](const TItem& item) { return getRect(item).Top + getRect(item).Bottom; }; // doubled
    items.QuickSort([&](const TItem& a, const TItem& b) { return getMiddle(a) < getMiddle(b); });
    Kst::CArray<CItemRow<TItem>> rows;
    for (const TItem& item : items) {
        if (rows.IsEmpty() || getMiddle(item) >= 2 * rows.Last().Rect.Bottom)
            rows.Add({});
        rows.Last().Rect.UnionRect(getRect(item));
        rows.Last().Items.Add(item);
    }
    return rows;
}

}
