/*
 * Turns columns of aligned text into table hypotheses. The constructor gives the columns their
 * lines and gathers the vertical separators that are good enough. Find then takes narrow columns
 * as seeds and grows each of them twice, with and without separators, by neighbours that fit in
 * height, distance and rows. What has grown large enough is kept as a rectangle, and the
 * rectangles are clipped to the area and added after the last seed. Candidates hold indices into
 * the arrays of the search, so these must not change once the constructor is done.
 */
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"

#include <algorithm>
#include <ArrayTools.h>
#include <BitSet.h>
#include <PageKind.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

// With more vertical separators than this the whole search is left out.
constexpr int MaxVertSeparators = 512;
// Not a hard limit: after the last pruning round more columns may remain, if each has at least
// five lines.
constexpr int MaxGroups = 512;
constexpr int MaxPruningRounds = 5;
const CQuality MinSeparatorQuality = 614;
const CQuality MinJoiningQuality = 512;

// A column of aligned lines.
struct CColumnGroup {
    CSRect Rect;
    Kst::CArray<const CLineFragment*> Lines; // by top
};

// Columns that may be those of one table, and the separators between them.
struct CCandidate {
    // Covers the columns only. The separators are added to a copy of it while neighbours are
    // sought.
    CSRect Rect;
    // Indices into groups; those in Separators are into vertSeparators.
    Kst::CDynamicBitSet Groups;
    Kst::CDynamicBitSet Separators;
    int GroupsCount = 0;
    int SeparatorsCount = 0;
};

// Negative where the two overlap: 0 to 20 and 15 to 30 give -5. Unlike the horizontal gap it is
// not cut off at 0.
int getVertGap(const CSRect& a, const CSRect& b) {
    return std::max(a.Top - b.Bottom, b.Top - a.Bottom);
}
int getHorzGap(const CSRect& a, const CSRect& b) {
    return std::max({a.Left - b.Right, b.Left - a.Right, 0});
}

class CTextColumnsSearch {
public:
    CTextColumnsSearch(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
        const Kst::CArray<CTableColumnInfo>& columns)
        : search(search), lineHeight(search.LineHeight), useTextLayout(search.Params.GetUseTextLayout()) {
        collectGroups(columns);
        for (const Kst::CArray<CSeparatorVariant>* separators : {&search.Separators, &whiteSeparators}) {
            for (const CSeparatorVariant& separator : *separators) {
                if (separator.IsVertical() && separator.GetQuality() >= MinSeparatorQuality)
                    vertSeparators.Add(separator);
            }
        }
    }

    void Find(Kst::CArray<CTableSplitLine>& hypotheses) {
        for (int i = 0; i < groups.Size(); i++) {
            if (!isSeed(groups[i]))
                continue;
            growWithSeparators(i);
            growWithoutSeparators(i);
        }
        const bool isDigitalPage = IsDigitalPage(search.PageInfo);
        for (const CSRect& candidate : candidates) {
            // The search may be full before the candidates run out, so this is asked before each
            // of them.
            if (search.IsFull())
                break;
            const CSRect rect = IntersectRects(candidate, search.Fitter.GetAreaRect());
            if (!rect.IsEmpty())
                search.Add(isDigitalPage ? rect : search.Fitter.WidenByWords(rect, lineHeight / 2), THK_TextColumns,
                    hypotheses);
        }
    }

private:
    CTableHypothesesSearch& search;
    const int lineHeight;
    const bool useTextLayout;
    Kst::CArray<CColumnGroup> groups;
    Kst::CArray<CSeparatorVariant> vertSeparators;
    Kst::CArray<CSRect> candidates; // each once
    // Mutable because the const methods that grow a candidate fill it as they go.
    mutable Kst::CArray<Kst::CArray<short>> knownRowsQualities; // of two columns; -1: not asked yet

