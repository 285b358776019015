#pragma once

#include <Array.h>
#include <Rect.h>

namespace Gavrel::Geometry {

// The outline of something found on an image, given by its corner pixels.
class CPolygon {
public:
    CPolygon() = default;
    explicit CPolygon(const Kst::CArray<Kst::CPoint>& points);

    const Kst::CArray<Kst::CPoint>& GetPoints() const { return points; }
    void AddPoint(const Kst::CPoint& point);

    // Holds the pixels of all points. All sides are 0 while there are none.
    const Kst::CRect& GetBoundingRect() const { return boundingRect; }

private:
    Kst::CFastArray<Kst::CPoint, 4> points;
    Kst::CRect boundingRect;
};

}
