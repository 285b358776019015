#include <Blocks.h>

#include "Block.h"
#include "NamedProperties.h"

#include <PageInfo.h>

namespace Scrivo {

namespace {

// More than any table has: damaged data must not ask for the memory of a grid of any size.
constexpr int MaxStoredPlaces = 1 << 20;

// Neighbouring columns or rows.
struct CSpan {
    int First;
    int Count;

    bool IsInside(int total) const { return 0 <= First && First < total && 1 <= Count && Count <= total - First; }
};

class CTableCell : public CBlock<ITableCell, BT_TableCell> {
public:
    CTableCell(CSpan columns, CSpan rows, Kst::CPtr<ITextBlock> text) : columns(columns), rows(rows), text(text) {}

    IBlock* GetContent() const override { return text.Ptr(); }
    int GetColumn() const override { return columns.First; }
    int GetColumnCount() const override { return columns.Count; }
    int GetRow() const override { return rows.First; }
    int GetRowCount() const override { return rows.Count; }

    ITextBlock* GetText() const { return text.Ptr(); }
    bool IsSpanDeclared() const { return isSpanDeclared; }
    void DeclareSpan(CSpan newColumns, CSpan newRows) {
        columns = newColumns;
        rows = newRows;
        isSpanDeclared = true;
    }

    // Cell and text get a region each: the owner of one may change it.
    void SetRect(const Kst::CRect& rect) {
        for (IBlock* block : {static_cast<IBlock*>(this), static_cast<IBlock*>(text.Ptr())}) {
            const Kst::CPtr<Image::IRegion> region = CreateEmptyRegion();
            region->SetRect(rect);
            block->SetRegion(region.Ptr());
        }
    }

    void Serialize(Kst::CArchive& archive) override {
        CBlock::Serialize(archive);
        archive.SerializeBool(isSpanDeclared);
        SerializeElement(archive, text);
    }

private:
    CSpan columns;
    CSpan rows;
    Kst::CPtr<ITextBlock> text;
    bool isSpanDeclared = false;
};

typedef Kst::CArray<Kst::CPtr<CTableCell>> CCells;

class CTableBlock : public CBlock<ITableBlock, BT_Table>, public CNamedProperties {
public:
    void SetRegion(Image::IRegion* region) override;

    void AddColumnSeparator(int x) override { addSeparator(columnSeparators, x); }
    void AddRowSeparator(int y) override { addSeparator(rowSeparators, y); }
    int GetColumnCount() const override { return columnSeparators.Size() + 1; }
    int GetRowCount() const override { return rowSeparators.Size() + 1; }

    void SetCellSpan(int column, int columnCount, int row, int rowCount) override;
    ITableCell* GetCell(int column, int row) override;
    int GetCellCount() override;
    ITableCell* GetCellAt(int index) override;

    void AnalyzeText(const IPageInfo* pageInfo, const ITextBlockAnalysisParams* params,
        const IHandwritingSource* source, const ITextOrientation* fixedOrientation, int inversion) override;

    void Serialize(Kst::CArchive& archive) override;

private:
    Kst::CArray<int> columnSeparators;
    Kst::CArray<int> rowSeparators;
    CCells grid; // the cell that covers each place, row by row; empty until the grid is fixed
    CCells cells; // every cell once; empty until somebody asks
    // Holds the settings for the text of cells that are still to be made.
    Kst::CPtr<ITextBlock> textSettings = Kst::CreateObject<ITextBlock>(u"Scrivo.TextBlock");