    // Of very many columns, only those of many lines are taken.
    void collectGroups(const Kst::CArray<CTableColumnInfo>& columns) {
        for (const CTableColumnInfo& column : columns)
            groups.Add({column.Rect, {}});
        for (const CLineFragment* line : search.Lines) {
            const int height = line->GetRect().Height();
            // With a line height of 20, lines from 10 to 80 high are taken.
            if (height < DivideRounded(lineHeight, 2) || height > 4 * lineHeight)
                continue;
            for (CColumnGroup& group : groups) {
                // A line must lie wholly inside. It goes to each column that holds it, so columns
                // that overlap share lines.
                if (group.Rect.IncludesRect(line->GetRect()))
                    group.Lines.Add(line);
            }
        }
        int round = 0;
        do {
            // The first round drops columns without lines. The others run only while too many are
            // left, and drop those of one line, then of two, up to four.
            RemoveIf(groups, [round](const CColumnGroup& group) { return group.Lines.Size() <= round; });
            round++;
        } while (groups.Size() > MaxGroups && round < MaxPruningRounds);
        for (CColumnGroup& group : groups) {
            // countConflicts walks down two columns side by side and relies on this order.
            group.Lines.QuickSort(
                [](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Top < b->GetRect().Top; });
        }
        // One row for each column that is left, so this must follow the pruning, which shifts the
        // indices.
        knownRowsQualities.SetSize(groups.Size());
    }

    // A search starts from narrow columns and from those between white gaps.
    bool isSeed(const CColumnGroup& group) const {
        // With a line height of 20 a seed is at most 240 wide, or 320 with text layout. One that
        // is 100 wide and has three lines must be 175 high, or 167 with text layout. A column that
        // fails only in lines or height may still pass by its gaps.
        const int width = group.Rect.Width();
        const int height = group.Rect.Height();
        if (width > (useTextLayout ? 16 : 12) * lineHeight)
            return false;
        if (group.Lines.Size() >= 3 && (height >= 7 * width / 4 || (useTextLayout && 3 * height >= 5 * width)))
            return true;
        return hasGapsOnBothSides(group.Rect);
    }

    bool hasGapsOnBothSides(const CSRect& rect) const {
        // For a line height of 20 and a column of 100 by 200, a gap must be at least 31 wide,
        // share 101 of the height and be no more than 11 away.
        const int minWidth = std::max(3 * lineHeight / 2, rect.Width() / 4) + 1;
        const int minOverlap = std::max(3 * lineHeight, rect.Height() / 2) + 1;
        const int maxDistance = std::min(lineHeight / 2, rect.Width() / 2) + 1;
        bool hasLeft = false;
        bool hasRight = false;
        for (const CSeparatorVariant& separator : vertSeparators) {
            const CSRect& gap = separator.GetRect();
            if (!separator.IsWhite() || gap.Width() < minWidth || GetCommonHeight(gap, rect) < minOverlap ||
                getHorzGap(gap, rect) > maxDistance)
                continue;
            (separator.GetCenterX() < (rect.Left + rect.Right) / 2 ? hasLeft : hasRight) = true;
        }
        return hasLeft && hasRight;
    }

    CCandidate makeCandidate(int seed) const {
        CCandidate candidate;
        candidate.Rect = groups[seed].Rect;
        candidate.Groups.Include(seed);
        candidate.GroupsCount = 1;
        return candidate;
    }

    // Near columns must fit only roughly, far ones better.
    void growWithSeparators(int seed) {
        // One candidate runs through all steps, so each builds on what the former has joined.
        // Columns may be 10, then 20, then 100 line heights wide, but the wider ones must reach a
        // quarter, then three quarters of the height of the whole. The result is kept after each
        // step, as a later one may take in too much.
        CCandidate candidate = makeCandidate(seed);
        const struct {
            int MaxWidth;
            Kst::rational MinHeight;
        } steps[] = {{10, 0}, {20, {1, 4}}, {100, {3, 4}}};
        for (const auto& [maxWidth, minHeight] : steps) {
            grow(candidate, maxWidth * lineHeight, minHeight, true);
            if (candidate.GroupsCount >= 3 || (candidate.GroupsCount == 2 && candidate.SeparatorsCount > 0))
                addCandidate(candidate.Rect);
        }
    }

