#pragma once

#include <Array.h>
#include <RectangularArea.h>
#include <RectangularAreasMap.h>
#include <SeparatorVariant.h>

namespace Folian {

enum TSeparatorsCornerType { SCT_TopLeft = 0, SCT_TopRight = 1, SCT_BottomLeft = 2, SCT_BottomRight = 3 };

// Where an end of a vertical separator meets an end of a horizontal one. Its rectangle is the square in which both lines
// cross: the columns of the vertical and the rows of the horizontal one.
class CSeparatorsCorner : public CRectangularArea {
public:
    CSeparatorsCorner(const CRectangularArea& horzSeparator, const CRectangularArea& vertSeparator);

    const CRectangularArea& GetHorzSeparator() const { return horzSeparator; }
    const CRectangularArea& GetVertSeparator() const { return vertSeparator; }

    // The corner of a box that the two separators would be.
    TSeparatorsCornerType GetType() const;

    // Around both separators.
    CSRect GetSeparatorsRect() const;

private:
    const CRectangularArea& horzSeparator;
    const CRectangularArea& vertSeparator;
};

// Finds the corners between horizontal and vertical separators whose ends are at most `distance` apart. A line that
// crosses another one forms no corner. One pair may form two: when the vertical separator begins and ends near the
// horizontal one, or meets both ends of a short one.
class CSeparatorsCornersBuilder {
public:
    CSeparatorsCornersBuilder(const Kst::CArray<CSeparatorVariant>& horzSeparators,
        const Kst::CArray<CSeparatorVariant>& vertSeparators, int distance);

    void BuildCorners(Kst::CPointerArray<CSeparatorsCorner>& corners) const; // appends

private:
    const int distance;
    const Kst::CArray<CSeparatorVariant> horzSeparators;
    CRectangularAreasMapBody vertSeparators;

    void buildCornersInStrip(const CRectangularArea& horzSeparator, const CSRect& strip,
        Kst::CPointerArray<CSeparatorsCorner>& corners) const;
};

// Is there a vertical and a horizontal separator, both at least `minLength` long, that overlap neither in rows nor in
// columns? Of the vertical ones an end must lie in the rows of the rectangle, of the horizontal ones in its columns.
bool HasDisjointSeparatorsPair(const CSRect& rect, int minLength, const Kst::CArray<CSeparatorVariant>& vertSeparators,
    const Kst::CArray<CSeparatorVariant>& horzSeparators);

}
