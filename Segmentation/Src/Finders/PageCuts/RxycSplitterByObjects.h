#pragma once

#include "Finders/PageCuts/RxycGapsFinder.h"
#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

class CLineFragment;
class CLineFragments;

// Cuts a block along the gaps between its words, in the direction in which they cut better. Without a gap it cuts off the
// pictures and the like at the edges of the text.
class CRxycSplitterByObjects {
public:
    // The lines, which may be null, should not be cut.
    CRxycSplitterByObjects(CRxycBlock& block, bool areHorzWordsTaken, bool areVertWordsTaken, bool hasNarrowGaps,
        const CLineFragments* lines);
    ~CRxycSplitterByObjects();

    // See `CRxycGapRules`. All are off at first.
    void SetSplitWideVerticalWords(bool value) { rules.AreWideWordsSplit = value; }
    void SetProhibitHorizontalCuts(bool value) { rules.AreHorzCutsProhibited = value; }
    void SetProhibitVerticalCuts(bool value) { rules.AreVertCutsProhibited = value; }
    void SetSingleGapMode(bool value) { rules.IsSingleGapMode = value; }
    void SetCjkGapRules(bool value) { rules.HasCjkGapRules = value; }

    bool Split(CRxycSplitResult& result) const; // false when the block is not cut
    bool FindSplitPoints(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) const; // of one orientation

private:
    using CRuns = Kst::CArray<CShortInterval>;
    using CProfile = Kst::CArray<int>;
    using CSplitPoints = Kst::CArray<Kst::CPtr<CSplitPoint>>;

    CRxycBlock& block;
    const Kst::CPtr<const CLineFragments> lines;
    CRxycGapRules rules;

    void addSplitPoints(const CRuns& gaps, bool isVertical, CSplitPoints& splitPoints) const;
    CQuality calculateGapQuality(const CSplitPoint& splitPoint) const;
    void moveOffInk(const CProfile& profile, CSplitPoint& splitPoint) const;

    // The length of ink in each column and row of the block.
    bool buildInkProfiles(CProfile& columns, CProfile& rows) const;
    CSRect getPartInRegion(const CWordFragment& word, const CSRect& regionRect) const;

    void addMarginSplitPoints(
        const CRuns& borderGaps, const CProfile& profile, bool isVertical, CSplitPoints& splitPoints) const;
    void addMarginSplitPoint(
        CShortInterval margin, const CProfile& profile, bool isVertical, CSplitPoints& splitPoints) const;
    bool chooseOrientation(CSplitPoints& columns, CSplitPoints& rows, CSplitPoints& splitPoints) const;
};

}
