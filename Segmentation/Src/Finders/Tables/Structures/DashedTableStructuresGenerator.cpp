#include "Finders/Tables/Structures/DashedTableStructuresGenerator.h"

#include "Finders/Tables/Cells/ByWhiteGapTableCellsSplitter.h"
#include "Finders/Tables/Cells/CommonTextTableCellsMerger.h"
#include "Finders/Tables/Cells/EmptyTableCellsMerger.h"
#include "Finders/Tables/Cells/TableCellsMergerByExistingStructure.h"
#include "Finders/Tables/HorzTableSplitPointsExtractor.h"
#include "Finders/Tables/Structures/DashTableHorzSplitsHypothesesGenerator.h"
#include <algorithm>

namespace Folian {

namespace {

bool haveSameCuts(const Kst::CPointerArray<CTableSplitPoint>& a, const Kst::CPointerArray<CTableSplitPoint>& b) {
    return std::equal(
        a.begin(), a.end(), b.begin(), b.end(), [](const CTableSplitPoint* first, const CTableSplitPoint* second) {
            return DoSplitPointsCoincide(first->GetSplitPoint(), second->GetSplitPoint());
        });
}

bool areSame(const CTableStructure& a, const CTableStructure& b) {
    return a.GetCells().GetCellsCount() == b.GetCells().GetCellsCount() &&
        haveSameCuts(a.GetGrid().GetVertSplits(), b.GetGrid().GetVertSplits()) &&
        haveSameCuts(a.GetGrid().GetHorzSplits(), b.GetGrid().GetHorzSplits());
}

template <class T, class TPredicate>
void addUnlessKnown(const T& element, const TPredicate& isSame, Kst::CArray<T>& elements) {
    if (std::ranges::none_of(elements, [&](const T& known) { return isSame(known, element); }))
        elements.Add(element);
}

// Guesses in different ways which of the candidates divide the rows of the body.
CDashTableHorzSplitsHypothesesGenerator::CHypotheses findRowSets(
    const CTableStructuresGeneratorsCommonParams& params, const CSplitPoints& candidates, int bodyTop) {
    CSplitPoints bodyCandidates;
    for (const Kst::CPtr<CSplitPoint>& candidate : candidates) {
        if (candidate->GetTop() > bodyTop)
            bodyCandidates.Add(candidate);
    }
    CDashTableHorzSplitsHypothesesGenerator::CHypotheses hypotheses;
    CDashTableHorzSplitsHypothesesGenerator(params).GenerateForDashedModel(bodyCandidates, hypotheses);
    CDashTableHorzSplitsHypothesesGenerator::CHypotheses rowSets;
    for (const CSplitPoints& hypothesis : hypotheses) {
        addUnlessKnown(
            hypothesis,
            [](const CSplitPoints& a, const CSplitPoints& b) {
                return std::equal(a.begin(), a.end(), b.begin(), b.end());
            },
            rowSets);
    }
    return rowSets;
}

}

void CDashedTableStructuresGenerator::Generate(CTableStructures& structures) const {
    if (params.AnalysisLevel == 0)
        return;
    const CFilteredTableCuts cuts = FilterTableCuts(params);
    const CSplitPoints& rows = cuts.Rows;
    CSplitPoints columns = cuts.Columns;
    CSplitPoints columnBorders = columns;
    for (const Kst::CPtr<CSplitPoint>& border : {cuts.Borders.Left, cuts.Borders.Right}) {
        if (border != nullptr)
            columnBorders.Add(border);
    }
    if (!IsDashTable(columnBorders, params))
        return;

    CSplitPoints candidates;
    findRowCandidates(candidates);
    Kst::CArray<CTableHeaderStructureHypothesis> hypotheses;
    FindTableHeaders(params, rows, columns, hypotheses);
    Kst::CArray<Kst::CPtr<CTableHeaderStructure>> headers;
    if (!hypotheses.IsEmpty())
        headers.Add(hypotheses.First().Structure);
    headers.Add(new CTableHeaderStructure());
    NormalizeTableCuts(columns, params.LineHeight);
    if (columns.IsEmpty())
        return;

    CTableStructures proposals;
    for (const Kst::CPtr<CTableHeaderStructure>& header : headers) {
        const int headerRowsCount = std::min(header->GetDepth(), rows.Size());
        CSplitPoints headerRows;
        for (int i = 0; i < headerRowsCount; i++)
            headerRows.Add(rows[i]);
        const int bodyTop = headerRowsCount == 0 ? -1 : headerRows.Last()->GetBottom() + 1;
        for (const CSplitPoints& rowSet : findRowSets(params, candidates, bodyTop)) {
            CSplitPoints bodyRows;
            if (headerRowsCount > 0 && cuts.Borders.Top != nullptr)
                bodyRows.Add(cuts.Borders.Top);
            bodyRows.Append(rowSet);
            const Kst::CPtr<CTableStructure> structure =
                createStructure(*header, cuts.Borders, headerRows, bodyRows, columns);
            if (structure != nullptr)
                addUnlessKnown(
                    structure,
                    [](const Kst::CPtr<CTableStructure>& a, const Kst::CPtr<CTableStructure>& b) {
                        return areSame(*a, *b);
                    },
                    proposals);
        }
    }
    structures.Append(proposals);
}

// Finds cuts between rows by all separators, also those that the analysis took for text.
void CDashedTableStructuresGenerator::findRowCandidates(CSplitPoints& splitPoints) const {
    IExtractedObjects* const extractedObjects = params.PageObjects->GetExtractedObjects();
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(*extractedObjects, params.Rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CHorzTableSplitPointsExtractor extractor(params.Rect, extractedObjects, params.Lines.Ptr(), separators,
        params.LineHeight, params.AnalysisLevel, params.IsDigitalPage());
    extractor.ExtendFlatObjects = true;
    extractor.Extract(splitPoints);
}

Kst::CPtr<CTableStructure> CDashedTableStructuresGenerator::createStructure(const CTableHeaderStructure& header,
    const CTableSplitPointsFilter::CBorders& borders, const CSplitPoints& headerRows, const CSplitPoints& bodyRows,
    const CSplitPoints& columns) const {
    CSplitPoints filteredRows;
    CSplitPoints noColumns;
    CTableSplitPointsFilter::CBorders ownBorders =
        MakeSplitPointsFilter(params).FilterSplitPointsAndBorders(bodyRows, CSplitPoints(), filteredRows, noColumns);
    ownBorders.Left = borders.Left;
    ownBorders.Right = borders.Right;
    CSplitPoints rows = headerRows;
    rows.Append(filteredRows);
    if (rows.IsEmpty())
        return nullptr;
    const Kst::CPtr<CTableStructure> structure =
        MakeTableStructure(params, TSM_DashedTableModel, ownBorders, rows, columns);
    structure->SetHeader(header.GetModel(), 0, headerRows.Size(), 0, 0);
    CTableCellsMergerByExistingStructure(header, *structure).Merge();
    CCommonTextTableCellsMerger(*structure, params.IsDigitalPage()).Merge();
    CEmptyTableCellsMerger(*structure).Merge();
    CByWhiteGapTableCellsSplitter(*structure).Split();
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    return structure;
}

}
