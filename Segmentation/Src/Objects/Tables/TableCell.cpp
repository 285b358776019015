/*
 * Keeps the lines of a table cell with the rectangles they take up, and sums them up as rows on
 * request. Adding or taking lines updates the rectangles and drops both summaries, which are
 * computed anew when next asked for. A consistency check ties lines, rectangles and cell together.
 */
#include "Objects/Tables/TableCell.h"

#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LineFragment.h>

namespace Folian {

namespace {

// Projects the lines on both axes and merges what overlaps. Lines over 10 to 20, 12 to 22 and 30
// to 40 vertically give the rows 10 to 22 and 30 to 40, with heights 12 and 10 and a distance of
// 8. The caller owns the result.
CTableCellLinesInfo* calculateLinesInfo(const Kst::CArray<CLineFragment*>& lines, bool byKernels) {
    Kst::CFastArray<CShortInterval, 16> rows;
    Kst::CFastArray<CShortInterval, 16> columns;
    for (const CLineFragment* line : lines) {
        const CSRect kernel = byKernels ? line->CalculateRoughKernelRect() : CSRect();
        // A line without a kernel still counts, by its whole rectangle.
        const CSRect& rect = kernel.IsEmpty() ? line->GetRect() : kernel;
        rows.Add({rect.Top, rect.Bottom});
        columns.Add({rect.Left, rect.Right});
    }
    MergeIntervals(rows, 0);
    MergeIntervals(columns, 0);

    Kst::CFastArray<int, 16> heights;
    Kst::CFastArray<int, 16> distances;
    for (int i = 0; i < rows.Size(); i++) {
        heights.Add(rows[i].Length());
        if (i > 0)
            distances.Add(rows[i].Begin - rows[i - 1].End);
    }

    auto* const info = new CTableCellLinesInfo;
    info->LinesCount = rows.Size();
    double mean = 0;
    if (!heights.IsEmpty()) {
        info->MedianLineHeight = CalculateMedian(heights);
        CalculateMeanAndDeviation(heights, mean, info->LineHeightDeviation);
    }
    if (!distances.IsEmpty()) {
        info->MedianInterlineDistance = CalculateMedian(distances);
        CalculateMeanAndDeviation(distances, mean, info->InterlineDistanceDeviation);
    }
    for (int i = 1; i < columns.Size(); i++)
        info->MaxHorizontalGap = std::max(info->MaxHorizontalGap, columns[i].Begin - columns[i - 1].End);
    return info;
}

bool isSide(TTableCellSide side) {
    return side >= TCS_Left && side <= TCS_Bottom;
}

}

TTableCellSide GetOppositeSide(TTableCellSide side) {
    Kst::Check(isSide(side));
    // Relies on the order of the enum: left 0 becomes right 2, bottom 3 becomes 5 % 4 = 1, top.
    // The check is needed because TCS_Unknown, -1, would come out as top.
    return static_cast<TTableCellSide>((side + 2) % 4);
}

void CTableCell::AddLine(CLineFragment* line) {
    if (lines.Find(line) >= 0)
        return;
    lines.Add(line);
    linesRect.UnionRect(line->GetRect());
    kernelRect.UnionRect(line->CalculateRoughKernelRect());
    forgetLinesInfo();
}

// Replaces what `out` held. The content rectangle stays as it was.
void CTableCell::TakeLines(Kst::CArray<CLineFragment*>& out) {
    out = std::move(lines);
    linesRect = CSRect();
    kernelRect = CSRect();
    forgetLinesInfo();
}

// The summaries are kept, as the set of lines does not change.
void CTableCell::SortLinesByLeft() {
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return a->GetLeft() < b->GetLeft(); });
}

void CTableCell::SetContentRect(const CSRect& rect) {
    contentRect = rect;
    Kst::Check(IsConsistent());
}

// The reference holds only until lines are next added or taken.
const CTableCellLinesInfo& CTableCell::GetLinesInfo() const {
    if (linesInfo == nullptr)
        linesInfo.Reset(calculateLinesInfo(lines, false));
    return *linesInfo;
}

const CTableCellLinesInfo& CTableCell::GetKernelLinesInfo() const {
    if (kernelLinesInfo == nullptr)
        kernelLinesInfo.Reset(calculateLinesInfo(lines, true));
    return *kernelLinesInfo;
}

// A line may stick out of the cell as long as it intersects it. A cell without lines passes.
bool CTableCell::IsConsistent() const {
    return std::ranges::all_of(lines, [this](const CLineFragment* line) {
        const CSRect kernel = line->CalculateRoughKernelRect();
        return line->GetRect().Intersects(GetRect()) && linesRect.IncludesRect(line->GetRect()) &&
            (kernel.IsEmpty() || kernelRect.IncludesRect(kernel));
    });
}

bool CTableCell::IsEqual(const CTableCell& other) const {
    Kst::Check(IsConsistent() && other.IsConsistent());
    // Lines are compared by pointer, in any order. Equal sizes and one-way lookup suffice because
    // AddLine admits no duplicates.
    return GetRect() == other.GetRect() && contentRect == other.contentRect && linesRect == other.linesRect &&
        kernelRect == other.kernelRect && lines.Size() == other.lines.Size() &&
        std::ranges::all_of(lines, [&](CLineFragment* line) { return other.lines.Find(line) >= 0; });
}

void CTableCell::forgetLinesInfo() {
    linesInfo.Reset();
    kernelLinesInfo.Reset();
}

}
