/*
 * Votes row by row on whether the joined lines across a white channel are really two lines each,
 * and picks the stretch of them to split. The constructor of `CRowsVoting` does all the counting:
 * it pairs the lines of the two sides by height, judges each pair, and then judges the lines left
 * without a partner. Rows that speak for a split also extend one common interval. When the vote is
 * for a split, `DecideSplit` uses this interval to find a run of gaps and widens it to similar
 * neighbours.
 */
#include "Finders/Lines/ChannelSplitDecision.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LineProfileStatistics.h"
#include "Finders/Lines/WhiteChannels.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <BitSet.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

namespace {

constexpr CQuality MinJoinQuality = 512;

using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

CShortInterval getRows(const CRectangularArea& area) {
    return area.GetRect().IsEmpty() ? CShortInterval() : CShortInterval(area.GetTop(), area.GetBottom());
}

// Whether the largest fragment is one mark within the height of the line, such as a bullet.
bool isSmallBlobBesideLine(const CLineDocumentModelObject& line, const CFragments& fragments) {
    const CWordFragment* largest = nullptr;
    for (const Kst::CPtr<CWordFragment>& fragment : fragments) {
        if (largest == nullptr || fragment->GetRect().Area() > largest->GetRect().Area())
            largest = fragment.Ptr();
    }
    if (largest == nullptr)
        return false;
    const long long area = largest->GetRect().Area();
    // The largest fragment counts itself, so 1 means that no other has half its area: beside a
    // mark of 100, one of 50 is enough to fail. With a kernel height of 20 the mark may cover up
    // to 800.
    const auto bigCount = std::ranges::count_if(
        fragments, [area](const Kst::CPtr<CWordFragment>& fragment) { return fragment->GetRect().Area() >= area / 2; });
    const int kernelHeight = line.GetKernelHeight();
    return bigCount == 1 && line.GetTop() <= largest->GetTop() && largest->GetBottom() <= line.GetBottom() &&
        area <= 2 * kernelHeight * kernelHeight;
}

// Lines on both sides that stand in the same row.
struct CLinePair {
    int Left;
    int Right;
    Kst::rational Ratio;
};

// Counts the rows that look like one line, and those that do not.
class CRowsVoting {
public:
    CRowsVoting(const CWhiteChannel& channel, const CExtractedLines& left, const CExtractedLines& right, int resolution)
        : channel(channel) {
        Kst::CArray<const CLineDocumentModelObject*> lines;
        for (const CExtractedLines* side : {&left, &right}) {
            for (const Kst::CPtr<CLineDocumentModelObject>& line : side->Lines)
                lines.Add(line.Ptr());
        }
        const CLineProfileStatistics profile(lines, resolution);

        Kst::CArray<CLinePair> pairs;
        findPairs(left, right, pairs);
        Kst::CDynamicBitSet pairedLeft;
        Kst::CDynamicBitSet pairedRight;
        // The pairs are sorted by rising ratio and taken from the end, so the best match comes
        // first and each line gets one partner at most.
        for (int i = pairs.Size() - 1; i >= 0; i--) {
            const CLinePair& pair = pairs[i];
            if (pairedLeft.Has(pair.Left) || pairedRight.Has(pair.Right))
                continue;
            pairedLeft.Include(pair.Left);
            pairedRight.Include(pair.Right);
            countPair(profile, *left.Lines[pair.Left], *right.Lines[pair.Right]);
        }
        // Must follow the pairs, since a line without a partner is judged by the gaps that the
        // pairs have left unused.
        countLonelyLines(left, pairedLeft, right);
        countLonelyLines(right, pairedRight, left);
    }

    bool MustSplit() const {
        const int splitCount = badCount + doubtfulCount + lonelyCount;
        const int count = goodCount + splitCount;
        // Few lonely and bad rows settle it at once, however many are doubtful: of 12 rows, 1
        // lonely and 2 bad ones still mean no split.
        if (count == 0 || (count >= 4 && count > 10 * lonelyCount && count > 5 * badCount))
            return false;
        // Otherwise 1 or 2 rows must all speak for the split, of 3 rows at least 2, and of more at
        // least half: 2 of 4 are enough, 2 of 5 are not.
        return count < 3 ? splitCount == count : count == 3 ? splitCount >= 2 : count <= 2 * splitCount;
    }