    void growWithoutSeparators(int seed) {
        CCandidate candidate = makeCandidate(seed);
        // Without separators to confirm it, a candidate needs three columns of nearly the same
        // height.
        grow(candidate, 8 * lineHeight, {7, 8}, false);
        if (candidate.GroupsCount >= 3)
            addCandidate(candidate.Rect);
    }

    void addCandidate(const CSRect& rect) {
        if (std::ranges::find(candidates, rect) == candidates.end())
            candidates.Add(rect);
    }

    void grow(CCandidate& candidate, int maxWidth, const Kst::rational& minHeightRatio, bool withSeparators) const {
        // Another round is needed after any gain, since the larger rectangle may reach further
        // neighbours. It ends because a column or separator joins only once.
        for (bool isGrown = true; isGrown;) {
            isGrown = false;
            CSRect wholeRect = candidate.Rect;
            if (withSeparators) {
                for (int i = 0; i < vertSeparators.Size(); i++) {
                    if (candidate.Separators.Has(i))
                        wholeRect.UnionRect(vertSeparators[i].GetRect());
                }
            }
            // Rounded up, so that the ratio is really reached: three quarters of 101 are 76.
            const int minHeight = (minHeightRatio * wholeRect.Height()).RoundAwayFromZero();
            Kst::CArray<int> joining;
            for (int i = 0; i < groups.Size(); i++) {
                const CSRect& rect = groups[i].Rect;
                if (candidate.Groups.Has(i) || rect.Width() > maxWidth || rect.Height() < minHeight)
                    continue;
                const CQuality quality = calculateAdjacency(wholeRect, rect);
                if (quality >= MinJoiningQuality &&
                    quality * calculateRowConsistency(i, candidate) >= MinJoiningQuality)
                    joining.Add(i);
            }
            // They join only after all have been compared with the same rectangle, so the order of
            // the columns doesn't matter within a round.
            for (const int i : joining) {
                candidate.Groups.Include(i);
                candidate.GroupsCount++;
                candidate.Rect.UnionRect(groups[i].Rect);
                isGrown = true;
            }
            for (int i = 0; withSeparators && i < vertSeparators.Size(); i++) {
                if (candidate.Separators.Has(i) || !isJoining(vertSeparators[i].GetRect(), wholeRect))
                    continue;
                candidate.Separators.Include(i);
                candidate.SeparatorsCount++;
                isGrown = true;
            }
        }
    }

    CQuality calculateAdjacency(const CSRect& wholeRect, const CSRect& rect) const {
        // How far the column sticks out above or below, whichever is more. A shorter column has no
        // overhang; its height is checked in grow.
        const int overhang = std::max({wholeRect.Top - rect.Top, rect.Bottom - wholeRect.Bottom, 0});
        return FallingQuality(overhang, {0, 4 * lineHeight}) *
            FallingQuality(getHorzGap(wholeRect, rect), {4 * lineHeight, 24 * lineHeight});
    }

    // A separator beside the columns, or one that runs between them.
    bool isJoining(const CSRect& separator, const CSRect& wholeRect) const {
        // It may stick out by 6 line heights at the top and bottom, and must be less than one line
        // height away at the sides.
        if (wholeRect.Top <= separator.Top + 6 * lineHeight && separator.Bottom - 6 * lineHeight <= wholeRect.Bottom &&
            separator.Left - lineHeight < wholeRect.Right && wholeRect.Left < separator.Right + lineHeight)
            return true;
        // One inside may be longer. With a line height of 20, a whole from 0 to 400 and a
        // separator from 0 to 700, it ends 300 below, too far for the test above, but the common
        // 400 exceed both 300 and 350.
        return useTextLayout && wholeRect.Left <= separator.Left - lineHeight &&
            separator.Right + lineHeight <= wholeRect.Right &&
            GetCommonHeight(separator, wholeRect) > std::max(3 * wholeRect.Height() / 4, separator.Height() / 2);
    }

