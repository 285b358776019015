/*
 * Handles tables whose topmost row only numbers the columns. GenerateHeadersWithRowOfColumnNumbers
 * checks that row, runs the general header generator on the table without it, and then puts the
 * row back on top of each header found. The rows of the found headers are counted from below the
 * removed row, so addRowOfColumnNumbers has to renumber them.
 */
#include "Finders/Tables/Headers/RowOfColumnNumbers.h"

#include "Finders/Tables/TableHeaderStructuresGenerator.h"
#include <algorithm>
#include <LanguageKind.h>

namespace Folian {

namespace {

constexpr int MinVertSplitPointsCount = 4;

// Whether the first row has nothing but short words, of which few are letters.
bool isRowOfColumnNumbers(const CTableHeaderAnalysisCommonParams& params) {
    const CQuality maxQuality = HasIntricateLetters(params.PageInfo->GetLanguageKind()) ? 512 : 1020;
    auto lines = params.Lines->FindInRect<CLineFragment>(
        CSRect(params.Rect.Left, params.Rect.Top, params.Rect.Right, params.HorzSplitPoints.First()->GetPosition()));
    return std::ranges::all_of(lines, [maxQuality](const CLineFragment* line) {
        return line->GetWordFragments().Size() <= 1 && 2 * line->GetRect().Width() <= 5 * line->GetRect().Height() &&
            line->GetTextQuality() <= maxQuality;
    });
}

Kst::CPtr<CTableHeaderStructure> addRowOfColumnNumbers(
    const CTableHeaderAnalysisCommonParams& params, const CTableWordsGrid& words, const CTableHeaderStructure& header) {
    const int lastColumn = params.VertSplitPoints.Size();
    Kst::CArray<CTableHeaderCell> cells;
    int first = 0;
    for (int column = 0; column <= lastColumn; column++) {
        // A cut that the header hides doesn't part the numbers either. With 4 cuts of which cut 1
        // is hidden, the cells cover columns 0, 1 to 2, 3 and 4.
        if (column < lastColumn && header.IsSplitPointHidden(params.VertSplitPoints[column].Ptr()))
            continue;
        const CGridRange range = {0, 0, first, column};
        cells.Add({words.GetRangeRect(range), range});
        first = column + 1;
    }
    const int numbersCount = cells.Size();
    // GetCells appends, so the cells from numbersCount on are those of the header and only they
    // move down a row.
    header.GetCells(cells);
    for (int i = numbersCount; i < cells.Size(); i++) {
        cells[i].Range.FirstRow++;
        cells[i].Range.LastRow++;
    }
    return new CTableHeaderStructure(
        THM_WithRowOfColumnNumbers, TCS_Top, header.GetDepth() + 1, cells, params.VertSplitPoints);
}

}

void GenerateHeadersWithRowOfColumnNumbers(const CTableHeaderAnalysisCommonParams& params, const CTableWordsGrid& words,
    Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures) {
    if (params.VertSplitPoints.Size() < MinVertSplitPointsCount ||
        !IsExplicitAcrossAllColumns(params, *params.HorzSplitPoints.First()) || !isRowOfColumnNumbers(params))
        return;
    CTableHeaderAnalysisCommonParams restParams = params;
    restParams.Rect.Top = static_cast<short>(params.HorzSplitPoints.First()->GetPosition());
    // The first cut is now the upper edge of the table. Left in the list, it would shift the row
    // numbers of the nested search by one.
    restParams.HorzSplitPoints.DeleteAt(0);
    CTableHeaderStructuresGenerator generator(restParams);
    // Only the dendritic model is asked for, so no second row of numbers is sought below this one.
    generator.Models = 1u << THM_Dendritic;
    Kst::CArray<CTableHeaderStructureHypothesis> headers;
    generator.Generate(headers);
    for (const CTableHeaderStructureHypothesis& header : headers)
        structures.Add(addRowOfColumnNumbers(params, words, *header.Structure));
}

}
