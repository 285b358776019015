#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

class CInvertedZone;

// Takes the inverted zones out of a block. The last new block is what is left.
class CRxycSplitterByInversion {
public:
    explicit CRxycSplitterByInversion(CRxycBlock& block) : block(block) {}

    bool Split(CRxycSplitResult& result) const; // false when the block is not cut
    // Takes only zones around inverted ones of these words.
    bool SplitWithWords(const CWordFragments& words, CRxycSplitResult& result) const;

private:
    CRxycBlock& block;

    void findZones(Kst::CArray<const CInvertedZone*>& zones) const;
    bool split(const Kst::CArray<const CInvertedZone*>& zones, CRxycSplitResult& result) const;
};

}