    // Of all rows that do not look like one line.
    const CShortInterval& GetSplitRows() const { return splitRows; }

private:
    const CWhiteChannel& channel;
    // Gaps already claimed by a pair or a lonely line; each can stand for one row only.
    Kst::CDynamicBitSet usedGaps;
    int goodCount = 0;
    int badCount = 0;
    int doubtfulCount = 0; // do not fit the other lines, but each other
    int lonelyCount = 0;
    CShortInterval splitRows;

    static void findPairs(const CExtractedLines& left, const CExtractedLines& right, Kst::CArray<CLinePair>& pairs) {
        for (int a = 0; a < left.Lines.Size(); a++) {
            const CShortInterval bandA = GetLineBand(*left.Lines[a]);
            for (int b = 0; b < right.Lines.Size(); b++) {
                const CShortInterval bandB = GetLineBand(*right.Lines[b]);
                const int overlap = GetCommonLength(bandA, bandB);
                const auto [shorter, longer] = std::minmax({bandA.Length(), bandB.Length()});
                // Half of the shorter band is enough: bands from 0 to 20 and from 12 to 22 share 8
                // of 10, and pair with a ratio of 8/20.
                if (overlap > 0 && 2 * overlap >= shorter)
                    pairs.Add({a, b, Kst::rational(overlap, longer)});
            }
        }
        pairs.QuickSort([](const CLinePair& a, const CLinePair& b) { return a.Ratio < b.Ratio; });
    }

    // The first gap of the channel whose line covers the rows; -1 when there is none.
    int findChannelGapCovering(const CShortInterval& rows) const {
        for (int i = 0; i < channel.Gaps.Size(); i++) {
            // More than nine tenths must be covered: of rows 30 high, 28 are enough and 27 are
            // not. Empty rows find no gap.
            if (10 * GetCommonLength(getRows(*channel.Gaps[i]->Line), rows) > 9 * rows.Length())
                return i;
        }
        return -1;
    }

    void countPair(
        const CLineProfileStatistics& profile, const CLineDocumentModelObject& a, const CLineDocumentModelObject& b) {
        const CShortInterval rows = UniteIntervals(getRows(a), getRows(b));
        const int gap = findChannelGapCovering(rows);
        // Either no joined line covers both, or it already stands for a pair that matched at least
        // as well.
        if (gap == -1 || usedGaps.Has(gap)) {
            badCount++;
            splitRows = UniteIntervals(splitRows, rows);
            return;
        }
        usedGaps.Include(gap);
        // A small mark tells nothing about the lines, so the row gets no vote, but its gap stays
        // used.
        if (isSmallBlobBesideLine(b, a.GetFragments()) || isSmallBlobBesideLine(a, b.GetFragments()))
            return;
        if (profile.CalculateJoinQuality(a, b, true) >= MinJoinQuality) {
            goodCount++;
            return;
        }
        splitRows = UniteIntervals(splitRows, rows);
        // Doubtful and bad rows weigh the same in the split count, but a doubtful one does not
        // stand in the way of the early refusal in `MustSplit`.
        if (profile.CalculateJoinQuality(a, b, false) >= MinJoinQuality)
            doubtfulCount++;
        else
            badCount++;
    }

    void countLonelyLines(
        const CExtractedLines& lines, const Kst::CDynamicBitSet& pairedLines, const CExtractedLines& otherSide) {
        for (int i = 0; i < lines.Lines.Size(); i++) {
            if (!pairedLines.Has(i) && !isUnpairedLineAcceptable(*lines.Lines[i], otherSide)) {
                lonelyCount++;
                splitRows = UniteIntervals(splitRows, getRows(*lines.Lines[i]));
            }
        }
    }

    // Whether a line without a partner may be a piece of one line all the same.
    bool isUnpairedLineAcceptable(const CLineDocumentModelObject& line, const CExtractedLines& otherSide) {
        if (standsAcrossLines(line, otherSide))
            return false;
        const int gap = findChannelGapCovering(GetLineInkExtent(line));
        // Without a gap at its height the line gives no sign of a wrong join, so it is not
        // counted.
        if (gap == -1)
            return true;
        if (usedGaps.Has(gap))
            return false;
        usedGaps.Include(gap);
        CFragments marks;
        for (const Kst::CPtr<CWordFragment>& fragment : otherSide.Fragments) {
            if (GetCommonLength(getRows(*fragment), getRows(line)) > 0)
                marks.Add(fragment);
        }
        // A line that has a gap to itself needs a small mark on the other side to explain it. When
        // no free fragment shares its rows, the answer is no.
        return isSmallBlobBesideLine(line, marks);
    }

