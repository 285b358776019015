#include "Finders/Tables/Structures/TableRunOnTexts.h"

#include "Finders/Tables/Quality/ComparisonTools.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MinAlignedTexts = 2;

// Where the texts behind the cut begin, if most begin at one place; else -1.
int findBegin(const CTableStructure& structure, const CTableSplitPoint& split, int tolerance) {
    if ((split.GetSplitPoint().GetPartKinds() & ExplicitKinds) != 0)
        return -1;
    Kst::CFastArray<int, 64> begins;
    ForEachCell(structure, [&](const CTableCell& cell) {
        if (CTableCellsStructure::GetBorderSplit(cell, TCS_Left) == &split && !cell.GetLines().IsEmpty())
            begins.Add(cell.GetLinesRect().Left);
    });
    if (begins.IsEmpty())
        return -1;
    const int first = *std::ranges::min_element(begins);
    const auto count = std::ranges::count_if(begins, [=](int begin) { return begin - first <= tolerance; });
    return count >= MinAlignedTexts && 2 * count > begins.Size() ? first : -1;
}

struct CPlacedWord {
    CSRect Rect;
    int Line; // of the cell
};

using CTextRow = Kst::CArray<CPlacedWord>;

// Each from left to right. None where text is vertical.
Kst::CArray<CTextRow> findTextRows(const CTableCell& cell) {
    Kst::CArray<CTextRow> rows;
    for (int i = 0; i < cell.GetLines().Size(); i++) {
        const CLineFragment& line = *cell.GetLines()[i];
        if (line.IsVertical())
            return {};
        if (line.GetWordFragments().IsEmpty())
            continue;
        CTextRow* row = std::ranges::find_if(
            rows, [&](const CTextRow& other) { return OverlapVertically(line.GetRect(), other.First().Rect); });
        if (row == rows.end()) {
            rows.Add({});
            row = &rows.Last();
        }
        for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
            row->Add({word->GetRect(), i});
    }
    for (CTextRow& row : rows)
        row.QuickSort([](const CPlacedWord& a, const CPlacedWord& b) { return a.Rect.Left < b.Rect.Left; });
    return rows;
}

}

Kst::CArray<CRunOnText> FindRunOnTexts(const CTableStructure& structure, CSplitPoints& columns) {
    const int tolerance = std::max(structure.GetTextHeight() / 10, 2);
    const int wordSpace = structure.GetWordSpacingInPuncts();
    const auto isWordSpace = [=](int space) { return 4 * space >= 3 * wordSpace && 4 * space <= 5 * wordSpace; };
    const Kst::CPointerArray<CTableSplitPoint>& splits = structure.GetGrid().GetVertSplits();
    Kst::CArray<int> begins;
    Kst::CArray<int> ends; // of the run-on texts before a cut
    for (const CTableSplitPoint* split : splits) {
        begins.Add(findBegin(structure, *split, tolerance));
        ends.Add(INT_MIN);
    }
    Kst::CArray<CRunOnText> texts;
    ForEachCell(structure, [&](const CTableCell& cell) {
        const Kst::CArray<CTextRow> rows = findTextRows(cell);
        Kst::CArray<CRunOnText> cellTexts;
        for (const CLineFragment* line : cell.GetLines())
            cellTexts.Add({&cell, line, {}});
        Kst::CFastArray<int, 16> newEnds = ends;
        bool isAnyParted = false;
        for (int i = 0; i < splits.Size(); i++) {
            if (splits[i]->GetPosition() <= cell.GetLeft() || splits[i]->GetPosition() >= cell.GetRight())
                continue;
            bool isParted = false;
            for (const CTextRow& words : rows) {
                const bool isAtOneSide =
                    words.First().Rect.Left >= begins[i] - tolerance || words.Last().Rect.Right < begins[i];
                if (begins[i] != -1 && rows.Size() > 1 && isAtOneSide)
                    continue;
                int next = 1;
                while (next < words.Size() && std::abs(words[next].Rect.Left - begins[i]) > tolerance)
                    next++;
                if (begins[i] == -1 || next >= words.Size())
                    return;
                const int space = words[next].Rect.Left - words[next - 1].Rect.Right;
                const bool isTitle = cell.GetTop() == structure.GetTop();
                if (space < 1 || words[next - 1].Rect.Right >= begins[i] || (isWordSpace(space) && !isTitle))
                    return;
                if (words[next].Line == words[next - 1].Line)
                    cellTexts[words[next].Line].Begins.Add(words[next].Rect.Left);
                newEnds[i] = std::max<int>(newEnds[i], words[next - 1].Rect.Right);
                isParted = true;
            }
            if (!isParted)
                return;
            isAnyParted = true;
        }
        if (!isAnyParted)
            return;
        texts.Append(cellTexts);
        ends = newEnds;
    });
    columns.DeleteAll();
    for (int i = 0; i < splits.Size(); i++) {
        CSRect gap = splits[i]->GetSplitPoint().GetRect();
        if (ends[i] >= splits[i]->GetPosition()) {
            gap.Left = ends[i];
            gap.Right = begins[i];
            columns.Add(MakeWhiteSplitPoint(true, gap));
        } else {
            columns.Add(&splits[i]->GetSplitPoint());
        }
    }
    return texts;
}

}
