#include <RectangularAreaIterators.h>

#include <algorithm>

namespace Folian {

CRectangularAreaIterator::CRectangularAreaIterator(const Kst::CArray<const CRectangularArea*>& areas, bool isVertical) {
    extents.SetBufferSize(areas.Size());
    for (int i = 0; i < areas.Size(); i++) {
        const CSRect& rect = areas[i]->GetRect();
        extents.Add(
            isVertical ? CExtent{rect.Top, rect.Bottom, i, areas[i]} : CExtent{rect.Left, rect.Right, i, areas[i]});
    }
    std::sort(extents.begin(), extents.end(), [](const CExtent& a, const CExtent& b) { return a.Begin < b.Begin; });
}

void CRectangularAreaIterator::GetAreas(int begin, int end, Kst::CArray<const CRectangularArea*>& out) {
    out.DeleteAll();
    if (begin < lastBegin) {
        window.DeleteAll();
        next = 0;
    }
    lastBegin = begin;
    dropClosed(begin);
    addStarted(begin, end);
    for (const CExtent& extent : window)
        if (extent.Begin < end)
            out.Add(extent.Area);
}

void CRectangularAreaIterator::dropClosed(int begin) {
    const CExtent* const rest =
        std::remove_if(window.begin(), window.end(), [begin](const CExtent& extent) { return extent.End <= begin; });
    window.SetSize(static_cast<int>(rest - window.begin()));
}

void CRectangularAreaIterator::addStarted(int begin, int end) {
    const int oldSize = window.Size();
    for (; next < extents.Size() && extents[next].Begin < end; next++)
        if (extents[next].End > begin)
            window.Add(extents[next]);
    if (window.Size() > oldSize)
        std::sort(window.begin(), window.end(), [](const CExtent& a, const CExtent& b) { return a.Index < b.Index; });
}

}
