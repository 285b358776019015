/*
 * Breaks objects into rectangles for a callback, so that sums of area can follow free shapes
 * instead of bounding boxes.
 */
#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"
#include <RegionTools.h>

namespace Folian {

// The rectangles that the objects of a search are made of.
class CShadowObjectShapes {
public:
    // Keeps only a reference, so the context must outlive this object.
    explicit CShadowObjectShapes(const CShadowSearchContext& context) : context(context) {}

    template <class TAction> void ForEachRect(const CWordFragment& word, TAction action) const {
        if (!word.HasFreeShape()) {
            action(word.GetRect());
            return;
        }
        for (const CSRect& rect : context.WordRegionRects->GetRects(word))
            action(rect);
    }
    template <class TAction> void ForEachRect(const CRegionObject& object, TAction action) const {
        if (!object.HasFreeShape()) {
            action(object.GetRect());
            return;
        }
        // The region is split anew on each call, while the rectangles of words come ready from the
        // context.
        Kst::CArray<CSRect> rects;
        GetRegionRects(*object.GetOwnRegion(), rects);
        for (const CSRect& rect : rects)
            action(rect);
    }

private:
    const CShadowSearchContext& context;
};

}
