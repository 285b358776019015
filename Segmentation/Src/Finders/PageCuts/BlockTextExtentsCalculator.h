#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CRxycBlock;
class CWordFragments;

// Tells where the horizontal and the vertical text of a block lies.
class CBlockTextExtentsCalculator {
public:
    // Each protected rectangle counts as one horizontal text in place of the words in it. Block and rectangles must
    // outlive the calculator.
    CBlockTextExtentsCalculator(
        const CRxycBlock& block, const CWordFragments* words, const Kst::CArray<CSRect>& protectedRects);
    ~CBlockTextExtentsCalculator();

    // Empty where there is no such text.
    void Calculate(CSRect& horzExtent, CSRect& vertExtent) const;

private:
    const CRxycBlock& block;
    const Kst::CPtr<const CWordFragments> words;
    const Kst::CArray<CSRect>& protectedRects;
};

}
