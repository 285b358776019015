#pragma once

#include <Array.h>
#include <Map.h>
#include <Rect.h>
#include <WordFragment.h>

namespace Folian {

// The rectangles that make up the shapes of words. Many searches ask for the same words. Only for words with a free
// shape: the others have their rectangle.
class CWordRegionRectsCache {
public:
    // Valid as long as the cache.
    const Kst::CArray<CSRect>& GetRects(const CWordFragment& word);

private:
    Kst::CMap<Kst::CPtr<const CWordFragment>, Kst::CArray<CSRect>> rects; // keeps the words alive
};

}
