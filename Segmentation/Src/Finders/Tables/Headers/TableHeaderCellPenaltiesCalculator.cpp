/*
 * Rates header cells by the text, white space and rules in and around them. The public getters go
 * through a memory keyed by the rectangle of the cell: four of them share getQuality, which calls
 * the matching rate method once, while GetChildrenQuality also tells apart the lists of children.
 * The rate methods are const and read only the params and the word grid, so a remembered answer
 * holds as long as these two don't change.
 */
#include "Finders/Tables/Headers/TableHeaderCellPenaltiesCalculator.h"

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

int getCenterX(const CSRect& rect) {
    return (rect.Left + rect.Right) / 2;
}

}

CQuality CTableHeaderCellPenaltiesCalculator::GetTextQuality(const CTableHeaderCell& cell) {
    return getQuality(cell, A_Text, &CTableHeaderCellPenaltiesCalculator::rateText);
}
CQuality CTableHeaderCellPenaltiesCalculator::GetLowerBoundaryQuality(const CTableHeaderCell& cell) {
    return getQuality(cell, A_LowerBoundary, &CTableHeaderCellPenaltiesCalculator::rateLowerBoundary);
}
CQuality CTableHeaderCellPenaltiesCalculator::GetSpanQuality(const CTableHeaderCell& cell) {
    return getQuality(cell, A_Span, &CTableHeaderCellPenaltiesCalculator::rateSpan);
}
CQuality CTableHeaderCellPenaltiesCalculator::GetStubHeadQuality(const CTableHeaderCell& cell) {
    return getQuality(cell, A_StubHead, &CTableHeaderCellPenaltiesCalculator::rateStubHead);
}

// Adds an entry with undefined values on the first question about a rectangle and fills in each
// aspect when it is first asked for. The rate methods can't add to the map, so the pointer found
// before the call is still good after it.
CQuality CTableHeaderCellPenaltiesCalculator::getQuality(const CTableHeaderCell& cell, TAspect aspect, CRate rate) {
    CQualities* known = qualities.Find(cell.Rect);
    if (known == nullptr) {
        qualities.Add(cell.Rect, CQualities());
        known = qualities.Find(cell.Rect);
    }
    CQuality& quality = known->Values[aspect];
    if (!quality.IsDefined())
        quality = (this->*rate)(cell);
    return quality;
}

CQuality CTableHeaderCellPenaltiesCalculator::GetChildrenQuality(const CTableHeaderCell& cell, const CCells& children) {
    Kst::CArray<CChildrenQuality>* known = childrenQualities.Find(cell.Rect);
    if (known == nullptr) {
        childrenQualities.Add(cell.Rect, {});
        known = childrenQualities.Find(cell.Rect);
    }
    // One cell can be tried with several sets of children. An entry matches only if the ranges are
    // the same ones in the same order.
    for (const CChildrenQuality& entry : *known) {
        if (std::equal(entry.Children.begin(), entry.Children.end(), children.begin(), children.end(),
                [](const CGridRange& range, const CTableHeaderCell& child) { return range == child.Range; }))
            return entry.Quality;
    }
    CChildrenQuality entry = {cell.Rect, {}, rateChildren(cell, children)};
    for (const CTableHeaderCell& child : children)
        entry.Children.Add(child.Range);
    known->Add(entry);
    return entry.Quality;
}

CQuality CTableHeaderCellPenaltiesCalculator::rateText(const CTableHeaderCell& cell) const {
    // Text of a third of a square line height counts as full. At a line height of 30 that is 300,
    // which one word of 20 by 15 reaches, and the loop stops there.
    const int enough = params.LineHeight * params.LineHeight / 3;
    long long area = 0;
    for (auto it = words.GetObjects(cell.Range); it.GetCurrent() != nullptr && area < enough; it.Advance()) {
        const CSRect& word = it.GetCurrent()->GetRect();
        const CSRect common = IntersectRects(word, cell.Rect);
        // A word counts only if at least half of its width and half of its height lie in the cell,
        // so neighbours that merely reach in add nothing.
        if (2 * common.Width() >= word.Width() && 2 * common.Height() >= word.Height())
            area += common.Area();
    }
    return RisingQuality(static_cast<int>(std::min<long long>(area, enough)), {0, enough});
}

// Rates the lower border of a cell: the text stands in the middle, or something parts it from what lies below.
CQuality CTableHeaderCellPenaltiesCalculator::rateLowerBoundary(const CTableHeaderCell& cell) const {
    const CSRect text = GetTextBox(cell.Range, words);
    if (text.IsEmpty())
        return CQuality::BestQuality;
    const int leftMargin = std::max(text.Left - cell.Rect.Left, 0);
    const int rightMargin = std::max(cell.Rect.Right - text.Right, 0);
    // Only text shifted to the right is doubted. The line height on both sides tempers small
    // margins and keeps the divisor above zero. With a line height of 30, margins of 15 and 0 give
    // 45/30 and are still fine; 60 and 0 give 90/30, and then only the separation below can help.
    const Kst::rational shift(leftMargin + params.LineHeight, rightMargin + params.LineHeight);
    return rateSeparationBelow(cell) | FallingQuality(shift, {{3, 2}, 3});
}

