#include <Polygon.h>

namespace Gavrel::Geometry {

CPolygon::CPolygon(const Kst::CArray<Kst::CPoint>& points) {
    this->points.SetBufferSize(points.Size());
    for (const Kst::CPoint& point : points)
        AddPoint(point);
}

void CPolygon::AddPoint(const Kst::CPoint& point) {
    points.Add(point);
    boundingRect.UnionRect({point.X, point.Y, point.X + 1, point.Y + 1});
}

}
