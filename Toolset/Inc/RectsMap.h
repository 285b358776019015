#pragma once

#include <algorithm>
#include <RectObjects.h>

namespace Folian {

// Finds the rectangles of a list by place. The list must not change meanwhile.
//
//     const CRectsMap map(boxes, [](const CSeparatorsBox& box) { return box.Rect; });
//     map.ForEachInRect(rect, [&](int index) { use(boxes[index]); });
class CRectsMap {
public:
    template <class TList, class TGetRect> CRectsMap(const TList& list, const TGetRect& getRect) : map(list.Size()) {
        areas.SetBufferSize(list.Size());
        for (const auto& element : list)
            areas.Add(CRectangularArea(getRect(element)));
        for (const CRectangularArea& area : areas)
            map.AddObject(&area);
    }
    CRectsMap(const CRectsMap&) = delete;
    CRectsMap& operator=(const CRectsMap&) = delete;

    // Calls `action(index)` for those that strictly overlap the rectangle, in ascending order.
    template <class TAction> void ForEachInRect(const CSRect& rect, const TAction& action) const {
        CFoundAreas found;
        map.FindAreasInRect(rect, found);
        for (const CRectangularArea* area : found)
            action(static_cast<int>(area - areas.GetPtr()));
    }
    // Whether the test holds for any of them.
    template <class TTest> bool HasInRect(const CSRect& rect, const TTest& test) const {
        CFoundAreas found;
        map.FindAreasInRect(rect, found);
        return std::ranges::any_of(
            found, [&](const CRectangularArea* area) { return test(static_cast<int>(area - areas.GetPtr())); });
    }

private:
    Kst::CArray<CRectangularArea> areas;
    CRectangularAreasMapBody map;
};

}