CQuality CTableHeaderCellPenaltiesCalculator::rateSeparationBelow(const CTableHeaderCell& cell) const {
    const CSplitPoint* const border = cell.GetSplitPointBelow(params.HorzSplitPoints);
    // Without a cut below nothing can part the cell, and an empty rectangle would leave the ramp
    // over its width without length.
    if (border == nullptr || cell.Rect.IsEmpty())
        return CQuality::WorstQuality;
    const int drawnLength =
        GetSplitPointLengthByKindsInInterval(*border, ExplicitKinds, {cell.Rect.Left, cell.Rect.Right});
    // Either sign is enough: a gap of up to three line heights, or a rule along the width of the
    // cell.
    return RisingQuality(border->GetRect().Height(), {params.LineHeight, 3 * params.LineHeight}) |
        RisingQuality(drawnLength, {0, cell.Rect.Width()});
}

// Rates whether the cell rightly spans its columns: no wide gap in the text lies at a cut through it.
CQuality CTableHeaderCellPenaltiesCalculator::rateSpan(const CTableHeaderCell& cell) const {
    if (cell.Range.FirstColumn == cell.Range.LastColumn)
        return CQuality::BestQuality;
    auto lines = params.Lines->FindInRect<CLineFragment>(cell.Rect);
    Kst::CFastArray<CShortInterval, 64> gaps;
    CollectHorzWhiteIntervals(lines, true, gaps);
    // A word height of -1 means that it isn't known.
    const int unit = params.IsDigitalPage && params.WordHeight != -1 ? params.WordHeight : params.LineHeight;
    CQuality best = CQuality::WorstQuality;
    // Cut i lies between columns i and i + 1, so these are the cuts inside the cell. The strongest
    // gap at one of them decides, and the answer is its opposite: a single wide gap is enough to
    // speak against the span.
    for (int column = cell.Range.FirstColumn; column < cell.Range.LastColumn; column++) {
        const CSplitPoint& splitPoint = *params.VertSplitPoints[column];
        for (const CShortInterval& gap : gaps) {
            if (gap.Begin < splitPoint.GetRight() && splitPoint.GetLeft() < gap.End)
                best = std::max(
                    best, GetTentCoverage(splitPoint, gap, unit) * RisingQuality(gap.Length(), {unit, 3 * unit}));
        }
    }
    return GetOppositeQuality(best);
}

CQuality CTableHeaderCellPenaltiesCalculator::rateStubHead(const CTableHeaderCell& cell) const {
    const CGridRange& range = cell.Range;
    if (range.FirstColumn != 0)
        return CQuality::WorstQuality;
    CQuality alignment = CQuality::BestQuality;
    const CSRect text = GetTextBox(range, words);
    if (!text.IsEmpty()) {
        // Looks for a cut inside the cell that lies left of the text. If there is one, the text
        // leaves the first column free and its margins are compared: 30 on the left and 10 on the
        // right give 3, the worst alignment. In a cell of one column the search ends at once and
        // the alignment stays best.
        int column = range.LastColumn - 1;
        while (column >= 0 && params.VertSplitPoints[column]->GetPosition() > text.Left)
            column--;
        if (column >= 0)
            alignment = FallingQuality(
                Kst::rational(std::max(text.Left - cell.Rect.Left, 1), std::max(cell.Rect.Right - text.Right, 1)),
                {1, 3});
    }

    // Labels below, not set in.
    CQuality labels = CQuality::WorstQuality;
    // There is one row more than cuts, so this holds as long as a row follows the cell.
    if (range.LastRow < params.HorzSplitPoints.Size()) {
        const CSRect below =
            GetTextBox({range.LastRow + 1, range.LastRow + 1, range.FirstColumn, range.LastColumn}, words);
        const int enough = params.LineHeight * params.LineHeight / 2;
        // Both must hold: enough text below, and a start near the left edge of the table. At a
        // line height of 30, labels set in by 30 count in full and those set in by 90 not at all.
        labels = RisingQuality(static_cast<int>(std::min<long long>(below.Area(), enough)), {0, enough}) *
            FallingQuality(below.Left - params.Rect.Left, {params.LineHeight, 3 * params.LineHeight});
    }
    return (labels | rateSeparationBelow(cell)) * alignment;
}

CQuality CTableHeaderCellPenaltiesCalculator::rateChildren(const CTableHeaderCell& cell, const CCells& children) const {
    const CSRect text = GetTextBox(cell.Range, words);
    if (text.IsEmpty())
        return CQuality::BestQuality;
    const int unit = params.LineHeight;
    CQuality quality = CQuality::BestQuality;
    for (const CTableHeaderCell& child : children) {
        Kst::Check(child.Rect.Top == cell.Rect.Bottom);
        const CSRect childText = GetTextBox(child.Range, words);
        // A child is judged only if it is wide enough to hold all of the upper text. Text that
        // reaches over several children heads them as a group.
        if (child.Rect.Left > text.Left || child.Rect.Right < text.Right || childText.IsEmpty())
            continue;
        // Text that lines up with that of such a child, by left edge or centre, looks like one
        // text that was cut in two. At a line height of 30, a shift up to 15 is the worst. A shift
        // of 60, a gap of 30 between the texts or a rule under half of the lower text clears it.
        // The worst child decides.
        const int shift =
            std::min(std::abs(text.Left - childText.Left), std::abs(getCenterX(text) - getCenterX(childText)));
        const int drawnLength = GetCoveredLength(
            params, *cell.GetSplitPointBelow(params.HorzSplitPoints), {childText.Left, childText.Right});
        quality = std::min(quality,
            GetOppositeQuality(FallingQuality(shift, {unit / 2, 2 * unit})) |
                RisingQuality(childText.Top - text.Bottom, {unit / 2, unit}) |
                RisingQuality(drawnLength, {0, childText.Width() / 2}));
    }
    return quality;
}

}
