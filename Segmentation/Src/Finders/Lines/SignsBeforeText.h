#pragma once

#include <LineFragment.h>
#include <PageAreas.h>

namespace Folian {

// Lists of names show the kind of each by a letter on a small dark ground, perhaps behind a mark that opens a branch. Such
// a sign becomes the beginning of the line that it stands directly before. Words that stand side by side on small dark
// grounds of their own become one line, too.
Kst::CPtr<CLineFragments> JoinSignsWithText(const CLineFragments& lines, const CInvertedZones& zones);

}
