/*
 * Cuts text lines at the split points between the columns or rows of a table. Split first gathers
 * candidates, horizontal lines against the column positions and vertical ones against the row
 * positions. Column cuts then stay where the white beside them is wide enough, row cuts where the
 * text around them is much higher than the line. Lines that keep a cut are rebuilt from their
 * words, and the others go into the result as the same objects. The look-ups are binary searches,
 * so both lists of positions have to stay sorted.
 */
#include "Finders/Tables/Cells/TableLinesSplitter.h"

#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

void takePositions(const CSplitPoints& splitPoints, Kst::CArray<int>& positions) {
    GetSplitPointPositions(splitPoints, positions);
    positions.QuickSort();
    // std::unique moves the distinct values to the front and leaves the length alone, so the tail
    // is dropped here: 10, 20, 20, 35 becomes 10, 20, 35.
    positions.SetSize(static_cast<int>(std::unique(positions.begin(), positions.end()) - positions.begin()));
}

// These find the nearest position up to the limit, or from it on; the edge of the table when there is none inside.
int findBefore(const Kst::CArray<int>& positions, int limit, int edge) {
    // The element before the upper bound is the last one not above the limit: among 10, 20, 35 a
    // limit of 20 gives 20, while a limit of 5 gives the edge.
    const int* const found = std::upper_bound(positions.begin(), positions.end(), limit);
    return edge <= limit && found != positions.begin() ? found[-1] : edge;
}
int findAfter(const Kst::CArray<int>& positions, int limit, int edge) {
    const int* const found = std::lower_bound(positions.begin(), positions.end(), limit);
    return limit <= edge && found != positions.end() ? *found : edge;
}

bool hasWordAt(const CLineFragment& line, int position, bool isVertical) {
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    // The end of a word is exclusive: a cut right at its far edge misses it, one at its near edge
    // hits it.
    return std::ranges::any_of(words, [=](const Kst::CPtr<CWordFragment>& word) {
        return isVertical ? word->GetTop() <= position && position < word->GetBottom()
                          : word->GetLeft() <= position && position < word->GetRight();
    });
}

// Whether the text of two lines may stand on one row. A base line that is unknown is replaced by the other line's extent.
bool areOnOneRow(const CLineFragment& line, const CLineFragment& other) {
    const auto isWithin = [](int position, const CSRect& rect) {
        return rect.Top <= position && position < rect.Bottom;
    };
    // Compares the upper line of one with the base line of the other; -1 means unknown. Asked both
    // ways, it holds when the two bodies of text overlap: 100 to 120 and 115 to 135 share a row,
    // since 115 < 120 and 100 < 135, but 100 to 120 and 122 to 140 don't.
    const auto isAbove = [&](const CLineFragment& upper, const CLineFragment& lower) {
        const int top = upper.GetUpperLine();
        const int base = lower.GetBaseLine();
        if (top != -1 && base != -1)
            return top < base;
        return (base == -1 || isWithin(base, upper.GetRect())) && (top == -1 || isWithin(top, lower.GetRect()));
    };
    return OverlapVertically(line.GetRect(), other.GetRect()) && isAbove(other, line) && isAbove(line, other);
}

// The nearest line at the left; null when there is none. False: the line overlaps another one, so nothing can be said.
bool findLeftNeighbour(
    const CLineFragment& line, const Kst::CArray<CLineFragment*>& candidates, const CLineFragment*& neighbour) {
    neighbour = nullptr;
    for (const CLineFragment* candidate : candidates) {
        if (candidate == &line || !areOnOneRow(line, *candidate))
            continue;
        if (OverlapHorizontally(line.GetRect(), candidate->GetRect())) {
            // An earlier candidate may already be stored, so it is taken back.
            neighbour = nullptr;
            return false;
        }
        if (candidate->GetRight() <= line.GetLeft() &&
            (neighbour == nullptr || candidate->GetRight() > neighbour->GetRight()))
            neighbour = candidate;
    }
    return neighbour != nullptr;
}

Kst::CPtr<CLineFragment> makeLine(const CLineFragment& source, const Kst::CArray<Kst::CPtr<CWordFragment>>& words) {
    const Kst::CPtr<CLineFragment> line = new CLineFragment;
    line->SetInverted(source.IsInverted());
    line->SetVertical(source.IsVertical());
    for (const Kst::CPtr<CWordFragment>& word : words)
        line->AddWordFragment(word.Ptr());
    // Has to follow the loop, as the base lines are derived from the words added there.
    line->setBaseLinesByWordFragments();
    return line;
}

}

