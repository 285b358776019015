/*
 * Divides the text rectangle into the rows of the columns and what stands above and below them.
 * Blocks, inverted zones and inner vertical rules mark the occupied rows, and the white gaps
 * between them are sifted until those remain that may divide the page. The nearest gaps above and
 * below the middle then bound the columns. Rules and words at the edges are added afterwards, and
 * the outer parts are judged by the final height. The area must have been prepared, since its text
 * rectangle, blocks and measures are read throughout and not changed.
 */
#include "Models/Columns/MultyColumn/ColumnsBand.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Models/Columns/MultyColumn/OuterParts.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CIntervals = Kst::CArray<CShortInterval>;

// Holds references into the area, so it must not outlive it; `FindColumnsBand` uses it for a
// single call. The smallest difference is 3 pixels at 300 dpi, and at least 1 at low resolutions.
class CBandFinder {
public:
    explicit CBandFinder(const CColumnsArea& area)
        : area(area),
          textRect(area.TextRect),
          measures(area.Measures),
          minDifference(std::max(area.Resolution / 100, 1)) {}

    // After a false answer the band may be untouched or partly filled, so callers must not use it.
    bool Find(CColumnsBand& band) const {
        const CIntervals rows = collectOccupiedRows();
        if (rows.IsEmpty())
            return false;
        const CIntervals gaps = findGaps(rows);
        const int middle = (textRect.Top + textRect.Bottom) / 2;
        band = {{}, textRect, {}};
        // The gaps come from top to bottom. With text from 0 to 1000 and gaps at 100-120, 300-330,
        // 700-720 and 900-910, the second gap replaces the first, and the third ends the loop: the
        // upper part is 0-300, the columns 330-700, the lower part 720-1000.
        for (const CShortInterval& gap : gaps) {
            // A gap over the middle leaves no side that could be taken for the columns.
            if (gap.Begin <= middle && middle < gap.End)
                return false;
            if (gap.Begin < middle) { // the last one counts
                band.Upper = {textRect.Left, textRect.Top, textRect.Right, gap.Begin};
                band.Columns.Top = gap.End;
            } else { // the first one counts
                band.Lower = {textRect.Left, gap.End, textRect.Right, textRect.Bottom};
                band.Columns.Bottom = gap.Begin;
                break;
            }
        }
        // Must precede the height test, as rules and words may make the columns higher.
        extendBySeparators(band);
        const int height = band.Columns.Height();
        return IsPartLowEnough(area, band.Upper, height) && IsPartLowEnough(area, band.Lower, height);
    }

private:
    const CColumnsArea& area;
    const CSRect& textRect;
    const CPageTextMeasures& measures;
    const int minDifference; // pixels; less is no difference

    CIntervals collectOccupiedRows() const {
        CIntervals rows;
        const auto add = [&](int top, int bottom) {
            // Cut to the text rectangle; what lies outside becomes empty and is dropped.
            const CShortInterval interval(std::max<int>(top, textRect.Top), std::min<int>(bottom, textRect.Bottom));
            if (!interval.IsEmpty())
                rows.Add(interval);
        };
        // Garbage blocks are no text, but they fill their rows all the same, so there is no white
        // gap where they stand.
        for (const Kst::CArray<CRxycBlock*>* blocks : {&area.Coverage->GetBlocks(), &area.GarbageBlocks}) {
            for (const CRxycBlock* block : *blocks)
                add(block->GetTop(), block->GetBottom());
        }
        auto zones = area.ExtractedObjects.GetInvertedZones().FindInRect(textRect);
        const int zoneMargin = area.ExtractedObjects.GetInvertedZonesMargin();
        for (const CInvertedZone* zone : zones)
            add(zone->GetTop() - zoneMargin, zone->GetBottom() + zoneMargin);
        // Rules at the side edges are a frame.
        CSRect innerRect = textRect;
        // Two text heights off each side. `Prepare` demands room for two columns of at least two
        // text heights each, so the rectangle can't turn inside out.
        innerRect.DeflateRect(2 * measures.TextHeight, 0);
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariantsOfSecondSet(area.ExtractedObjects, innerRect, {SK_Black, SK_Dotted}, separators);
        // A vertical rule inside the text fills the white rows it passes, so they don't count as a
        // gap: what it divides goes on there.
        for (const CSeparatorVariant& separator : separators)
            add(separator.GetTop(), separator.GetBottom());
        MergeIntervals(rows, 0);
        return rows;
    }

