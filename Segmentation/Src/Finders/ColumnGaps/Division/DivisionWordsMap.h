/*
 * Wraps each word in a rectangle record once, at construction, and answers later searches by
 * turning the found rectangles back into words.
 */
#pragma once

#include "DivisionWord.h"

#include <Array.h>
#include <RectangularAreasMap.h>

namespace Folian {

// Finds words by place. They must outlive the map.
class CDivisionWordsMap {
public:
    explicit CDivisionWordsMap(const Kst::CPointerArray<CDivisionWord>& words) {
        for (const CDivisionWord* const word : words) {
            areas.Add(new CWordArea(word));
            map.AddObject(areas.Last());
        }
    }

    // The words whose rectangles overlap this one; touching is not enough.
    Kst::CArray<const CDivisionWord*> FindWords(const CSRect& rect) const {
        Kst::CFastArray<const CRectangularArea*, 64> found;
        map.FindAreasInRect(rect, found);
        Kst::CArray<const CDivisionWord*> words;
        // The downcast holds because the constructor puts nothing but CWordArea objects into the
        // map.
        for (const CRectangularArea* const area : found)
            words.Add(static_cast<const CWordArea*>(area)->Word);
        return words;
    }

private:
    struct CWordArea : public CRectangularArea {
        explicit CWordArea(const CDivisionWord* word) : CRectangularArea(word->GetRect()), Word(word) {}

        const CDivisionWord* Word;
    };

    // Keeps the records that the map points to. Declared before the map, so it is destroyed after
    // it.
    Kst::CPointerArray<CWordArea> areas;
    CRectangularAreasMapBody map;
};

}
