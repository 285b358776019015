#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CDividedArea;
class CDivisionGraphEdge;
struct CDivisionColumn;

// Tells whether an area consists of a given number of text columns with white ways between them, and what belongs to
// each column:
//
//     CMultyColumnStructureFinder finder(pageObjects, area, expectedGaps, band, incutRegions);
//     if (finder.FindStructure(2, kernelRect, columns, others))
//
// What does not depend on the number of columns is prepared by the first question, so one finder should be asked for
// all of them.
class CMultyColumnStructureFinder {
public:
    // `expectedGaps`: where gaps between columns may be, as x. `columnsBand`: the rows that the columns must cover
    // together, inside the area; may be empty. `incutRegions`: known objects that reach into the columns.
    CMultyColumnStructureFinder(Scrivo::IPageObjects* pageObjects, const Kst::CPtr<Image::IRegion>& area,
        const Kst::CArray<int>& expectedGaps, const CShortInterval& columnsBand,
        const Kst::CArray<Kst::CPtr<Image::IRegion>>& incutRegions);
    ~CMultyColumnStructureFinder();

    // The columns, at least 2, share the width of `extent` about evenly; its rows don't matter. Gives the columns from
    // left to right and the regions of what belongs to none of them. Both arrays must be empty; after `false` their
    // content means nothing.
    bool FindStructure(int columnsCount, const CSRect& extent, Kst::CArray<Kst::CPtr<Image::IRegion>>& columns,
        Kst::CArray<Kst::CPtr<Image::IRegion>>& others);

private:
    using CPathes = Kst::CArray<Kst::CArray<CDivisionGraphEdge*>>; // the pieces of one gap between columns
    enum TState { S_New, S_Prepared, S_Failed };

    const Kst::CArray<Kst::CPtr<Image::IRegion>> incutRegions;
    const Kst::CPtrOwner<CDividedArea> dividedArea;
    TState state = S_New;

    bool prepare();
    bool findIntercolumnPathes(int columnsCount, const CSRect& extent, Kst::CArray<CPathes>& pathes) const;
    bool createColumns(
        const CSRect& extent, const Kst::CArray<CPathes>& pathes, Kst::CPointerArray<CDivisionColumn>& columns) const;
};

}
