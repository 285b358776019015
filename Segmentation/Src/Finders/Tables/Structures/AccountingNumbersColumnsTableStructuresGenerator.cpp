/*
 * Looks for amounts in the table, finds the column cuts anew and drops those that run through the
 * amounts. If none is dropped, it proposes nothing. Otherwise the remaining cuts are filtered into
 * rows and columns, and structures are made from them once for each header found and once without
 * a header. Each proposal takes its own choice of columns, and its rows must pass as single-line
 * rows.
 */
#include "Finders/Tables/Structures/AccountingNumbersColumnsTableStructuresGenerator.h"

#include "Finders/Tables/Structures/SingleLineTableStructuresGenerator.h"
#include "Finders/Tables/Structures/TableColumnCuts.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include "Finders/Tables/VertTableSplitPointsExtractor.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <Rounding.h>

namespace Folian {

namespace {

// The weight of an amount of full quality in the integer profile of removeCutsThroughNumbers; half
// the quality gives 5.
constexpr int BestNumberWeight = 10;

}

void CAccountingNumbersColumnsTableStructuresGenerator::Generate(CTableStructures& structures) const {
    if (params.AnalysisLevel == 0 || params.Recognizer == nullptr || !params.Recognizer->IsAvailable() ||
        params.LineHeight == -1)
        return;
    Kst::CArray<CAccountingNumberHypothesis> numbers;
    CAccountingNumbersHypothesesFinder(
        params.Rect, params.Lines.Ptr(), params.PageObjects.Ptr(), params.Recognizer.Ptr())
        .Find(numbers);
    if (numbers.IsEmpty())
        return;
    // A copy, because the shared parameters are const and only the vertical cuts are to be
    // replaced. Filtering must work on this copy to see the new cuts.
    CTableStructuresGeneratorsCommonParams ownParams = params;
    findColumnCuts(ownParams.VertSplitPoints);
    if (!removeCutsThroughNumbers(numbers, ownParams.VertSplitPoints))
        return;
    const CFilteredTableCuts cuts = FilterTableCuts(ownParams);
    Kst::CArray<CTableHeaderStructureHypothesis> headers;
    FindTableHeaders(params, cuts.Rows, cuts.Columns, headers);
    for (const CTableHeaderStructureHypothesis& header : headers)
        generateWithHeader(cuts, *header.Structure, structures);
    // Runs even when headers were found, so the variant without one competes with them.
    generateWithoutHeader(cuts, structures);
}

void CAccountingNumbersColumnsTableStructuresGenerator::findColumnCuts(CSplitPoints& splitPoints) const {
    IExtractedObjects& extractedObjects = *params.PageObjects->GetExtractedObjects();
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(
        extractedObjects, params.Rect, {SK_Black, SK_Dotted, SK_Gradient, SK_White}, separators);
    Kst::CArray<CTableColumnInfo> columns;
    CTableHypothesesFinder::BuildTableColumns(&extractedObjects, params.PageObjects->GetPageInfo()->GetLanguageKind(),
        *params.Lines, false, params.IsDigitalPage(), columns);
    CVertTableSplitPointsExtractor extractor(params.Rect, params.PageObjects.Ptr(), params.Lines.Ptr(), separators,
        params.LineHeight, params.WordHeight, columns);
    // Has to be set before Extract, which does the work.
    extractor.MergePeaksByColumns = false;
    extractor.Extract(splitPoints);
}

// Sums the weights of the amounts over each column of pixels and removes the cuts where the sum is
// high. Answers whether a cut was removed.
bool CAccountingNumbersColumnsTableStructuresGenerator::removeCutsThroughNumbers(
    const Kst::CArray<CAccountingNumberHypothesis>& numbers, CSplitPoints& splitPoints) const {
    const int width = params.Rect.Width();
    Kst::CArray<int> profile;
    profile.SetSize(width + 1);
    for (const CAccountingNumberHypothesis& number : numbers) {
        const CSRect rect = number.GetUnitedRect();
        const int weight = DivideRounded(BestNumberWeight * number.Quality.GetValue(), 1024);
        // Amounts are clamped to the table. The profile has width + 1 elements, so one that ends
        // at the right edge can still be closed.
        profile[std::max(rect.Left - params.Rect.Left, 0)] += weight;
        profile[std::min(rect.Right - params.Rect.Left, width)] -= weight;
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    // A fifth of the peak, so that a few stray amounts do not cost a cut. With ten amounts of full
    // quality above each other the peak is 100 and the threshold 20: a cut through two of them
    // stays, one through three goes.
    const int threshold = DivideRounded(profile[FindMaxIndex(profile.GetPtr(), 0, width)], 5);
    const int count = splitPoints.Size();
    RemoveIf(splitPoints, [&](const Kst::CPtr<CSplitPoint>& splitPoint) {
        const int position = splitPoint->GetPosition() - params.Rect.Left;
        // Drawn cuts stay even inside amounts, and so do cuts outside the profile, which must not
        // be used as an index.
        return !splitPoint->IsDrawn() && position >= 0 && position < width && profile[position] > threshold;
    });
    return splitPoints.Size() < count;
}

void CAccountingNumbersColumnsTableStructuresGenerator::generateWithHeader(
    const CFilteredTableCuts& cuts, const CTableHeaderStructure& header, CTableStructures& structures) const {
    CSplitPoints rows;
    for (int i = 0; i < cuts.Rows.Size(); i++) {
        // The first cuts, as many as the header is deep, belong to the header and are kept even
        // when short; below them, short ones are dropped.
        if (i < header.GetDepth() || !IsShortHorzSplitPoint(*cuts.Rows[i], params.Rect))
            rows.Add(cuts.Rows[i]);
    }
    // With no more cuts than the header has, there is no row border left for the body.
    if (rows.Size() == header.GetDepth() ||
        !CSingleLineTableStructuresGenerator::AreSingleLineRows(params, rows, cuts.Borders, header.GetDepth()))
        return;
    const CSplitPoints columns = SelectColumnCutsOfHeader(cuts.Columns, header);
    addStructure(cuts, header, rows, columns, structures);
    // All the columns are tried as well, but only if the header left some out; otherwise the same
    // structure would be added twice.
    if (columns.Size() < cuts.Columns.Size())
        addStructure(cuts, header, rows, cuts.Columns, structures);
}

void CAccountingNumbersColumnsTableStructuresGenerator::generateWithoutHeader(
    const CFilteredTableCuts& cuts, CTableStructures& structures) const {
    CSplitPoints rows = cuts.Rows;
    // No cut belongs to a header here, so every short one goes.
    RemoveIf(rows, [this](const Kst::CPtr<CSplitPoint>& row) { return IsShortHorzSplitPoint(*row, params.Rect); });
    if (rows.IsEmpty() || !CSingleLineTableStructuresGenerator::AreSingleLineRows(params, rows, cuts.Borders, 0))
        return;
    const CTableHeaderStructure noHeader;
    if (!cuts.Columns.IsEmpty())
        addStructure(cuts, noHeader, rows, SelectUsualColumnCuts(cuts.Columns, params.Rect), structures);
    const bool isCjkPage = IsCjkLanguageKind(params.PageObjects->GetPageInfo()->GetLanguageKind());
    // Up to two more proposals beside the usual columns: one from drawn cuts and one from strong
    // ones. A choice that leaves no columns is skipped.
    for (const CSplitPoints& columns : {SelectDrawnColumnCuts(cuts.Columns, isCjkPage),
             SelectStrongColumnCuts(cuts.Columns, params.Rect, params.LineHeight, false)}) {
        if (!columns.IsEmpty())
            addStructure(cuts, noHeader, rows, columns, structures);
    }
}

void CAccountingNumbersColumnsTableStructuresGenerator::addStructure(const CFilteredTableCuts& cuts,
    const CTableHeaderStructure& header, const CSplitPoints& rows, const CSplitPoints& columns,
    CTableStructures& structures) const {
    const Kst::CPtr<CTableStructure> structure =
        MakeSingleLineTableStructure(params, TSM_AccountingNumbersColumnsModel, cuts.Borders, header, rows, columns);
    // The maker may answer null, and then nothing is proposed.
    if (structure != nullptr)
        structures.Add(structure);
}

}
