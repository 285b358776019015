/*
 * Proposes tables whose rows have several lines, using the lines with filled cells as signs of
 * where a row begins or ends. The constructor filters the cuts and picks the header, and the other
 * methods share both. Generate has the body lines classified in one mode after another, and each
 * new result may give structures with rows opened by filled lines, closed by them, or both. To
 * build one, the row cuts away from filled lines and captions are dropped, then captions and other
 * cells are merged or split on the resulting grid.
 */
#include "Finders/Tables/Structures/FilledLinesTableStructuresGenerator.h"

#include "Finders/Tables/Cells/ByWhiteGapTableCellsSplitter.h"
#include "Finders/Tables/Cells/CommonTextTableCellsMerger.h"
#include "Finders/Tables/Cells/TableCellsMergerByExistingStructure.h"
#include "Finders/Tables/Structures/SingleLineTableStructuresGenerator.h"
#include "Finders/Tables/TableAnalyzer.h"
#include <algorithm>
#include <ArrayTools.h>

namespace Folian {

namespace {

int countEmptyCells(const CTableStructure& structure) {
    int count = 0;
    const CTableCellsStructure& cells = structure.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        count += cell->GetLinesRect().IsEmpty();
    return count;
}

}

CFilledLinesTableStructuresGenerator::CFilledLinesTableStructuresGenerator(
    const CTableStructuresGeneratorsCommonParams& params)
    : params(params), cuts(FilterTableCuts(params)), header(new CTableHeaderStructure()) {
    // The header is sought on the filtered cuts, so its depth can be used as an index into
    // cuts.Rows. If no header is found, the empty structure made above stays, and the other
    // methods need no null check.
    Kst::CArray<CTableHeaderStructureHypothesis> headers;
    FindTableHeaders(params, cuts.Rows, cuts.Columns, headers);
    if (!headers.IsEmpty())
        header = headers.First().Structure;
}

void CFilledLinesTableStructuresGenerator::Generate(CTableStructures& structures) const {
    // The classifier expects single text lines between the row cuts, not whole rows. Aggressive
    // detection does without this check.
    if ((!params.AggressiveDetection &&
            !CSingleLineTableStructuresGenerator::AreSingleLineRows(
                params, cuts.Rows, cuts.Borders, header->GetDepth())) ||
        cuts.Rows.IsEmpty() || cuts.Columns.IsEmpty())
        return;
    const CFilledLinesRowsClassifier classifier(params, cuts, header->GetDepth());
    Kst::CArray<CLines> known; // of the first two modes
    for (const TFilledLinesMode mode : FilledLinesModes) {
        const CLines lines = classifier.Classify(mode);
        // Results of the last two modes are compared but not stored. The same lines mean different
        // rows there, opened in one mode and closed in the other, whereas the first two modes try
        // both readings.
        if (lines.Filled.IsEmpty() || std::ranges::any_of(known, [&lines](const CLines& other) {
                return other.Filled == lines.Filled && other.Captions == lines.Captions;
            }))
            continue;
        generateForLines(mode, lines, structures);
        if (mode == FLM_Full || mode == FLM_NearlyFull)
            known.Add(lines);
    }
}

void CFilledLinesTableStructuresGenerator::generateForLines(
    TFilledLinesMode mode, const CLines& lines, CTableStructures& structures) const {
    CSplitPoints columns;
    for (int i = 0; i < cuts.Columns.Size(); i++) {
        if (!lines.IgnoredColumns.Has(i))
            columns.Add(cuts.Columns[i]);
    }
    // The body has one line more than it has cuts below the header. With 10 cuts and 2 header
    // rows, 9 filled lines would leave no lines to join.
    if (columns.IsEmpty() || lines.Filled.Count() >= cuts.Rows.Size() - header->GetDepth() + 1)
        return;
    CSplitPoints shownColumns = columns; // in the header
    RemoveIf(shownColumns,
        [this](const Kst::CPtr<CSplitPoint>& column) { return header->IsSplitPointHidden(column.Ptr()); });
    // Without some hidden and some shown columns, the second variant would repeat the first or
    // have no columns.
    const bool areSomeHidden = !shownColumns.IsEmpty() && shownColumns.Size() < columns.Size();
    const auto add = [&structures](const Kst::CPtr<CTableStructure>& structure) {
        if (structure != nullptr)
            structures.Add(structure);
    };
    const auto addWithShownColumns = [&](bool areFilledLinesFirst) {
        if (areSomeHidden)
            add(createStructure(shownColumns, lines, areFilledLinesFirst));
    };

    // If first column text stands in filled lines alone, it marks the start of rows. Closed rows
    // are then not tried, and the mode for last lines adds nothing.
    const bool areFirstCellsFilled = areAllFirstCellsFilled(columns, lines);
    const Kst::CPtr<CTableStructure> opened = mode == FLM_LastLines ? nullptr : createStructure(columns, lines, true);
    const Kst::CPtr<CTableStructure> closed =
        areFirstCellsFilled || mode == FLM_FirstLines ? nullptr : createStructure(columns, lines, false);
    if (areFirstCellsFilled) {
        if (mode != FLM_LastLines) {
            add(opened);
            addWithShownColumns(true);
        }
        return;
    }
    if (opened == nullptr && closed == nullptr)
        return;
    // Fewer empty cells win: 12 for opened rows and 15 for closed ones give -3, and just the
    // opened ones are added. On a tie both are, and a structure without a rival passes with a
    // difference of 0.
    const int emptyCellsDifference =
        opened != nullptr && closed != nullptr ? countEmptyCells(*opened) - countEmptyCells(*closed) : 0;
    const bool isOpenedBest = opened != nullptr && emptyCellsDifference <= 0;
    const bool isClosedBest = closed != nullptr && emptyCellsDifference >= 0;
    if (isOpenedBest)
        add(opened);
    if (isClosedBest)
        add(closed);
    if (isOpenedBest)
        addWithShownColumns(true);
    if (isClosedBest)
        addWithShownColumns(false);
}

// Whether text in the first column of the body stands in filled lines only.
bool CFilledLinesTableStructuresGenerator::areAllFirstCellsFilled(
    const CSplitPoints& columns, const CLines& lines) const {
    const int headerRowsCount = header->GetDepth();
    // Text above the first filled line would belong to no opened row.
    if (!lines.Filled.Has(headerRowsCount))
        return false;
    const auto getPosition = [](const Kst::CPtr<CSplitPoint>& border, int edge) {
        return border != nullptr ? border->GetPosition() : edge;
    };
    const CSRect rect(getPosition(cuts.Borders.Left, params.Rect.Left),
        headerRowsCount > 0 ? cuts.Rows[headerRowsCount - 1]->GetPosition()
                            : getPosition(cuts.Borders.Top, params.Rect.Top),
        columns.First()->GetPosition(), getPosition(cuts.Borders.Bottom, params.Rect.Bottom));
    auto found = params.Lines->FindInRect<CLineFragment>(rect);
    return std::ranges::all_of(found, [&](const CLineFragment* line) {
        const int center = (line->GetTop() + line->GetBottom()) / 2;
        const auto row = std::ranges::count_if(cuts.Rows,
            [center](const Kst::CPtr<CSplitPoint>& splitPoint) { return splitPoint->GetPosition() <= center; });
        // Text that sticks out of the first column is disregarded. The result is also true if the
        // column holds no text of its own.
        return !rect.IncludesRect(line->GetRect()) || lines.Filled.Has(static_cast<int>(row));
    });
}

// Keeps the cuts above, or below, the filled lines, and those around captions. Null when one of the others is drawn.
Kst::CPtr<CTableStructure> CFilledLinesTableStructuresGenerator::createStructure(
    const CSplitPoints& columns, const CLines& lines, bool areFilledLinesFirst) const {
    const int headerRowsCount = header->GetDepth();
    CSplitPoints rows;
    Kst::CFastArray<int, 16> captions; // as rows of the structure
    for (int line = 0; line <= cuts.Rows.Size(); line++) {
        const bool isCaption = lines.Captions.Has(line);
        // The size of rows is the index of the row now being built. Adjacent captions share one
        // row, which is noted once.
        if (isCaption && (captions.IsEmpty() || captions.Last() != rows.Size()))
            captions.Add(rows.Size());
        if (line == cuts.Rows.Size())
            break;
        const bool isNextCaption = lines.Captions.Has(line + 1);
        const bool isBorder = line < headerRowsCount || isCaption != isNextCaption ||
            (!isCaption && lines.Filled.Has(areFilledLinesFirst ? line + 1 : line));
        if (isBorder)
            rows.Add(cuts.Rows[line]);
        else if (!canDrop(*cuts.Rows[line]))
            return nullptr;
    }

    const Kst::CPtr<CTableStructure> structure =
        MakeTableStructure(params, TSM_FilledLinesTableModel, cuts.Borders, rows, columns);
    // Must precede the merging of captions, which reads the number of left header columns from the
    // structure.
    structure->SetHeader(header->GetModel(), 1, headerRowsCount, 0, 0);
    // Done before the steps that may change the grid, while the noted indices still match its
    // rows.
    for (const int caption : captions)
        mergeCaption(caption, *structure);
    CTableCellsMergerByExistingStructure(*header, *structure).Merge();
    CCommonTextTableCellsMerger(*structure, params.IsDigitalPage()).Merge();
    CByWhiteGapTableCellsSplitter(*structure).Split();
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    CTableAnalyzer::CompleteStructure(*structure, *params.PageObjects->GetExtractedObjects(), params.IsDigitalPage());
    return structure;
}

bool CFilledLinesTableStructuresGenerator::canDrop(const CSplitPoint& row) const {
    // A cut drawn over a quarter of the table's width or more must stay: at a width of 800, 199
    // drawn pixels can be dropped and 200 cannot.
    return 4 * GetSplitPointLengthByKinds(row, ExplicitKinds) < params.Rect.Width();
}

// Makes the whole row one cell, unless a drawn cut runs through it.
void CFilledLinesTableStructuresGenerator::mergeCaption(int row, CTableStructure& structure) const {
    const Kst::CPointerArray<CTableSplitPoint>& rows = structure.GetGrid().GetHorzSplits();
    const Kst::CPointerArray<CTableSplitPoint>& columns = structure.GetGrid().GetVertSplits();
    // The outer rows have no cut on one side and end at the structure's own edge.
    const int top = row == 0 ? structure.GetTop() : rows[row - 1]->GetPosition();
    const int bottom = row == rows.Size() ? structure.GetBottom() : rows[row]->GetPosition();
    const bool isDivided = std::ranges::any_of(columns, [=](const CTableSplitPoint* column) {
        const Kst::CArray<CSplitPointPart>& parts = column->GetSplitPoint().GetParts();
        return std::ranges::any_of(parts, [=](const CSplitPointPart& part) {
            // The drawn part must reach into the row. For a row from 100 to 140, a rule that
            // begins at 140 just touches it and does not divide it.
            return (part.Kind & ExplicitKinds) != 0 && part.Rect.Top < bottom && part.Rect.Bottom > top;
        });
    });
    // The columns of a left header stay out of the merged cell.
    const int left = structure.GetLeftHeaderColumnsCount() == 0
        ? structure.GetLeft()
        : columns[structure.GetLeftHeaderColumnsCount() - 1]->GetPosition();
    if (!isDivided)
        structure.GetCellsForChange().MergeCells(CSRect(left, top, structure.GetRight(), bottom));
}

}