void SplitTableLine(const CLineFragment& line, Kst::CArray<int>& positions, CLineFragments& pieces) {
    positions.QuickSort();
    Kst::CArray<Kst::CPtr<CWordFragment>> words = line.GetWordFragments();
    // Goes from the last position to the first. Each pass takes the words that start at or after
    // the position and leaves the rest to the next; the pass with -1 takes what remains. Words
    // starting at 0, 40 and 90 with cuts at 30 and 80 give the pieces 90, 40, 0.
    for (int i = positions.Size() - 1; i >= -1; i--) {
        Kst::CArray<Kst::CPtr<CWordFragment>> taken;
        Kst::CArray<Kst::CPtr<CWordFragment>> left;
        for (const Kst::CPtr<CWordFragment>& word : words) {
            const int start = line.IsVertical() ? word->GetTop() : word->GetLeft();
            (i == -1 || start >= positions[i] ? taken : left).Add(word);
        }
        // Two cuts with no word starting between them would otherwise yield an empty line.
        if (!taken.IsEmpty())
            pieces.AddObject(makeLine(line, taken).Ptr());
        words = std::move(left);
    }
}

CTableLinesSplitter::CTableLinesSplitter(
    const CSRect& rect, int lineHeight, const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints)
    : rect(rect), lineHeight(lineHeight) {
    takePositions(vertSplitPoints, columns);
    takePositions(horzSplitPoints, rows);
}

Kst::CPtr<CLineFragments> CTableLinesSplitter::Split(CLineFragments& lines) const {
    CCuts cuts = findColumnCuts(lines);
    validateColumnCuts(lines, cuts);
    // Row cuts are judged one by one, whereas column cuts are judged together, because those
    // beside the same stretch share a verdict.
    for (const CCut& cut : findRowCuts(lines)) {
        if (isRowCutConfirmed(lines, cut))
            cuts.Add(cut);
    }
    if (cuts.IsEmpty())
        return &lines;

    const Kst::CPtr<CLineFragments> result = new CLineFragments;
    Kst::CHashTable<const CLineFragment*> replacedLines;
    for (int i = cuts.Size() - 1; i >= 0; i--) {
        const CLineFragment* const line = cuts[i].Line;
        // A line with several cuts occurs here several times, but must be replaced once, with all
        // its positions together.
        if (replacedLines.Has(line))
            continue;
        replacedLines.Add(line);
        Kst::CFastArray<int, 16> positions;
        for (const CCut& cut : cuts) {
            if (cut.Line == line)
                positions.Add(cut.Position);
        }
        SplitTableLine(*line, positions, *result);
    }
    for (CLineFragment* line : lines) {
        if (!replacedLines.Has(line))
            result->AddObject(line);
    }
    return result;
}

// Finds where a cut between columns runs through a line, but through no word.
CTableLinesSplitter::CCuts CTableLinesSplitter::findColumnCuts(const CLineFragments& lines) const {
    CCuts cuts;
    if (columns.IsEmpty())
        return cuts;
    for (CLineFragment* line : lines) {
        if (line->IsVertical())
            continue;
        // Starts at the first column strictly right of the line's left edge and stops before its
        // right edge, so a cut at either end of the line is no candidate.
        const int* column = std::upper_bound(columns.begin(), columns.end(), static_cast<int>(line->GetLeft()));
        for (; column != columns.end() && *column < line->GetRight(); column++) {
            if (!hasWordAt(*line, *column, false))
                cuts.Add({line, *column});
        }
    }
    return cuts;
}

CTableLinesSplitter::CCuts CTableLinesSplitter::findRowCuts(const CLineFragments& lines) const {
    CCuts cuts;
    if (rows.IsEmpty())
        return cuts;
    for (CLineFragment* line : lines) {
        if (!line->IsVertical())
            continue;
        // The same search as in findColumnCuts, but along y, the direction in which a vertical
        // line runs.
        const int* row = std::upper_bound(rows.begin(), rows.end(), static_cast<int>(line->GetTop()));
        for (; row != rows.end() && *row < line->GetBottom(); row++) {
            if (!hasWordAt(*line, *row, true))
                cuts.Add({line, *row});
        }
    }
    return cuts;
}

