#pragma once

#include "PageArea.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Finds the text lines beside a strip through the area that no nearer line hides: before it, that is to the left of a
// vertical strip or above a horizontal one, and behind it. Each side is sorted by left edge or by top. Appends.
void FindSideLines(const CPageArea& area, const CShortInterval& strip, bool isVertical,
    Kst::CArray<const CLineFragment*>& before, Kst::CArray<const CLineFragment*>& behind);

}
