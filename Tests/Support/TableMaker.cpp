#include "TableMaker.h"

namespace Support {

using namespace Folian;

CLineFragment* CTableMaker::AddText(const CSRect& textRect) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(textRect);
    word->SetQuality(CQuality::BestQuality);
    word->SetSecondQuality(CQuality::WorstQuality);
    const Kst::CPtr<CLineFragment> line = new CLineFragment(word.Ptr());
    lines->AddObject(line.Ptr());
    return line.Ptr();
}

Kst::CPtr<CSplitPoint> CTableMaker::MakeSplitPoint(bool isVertical, int position) const {
    const CSRect splitRect = isVertical ? CSRect(position - 1, rect.Top, position + 1, rect.Bottom)
                                        : CSRect(rect.Left, position - 1, rect.Right, position + 1);
    return new CSplitPoint(isVertical, splitRect, Kind);
}

Kst::CPtr<CTableStructure> CTableMaker::Make(const std::vector<int>& columns, const std::vector<int>& rows) const {
    const auto makeSplitPoints = [this](bool isVertical, const std::vector<int>& positions) {
        Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
        for (const int position : positions)
            splitPoints.Add(MakeSplitPoint(isVertical, position));
        return splitPoints;
    };
    const auto makeBorder = [this](bool isVertical, int position) {
        return HasBorders ? MakeSplitPoint(isVertical, position) : nullptr;
    };
    const Kst::CPtr<CTableStructure> table =
        new CTableStructure(rect, TextHeight, TSM_GeneralModel, lines, nullptr, {}, {}, 300);
    table->SetGrid(Kst::CPtrOwner<CTableGridStructure>(new CTableGridStructure(makeBorder(true, rect.Left).Ptr(),
        makeBorder(false, rect.Top).Ptr(), makeBorder(true, rect.Right).Ptr(), makeBorder(false, rect.Bottom).Ptr(),
        makeSplitPoints(false, rows), makeSplitPoints(true, columns))));
    table->UpdateGrid();
    return table;
}

CTableCell& GetCellAt(CTableStructure& table, int x, int y) {
    CTableCellsStructure& cells = table.GetCellsForChange();
    CTableCell* cell = cells.GetFirstCell();
    while (cell != nullptr && !cell->GetRect().IncludesRect({x, y, x + 1, y + 1}))
        cell = cells.GetNextCell(*cell);
    Kst::Check(cell != nullptr);
    return *cell;
}

}
