#pragma once

#include <Array.h>
#include <Object.h>
#include <ObjectsContainer.h>
#include <RectangularArea.h>

namespace Folian {

// What is counted on the black pixels of an object.
struct CRasterCounters {
    int BlackPixels = 0;
    int Holes = 0; // enclosed white parts
    int RowRuns = 0; // black runs, counted row by row: the height of a filled mark
    int ColumnRuns = 0; // black runs, counted column by column: the width of a filled mark
    short MaxRowRun = 1;
    short MaxColumnRun = 1;

    // Sums of the counts, the larger ones of the longest runs.
    void Add(const CRasterCounters& other);

    // Exchanges rows and columns.
    void Transpose();
};

// Black pixels that hang together. Its inversion tells on which of the page's two extended images it lies.
class CRasterComponent : public CRectangularObject, public CRasterCounters {
public:
    CRasterComponent() = default;
    explicit CRasterComponent(const CSRect& rect) : CRectangularObject(rect) {}

    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }

private:
    bool isInverted = false;
};

class CRasterComponents : public CRectangularObjectsContainer<CRasterComponent> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

// The components of an object and their counters in one.
class CRasterObjectInfo : public Kst::CFastObject, public CRasterCounters {
public:
    const Kst::CArray<Kst::CPtr<CRasterComponent>>& GetComponents() const { return components; }

    // References the component and adds its counters.
    void AddComponent(CRasterComponent* component);

private:
    Kst::CArray<Kst::CPtr<CRasterComponent>> components;
};

}
