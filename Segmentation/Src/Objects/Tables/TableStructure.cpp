/*
 * Keeps one table hypothesis consistent while it is built and derives its measures from grid,
 * cells and header sizes. `SetGrid` must come first, because it creates the cells and the queries
 * dereference both. After cells are merged, `RemoveRedundantSplits` thins out the grid and adjusts
 * the header sizes to it, while `UpdateGrid` passes the cells to the splits. Measures are computed
 * at the first request and kept in `measures`, which the methods that change or hand out the grid,
 * the cells or the header must empty.
 */
#include "Objects/Tables/TableStructure.h"

#include "Module/ModuleRegistry.h"
#include "Module/TaskOptions.h"
#include "Objects/Tables/TableTools.h"
#include "Objects/Tables/TableWordSpacingCalculator.h"
#include <AnalysisParams.h>
#include <HashTable.h>
#include <RectTools.h>
#include <UnicodeStr.h>

namespace Folian {

namespace {

// When set, it overrides all analysis parameters in `GetEnabledTableStructureModels`.
const CTaskOption<bool> enableOnlySplergeModel(u"EnableOnlySPLERGEModel", false);

using CUsedSplits = Kst::CHashTable<const CTableSplitPoint*>;

// The position of a split, where the numbers before the first and after the last one stand for the edges of the table.
int getPosition(const Kst::CPointerArray<CTableSplitPoint>& splits, int index, const CShortInterval& tableExtent) {
    if (index < 0)
        return tableExtent.Begin;
    return index < splits.Size() ? splits[index]->GetPosition() : tableExtent.End;
}

// Takes the unused splits out of one direction. Header rows or columns that lose their inner border grow together, and
// a header that loses its border to the body is none any more.
template <class TRemove>
void removeUnusedSplits(const Kst::CPointerArray<CTableSplitPoint>& splits, const CUsedSplits& usedSplits,
    int& firstHeaderSize, int& lastHeaderSize, TRemove remove) {
    // Runs backwards so that a removal does not shift the indexes still to be visited. The array
    // is the grid's own and shrinks with each removal, so the header sizes must be adjusted before
    // it.
    for (int i = splits.Size() - 1; i >= 0; i--) {
        if (usedSplits.Has(splits[i]))
            continue;
        // With 4 splits and a last header of 2 columns, the border to the body is split 2. Losing
        // split 3 joins the two header columns, so the size becomes 1; losing split 2 makes it 0.
        const int lastHeaderBorder = splits.Size() - lastHeaderSize;
        if (lastHeaderSize > 0 && i >= lastHeaderBorder)
            lastHeaderSize = i == lastHeaderBorder ? 0 : lastHeaderSize - 1;
        // A first header of 3 rows ends at split 2. Losing split 0 or 1 leaves 2 rows, losing
        // split 2 leaves no header.
        const int firstHeaderBorder = firstHeaderSize - 1;
        if (firstHeaderSize > 0 && i <= firstHeaderBorder)
            firstHeaderSize = i == firstHeaderBorder ? 0 : firstHeaderSize - 1;
        remove(i);
    }
}

}

CTableStructure::CTableStructure(const CSRect& rect, int textHeight, TTableStructureModel model,
    Kst::CPtr<CLineFragments> lines, Kst::CPtr<CWordFragments> words, const Kst::CArray<CTableBand>& rowBands,
    const Kst::CArray<CTableBand>& columnBands, int resolution)
    : CRectangularObject(rect),
      textHeight(textHeight),
      model(model),
      resolution(resolution),
      lines(std::move(lines)),
      words(std::move(words)),
      rowBands(rowBands),
      columnBands(columnBands) {
    // Needs `this->`, as the plain name means the parameter, which has already been moved from.
    Kst::Check(this->lines != nullptr);
}

CTableStructure::~CTableStructure() = default;

Kst::CPtr<CTableStructure> CTableStructure::CreateWithoutSplits(const CSRect& rect, int textHeight,
    TTableStructureModel model, CLineFragments& allLines, Kst::CPtr<CWordFragments> words, int resolution) {
    // No bands are given, as there are no rows or columns that a generator has seen.
    const Kst::CPtr<CTableStructure> structure = new CTableStructure(
        rect, textHeight, model, SelectTableLinesInRect(allLines, rect), std::move(words), {}, {}, resolution);
    structure->SetGrid(Kst::CPtrOwner<CTableGridStructure>(new CTableGridStructure));
    return structure;
}

void CTableStructure::SetGrid(Kst::CPtrOwner<CTableGridStructure> newGrid) {
    // The new cells are built from the new grid and replace the old ones while the old grid still
    // exists. Moving the grid first would leave the old cells pointing into a destroyed grid, and
    // `newGrid` would be empty here.
    cells.Reset(new CTableCellsStructure(GetRect(), *lines, *newGrid));
    grid = std::move(newGrid);
    measures = {};
}

const CTableGridStructure& CTableStructure::GetGrid() const {
    return *grid;
}

const CTableCellsStructure& CTableStructure::GetCells() const {
    return *cells;
}

// The measures are emptied when the reference is handed out, not when it is used. Whoever reads a
// measure and then changes the grid again must fetch the reference anew; the same holds for
// `GetCellsForChange`.
CTableGridStructure& CTableStructure::GetGridForChange() {
    measures = {};
    return *grid;
}

CTableCellsStructure& CTableStructure::GetCellsForChange() {
    measures = {};
    return *cells;
}

void CTableStructure::RemoveRedundantSplits() {
    CUsedSplits usedSplits;
    // Splits are compared by address: one is used as soon as a single cell has it at one of its
    // sides.
    for (const CTableCell* cell = GetCells().GetFirstCell(); cell != nullptr; cell = GetCells().GetNextCell(*cell)) {
        for (const TTableCellSide side : TableCellSides) {
            if (const CTableSplitPoint* border = GetCells().GetBorderSplit(*cell, side))
                usedSplits.Add(border);
        }
    }
    // The edges of the table are not up for removal, so each existing one must be the border of
    // some cell. If not, cells and grid do not belong together.
    for (const TTableCellSide side : TableCellSides)
        Kst::Check(grid->GetBorder(side) == nullptr || usedSplits.Has(grid->GetBorder(side)));

    removeUnusedSplits(grid->GetVertSplits(), usedSplits, headerSizes[TCS_Left], headerSizes[TCS_Right],
        [this](int index) { grid->RemoveVertSplit(index); });
    removeUnusedSplits(grid->GetHorzSplits(), usedSplits, headerSizes[TCS_Top], headerSizes[TCS_Bottom],
        [this](int index) { grid->RemoveHorzSplit(index); });
    measures = {};
}

void CTableStructure::UpdateGrid() {
    grid->CalculateSegments(*cells);
    measures = {};
}

// Without merging there is one cell for each place in the grid. In a grid of 3 rows and 4 columns,
// joining two cells leaves 11 instead of 12.
bool CTableStructure::HasMergedCells() const {
    return GetCells().GetCellsCount() != GetRowsCount() * GetColumnsCount();
}

void CTableStructure::SetHeader(
    TTableHeaderStructureModel kind, int leftColumns, int topRows, int rightColumns, int bottomRows) {
    headerKind = kind;
    headerSizes[TCS_Left] = leftColumns;
    headerSizes[TCS_Top] = topRows;
    headerSizes[TCS_Right] = rightColumns;
    headerSizes[TCS_Bottom] = bottomRows;
    measures = {};
}

const CSRect& CTableStructure::GetBodyRect() const {
    if (!measures.BodyRect)
        measures.BodyRect = calculateBodyRect();
    return *measures.BodyRect;
}

// Without header rows on top the body starts at the table's top, and this rectangle has no height.
CSRect CTableStructure::GetTopHeaderRect() const {
    return {GetLeft(), GetTop(), GetRight(), GetBodyRect().Top};
}

const CSRect& CTableStructure::GetContentRect() const {
    if (!measures.ContentRect)
        measures.ContentRect = GetCells().GetContentRect();
    return *measures.ContentRect;
}

const CSRect& CTableStructure::GetFrameRect() const {
    if (!measures.FrameRect)
        measures.FrameRect = calculateFrameRect();
    return *measures.FrameRect;
}

// Only black and dotted separators form the frame; the white parts of a border do not extend it.
CSRect CTableStructure::calculateFrameRect() const {
    CSRect frame;
    for (const TTableCellSide side : TableCellSides) {
        if (const CTableSplitPoint* border = GetGrid().GetBorder(side))
            frame.UnionRect(border->GetSplitPoint().GetPartsRect(SPK_BlackSeparator | SPK_DottedSeparator));
    }
    // Rules on some sides only, or rules too short, do not enclose the table. The content is then
    // added so that no cell text falls outside the frame.
    return frame.IncludesRect(GetRect()) ? frame : UniteRects(frame, GetContentRect());
}

int CTableStructure::GetWordSpacingInPuncts() const {
    if (!measures.WordSpacing)
        measures.WordSpacing = calculateWordSpacing();
    return *measures.WordSpacing;
}

bool CTableStructure::IsExplicitSeparatorsTable() const {
    return getFlags().IsExplicitSeparatorsTable;
}

bool CTableStructure::IsSingleLineBody() const {
    return getFlags().IsSingleLineBody;
}

bool CTableStructure::IsPurelyWhiteTable() const {
    return getFlags().IsPurelyWhiteTable;
}

// A header of n columns on the left ends at split n - 1, one of n columns on the right begins at
// split Size() - n. Without a header these become -1 and Size(), which `getPosition` maps to the
// table's edges. With 4 splits and one header column on each side, the body lies between splits 0
// and 3.
CSRect CTableStructure::calculateBodyRect() const {
    const Kst::CPointerArray<CTableSplitPoint>& horzSplits = GetGrid().GetHorzSplits();
    const Kst::CPointerArray<CTableSplitPoint>& vertSplits = GetGrid().GetVertSplits();
    const CShortInterval horzExtent(GetLeft(), GetRight());
    const CShortInterval vertExtent(GetTop(), GetBottom());
    return {getPosition(vertSplits, headerSizes[TCS_Left] - 1, horzExtent),
        getPosition(horzSplits, headerSizes[TCS_Top] - 1, vertExtent),
        getPosition(vertSplits, vertSplits.Size() - headerSizes[TCS_Right], horzExtent),
        getPosition(horzSplits, horzSplits.Size() - headerSizes[TCS_Bottom], vertExtent)};
}

// Takes the words from the line fragments and not from `words`, which may be null.
int CTableStructure::calculateWordSpacing() const {
    const Kst::CPointerArray<CTableSplitPoint>& vertSplits = GetGrid().GetVertSplits();
    Kst::CArray<CSeparatedObject> wordObjects;
    for (const CLineFragment* line : *lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
            wordObjects.Add(CSeparatedObject(word.Ptr(), false));
    }
    return CTableWordSpacingCalculator(GetRect(), textHeight, resolution, wordObjects).Calculate(vertSplits);
}

const CTableStructure::CFlags& CTableStructure::getFlags() const {
    if (!measures.Flags)
        measures.Flags = calculateFlags();
    return *measures.Flags;
}

// Starts with all flags set and clears each one at the first evidence against it.
CTableStructure::CFlags CTableStructure::calculateFlags() const {
    CFlags flags;
    const auto addSplit = [&flags](const CTableSplitPoint* split) {
        // A side where nothing was seen speaks neither for nor against a flag.
        if (split == nullptr)
            return;
        const unsigned kinds = split->GetSplitPoint().GetPartKinds();
        if ((kinds & ExplicitKinds) != 0)
            flags.IsPurelyWhiteTable = false;
        // A split that is partly drawn and partly white clears both flags: the table is then
        // neither purely white nor fully drawn.
        if ((kinds & ExplicitKinds) == 0 || (kinds & SPK_WhiteGap) != 0)
            flags.IsExplicitSeparatorsTable = false;
    };
    for (const TTableCellSide side : TableCellSides)
        addSplit(GetGrid().GetBorder(side));
    for (const CTableSplitPoint* split : GetGrid().GetHorzSplits())
        addSplit(split);
    for (const CTableSplitPoint* split : GetGrid().GetVertSplits())
        addSplit(split);

    for (const CTableCell* cell = GetCells().GetFirstCell(); cell != nullptr; cell = GetCells().GetNextCell(*cell)) {
        // Cells that are not wholly inside the body, such as those of the header, may have several
        // lines. One failing cell decides, so the search stops there.
        if (GetBodyRect().IncludesRect(cell->GetRect()) && !isSingleLineCell(*cell)) {
            flags.IsSingleLineBody = false;
            break;
        }
    }
    return flags;
}

// Tells whether all text of the cell lies in one row, judging by the vertical overlap of the line
// kernels. A cell without usable lines counts as single-line.
bool CTableStructure::isSingleLineCell(const CTableCell& cell) const {
    Kst::CFastArray<CSRect, 16> kernels;
    for (const CLineFragment* line : cell.GetLines()) {
        // Lines whose height does not fit the table's text are left out, as are kernels that are
        // empty or stick out of the cell, so they cannot make up a second row.
        if (!IsLineFragmentOfCompatibleHeight(*line, textHeight))
            continue;
        const CSRect kernel = line->CalculateRoughKernelRect();
        if (!kernel.IsEmpty() && cell.GetRect().IncludesRect(kernel))
            kernels.Add(kernel);
    }
    // The order matters, since each kernel is compared with the union of those above it.
    kernels.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
    CSRect row;
    for (const CSRect& kernel : kernels) {
        // Kernels at 10 to 20 and 15 to 28 overlap and grow into a row from 10 to 28. A next one
        // starting at 28 or lower down only touches or misses it and is a second row.
        if (!row.IsEmpty() && (row.Top >= kernel.Bottom || kernel.Top >= row.Bottom))
            return false;
        row.UnionRect(kernel);
    }
    return true;
}

// The first restriction that applies wins and leaves a single model: the task option, then
// splitting by separators only, then single lines.
unsigned GetEnabledTableStructureModels(const ITableAnalysisParams* params) {
    Kst::Check(params != nullptr);
    if (enableOnlySplergeModel.GetValue())
        return 1u << TSM_SPLERGE;
    if (params->GetSplitOnlyBySeparators())
        return 1u << TSM_ExplicitSeparatorsModel;
    if (params->GetSingleLine())
        return 1u << TSM_SingleLineModel;
    // Otherwise both sets of disabled models are taken out, so the result may be empty.
    return AllTableStructureModels & ~params->GetDisabledModels() & ~GetDisabledTableStructureModels();
}

}
