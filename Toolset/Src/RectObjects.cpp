#include <RectObjects.h>

#include <algorithm>

namespace Folian {

bool HasObjectIntersectingRect(const CRectangularAreasMapBody& map, const CSRect& rect) {
    CFoundAreas areas;
    map.FindAreasInRect(rect, areas);
    return !areas.IsEmpty();
}

bool HasObjectContainingRect(const CRectangularAreasMapBody& map, const CSRect& rect) {
    CFoundAreas areas;
    map.FindAreasAtPoint(rect.Left, rect.Top, areas);
    return std::any_of(
        areas.begin(), areas.end(), [&](const CRectangularArea* area) { return area->GetRect().IncludesRect(rect); });
}

}
