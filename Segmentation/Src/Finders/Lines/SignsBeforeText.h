#pragma once

#include <LineFragment.h>

namespace Folian {

// Lists of names show the kind of each by a letter on a small dark ground, perhaps behind a mark that opens a branch. Such
// a sign becomes the beginning of the line that it stands directly before.
Kst::CPtr<CLineFragments> JoinSignsWithText(const CLineFragments& lines);

}