    // The lines of a table stand in rows: hardly one faces two lines of its neighbour. Ends when that is out of question.
    CQuality calculateRowConsistency(int group, const CCandidate& candidate) const {
        CQuality quality = CQuality::BestQuality;
        for (int i = 0; i < groups.Size() && quality >= MinJoiningQuality; i++) {
            // Columns further away have no say, as their lines needn't share rows with this one.
            // If none is near, the best quality stays.
            if (candidate.Groups.Has(i) && getHorzGap(groups[i].Rect, groups[group].Rect) < 8 * lineHeight)
                quality = quality * getRowsQuality(group, i);
        }
        return quality;
    }

    CQuality getRowsQuality(int first, int second) const {
        Kst::CArray<short>& known = knownRowsQualities[first];
        // The row is made when its column is first asked for, so columns that never come near a
        // candidate cost nothing.
        if (known.IsEmpty()) {
            known.SetSize(groups.Size());
            std::fill(known.begin(), known.end(), short(-1));
        }
        if (known[second] == -1)
            known[second] = static_cast<short>(calculateRowsQuality(groups[first], groups[second]).ToInt());
        return known[second];
    }
    CQuality calculateRowsQuality(const CColumnGroup& a, const CColumnGroup& b) const {
        CQuality quality = CQuality::BestQuality;
        // Both directions are needed: a high line beside two low ones is a conflict only when seen
        // from its own column.
        for (const auto& [first, second] : {std::pair(&a, &b), std::pair(&b, &a)}) {
            const auto [facingCount, conflictsCount] = countConflicts(*first, *second);
            // Without facing lines there is nothing to judge, and the share would have a zero
            // denominator. With 20 facing lines the quality falls between 1 and 5 conflicts.
            if (facingCount != 0)
                quality = quality * FallingQuality({conflictsCount, facingCount}, {{1, 20}, {1, 4}});
        }
        return quality;
    }

    // The lines of the first column that face lines of the second, and those that face two rows of it.
    std::pair<int, int> countConflicts(const CColumnGroup& first, const CColumnGroup& second) const {
        const int maxDistance = 8 * lineHeight;
        const int minGap = DivideRounded(lineHeight, 16);
        int facingCount = 0;
        int conflictsCount = 0;
        int begin = 0; // the lines before it end above
        for (const CLineFragment* line : first.Lines) {
            const CSRect& rect = line->GetRect();
            // The lines of the first column are sorted too, so what ends above this line also ends
            // above all later ones and begin never goes back.
            while (begin < second.Lines.Size() && second.Lines[begin]->GetRect().Bottom <= rect.Top)
                begin++;
            CSRect facing;
            bool isConflict = false;
            for (int i = begin; i < second.Lines.Size() && second.Lines[i]->GetRect().Top < rect.Bottom; i++) {
                const CSRect& other = second.Lines[i]->GetRect();
                if (!OverlapVertically(other, rect) || other.Left - maxDistance >= rect.Right ||
                    rect.Left >= other.Right + maxDistance)
                    continue;
                // Only a line clearly apart from those found so far is a second row. With a line
                // height of 20 a gap of 1 is enough: beside a line from 100 to 120, lines from 85
                // to 105 and 110 to 130 are a conflict, while pieces of one row overlap and are
                // not.
                isConflict |= !facing.IsEmpty() && getVertGap(facing, other) >= minGap;
                facing.UnionRect(other);
            }
            facingCount += !facing.IsEmpty();
            conflictsCount += isConflict;
        }
        return {facingCount, conflictsCount};
    }
};

}

void FindTablesByTextColumns(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    const Kst::CArray<CTableColumnInfo>& columns, Kst::CArray<CTableSplitLine>& hypotheses) {
    // Counts the separators of the search whatever their quality; the white ones don't count
    // towards the limit.
    const auto vertCount = std::ranges::count_if(
        search.Separators, [](const CSeparatorVariant& separator) { return separator.IsVertical(); });
    if (search.LineHeight != -1 && vertCount <= MaxVertSeparators)
        CTextColumnsSearch(search, whiteSeparators, columns).Find(hypotheses);
}

}