    // Those that may divide the page, from top to bottom.
    CIntervals findGaps(const CIntervals& rows) const {
        CIntervals gaps;
        GetIntervalGaps(rows, gaps);
        RemoveIf(gaps, [&](const auto& gap) { return gap.Length() < minDifference; });
        // A gap nearer to the edge would cut off a strip too low for a line of text. With a text
        // height of 30 the limit is 20 pixels. Just the outermost gap at either edge is tested.
        const int minEdgeDistance = 2 * measures.TextHeight / 3;
        if (!gaps.IsEmpty() && gaps.First().Begin - textRect.Top < minEdgeDistance)
            gaps.DeleteAt(0);
        if (!gaps.IsEmpty() && textRect.Bottom - gaps.Last().End < minEdgeDistance)
            gaps.DeleteLast();
        // On digital pages the line gap can be small against the letters, so half the text height
        // is the least here. With height 30 and line gap 10 it is 15, and gaps under 45 pixels
        // must also pass the test for column gaps.
        const int lineGap = area.IsDigitalPage ? std::max(measures.TextHeight / 2, measures.LineGap) : measures.LineGap;
        RemoveIf(gaps, [&](const auto& gap) {
            return !isBetweenBlocks(gap) || (gap.Length() < 3 * lineGap && isCrossedByColumnGaps(gap));
        });
        return gaps;
    }

    // False when text goes on below the gap.
    bool isBetweenBlocks(const CShortInterval& gap) const {
        // A gap of more than three line gaps divides the page whatever stands around it.
        const int reach = 3 * measures.LineGap;
        if (gap.Length() > reach)
            return true;
        const int middle = (gap.Begin + gap.End) / 2;
        const auto isWithin = [](const CRxycBlock& inner, const CRxycBlock& outer) {
            return outer.GetLeft() <= inner.GetLeft() && inner.GetRight() <= outer.GetRight();
        };
        // The nearest ones of those above one another.
        const auto collectBlocks = [&](auto getDistance) {
            Kst::CArray<const CRxycBlock*> blocks;
            // Distances run from the middle of the gap, and a block that reaches the middle is on
            // neither side. A block replaces those collected so far that are farther away and no
            // wider than its own extent, because it stands between them and the gap.
            for (const CRxycBlock* block : area.Coverage->GetBlocks()) {
                const int distance = getDistance(*block);
                if (distance <= 0 || distance > reach)
                    continue;
                RemoveIf(blocks,
                    [&](const auto& other) { return isWithin(*other, *block) && getDistance(*other) > distance; });
                blocks.Add(block);
            }
            return blocks;
        };
        const auto above = collectBlocks([middle](const CRxycBlock& block) { return middle - block.GetBottom(); });
        const auto below = collectBlocks([middle](const CRxycBlock& block) { return block.GetTop() - middle; });
        for (const CRxycBlock* upper : above) {
            for (const CRxycBlock* lower : below) {
                if (areConnected(*upper, *lower))
                    return false;
            }
        }
        return true;
    }

    // With a line gap of 10, blocks less than 5 apart belong together and those more than 30 apart
    // don't. Between these limits the text heights decide: 20 and 21 belong together at 300 dpi,
    // 20 and 30 just below a distance of 20, and 20 and 41 not at all.
    bool areConnected(const CRxycBlock& a, const CRxycBlock& b) const {
        if (!OverlapHorizontally(a.GetRect(), b.GetRect()))
            return false;
        const int gap = CalculateVertGap(a.GetRect(), b.GetRect());
        if (gap > 3 * measures.LineGap)
            return false;
        if (2 * gap < measures.LineGap)
            return true;
        // The list form of `std::minmax` returns values; the form with two arguments would leave
        // references to temporaries. An unknown height is -1 and thus the smaller one, so one test
        // finds it.
        const auto [smaller, larger] = std::minmax({a.GetTextHeight(), b.GetTextHeight()});
        if (smaller == -1 || larger > 2 * smaller)
            return false;
        return larger - smaller < minDifference || gap < 2 * measures.LineGap;
    }