    // Does the line share rows with one of the other side, or lie between two close ones?
    static bool standsAcrossLines(const CLineDocumentModelObject& line, const CExtractedLines& otherSide) {
        const CShortInterval rows = getRows(line);
        const CLineDocumentModelObject* previous = nullptr;
        for (const Kst::CPtr<CLineDocumentModelObject>& other : otherSide.Lines) {
            const CShortInterval otherRows = getRows(*other);
            // Sharing more than a fifth of the smaller height is enough: for heights 20 and 30, a
            // common part of 5 counts and one of 4 does not.
            if (GetCommonLength(GetLineBand(*other), GetLineBand(line)) > 0 ||
                std::min(rows.Length(), otherRows.Length()) < 5 * GetCommonLength(rows, otherRows))
                return true;
            // Counts on the other side being in order from top to bottom: the first line that
            // begins lower ends the search, and only it and the one before can enclose this line.
            if (rows.Begin < otherRows.Begin) {
                return previous != nullptr &&
                    CalculateVertGap(previous->GetRect(), other->GetRect()) <
                    std::min(previous->GetRect().Height(), other->GetRect().Height());
            }
            previous = other.Ptr();
        }
        return false;
    }
};

// Widens a run of gaps in one direction as long as their common width hardly shrinks. Answers the last gap of the run.
int widenRun(const CWhiteChannel& channel, int gap, int step, const CShortInterval& runInterval) {
    CShortInterval interval = runInterval;
    for (int next = gap + step; next >= 0 && next < channel.Gaps.Size(); next += step) {
        const CShortInterval& nextInterval = channel.Gaps[next]->Interval;
        interval = {std::max(interval.Begin, nextInterval.Begin), std::min(interval.End, nextInterval.End)};
        // The width is measured against the starting run and not the last step, so small losses
        // cannot add up: a run 100 wide stops before a gap that would leave less than 90.
        if (10 * interval.Length() < 9 * runInterval.Length())
            break;
        gap = next;
    }
    return gap;
}

}

bool DecideSplit(const CWhiteChannel& channel, const CExtractedLines& left, const CExtractedLines& right,
    int resolution, int& first, int& last) {
    first = -1;
    last = -1;
    const CRowsVoting voting(channel, left, right, resolution);
    if (!voting.MustSplit())
        return false;

    const CShortInterval& splitRows = voting.GetSplitRows();
    // A vote for a split needs at least one split row, and each of those has added its rows.
    Kst::Check(!splitRows.IsEmpty());
    // More than half of the joined line must lie within the split rows. These are one interval
    // from the first to the last, so good rows in between are taken too.
    const auto isSplitLine = [&splitRows](const CLineGap* gap) {
        const CShortInterval rows = getRows(*gap->Line);
        return rows.Length() < 2 * GetCommonLength(rows, splitRows);
    };
    const auto runBegin = std::ranges::find_if(channel.Gaps, isSplitLine);
    if (runBegin == channel.Gaps.end()) {
        first = channel.Gaps.First()->LineIndex;
        last = channel.Gaps.Last()->LineIndex;
        return true;
    }
    // Only the first unbroken run of such lines is used. The common part of its gaps is the
    // measure for widening it.
    const auto runEnd = std::find_if_not(runBegin, channel.Gaps.end(), isSplitLine);
    CShortInterval runInterval = (*runBegin)->Interval;
    for (auto gap = runBegin; gap != runEnd; gap++) {
        runInterval.Begin = std::max(runInterval.Begin, (*gap)->Interval.Begin);
        runInterval.End = std::min(runInterval.End, (*gap)->Interval.End);
    }
    Kst::Check(!runInterval.IsEmpty());
    const int firstGap = static_cast<int>(runBegin - channel.Gaps.begin());
    const int lastGap = static_cast<int>(runEnd - channel.Gaps.begin()) - 1;
    first = channel.Gaps[widenRun(channel, firstGap, -1, runInterval)]->LineIndex;
    last = channel.Gaps[widenRun(channel, lastGap, 1, runInterval)]->LineIndex;
    return true;
}

}
