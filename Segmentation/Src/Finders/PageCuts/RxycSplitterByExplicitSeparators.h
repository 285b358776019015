#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"
#include <Rational.h>

namespace Folian {

// Cuts a block along the rules and rows of dots that run through it, in the direction in which they cut better.
class CRxycSplitterByExplicitSeparators {
public:
    explicit CRxycSplitterByExplicitSeparators(CRxycBlock& block);

    // Looks also for columns of many small marks.
    bool IsMarksColumnAllowed = false;
    // A cut may touch words by this part of the text height.
    void SetTextMarginCoefficient(const Kst::rational& coefficient) { textMarginCoefficient = coefficient; }

    bool Split(CRxycSplitResult& result) const; // false when the block is not cut

    // The two steps of it. The cuts do not run through the protected rectangles where there is room beside them.
    bool FindSplitPoints(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) const;
    bool MakeCut(const Kst::CArray<CSRect>& protectedRects, const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints,
        CRxycSplitResult& result) const;

private:
    using CSplitPoints = Kst::CArray<Kst::CPtr<CSplitPoint>>;

    CRxycBlock& block;
    const int textHeight; // 0 when unknown
    Kst::rational textMarginCoefficient{1, 4};

    void findCandidates(bool isVertical, CSplitPoints& splitPoints) const;
    template <class TSeparators>
    void addSeparators(const TSeparators& separators, bool isVertical, CSplitPoints& splitPoints) const;
    void joinPieces(bool isVertical, CSplitPoints& splitPoints) const;
    void addMarksColumns(CSplitPoints& splitPoints) const;

    bool isCutting(const CSplitPoint& splitPoint) const;
    bool isLongEnough(const CSplitPoint& splitPoint) const;
    bool doesCutText(const CSplitPoint& splitPoint) const;
    CQuality calculateQuality(const CSplitPoint& splitPoint) const;

    // Lengths are given in text heights, or in text heights and line gaps when the gap is known.
    int getLength(bool isVertical, int horizontalHeights, int verticalSteps, int verticalHeights) const;
};

}
