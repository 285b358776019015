#pragma once

#include "Objects/Tables/TableStructure.h"

#include <vector>

namespace Support {

// Makes a table in a few lines:
//
//     // Two rows and two columns between rules, one word.
//     Support::CTableMaker maker({0, 0, 200, 100});
//     maker.AddText({10, 10, 60, 30});
//     const Kst::CPtr<Folian::CTableStructure> table = maker.Make({100}, {50});
class CTableMaker {
public:
    explicit CTableMaker(const CSRect& rect) : rect(rect), lines(new Folian::CLineFragments) {}

    unsigned Kind = Folian::SPK_BlackSeparator; // of all splits
    bool HasBorders = true;
    Folian::TTableStructureModel Model = Folian::TSM_GeneralModel;
    int TextHeight = 20;

    // A line of one surely recognized word, which is all kernel.
    Folian::CLineFragment* AddText(const CSRect& textRect);

    // A cut through the whole table, two pixels thick, at x for a vertical one.
    Kst::CPtr<Folian::CSplitPoint> MakeSplitPoint(bool isVertical, int position) const;
    // One that has parts of the kind in this interval only, and is white beyond.
    Kst::CPtr<Folian::CSplitPoint> MakePartialSplitPoint(bool isVertical, int position, int from, int to) const;
    Kst::CPtr<Folian::CTableStructure> Make(const std::vector<int>& columns, const std::vector<int>& rows) const;
    Kst::CPtr<Folian::CTableStructure> MakeFromSplits(const Kst::CArray<Kst::CPtr<Folian::CSplitPoint>>& columns,
        const Kst::CArray<Kst::CPtr<Folian::CSplitPoint>>& rows) const;

private:
    const CSRect rect;
    const Kst::CPtr<Folian::CLineFragments> lines;
};

// The rectangles of the cells, by top, then left.
std::vector<CSRect> GetCellRects(const Folian::CTableStructure& table);

// The cell at a point of the page.
Folian::CTableCell& GetCellAt(Folian::CTableStructure& table, int x, int y);

}
