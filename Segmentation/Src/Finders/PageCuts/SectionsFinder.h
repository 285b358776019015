#pragma once

#include <Array.h>
#include <Rect.h>
#include <SeparatorVariant.h>

namespace Folian {

// Finds where a text column may be cut into sections: in the white space between its lines, when that is wide enough
// for the lines above and below.
class CSectionsFinder {
public:
    explicit CSectionsFinder(const CSRect& area) : area(area) {}

    // Lines, or groups of them, that stay together. The margins are the room that they need above and below themselves
    // before the column may be cut there, and the same for a gap with a separator in it. [top, bottom) must have rows,
    // and no margin may be negative.
    void AddColumn(short top, short bottom, int marginAbove, int marginBelow, int marginAboveWithSeparator,
        int marginBelowWithSeparator);
    // Only horizontal separators in the area count. An empty variant is an internal error.
    void AddSeparator(const CSeparatorVariant& separator);
    // Pictures, tables and the like, as far as they overlap the area; cuts keep out of them. Must not be null.
    void AddObject(const CRectangularArea* object);

    // The rows of each cut: first from top to bottom where no separator lies, then from bottom to top where one does. A
    // cut may be empty. With `objectsDecide` the edge of an object in a gap is reason enough for a cut.
    void FindSections(Kst::CArray<CShortInterval>& cuts, bool objectsDecide);

private:
    struct CMargins {
        int Above;
        int Below;
    };
    struct CItem {
        short Top;
        short Bottom;
        CMargins Margins;
        CMargins MarginsWithSeparator;
    };

    const CSRect area;
    Kst::CArray<CItem> items;
    Kst::CArray<CSeparatorVariant> separators;
    Kst::CArray<CSRect> objectRects;

    void findGaps(Kst::CArray<CShortInterval>& gaps);
    bool hasSeparator(const CShortInterval& gap) const;
    bool hasObjectEdge(const CShortInterval& gap) const;
    bool isWideEnough(const CShortInterval& gap, CMargins CItem::*margins) const;
    CShortInterval keepOutOfObjects(const CShortInterval& gap) const;
};

}
