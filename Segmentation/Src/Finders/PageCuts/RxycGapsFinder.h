#pragma once

#include <Array.h>
#include <Quality.h>
#include <Rect.h>

namespace Folian {

class CPageSeparator;
class CRxycBlock;
class CWordFragment;
class CWordFragments;

// What counts as text of a block, and as a gap in it.
struct CRxycGapRules {
    const CRxycBlock& Block;
    bool AreHorzWordsTaken;
    bool AreVertWordsTaken;
    bool HasNarrowGaps;

    // The following are for the text of Chinese, Japanese and Korean pages, whose direction is not known yet.
    bool AreWideWordsSplit = false; // into the characters that stand one below the other
    bool AreHorzCutsProhibited = false;
    bool AreVertCutsProhibited = false;
    bool IsSingleGapMode = false; // only the widest gap between columns counts
    bool HasCjkGapRules = false;

    bool IsWordTaken(const CWordFragment& word) const;
    // The smallest gap between columns, or between rows, by the measures of the text; 0 when these are unknown.
    int GetExpectedGap(bool isVertical) const;
    // The part of the block's region in these columns, or rows.
    CSRect GetGapRect(const CShortInterval& gap, bool isVertical) const;
};

// How many of the rectangles stand in each column and row of the block or, by area, how much of them. Empty ones are
// ignored, the others must lie in the block. False when there are none.
bool BuildRxycProfiles(const CSRect& blockRect, const Kst::CArray<CSRect>& rects, bool isByArea,
    Kst::CArray<int>& columns, Kst::CArray<int>& rows);

// Runs of columns or rows. The list is changed in place.
void KeepLongRuns(Kst::CArray<CShortInterval>& runs); // at least half as long as the longest one
void DropShortRuns(int minLength, Kst::CArray<CShortInterval>& runs);

// Finds the columns and rows of a block where no word stands: those through which the block may be cut.
class CRxycGapsFinder {
public:
    explicit CRxycGapsFinder(const CRxycGapRules& rules);

    // Gaps at the edge of the block come last.
    void FindGaps(Kst::CArray<CShortInterval>& columns, Kst::CArray<CShortInterval>& rows) const;

private:
    using CRuns = Kst::CArray<CShortInterval>;
    using CProfile = Kst::CArray<int>;

    const CRxycGapRules& rules;
    const CRxycBlock& block;
    const int textHeight; // 0 when unknown

    void collectWordRects(Kst::CArray<CSRect>& rects) const;
    void addWordRects(const CWordFragment& word, Kst::CArray<CSRect>& rects) const;
    bool isTooSmallAndWeak(const CWordFragment& word) const;

    void findColumnGaps(const CProfile& profile, CRuns& runs) const;
    void findRowGaps(const CProfile& profile, CRuns& runs) const;
    void extractBorderRuns(bool isVertical, int margin, CRuns& runs, CRuns& borderRuns) const;
    void addBorderRuns(int minGap, CRuns& nearBorderRuns, const CRuns& borderRuns, CRuns& runs) const;

    bool isNarrowGapAcceptable(const CShortInterval& run) const;
    template <class TBlackSeparators, class TDottedSeparators>
    void selectRunsWithSeparators(bool isVertical, const TBlackSeparators& blackSeparators,
        const TDottedSeparators& dottedSeparators, const CRuns& runs, CRuns& selected) const;
    template <class TSeparators>
    bool hasSeparator(const CShortInterval& run, bool isVertical, const TSeparators& separators) const;
    bool hasTextHeightChange(const CShortInterval& run) const;
    void pruneWeakColumnGaps(const CProfile& profile, CRuns& runs) const;
    CQuality calculateColumnGapQuality(const CProfile& profile, const CRuns& runs, int index) const;
};

}
