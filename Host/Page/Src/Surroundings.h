#pragma once

#include <Array.h>
#include <PageAreas.h>
#include <RectangularAreasMap.h>

#include <algorithm>

namespace Folian {

// Text and obstacles by place.
class CSurroundings {
public:
    CSurroundings(const Kst::CArray<CSRect>& textRects, const Kst::CArray<CSRect>& obstacles)
        : map(textRects.Size() + obstacles.Size()) {
        areas.SetBufferSize(textRects.Size() + obstacles.Size());
        for (const Kst::CArray<CSRect>* rects : {&textRects, &obstacles}) {
            for (const CSRect& rect : *rects) {
                areas.Add(CRectangularArea(rect));
                map.AddObject(&areas.Last());
            }
        }
    }

    void FindIn(const CSRect& rect, CAreasList& found) const {
        found.DeleteAll();
        map.FindAreasInRect(rect, found);
    }

    bool IsFree(const CSRect& rect) const {
        return !map.HasAreaInRect(rect, [](const CRectangularArea&) { return true; });
    }

    // Finds from where on the rectangle is white up to its right edge.
    int FindWhiteLeft(const CSRect& rect) const {
        Kst::CFastArray<const CRectangularArea*, 16> found;
        FindIn(rect, found);
        int left = rect.Left;
        for (const CRectangularArea* area : found)
            left = std::max<int>(left, area->GetRect().Right);
        return left;
    }

private:
    Kst::CArray<CRectangularArea> areas;
    CRectangularAreasMapBody map;
};

}
