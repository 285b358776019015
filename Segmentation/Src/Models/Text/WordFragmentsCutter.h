#pragma once

#include <Array.h>
#include <Object.h>

namespace Folian {

class CBlackSeparator;
class CPageSeparator;
class CWordFragment;

// Both cut the parts of a word where separators run through them. The caller puts the whole word in first. A black
// separator that the word stands in is replaced by its frame, for later words too.
void CutFragmentAtBlackSeparators(const CWordFragment& fragment, Kst::CArray<Kst::CPtr<CBlackSeparator>>& separators,
    Kst::CArray<Kst::CPtr<CWordFragment>>& parts);
void CutPartsAtSeparator(
    const CPageSeparator& separator, const CWordFragment& fragment, Kst::CArray<Kst::CPtr<CWordFragment>>& parts);

}
