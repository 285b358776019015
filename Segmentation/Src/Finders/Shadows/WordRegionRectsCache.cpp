/*
 * Splits the shape of a word into rectangles on the first request and answers later ones from a
 * map keyed by the word object.
 */
#include "Finders/Shadows/WordRegionRectsCache.h"

#include <RegionTools.h>

namespace Folian {

const Kst::CArray<CSRect>& CWordRegionRectsCache::GetRects(const CWordFragment& word) {
    Kst::Check(word.HasFreeShape());
    const Kst::CPtr<const CWordFragment> key(&word);
    Kst::CArray<CSRect>* const known = rects.Find(key);
    if (known != nullptr)
        return *known;
    Kst::CArray<CSRect> newRects;
    GetRegionRects(*word.GetOwnRegion(), newRects);
    return rects.Add(key, std::move(newRects));
}

}
