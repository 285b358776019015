#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

class CCjkRxycSplitterByLines;
class CLineFragments;

// Cuts a page of Chinese, Japanese or Korean text until each block has text of one direction. Blocks that have both are
// cut by the first way that leaves something useful. In the end each block knows its direction.
class CCjkRxycSplitter {
public:
    // What lies in the protected rectangles is not cut. The rectangles and regions must outlive the splitter.
    CCjkRxycSplitter(CRxycPage& page, const CWordFragments* words, const Kst::CArray<CSRect>& protectedRects,
        const Kst::CArray<CSRect>& boxRects, const Kst::CArray<Kst::CPtr<Image::IRegion>>& pictureRegions);
    ~CCjkRxycSplitter();

    void Split() const;

private:
    CRxycPage& page;
    const Kst::CPtr<const CWordFragments> words;
    const Kst::CPtr<const CLineFragments> lines; // one for each word
    const Kst::CArray<CSRect>& protectedRects;
    const Kst::CArray<CSRect>& boxRects;
    const Kst::CArray<Kst::CPtr<Image::IRegion>>& pictureRegions;
    const bool hasNarrowGaps; // as pages with a text layer

    void splitSubtree(CRxycBlock& block) const;
    void splitLeaf(CRxycBlock& block) const;
    void detectDirection(CRxycBlock& block, bool isFinal) const;

    bool trySplit(CRxycBlock& block) const;
    CCjkRxycSplitterByLines byLines(CRxycBlock& block) const;
    bool findProtectedRects(CRxycBlock& block, CRxycSplitResult& result) const;
    bool findExplicitSeparators(CRxycBlock& block, CRxycSplitResult& result) const;
    bool findSeparatorsBoxes(CRxycBlock& block, int boxKind, CRxycSplitResult& result) const;
    bool findFrames(CRxycBlock& block, bool areGradientsTaken, CRxycSplitResult& result) const;
    bool findObjects(CRxycBlock& block, bool areGapRulesRelaxed, CRxycSplitResult& result) const;
    CQuality rateObjectsSplit(CRxycBlock& block, bool isVertical, bool areGapRulesRelaxed) const;
    bool findInnerPictures(CRxycBlock& block, CRxycSplitResult& result) const;
    bool findInversion(CRxycBlock& block, CRxycSplitResult& result) const;

    bool applyCut(CRxycBlock& block, CRxycSplitResult& result, bool mayCutProtectedRects) const;
    void fitChild(const CRxycBlock& block, CRxycBlock& child) const;
    CSRect getSeparatorsRect(const CRxycBlock& block) const;
    bool isProtectedRectCut(const CRxycBlock& block) const;
};

}