    void addSeparator(Kst::CArray<int>& separators, int position);
    void fixGrid();
    CCells createGrid() const;
    CCells listCells(const CCells& places) const;
    bool areFree(CSpan columns, CSpan rows) const;
    void fillPlaces(const Kst::CPtr<CTableCell>& cell);
    Kst::CRect getRect(const CTableCell& cell) const;
    void serializeCells(Kst::CArchive& archive);
};

void CTableBlock::SetRegion(Image::IRegion* region) {
    CBlock::SetRegion(region);
    for (const Kst::CPtr<CTableCell>& cell : listCells(grid))
        cell->SetRect(getRect(*cell));
}

void CTableBlock::SetCellSpan(int column, int columnCount, int row, int rowCount) {
    const CSpan spanColumns{column, columnCount};
    const CSpan spanRows{row, rowCount};
    Kst::Check(spanColumns.IsInside(GetColumnCount()) && spanRows.IsInside(GetRowCount()));
    fixGrid();
    const int columns = GetColumnCount();
    for (int y = row; y < row + rowCount; y++) {
        for (int x = column; x < column + columnCount; x++)
            Kst::Check(!grid[y * columns + x]->IsSpanDeclared());
    }
    const Kst::CPtr<CTableCell> joined = grid[row * columns + column];
    joined->DeclareSpan(spanColumns, spanRows);
    if (columnCount == 1 && rowCount == 1)
        return;
    fillPlaces(joined);
    joined->SetRect(getRect(*joined));
    cells.DeleteAll();
}

ITableCell* CTableBlock::GetCell(int column, int row) {
    fixGrid();
    if (column < 0 || column >= GetColumnCount() || row < 0 || row >= GetRowCount())
        return nullptr;
    return grid[row * GetColumnCount() + column].Ptr();
}

int CTableBlock::GetCellCount() {
    fixGrid();
    if (cells.IsEmpty())
        cells = listCells(grid);
    return cells.Size();
}

ITableCell* CTableBlock::GetCellAt(int index) {
    Kst::Check(0 <= index && index < GetCellCount());
    return cells[index].Ptr();
}

void CTableBlock::AnalyzeText(const IPageInfo* pageInfo, const ITextBlockAnalysisParams* params,
    const IHandwritingSource* source, const ITextOrientation* fixedOrientation, int inversion) {
    textSettings->AnalyzeText(pageInfo, params, source, fixedOrientation, inversion);
    for (const Kst::CPtr<CTableCell>& cell : listCells(grid))
        cell->GetText()->AnalyzeText(pageInfo, params, source, fixedOrientation, inversion);
}

void CTableBlock::Serialize(Kst::CArchive& archive) {
    CBlock::Serialize(archive);
    SerializeList(archive, columnSeparators);
    SerializeList(archive, rowSeparators);
    textSettings->Serialize(archive);
    serializeCells(archive);
    serializeProperties(archive);
}

void CTableBlock::addSeparator(Kst::CArray<int>& separators, int position) {
    Kst::Check(grid.IsEmpty() && (separators.IsEmpty() || separators.Last() <= position));
    separators.Add(position);
}

void CTableBlock::fixGrid() {
    if (grid.IsEmpty())
        grid = createGrid();
}

CCells CTableBlock::createGrid() const {
    CCells places;
    places.SetBufferSize(GetColumnCount() * GetRowCount());
    for (int row = 0; row < GetRowCount(); row++) {
        for (int column = 0; column < GetColumnCount(); column++) {
            const Kst::CPtr<ITextBlock> text = Kst::InterfaceCast<ITextBlock>(Kst::DuplicateObject(textSettings.Ptr()));
            const Kst::CPtr<CTableCell> cell = new CTableCell({column, 1}, {row, 1}, text);
            cell->SetRect(getRect(*cell));
            places.Add(cell);
        }
    }
    return places;
}

CCells CTableBlock::listCells(const CCells& places) const {
    CCells found;
    for (int i = 0; i < places.Size(); i++) {
        if (places[i]->GetRow() * GetColumnCount() + places[i]->GetColumn() == i)
            found.Add(places[i]);
    }
    return found;
}

bool CTableBlock::areFree(CSpan columns, CSpan rows) const {
    for (int row = rows.First; row < rows.First + rows.Count; row++) {
        for (int column = columns.First; column < columns.First + columns.Count; column++) {
            if (grid[row * GetColumnCount() + column] != nullptr)
                return false;
        }
    }
    return true;
}

void CTableBlock::fillPlaces(const Kst::CPtr<CTableCell>& cell) {
    for (int row = cell->GetRow(); row < cell->GetRow() + cell->GetRowCount(); row++) {
        for (int column = cell->GetColumn(); column < cell->GetColumn() + cell->GetColumnCount(); column++)
            grid[row * GetColumnCount() + column] = cell;
    }
}

Kst::CRect CTableBlock::getRect(const CTableCell& cell) const {
    Kst::CRect rect = GetRegion()->GetBoundingRect();
    const int endColumn = cell.GetColumn() + cell.GetColumnCount();
    const int endRow = cell.GetRow() + cell.GetRowCount();
    if (cell.GetColumn() > 0)
        rect.Left = columnSeparators[cell.GetColumn() - 1];
    if (endColumn < GetColumnCount())
        rect.Right = columnSeparators[endColumn - 1];
    if (cell.GetRow() > 0)
        rect.Top = rowSeparators[cell.GetRow() - 1];
    if (endRow < GetRowCount())
        rect.Bottom = rowSeparators[endRow - 1];
    return rect;
}

// Stores or loads the cells. They are stored even when nobody has asked for them yet: asking must not make a table
// differ from its equal. A loaded table has its cells.
void CTableBlock::serializeCells(Kst::CArchive& archive) {
    if (archive.IsStoring()) {
        for (const Kst::CPtr<CTableCell>& cell : listCells(grid.IsEmpty() ? createGrid() : grid)) {
            archive.WriteSmallValue(cell->GetColumnCount());
            archive.WriteSmallValue(cell->GetRowCount());
            cell->Serialize(archive);
        }
        return;
    }
    cells.DeleteAll();
    grid.DeleteAll();
    archive.CheckData(static_cast<long long>(GetColumnCount()) * GetRowCount() <= MaxStoredPlaces);
    grid.SetSize(GetColumnCount() * GetRowCount());
    for (int place = 0; place < grid.Size(); place++) {
        if (grid[place] != nullptr)
            continue;
        const CSpan columns{place % GetColumnCount(), archive.ReadSmallValue()};
        const CSpan rows{place / GetColumnCount(), archive.ReadSmallValue()};
        archive.CheckData(columns.IsInside(GetColumnCount()) && rows.IsInside(GetRowCount()) && areFree(columns, rows));
        const Kst::CPtr<CTableCell> cell = new CTableCell(columns, rows, nullptr);
        cell->Serialize(archive);
        fillPlaces(cell);
    }
}

const Kst::CClassRegistrar<CTableBlock> tableClass(u"Scrivo.TableBlock");

}

}
