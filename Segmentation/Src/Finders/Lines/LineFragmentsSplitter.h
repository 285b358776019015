#pragma once

#include <Array.h>
#include <Object.h>

namespace Folian {

class CLineFragment;

// Cuts line fragments whose words belong to different lines: columns that face each other over a narrow gap, a note or
// number at the end of a line, words that stand on lines of their own. Vertical ones stay whole.
class CLineFragmentsSplitter {
public:
    using CFragments = Kst::CArray<Kst::CPtr<CLineFragment>>;

    // The fragments must outlive the splitter.
    CLineFragmentsSplitter(const CFragments& fragments, int resolution);

    // Gives the pieces in the order of the fragments. One that stays whole is the same object in the result, which must
    // be empty.
    void Split(CFragments& result) const;

private:
    const CFragments& fragments;
    const int kernelTolerance;
};

}
