#pragma once

#include <LineFragment.h>

namespace Folian {

// The rectangles of the lines of usual height, by their tops and without bullets. A line is cut where a text of another
// column begins: after a wide space, or a usual one near others that begin at the same place. Directly below a heading a
// wide space is enough.
void CutLinesIntoAlignedTexts(
    const CLineFragments& lines, int lineHeight, const Kst::CArray<CSRect>& headings, Kst::CArray<CSRect>& texts);

// By its shape: as high as a line, and narrow.
bool IsBracket(const CSRect& mark, int lineHeight);

}
