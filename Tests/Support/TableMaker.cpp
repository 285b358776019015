#include "TableMaker.h"

#include <algorithm>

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

Kst::CPtr<CSplitPoint> CTableMaker::MakePartialSplitPoint(bool isVertical, int position, int from, int to) const {
    const auto makePart = [&](int begin, int end, unsigned kind) {
        return CSplitPointPart{isVertical ? CSRect(position - 1, begin, position + 1, end)
                                          : CSRect(begin, position - 1, end, position + 1),
            kind};
    };
    const int begin = isVertical ? rect.Top : rect.Left;
    const int end = isVertical ? rect.Bottom : rect.Right;
    Kst::CArray<CSplitPointPart> parts;
    if (begin < from)
        parts.Add(makePart(begin, from, SPK_WhiteGap));
    parts.Add(makePart(from, to, Kind));
    if (to < end)
        parts.Add(makePart(to, end, SPK_WhiteGap));
    return new CSplitPoint(isVertical, parts);
}

Kst::CPtr<CTableStructure> CTableMaker::Make(const std::vector<int>& columns, const std::vector<int>& rows) const {
    const auto makeSplitPoints = [this](bool isVertical, const std::vector<int>& positions) {
        Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
        for (const int position : positions)
            splitPoints.Add(MakeSplitPoint(isVertical, position));
        return splitPoints;
    };
    return MakeFromSplits(makeSplitPoints(true, columns), makeSplitPoints(false, rows));
}

Kst::CPtr<CTableStructure> CTableMaker::MakeFromSplits(
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& columns, const Kst::CArray<Kst::CPtr<CSplitPoint>>& rows) const {
    const auto makeBorder = [this](bool isVertical, int position) {
        return HasBorders ? MakeSplitPoint(isVertical, position) : nullptr;
    };
    const Kst::CPtr<CTableStructure> table = new CTableStructure(rect, TextHeight, Model, lines, nullptr, {}, {}, 300);
    table->SetGrid(Kst::CPtrOwner<CTableGridStructure>(
        new CTableGridStructure(makeBorder(true, rect.Left).Ptr(), makeBorder(false, rect.Top).Ptr(),
            makeBorder(true, rect.Right).Ptr(), makeBorder(false, rect.Bottom).Ptr(), rows, columns)));
    table->UpdateGrid();
    return table;
}

std::vector<CSRect> GetCellRects(const CTableStructure& table) {
    std::vector<CSRect> rects;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        rects.push_back(cell->GetRect());
    std::sort(rects.begin(), rects.end(),
        [](const CSRect& a, const CSRect& b) { return a.Top != b.Top ? a.Top < b.Top : a.Left < b.Left; });
    return rects;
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
