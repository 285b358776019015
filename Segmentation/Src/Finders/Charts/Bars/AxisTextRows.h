#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

// Joins rows of text that look like a paragraph: of equal height and equally far apart. The rows come from top to bottom
// without touching, the groups from the last to the first, as few as possible.
void GroupTextRows(const Kst::CArray<CShortInterval>& rows, int resolution, Kst::CArray<CShortInterval>& groups);

}
