#pragma once

#include "GridRange.h"
#include "IteratorBase.h"

#include <Array.h>
#include <ObjectsSet.h>
#include <Rect.h>

#include <utility>

namespace Folian {

// All grids take the pages of their sets from one pool.
class CIrregularGridObjectsSetPageAllocator {
public:
    static void* Alloc(std::size_t size);
    static void Free(void* page);
};

using CIrregularGridObjectsSet = CDynamicPagedBitSetForFL<128, CIrregularGridObjectsSetPageAllocator>;

// What all kinds of CIrregularGrid have in common; see there.
class CIrregularGridBody {
public:
    using CCellsRange = CGridRange;

    CIrregularGridBody(
        const CSRect& rect, const Kst::CArray<short>& horizontalLines, const Kst::CArray<short>& verticalLines);

    // The cells that make up the rectangle: each of its sides lies on a line, or on the border of the grid or beyond.
    CCellsRange GetCellsRange(const CSRect& rect) const;
    // The rectangle that the cells make up.
    CSRect GetRangeRect(const CCellsRange& range) const;

    // The indices of the objects in the cells.
    CIrregularGridObjectsSet GetObjectsSet(const CCellsRange& range) const;
    bool IsRangeEmpty(const CCellsRange& range) const;

protected:
    // Adds the object to all cells that it covers. Touching is not enough.
    void addToCells(int objectIndex, const CSRect& objectRect);

private:
    CSRect rect;
    Kst::CArray<short> horizontalLines;
    Kst::CArray<short> verticalLines;
    Kst::CArray<CIrregularGridObjectsSet> cells; // row by row

    void checkRange(const CCellsRange& range) const;
    int getCellIndex(int row, int column) const { return row * (verticalLines.Size() + 1) + column; }
};

// Finds objects by the cells that they cover. The lines between the cells, each list ascending, are given by their
// positions and need not be evenly spaced. T is anything with GetRect. The objects must outlive the grid.
//
//     CIrregularGrid<CSeparatedObject> grid(tableRect, rowLines, columnLines);
//     for (const CSeparatedObject& object : objects)
//         grid.AddObject(&object);
//     if (grid.IsRangeEmpty(grid.GetCellsRange(cellRect)))
template <class T> class CIrregularGrid : public CIrregularGridBody {
public:
    // Gives each object once, in the order in which they were added.
    class CIterator : public IIteratorBase<const T> {
    public:
        CIterator(const Kst::CArray<const T*>& objects, CIrregularGridObjectsSet objectsSet)
            : objects(&objects), objectsSet(std::move(objectsSet)), current(this->objectsSet.FindFirst()) {}

        CIterator& Advance() override {
            Kst::Check(current >= 0);
            current = objectsSet.FindNext(current);
            return *this;
        }
        const T* GetCurrent() const override { return current >= 0 ? (*objects)[current] : nullptr; }

    private:
        const Kst::CArray<const T*>* objects;
        CIrregularGridObjectsSet objectsSet;
        int current;
    };

    using CIrregularGridBody::CIrregularGridBody;

    void AddObject(const T* object) {
        addToCells(objects.Size(), object->GetRect());
        objects.Add(object);
    }

    CIterator GetObjects(const CCellsRange& range) const { return CIterator(objects, GetObjectsSet(range)); }

private:
    Kst::CArray<const T*> objects; // an object's index is its place here
};

}
