#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

// Tells in which order text blocks of a page are read: the index of the first one, of the second one and so on. What is
// above comes first. Of two that stand side by side it is the left one, unless something that begins between their tops
// runs across both.
Kst::CArray<int> FindReadingOrder(const Kst::CArray<CSRect>& rects);

}
