/*
 * Builds table hypotheses from white gaps that stand side by side. Separators that overlap are
 * first merged into gaps. Find then takes gaps from the list, gathers those of about the same top
 * and bottom into a cluster, and lays a band across the area at their height. The band is fitted
 * to its text, first in width and then in height, and becomes a hypothesis if at least one column
 * between the gaps is thinly filled. A gap leaves the list when it is used, so it serves one
 * cluster only.
 */
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"

#include <algorithm>
#include <ArrayTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality MinWidthLineQuality = 384;
const CQuality MinHeightLineQuality = 409;
const CQuality MinWordQuality = 512;

class CWhiteGapsSearch {
public:
    CWhiteGapsSearch(const CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& separators)
        : search(search), lineHeight(search.LineHeight), areaRect(search.Fitter.GetAreaRect()) {
        collectGaps(separators);
    }

    void Find(Kst::CArray<CTableSplitLine>& hypotheses) {
        while (gaps.Size() >= 2) {
            Kst::CArray<CSRect> cluster = {gaps.Last()};
            gaps.DeleteLast();
            CSRect band(areaRect.Left, cluster.First().Top, areaRect.Right, cluster.First().Bottom);
            growCluster(band, cluster);
            if (cluster.Size() < 2)
                continue;
            fitWidth(band);
            if (band.IsEmpty())
                continue;
            fitHeight(band);
            // Gaps beside the text lie outside the narrowed band and separate nothing there.
            RemoveIf(cluster, [&band](const CSRect& gap) { return !gap.IsEmpty() && !band.IncludesRect(gap); });
            if (hasSparseColumn(band, cluster))
                CTableHypothesesSearch::AddUncounted(band, THK_WhiteSeparators, hypotheses);
        }
    }

private:
    const CTableHypothesesSearch& search;
    const int lineHeight;
    const CSRect areaRect;
    Kst::CArray<CSRect> gaps;

    // Separators that overlap are one gap.
    void collectGaps(const Kst::CArray<CSeparatorVariant>& separators) {
        Kst::CArray<CSRect> rest;
        for (const CSeparatorVariant& separator : separators)
            rest.Add(IntersectRects(separator.GetRect(), areaRect));
        while (!rest.IsEmpty()) {
            CSRect gap = rest.First();
            rest.DeleteAt(0);
            int oldSize;
            do {
                oldSize = rest.Size();
                // The gap grows during the pass, so a separator that was passed over may overlap
                // it afterwards. Passes are repeated until one removes nothing.
                RemoveIf(rest, [&gap](const CSRect& other) {
                    const bool isJoined = DoRectsOverlap(other, gap);
                    if (isJoined)
                        gap.UnionRect(other);
                    return isJoined;
                });
            } while (rest.Size() < oldSize);
            gaps.Add(gap);
        }
    }

    // Adds gaps to the cluster that begin and end on nearly the same rows.
    void growCluster(CSRect& band, Kst::CArray<CSRect>& cluster) {
        const int tolerance = 5 * lineHeight / 2;
        int oldSize;
        do {
            oldSize = cluster.Size();
            // Runs backwards, so that deleting doesn't shift the gaps still to come.
            for (int i = gaps.Size() - 1; i >= 0; i--) {
                if (std::abs(gaps[i].Top - band.Top) >= tolerance ||
                    std::abs(gaps[i].Bottom - band.Bottom) >= tolerance)
                    continue;
                cluster.Add(gaps[i]);
                // The next gap is compared with the grown band, so the edges may drift. With a
                // line height of 20 the tolerance is 50: after tops of 100 and 60 one of 20 still
                // fits.
                band.UnionRect(gaps[i]);
                gaps.DeleteAt(i);
            }
        } while (cluster.Size() > oldSize);
        // hasSparseColumn takes the columns between neighbours and needs them from left to right.
        cluster.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    }

