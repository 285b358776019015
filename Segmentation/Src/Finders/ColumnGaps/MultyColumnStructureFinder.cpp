/*
 * Splits an area into a given number of columns along paths through a division graph. The graph
 * and the other data that do not depend on the number of columns sit in one divided area, which is
 * prepared once and then shared by all questions. Each question finds the paths of every inner
 * gap, places a column between neighbouring gaps, builds the boundaries, closes the columns at
 * their breaks and finally makes the regions. Every step needs the results of the one before, and
 * the first that fails ends the question with `false`.
 */
#include "MultyColumnStructureFinder.h"

#include "Division/ColumnBoundaryBuilder.h"
#include "Division/ColumnBreaks.h"
#include "Division/ColumnRegionsBuilder.h"
#include "Division/DividedArea.h"
#include "Division/DivisionGraphTools.h"
#include "Division/IntercolumnPathesFinder.h"
#include <Region.h>

namespace Folian {

CMultyColumnStructureFinder::CMultyColumnStructureFinder(Scrivo::IPageObjects* pageObjects,
    const Kst::CPtr<Image::IRegion>& area, const Kst::CArray<int>& expectedGaps, const CShortInterval& columnsBand,
    const Kst::CArray<Kst::CPtr<Image::IRegion>>& incutRegions)
    : incutRegions(incutRegions), dividedArea(new CDividedArea(pageObjects, area, expectedGaps, columnsBand)) {
}

CMultyColumnStructureFinder::~CMultyColumnStructureFinder() = default;

bool CMultyColumnStructureFinder::FindStructure(int columnsCount, const CSRect& extent,
    Kst::CArray<Kst::CPtr<Image::IRegion>>& columnRegions, Kst::CArray<Kst::CPtr<Image::IRegion>>& otherRegions) {
    Kst::Check(columnsCount >= 2 && columnRegions.IsEmpty() && otherRegions.IsEmpty());
    if (!prepare())
        return false;
    // The columns keep pointers to the elements of this array, so it must outlive them and must
    // not grow once createColumns has run.
    Kst::CArray<CPathes> pathes;
    Kst::CPointerArray<CDivisionColumn> columns;
    if (!findIntercolumnPathes(columnsCount, extent, pathes) || !createColumns(extent, pathes, columns))
        return false;
    // The paths of one gap serve twice: for the right boundary of one column and the left boundary
    // of the next. The outermost columns have no paths on their outer side, so that boundary stays
    // unset and is passed on as null below.
    for (CDivisionColumn* const column : columns) {
        if (column->LeftPathes != nullptr) {
            column->LeftBoundary =
                CColumnBoundaryBuilder(*dividedArea, column->Interval, false).Build(*column->LeftPathes);
            if (!column->LeftBoundary)
                return false;
        }
        if (column->RightPathes != nullptr) {
            column->RightBoundary =
                CColumnBoundaryBuilder(*dividedArea, column->Interval, true).Build(*column->RightPathes);
            if (!column->RightBoundary)
                return false;
        }
    }
    for (CDivisionColumn* const column : columns) {
        Kst::CArray<CColumnBreak> breaks;
        if (!FindColumnBreaks(column->LeftBoundary.Ptr(), column->RightBoundary.Ptr(), breaks) ||
            !CloseColumnAtBreaks(*dividedArea, breaks, *column))
            return false;
    }
    return CColumnRegionsBuilder(*dividedArea, columns).Build(columnRegions, otherRegions);
}

bool CMultyColumnStructureFinder::prepare() {
    // The work is tried once. After a failure the state stays S_Failed, and later questions get
    // `false` at once.
    if (state == S_New) {
        state = S_Failed; // also when an error comes in between
        if (dividedArea->Prepare(incutRegions))
            state = S_Prepared;
    }
    return state == S_Prepared;
}

// Finds the gaps between the columns, which are looked for where columns of equal width would have them.
bool CMultyColumnStructureFinder::findIntercolumnPathes(
    int columnsCount, const CSRect& extent, Kst::CArray<CPathes>& pathes) const {
    // A tenth of an even column's width to each side: with an area 1200 wide and 3 columns, 40
    // pixels around each expected gap.
    const int reach = dividedArea->GetRect().Width() / (10 * columnsCount);
    for (int i = 1; i < columnsCount; i++) {
        const int x = extent.Left + extent.Width() * i / columnsCount;
        pathes.Add({});
        CIntercolumnPathesFinder(
            dividedArea->GetGraph(), {x - reach, x + reach}, dividedArea->GetTextHeight(), dividedArea->IsDigitalPage())
            .FindPathes(pathes.Last());
        if (pathes.Last().IsEmpty())
            return false;
    }
    return true;
}

bool CMultyColumnStructureFinder::createColumns(
    const CSRect& extent, const Kst::CArray<CPathes>& pathes, Kst::CPointerArray<CDivisionColumn>& columns) const {
    // There is one gap fewer than columns. An extent from 100 to 1300 with 2 gaps gives a step of
    // 400 and a reach of 50, so the first border is the median of its paths between 450 and 550.
    const int step = extent.Width() / (pathes.Size() + 1);
    const int reach = step / 8;
    // The outer columns run to the edges of the whole area, not of the extent, so nothing at the
    // sides is left out.
    int left = dividedArea->GetRect().Left;
    for (int i = 0; i <= pathes.Size(); i++) {
        int right = dividedArea->GetRect().Right;
        if (i < pathes.Size()) {
            const int x = extent.Left + (i + 1) * step;
            right = GetPathsMedianX(pathes[i], {x - reach, x + reach});
        }
        // Medians that do not grow from left to right would give an empty or reversed column.
        if (left >= right)
            return false;
        CDivisionColumn* const column = new CDivisionColumn;
        columns.Add(column);
        column->Interval = CShortInterval(left, right);
        column->LeftPathes = i > 0 ? &pathes[i - 1] : nullptr;
        column->RightPathes = i < pathes.Size() ? &pathes[i] : nullptr;
        left = right;
    }
    return true;
}

}
