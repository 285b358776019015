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
    int TextHeight = 20;

    // A line of one surely recognized word, which is all kernel.
    Folian::CLineFragment* AddText(const CSRect& textRect);

    // A cut through the whole table, two pixels thick, at x for a vertical one.
    Kst::CPtr<Folian::CSplitPoint> MakeSplitPoint(bool isVertical, int position) const;
    Kst::CPtr<Folian::CTableStructure> Make(const std::vector<int>& columns, const std::vector<int>& rows) const;

private:
    const CSRect rect;
    const Kst::CPtr<Folian::CLineFragments> lines;
};

// The cell at a point of the page.
Folian::CTableCell& GetCellAt(Folian::CTableStructure& table, int x, int y);

}