    // Calls the function with the rectangles of text lines and of sure words that are no headings.
    template <class TFunction>
    void forEachText(const CSRect& band, CQuality minLineQuality, const TFunction& function) const {
        auto lines = search.Lines.FindInRect(band);
        for (const CLineFragment* line : lines) {
            // Lines must be better than the given quality and may be of any greater height. Words
            // have their own fixed threshold and must be lower than two line heights.
            if (line->GetTextQuality() > minLineQuality && line->GetRect().Height() > lineHeight / 2)
                function(line->GetRect(), false);
        }
        auto words = search.ExtractedObjects.GetWordFragments().FindInRect(band);
        for (const CWordFragment* word : words) {
            const int height = word->GetRect().Height();
            if (word->GetQuality() >= MinWordQuality && height > lineHeight / 2 && height < 2 * lineHeight)
                function(word->GetRect(), true);
        }
    }

    // Narrows the band to its text. Without any it becomes empty.
    void fitWidth(CSRect& band) const {
        // Starts with the edges swapped, so that any text sets both and a band without text ends
        // up empty.
        int left = band.Right;
        int right = band.Left;
        forEachText(band, MinWidthLineQuality, [&](const CSRect& rect, bool isWord) {
            // Words cut by the upper or lower edge belong to other rows and don't count; lines do.
            if (isWord && (rect.Top < band.Top || rect.Bottom > band.Bottom))
                return;
            left = std::min<int>(left, rect.Left);
            right = std::max<int>(right, rect.Right);
        });
        band = CSRect(std::max<int>(left - 1, band.Left), band.Top, std::min<int>(right + 1, band.Right), band.Bottom);
    }

    // It only grows here.
    void fitHeight(CSRect& band) const {
        int top = band.Bottom;
        int bottom = band.Top;
        forEachText(band, MinHeightLineQuality, [&](const CSRect& rect, bool) {
            // Text that sticks out at the sides doesn't belong to the band, so its width must be
            // fitted before. If nothing is left, the height stays as it is.
            if (rect.Left < band.Left || rect.Right > band.Right)
                return;
            top = std::min<int>(top, rect.Top);
            bottom = std::max<int>(bottom, rect.Bottom);
        });
        band = CSRect(band.Left, std::min<int>(top - 1, band.Top), band.Right, std::max<int>(bottom + 1, band.Bottom));
    }

    bool hasSparseColumn(const CSRect& band, const Kst::CArray<CSRect>& cluster) const {
        // Covers the strips before the first gap, between neighbours and behind the last one.
        int left = band.Left;
        for (const CSRect& gap : cluster) {
            if (isSparse(CSRect(left, band.Top, gap.Left, band.Bottom)))
                return true;
            left = gap.Right;
        }
        return isSparse(CSRect(left, band.Top, band.Right, band.Bottom));
    }

    // Whether the strip holds some text, but no paragraph.
    bool isSparse(const CSRect& strip) const {
        // Also rules out strips without width, where a gap touches the edge of the band.
        if (strip.Width() < lineHeight + 1)
            return false;
        auto lines = search.Lines.FindInRect(strip);
        long long area = 0;
        for (const CLineFragment* line : lines) {
            // A quarter of a line height is added above and below, so that the lines of a
            // paragraph fill the space between them.
            area += IntersectRects(InflatedRect(line->GetRect(), 0, lineHeight / 4), strip).Area();
        }
        // With a line height of 20 the text must cover more than 1200. In a strip of 200 by 300 it
        // must stay below 20000: two lines of 150 by 20 count 4500 each and are sparse, five make
        // 22500 and are not.
        return area > 3ll * lineHeight * lineHeight && area < strip.Area() / 3;
    }
};

}

void FindTablesByWhiteSeparators(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    Kst::CArray<CTableSplitLine>& hypotheses) {
    CWhiteGapsSearch(search, whiteSeparators).Find(hypotheses);
}

}
