#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

class CWordFragment;

// Cuts a block between its horizontal and its vertical text.
class CCjkRxycSplitterByLines {
public:
    // The words are those of the page. Each protected rectangle counts as horizontal text. Block and rectangles must
    // outlive the splitter.
    CCjkRxycSplitterByLines(CRxycBlock& block, const CWordFragments* words, const Kst::CArray<CSRect>& protectedRects);
    ~CCjkRxycSplitterByLines();

    // Cuts through the widest gap between the two when they lie apart. Like the other, it answers false when the block is
    // not cut.
    bool SplitByLineGaps(CRxycSplitResult& result) const;
    // Takes out a rectangle with the text of one direction that has white margins. The last new block is what is left.
    bool SplitByMargins(CRxycSplitResult& result) const;

private:
    CRxycBlock& block;
    const Kst::CPtr<const CWordFragments> words;
    const Kst::CArray<CSRect>& protectedRects;
    const int point; // in pixels

    Kst::CPtr<CSplitPoint> makeGapCut(bool isVertical, int from, int to) const;
    CShortInterval findWidestGap(bool isVertical, int from, int to) const;
    bool isCutAllowed(const CSplitPoint& cut) const;

    bool cutIsland(const Kst::CArray<CSRect>& candidates, bool isVertical, CRxycSplitResult& result) const;
    bool hasWords(const CSRect& rect, bool areVertical) const;
    bool hasWhiteMargins(const CSRect& candidate) const;
    bool extendBySeparatorsBoxes(bool isVertical, CSRect& rect) const;
    void extendToLines(bool isVertical, CSRect& rect) const;
    Kst::CArray<CWordFragment*> collectFreeWords(const CSRect& rect, bool areVertical) const;
};

}