    // White separators at all boundaries of some number of even columns: the columns go on through the gap.
    bool isCrossedByColumnGaps(const CShortInterval& gap) const {
        // Three lines with their gaps. This is more than the length of the gaps tested here, so
        // the white must go on above or below the gap and can't be the gap itself.
        const int minHeight = 3 * (measures.TextHeight + measures.LineGap);
        for (int count = MinColumnsCount; count <= MaxColumnsCount; count++) {
            // A twentieth of the column width. For three columns in 1200 pixels, white is sought
            // within 20 pixels of 400 and 800 from the left edge, and both places must have it.
            const int reach = textRect.Width() / count / 20;
            const auto isCrossedAt = [&](int x) {
                auto separators = area.ExtractedObjects.GetVertWhiteSeparators().FindInRect(
                    CSRect(x - reach, gap.Begin, x + reach, gap.End));
                return std::ranges::any_of(separators, [&](const CWhiteSeparator* separator) {
                    return separator->GetRect().Height() >= minHeight && separator->GetTop() <= gap.Begin &&
                        separator->GetBottom() >= gap.End;
                });
            };
            int i = 1;
            while (i < count && isCrossedAt(textRect.Left + textRect.Width() * i / count))
                i++;
            if (i == count)
                return true;
        }
        return false;
    }

    // Rules just outside the text, and words that an edge cuts

    void extendBySeparators(CColumnsBand& band) const {
        const CSRect& areaRect = area.Context.GetAnalysedAreaRect();
        const int textHeight = measures.TextHeight;
        CSRect& rect = band.Columns;
        // The strips above and below are measured from the rectangle as it was, while `rect` grows
        // with each rule found.
        const CSRect columnsRect = rect;
        const auto addSeparators = [&](const CSRect& strip, bool isVertical) {
            Kst::CArray<CSeparatorVariant> separators;
            CollectSeparatorVariants(
                area.ExtractedObjects, IntersectRects(strip, areaRect), isVertical, {SK_Black, SK_Dotted}, separators);
            for (const CSeparatorVariant& separator : separators)
                rect.UnionRect(separator.GetRect());
        };
        // Without an outer part the search goes up nine text heights but down just three;
        // otherwise it stops at that part.
        const int above = band.Upper.IsEmpty() ? columnsRect.Top - 9 * textHeight : band.Upper.Bottom;
        const int below = band.Lower.IsEmpty() ? columnsRect.Bottom + 3 * textHeight : band.Lower.Top;
        addSeparators({columnsRect.Left, above, columnsRect.Right, columnsRect.Top}, false);
        addSeparators({columnsRect.Left, columnsRect.Bottom, columnsRect.Right, below}, false);
        rect.IntersectRect(areaRect);
        // Set up after the horizontal rules were added, so the strips begin at the widened sides
        // but keep to the original rows.
        const CSRect sides[] = {{rect.Left - textHeight, columnsRect.Top, rect.Left, columnsRect.Bottom},
            {rect.Right, columnsRect.Top, rect.Right + textHeight, columnsRect.Bottom}};
        for (const CSRect& side : sides)
            addSeparators(side, true);

        // Vertical rules may run up or down past the columns; this cuts them back, so that the
        // columns don't reach into the outer parts.
        CSRect limits = areaRect;
        if (!band.Upper.IsEmpty())
            limits.Top = std::max(limits.Top, band.Upper.Bottom);
        if (!band.Lower.IsEmpty())
            limits.Bottom = std::min(limits.Bottom, band.Lower.Top);
        rect.IntersectRect(limits);
        extendByWords(limits, rect);
    }

    void extendByWords(const CSRect& limits, CSRect& rect) const {
        // The share of a word is measured against the rectangle before words were added. Otherwise
        // one added word could draw in the next.
        const CSRect givenRect = rect;
        const CSRect edges[] = {{rect.Left - 1, rect.Top, rect.Left + 1, rect.Bottom},
            {rect.Left, rect.Top - 1, rect.Right, rect.Top + 1},
            {rect.Right - 1, rect.Top, rect.Right + 1, rect.Bottom},
            {rect.Left, rect.Bottom - 1, rect.Right, rect.Bottom + 1}};
        for (const CSRect& edge : edges) {
            auto words = area.ExtractedObjects.GetWordFragments().FindInRect(edge);
            for (const CWordFragment* word : words) {
                const CSRect& wordRect = word->GetRect();
                const std::int64_t commonArea = IntersectRects(wordRect, givenRect).Area();
                // A third of the word must lie inside: for a word of 60 by 30 pixels, 20 pixels of
                // its width. The test for more than 0 matters for tiny words, where a third rounds
                // down to 0.
                if (commonArea > 0 && commonArea >= wordRect.Area() / 3 && limits.IncludesRect(wordRect))
                    rect.UnionRect(wordRect);
            }
        }
    }
};

}

bool FindColumnsBand(const CColumnsArea& area, CColumnsBand& band) {
    return CBandFinder(area).Find(band);
}

}