// Leaves the cuts beside which the text of the cells keeps apart. All that meet one stretch of a cut share the verdict.
void CTableLinesSplitter::validateColumnCuts(const CLineFragments& lines, CCuts& cuts) const {
    enum TVerdict { V_None, V_Accepted, V_Rejected };
    Kst::CArray<TVerdict> verdicts;
    verdicts.SetSize(cuts.Size());
    for (int i = 0; i < cuts.Size(); i++) {
        if (verdicts[i] != V_None)
            continue;
        const int x = cuts[i].Position;
        const CSRect kernel = cuts[i].Line->CalculateRoughKernelRect();
        const int top = findBefore(rows, kernel.Top, rect.Top);
        const int bottom = findAfter(rows, kernel.Bottom, rect.Bottom);
        // A narrow strip along the cut, between the row cuts above and below the text. Lines that
        // meet it are decided together.
        const CSRect band(x - 1, top, x + 1, bottom);
        Kst::CFastArray<int, 64> members;
        bool isBlocked = false;
        for (int j = 0; j < cuts.Size(); j++) {
            if (!DoRectsOverlap(cuts[j].Line->GetRect(), band))
                continue;
            members.Add(j);
            // A line with a candidate cut elsewhere may still have a word at x, and that rules out
            // the whole stretch.
            isBlocked = isBlocked || hasWordAt(*cuts[j].Line, x, false);
        }
        // The distance of 2 keeps the cut from being found as its own neighbour: for x = 50,
        // columns up to 48 and from 52 on are considered.
        const int left = findBefore(columns, x - 2, rect.Left);
        const int right = findAfter(columns, x + 2, rect.Right);
        // With a line height of 20, a gap of 41 is enough and one of 40 isn't.
        const bool isAccepted =
            !isBlocked && findMaxGap(lines, {left, top, x, bottom}, {x, top, right, bottom}) > 2 * lineHeight;
        // Adds the cut itself in case its line doesn't meet the strip, so that it gets a verdict
        // too.
        members.Add(i);
        for (const int member : members) {
            // An acceptance stands, while a rejection can still be overruled by a later stretch.
            if (verdicts[member] != V_Accepted)
                verdicts[member] = isAccepted ? V_Accepted : V_Rejected;
        }
    }
    CCuts accepted;
    for (int i = 0; i < cuts.Size(); i++) {
        if (verdicts[i] == V_Accepted)
            accepted.Add(cuts[i]);
    }
    cuts = std::move(accepted);
}

// The widest white between a line right of the cut and its neighbour at the left.
int CTableLinesSplitter::findMaxGap(const CLineFragments& lines, const CSRect& left, const CSRect& right) const {
    const auto collect = [&lines](const CSRect& part) {
        Kst::CArray<CLineFragment*> found;
        Kst::CArray<CLineFragment*> inside;
        lines.GetObjectsIntersectingRect(part, found);
        for (CLineFragment* line : found) {
            // Lines that stick out of the part are left out, among them those that run over the
            // cut and are themselves in question.
            if (part.IncludesRect(line->GetRect()))
                inside.Add(line);
        }
        return inside;
    };
    const Kst::CArray<CLineFragment*> leftLines = collect(left);
    const Kst::CArray<CLineFragment*> rightLines = collect(right);
    int maxGap = 0;
    for (const CLineFragment* line : rightLines) {
        const CLineFragment* neighbour = nullptr;
        // A line that follows another one at the right of the cut doesn't border on the cut, so
        // its gap says nothing.
        if (findLeftNeighbour(*line, rightLines, neighbour))
            continue;
        findLeftNeighbour(*line, leftLines, neighbour);
        // Without a neighbour the white reaches back to the edge of the left part: a line at 200
        // has a gap of 50 after text that ends at 150, but of 100 if the part begins at 100 and is
        // empty there.
        maxGap = std::max(maxGap, line->GetLeft() - (neighbour != nullptr ? neighbour->GetRight() : left.Left));
    }
    return maxGap;
}

// Whether vertical text on both sides of the cut together is much higher than the text that it would cut.
bool CTableLinesSplitter::isRowCutConfirmed(const CLineFragments& lines, const CCut& cut) const {
    const CSRect kernel = cut.Line->CalculateRoughKernelRect();
    // Spans the two rows that the cut parts and the columns around the text. The offsets of 1 keep
    // the cut from being found as its own limit.
    const CSRect band(findBefore(columns, kernel.Left, rect.Left), findBefore(rows, cut.Position - 1, rect.Top),
        findAfter(columns, kernel.Right, rect.Right), findAfter(rows, cut.Position + 1, rect.Bottom));
    auto bandLines = lines.FindInRect<CLineFragment>(band);
    CSRect text;
    for (const CLineFragment* line : bandLines) {
        const CSRect lineKernel = line->CalculateRoughKernelRect();
        if (DoRectsOverlap(lineKernel, band) && band.Top <= lineKernel.Top && lineKernel.Bottom <= band.Bottom)
            text.UnionRect(lineKernel);
    }
    // Text of 300 in height confirms a cut through a line of 100, text of 299 doesn't.
    return text.Height() >= 3 * kernel.Height();
}

}
