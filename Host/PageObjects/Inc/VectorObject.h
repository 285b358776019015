#pragma once

#include <Array.h>
#include <ObjectsContainer.h>
#include <Rect.h>
#include <RectangularArea.h>

namespace Folian {

// How a step of a path goes to its last point: without a line, or in a curve over one or two control points.
enum TPathElementKind : int {
    PEK_Move = 0,
    PEK_OtherMove = 1,
    PEK_CubicCurve = 2,
    PEK_QuadraticCurve = 3,
    PEK_OtherQuadraticCurve = 4
};

// Elements of other kinds mean nothing.
struct CVectorPathElement {
    int Kind = PEK_Move;
    Kst::CPoint Points[3];

    bool IsKnown() const { return Kind >= PEK_Move && Kind <= PEK_OtherQuadraticCurve; }
    bool IsCurve() const { return IsKnown() && Kind >= PEK_CubicCurve; }
    int GetPointsCount() const { return !IsCurve() ? 1 : Kind == PEK_CubicCurve ? 3 : 2; }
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
