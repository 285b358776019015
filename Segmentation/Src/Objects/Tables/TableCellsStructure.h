#pragma once

#include "Objects/Tables/TableCell.h"
#include <IteratorBase.h>
#include <List.h>

namespace Kst {
class rational;
}

namespace Folian {

class CLineFragments;
class CTableGridStructure;
class CTableSplitPoint;

// The cells that a grid makes of a table. At first there is one for each row and column; then cells are merged over cuts
// or split. Each side of a cell lies on a split point of the grid, or on none at an edge of the table where there is
// nothing to see, and touches any number of cells.
//
//     for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
//
// What takes a cell takes one of this structure.
class CTableCellsStructure {
public:
    template <class T> class CCellsIterator;
    using CIterator = CCellsIterator<CTableCell>;
    using CConstIterator = CCellsIterator<const CTableCell>;

    // The cells of a grid, which must outlive them, with the lines that reach into them.
    CTableCellsStructure(const CSRect& tableRect, const CLineFragments& lines, CTableGridStructure& grid);
    CTableCellsStructure(const CTableCellsStructure&) = delete;
    CTableCellsStructure& operator=(const CTableCellsStructure&) = delete;
    ~CTableCellsStructure();

    const CSRect& GetTableRect() const { return tableRect; }

    // The cells go from the top row to the bottom one, each from left to right, as long as no cells are merged.
    int GetCellsCount() const;
    const CTableCell* GetFirstCell() const;
    CTableCell* GetFirstCell();
    const CTableCell* GetNextCell(const CTableCell& cell) const;
    CTableCell* GetNextCell(const CTableCell& cell);
    CConstIterator GetConstIterator() const;
    CIterator GetIterator();

    int GetNeighboursCount(const CTableCell& cell, TTableCellSide side) const;
    void GetNeighbourCells(const CTableCell& cell, TTableCellSide side, Kst::CArray<CTableCell*>& neighbours) const;
    CTableCell& GetSingleNeighbour(const CTableCell& cell, TTableCellSide side) const; // there must be exactly one

    static CTableSplitPoint* GetBorderSplit(const CTableCell& cell, TTableCellSide side); // or null
    bool IsBorderExplicit(const CTableCell& cell, TTableCellSide side, const Kst::rational& share) const;
    // Do parts of these kinds cover the share of the side, 0 < share <= 1? At the top and the bottom one part must.
    bool IsBorderCovered(const CTableCell& cell, unsigned kinds, TTableCellSide side, const Kst::rational& share) const;
    // The cell without the thickness of the separators around it.
    static CSRect GetCellRectInsideSeparators(const CTableCell& cell);

    // Whether the middle of the line reaches into the cell. A line may do so in several cells.
    static bool IsLineInCell(const CLineFragment& line, const CTableCell& cell);
    bool IsRectAlignedWithCells(const CSRect& rect) const; // it cuts no cell
    CSRect GetContentRect() const; // of all cells

    bool IsEqual(const CTableCellsStructure& other) const; // equal cells with the same lines, in any order
    bool HasSameCells(const CTableCellsStructure& other) const; // of an equal table, in any order; text does not count

    // Merges a cell with all that touch it on one side, which is possible when together they end where it ends.
    bool CanMergeWithNeighbours(const CTableCell& cell, TTableCellSide side) const;
    void MergeWithNeighbours(CTableCell& cell, TTableCellSide side);

    // Merges all cells in a rectangle, which must hold some and must not cut any.
    CTableCell& MergeCells(const CSRect& rect);

    // The cell keeps what is left of the split point; the rest becomes the next cell. The grid must get the very same
    // object, before or after this. Lines go to the part that they reach into, that is to one, both or none.
    void SplitCellVertically(CTableCell& cell, CTableSplitPoint* splitPoint, bool shouldKeepLineOrder = false);

private:
    class CCell;

    CSRect tableRect;
    CTableGridStructure& grid; // forgets the cells when they are merged or split
    Kst::CList<CCell> cells;

    static const CCell& toCell(const CTableCell& cell);
    static CCell& toCell(CTableCell& cell);
    CTableCell* getNextCell(const CTableCell& cell) const;

    static void link(CCell& cell, TTableCellSide side, CCell& neighbour);
    static void absorb(CCell* absorbed, CCell& cell);
};

template <class T> class CTableCellsStructure::CCellsIterator : public IIteratorBase<T> {
public:
    CCellsIterator(const CTableCellsStructure& cells, T* first) : cells(&cells), current(first) {}

    CCellsIterator& Advance() override {
        Kst::Check(current != nullptr);
        current = cells->getNextCell(*current);
        return *this;
    }
    T* GetCurrent() const override { return current; }

private:
    const CTableCellsStructure* cells;
    T* current;
};

}
