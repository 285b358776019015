/*
 * Looks out from a strip to each side for the text lines that face it directly. For one side the
 * finder searches a band next to the strip, searches again in the rectangle around the lines
 * found, drops lines that reach the band on the other side, and lets nearer lines cover those
 * farther away. "Across" is the axis that leads away from the strip and "along" the one it runs
 * on, so the same code serves both directions.
 */
#include "PageSplitSideLines.h"

#include <algorithm>
#include <climits>
#include <RectTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CLines = Kst::CArray<const CLineFragment*>;

constexpr int MaxHiddenPart = 10; // of a line beside a vertical strip: its height, or that of a nearer line, by this

// The sides are brought into the range of short before they become a CSRect; a wide band next to a
// strip near the limit could otherwise pass it.
CSRect makeRect(int left, int top, int right, int bottom) {
    const auto limit = [](int side) { return std::clamp<int>(side, SHRT_MIN, SHRT_MAX); };
    return {limit(left), limit(top), limit(right), limit(bottom)};
}

class CSideLinesFinder {
public:
    CSideLinesFinder(const CPageArea& area, const CShortInterval& strip, bool isVertical)
        : area(area),
          isVertical(isVertical),
          middle((strip.Begin + strip.End) / 2),
          minSize(std::max(DivideRounded(area.GetResolution(), 100), 2)) {
        // A vertical strip 20 wide beside text 15 high gets bands of max(40, 90) = 90 pixels, a
        // horizontal one of the same size max(40, 30) = 40.
        const int width = std::max(2 * strip.Length(), (isVertical ? 6 : 2) * area.GetTextHeight());
        const CSRect& rect = area.GetRect();
        sideRects[0] = isVertical ? makeRect(strip.Begin - width, rect.Top, strip.Begin, rect.Bottom)
                                  : makeRect(rect.Left, strip.Begin - width, rect.Right, strip.Begin);
        sideRects[1] = isVertical ? makeRect(strip.End, rect.Top, strip.End + width, rect.Bottom)
                                  : makeRect(rect.Left, strip.End, rect.Right, strip.End + width);
    }

    void Find(bool isBehind, CLines& result) const {
        CLines lines;
        collectLines(sideRects[isBehind], isBehind, lines);
        if (lines.IsEmpty())
            return;
        // Once more around them, as lines farther away may hide behind them or stand between them.
        const CSRect linesRect = UniteRects(lines);
        collectLines(linesRect, isBehind, lines);

        CLines apart;
        for (const CLineFragment* line : lines) {
            if (!isTouching(line->GetRect(), sideRects[!isBehind]))
                apart.Add(line);
        }
        addVisibleLines(isBehind, apart, result);
        // This sorts the whole array, including what the caller already had in it.
        result.QuickSort([&](const CLineFragment* a, const CLineFragment* b) {
            return getAcross(a->GetRect()).Begin < getAcross(b->GetRect()).Begin;
        });
    }

private:
    const CPageArea& area;
    const bool isVertical;
    const int middle;
    const int minSize; // a line must be longer
    CSRect sideRects[2];

    CShortInterval getAcross(const CSRect& rect) const {
        return isVertical ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom);
    }
    CShortInterval getAlong(const CSRect& rect) const {
        return isVertical ? CShortInterval(rect.Top, rect.Bottom) : CShortInterval(rect.Left, rect.Right);
    }

    // Sharing an edge is enough: where the rows overlap, a line with Left 50 touches a rectangle
    // with Right 50, one with Left 51 does not.
    static bool isTouching(const CSRect& line, const CSRect& rect) {
        return line.Left - 1 < rect.Right && rect.Left < line.Right + 1 && line.Top - 1 < rect.Bottom &&
            rect.Top < line.Bottom + 1;
    }

    // Replaces the content of `lines`, so a rectangle made from the old lines must be computed
    // before the call. A line that reaches the middle of the strip is on neither side. At 300 dots
    // per inch, lines of up to 3 pixels both ways are left out.
    void collectLines(const CSRect& rect, bool isBehind, CLines& lines) const {
        CLines found;
        area.GetObjectsContainer().GetLineFragments(rect, found);
        lines.DeleteAll();
        for (const CLineFragment* line : found) {
            const CShortInterval across = getAcross(line->GetRect());
            const bool isOnSide = isBehind ? across.Begin > middle : across.End < middle;
            if (isOnSide && std::max(line->GetRect().Width(), line->GetRect().Height()) > minSize)
                lines.Add(line);
        }
    }

    // The nearest lines come first and take their pixels along the strip. A line is hidden when too many of its pixels
    // are taken.
    void addVisibleLines(bool isBehind, CLines& lines, CLines& visible) const {
        struct CTaken {
            int Begin;
            int End;
            int Height; // of the line that took them
        };
        lines.QuickSort([&](const CLineFragment* a, const CLineFragment* b) {
            const CShortInterval first = getAcross(a->GetRect());
            const CShortInterval second = getAcross(b->GetRect());
            return isBehind ? first.Begin < second.Begin : first.End > second.End;
        });
        const CShortInterval range = getAlong(area.GetRect());
        Kst::CFastArray<CTaken, 64> taken; // in ascending order
        for (const CLineFragment* line : lines) {
            const CSRect& rect = line->GetRect();
            const CShortInterval along = getAlong(rect);
            // Beside a horizontal strip a line may lose as many columns as its height, but not its
            // full width: one 5 wide and 20 high gets the limit 4 and is hidden when all 5 are
            // taken.
            int limit = isVertical ? rect.Height() : std::min(rect.Height(), rect.Width() - 1);
            int takenCount = 0;
            const int end = std::min<int>(along.End, range.End + 1);
            int place = 0;
            // Each step covers a part that is wholly taken or wholly free. `place` can just move
            // forward, as the parts in `taken` are sorted and do not overlap.
            for (int i = std::max(along.Begin, range.Begin); i < end;) {
                while (place < taken.Size() && taken[place].End <= i)
                    place++;
                const bool isTaken = place < taken.Size() && taken[place].Begin <= i;
                const int next = place == taken.Size() ? end : isTaken ? taken[place].End : taken[place].Begin;
                const int partEnd = std::min(next, end);
                if (isTaken) {
                    takenCount += partEnd - i;
                    limit = std::min(limit, taken[place].Height);
                } else {
                    // The free pixels are taken even if the line turns out to be hidden, so it
                    // still covers lines farther away.
                    taken.InsertAt({i, partEnd, rect.Height()}, place);
                }
                i = partEnd;
            }
            if (takenCount <= (isVertical ? limit / MaxHiddenPart : limit))
                visible.Add(line);
        }
    }
};

}

void FindSideLines(
    const CPageArea& area, const CShortInterval& strip, bool isVertical, CLines& before, CLines& behind) {
    const CSideLinesFinder finder(area, strip, isVertical);
    finder.Find(false, before);
    finder.Find(true, behind);
}

}
