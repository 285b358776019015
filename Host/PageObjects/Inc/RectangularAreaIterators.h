#pragma once

#include <Array.h>
#include <RectangularArea.h>

namespace Folian {

// Walks over areas by intervals of one axis. Made for intervals whose begins ascend: the areas are looked at in the
// order of their starts, and only those still open are kept. A begin below the last one starts anew.
class CRectangularAreaIterator {
public:
    // Empties `out` and gives the areas that overlap [begin, end), in the order of the list.
    void GetAreas(int begin, int end, Kst::CArray<const CRectangularArea*>& out);

protected:
    CRectangularAreaIterator(const Kst::CArray<const CRectangularArea*>& areas, bool isVertical);

private:
    struct CExtent {
        int Begin;
        int End;
        int Index;
        const CRectangularArea* Area;
    };

    Kst::CArray<CExtent> extents; // by begin
    Kst::CArray<CExtent> window; // open ones, in the order of the list
    int next = 0; // the first extent that did not come into the window yet
    int lastBegin = 0;

    void dropClosed(int begin);
    void addStarted(int begin, int end);
};

// Intervals of x.
class CRectangularAreaHorzIterator : public CRectangularAreaIterator {
public:
    explicit CRectangularAreaHorzIterator(const Kst::CArray<const CRectangularArea*>& areas)
        : CRectangularAreaIterator(areas, false) {}
};

// Intervals of y.
class CRectangularAreaVertIterator : public CRectangularAreaIterator {
public:
    explicit CRectangularAreaVertIterator(const Kst::CArray<const CRectangularArea*>& areas)
        : CRectangularAreaIterator(areas, true) {}
};

}
