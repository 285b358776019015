#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"
#include <HashTable.h>

namespace Folian {

class CLineFragment;
class CLineFragments;

// Cuts known objects, such as pictures and tables, out of a block. Objects that overlap become one block, which is not cut
// again; all the rest of the block becomes the last one.
class CRxycSplitterByComplexObjects {
public:
    // Objects that are not wholly in the block are left out. The lines matter to growing objects only.
    CRxycSplitterByComplexObjects(
        CRxycBlock& block, const Kst::CArray<CSRect>& objects, bool areVerticalLinesTaken, const CLineFragments* lines);
    ~CRxycSplitterByComplexObjects();

    // Objects first take in the lines right above and below them that are not wider, and the empty margins around.
    bool ExtendObjects = false;

    bool Split(CRxycSplitResult& result); // false when the block has no object

private:
    using CLinesTaken = Kst::CHashTable<const CLineFragment*>;

    CRxycBlock& block;
    Kst::CArray<CSRect> objects;
    const Kst::CPtr<const CLineFragments> lines;
    const bool areVerticalLinesTaken;

    void collectCandidateLines(CLineFragments& candidates) const;
    void takeLines(const CLineFragments& candidates, int index, bool isAbove, CLinesTaken& linesTaken);
    bool canTake(int index, const CSRect& rect) const;
    bool meetsOtherObject(int index, const CSRect& rect) const;
    void takeMargin(int index, TRxycBlockSide side);
    CSRect getMargin(int index, TRxycBlockSide side) const;
    void createObjectRegions(Kst::CArray<Kst::CPtr<Image::IRegion>>& regions) const;
};

}
