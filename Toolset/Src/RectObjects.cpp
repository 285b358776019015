#include <RectObjects.h>

#include <algorithm>

namespace Folian {

bool HasObjectIntersectingRect(const CRectangularAreasMapBody& map, const CSRect& rect) {
    return map.HasAreaInRect(rect, [](const CRectangularArea&) { return true; });
}

bool HasObjectContainingRect(const CRectangularAreasMapBody& map, const CSRect& rect) {
    CFoundAreas areas;
    map.FindAreasAtPoint(rect.Left, rect.Top, areas);
    return std::ranges::any_of(areas, [&](const CRectangularArea* area) { return area->GetRect().IncludesRect(rect); });
}

}
