#pragma once

#include <Array.h>
#include <ObjectsContainer.h>
#include <Rect.h>
#include <RectangularArea.h>

namespace Folian {

// A step of a path. Kinds 0 and 1 move to the first point, 2 is a curve over two control points to the third point,
// 3 and 4 are curves over one control point to the second; others mean nothing.
struct CVectorPathElement {
    int Kind = 0;
    Kst::CPoint Points[3];
};

// A path of the source document's drawing.
class CVectorObject : public CRectangularObject {
public:
    CVectorObject() = default;
    explicit CVectorObject(const CSRect& rect) : CRectangularObject(rect) {}

    // Replaces the content of `elements`.
    void GetVectorPathElements(Kst::CArray<CVectorPathElement>& elements) const { elements = path; }
    void AddVectorPathElement(const CVectorPathElement& element) { path.Add(element); }

private:
    Kst::CArray<CVectorPathElement> path;
};

class CVectorObjects : public CRectangularObjectsContainer<CVectorObject> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

}
