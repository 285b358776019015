#pragma once

#include "Finders/Tables/Headers/ColumnSplitOffsets.h"
#include "Finders/Tables/Headers/TableHeaderCellPenaltiesCalculator.h"
#include "Objects/Tables/TableHeaderStructure.h"

namespace Folian {

// Finds headers whose upper cells span several of the lower ones, as in a tree. It decides for one cut between columns
// after the other how far up it reaches, and follows the cheapest decisions first.
class CDendriticHeaderSearch {
public:
    // All must outlive the search.
    CDendriticHeaderSearch(const CTableHeaderAnalysisCommonParams& params, const CTableWordsGrid& words,
        const CTableGapsGrid& gaps, CTableHeaderCellPenaltiesCalculator& penaltiesCalculator)
        : params(params), words(words), gaps(gaps), penaltiesCalculator(penaltiesCalculator) {}

    void Generate(Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures) const; // appends

private:
    struct CNode {
        int RowsCount; // of the header
        Kst::CArray<int> Offsets; // of the first cuts
        Kst::CArray<CTableHeaderCell> Cells; // that are closed by these cuts
        int Penalty = 0; // of the decisions and the closed cells
        int StubHeadPenalty = 0;
        int OpenPartPenalty = 0; // what the other cells will cost at least

        int GetPenalty() const { return Penalty + StubHeadPenalty + OpenPartPenalty; }
    };
    class CQueue;

    const CTableHeaderAnalysisCommonParams& params;
    const CTableWordsGrid& words;
    const CTableGapsGrid& gaps;
    CTableHeaderCellPenaltiesCalculator& penaltiesCalculator;

    bool search(const CTableHeaderAnalysisCommonParams& searchParams,
        Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures) const;
    void closeCells(int column, CNode& node) const;
    void addCells(const CGridRange& range, CNode& node) const;
    void addCell(const CGridRange& range, CNode& node) const;
    void estimateOpenPart(CNode& node) const;
    CTableHeaderCell makeCell(const CGridRange& range) const { return {words.GetRangeRect(range), range}; }
};

}
