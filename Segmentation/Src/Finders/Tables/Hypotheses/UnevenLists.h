#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

struct CUnevenList {
    CSRect Rect;
    int TextsLeft;
};

// Looks among texts, sorted by their tops, for names and texts that each begin at one place, far apart. Either only some
// names, which stand at even distances, have a text, or all have several, with white between them.
void FindUnevenLists(const Kst::CArray<CSRect>& lines, int lineHeight, Kst::CArray<CUnevenList>& lists);

}
