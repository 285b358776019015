#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>
#include <Region.h>

namespace Folian::TextColumnAnalysis {

// The object that lies in the strip. Null when there is none, when there are several, or when the strip cuts one.
template <class T>
const T* FindOnlyObjectInStrip(const Kst::CArray<Kst::CPtr<T>>& objects, const Image::IRegion& strip) {
    const CSRect stripRect(strip.GetBoundingRect());
    const T* found = nullptr;
    for (const Kst::CPtr<T>& object : objects) {
        const CSRect& rect = object->GetRect();
        const bool isInside = stripRect.IncludesRect(rect) && strip.ContainsRect(rect);
        if (!isInside && !(stripRect.Intersects(rect) && strip.IntersectsRect(rect)))
            continue;
        if (!isInside || found != nullptr)
            return nullptr;
        found = object.Ptr();
    }
    return found;
}

}
