#include "IrregularGrid.h"

#include <CriticalSection.h>
#include <MemoryManagers.h>

#include <algorithm>

namespace Folian {

namespace {

constexpr int PageSize = 32; // of a set of 128 objects
constexpr int PagesPerRegion = 2047; // with their head, 64 KB

Kst::CCriticalSection poolSection;
Kst::CBlockManager pool(PageSize, PagesPerRegion);

// How many lines do not lie behind the position.
int countLinesUpTo(const Kst::CArray<short>& lines, int position) {
    return static_cast<int>(std::upper_bound(lines.begin(), lines.end(), position) - lines.begin());
}

// Finds the line that lies there. There must be one.
int findLine(const Kst::CArray<short>& lines, int position) {
    const int index = countLinesUpTo(lines, position) - 1;
    Kst::Check(index >= 0 && lines[index] == position);
    return index;
}

// The first and the last cell between the lines that [begin, end) covers.
std::pair<int, int> findCells(const Kst::CArray<short>& lines, int begin, int end) {
    const int first = countLinesUpTo(lines, begin);
    int last = first;
    while (last < lines.Size() && lines[last] < end)
        last++;
    return {first, last};
}

}

void* CIrregularGridObjectsSetPageAllocator::Alloc(std::size_t size) {
    const Kst::CCriticalSectionLock lock(poolSection);
    return pool.Alloc(size);
}

void CIrregularGridObjectsSetPageAllocator::Free(void* page) {
    const Kst::CCriticalSectionLock lock(poolSection);
    pool.Free(page);
}

CIrregularGridBody::CIrregularGridBody(
    const CSRect& rect, const Kst::CArray<short>& horizontalLines, const Kst::CArray<short>& verticalLines)
    : rect(rect), horizontalLines(horizontalLines), verticalLines(verticalLines) {
    cells.SetSize((horizontalLines.Size() + 1) * (verticalLines.Size() + 1));
}

CIrregularGridBody::CCellsRange CIrregularGridBody::GetCellsRange(const CSRect& other) const {
    CCellsRange range;
    range.FirstRow = other.Top <= rect.Top ? 0 : findLine(horizontalLines, other.Top) + 1;
    range.FirstColumn = other.Left <= rect.Left ? 0 : findLine(verticalLines, other.Left) + 1;
    range.LastRow = other.Bottom >= rect.Bottom ? horizontalLines.Size() : findLine(horizontalLines, other.Bottom);
    range.LastColumn = other.Right >= rect.Right ? verticalLines.Size() : findLine(verticalLines, other.Right);
    return range;
}

CSRect CIrregularGridBody::GetRangeRect(const CCellsRange& range) const {
    checkRange(range);
    CSRect result = rect;
    if (range.FirstColumn > 0)
        result.Left = verticalLines[range.FirstColumn - 1];
    if (range.FirstRow > 0)
        result.Top = horizontalLines[range.FirstRow - 1];
    if (range.LastColumn < verticalLines.Size())
        result.Right = verticalLines[range.LastColumn];
    if (range.LastRow < horizontalLines.Size())
        result.Bottom = horizontalLines[range.LastRow];
    return result;
}

CIrregularGridObjectsSet CIrregularGridBody::GetObjectsSet(const CCellsRange& range) const {
    checkRange(range);
    CIrregularGridObjectsSet objects;
    for (int row = range.FirstRow; row <= range.LastRow; row++)
        for (int column = range.FirstColumn; column <= range.LastColumn; column++)
            objects.UniteWith(cells[getCellIndex(row, column)]);
    return objects;
}

bool CIrregularGridBody::IsRangeEmpty(const CCellsRange& range) const {
    checkRange(range);
    for (int row = range.FirstRow; row <= range.LastRow; row++)
        for (int column = range.FirstColumn; column <= range.LastColumn; column++)
            if (!cells[getCellIndex(row, column)].IsEmpty())
                return false;
    return true;
}

void CIrregularGridBody::addToCells(int objectIndex, const CSRect& objectRect) {
    const auto [firstRow, lastRow] = findCells(horizontalLines, objectRect.Top, objectRect.Bottom);
    const auto [firstColumn, lastColumn] = findCells(verticalLines, objectRect.Left, objectRect.Right);
    for (int row = firstRow; row <= lastRow; row++)
        for (int column = firstColumn; column <= lastColumn; column++)
            cells[getCellIndex(row, column)].Include(objectIndex);
}

void CIrregularGridBody::checkRange(const CCellsRange& range) const {
    Kst::Check(0 <= range.FirstRow && range.FirstRow <= range.LastRow && range.LastRow <= horizontalLines.Size() &&
        0 <= range.FirstColumn && range.FirstColumn <= range.LastColumn && range.LastColumn <= verticalLines.Size());
}

}
