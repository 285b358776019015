#pragma once

#include <Array.h>
#include <Rect.h>
#include <SeparatorVariant.h>

namespace Folian {

// What frames a box on one side. The builder of the box fills it.
class CSeparatorsBoxSide {
public:
    CSRect Rect;
    Kst::CFastArray<CSeparatorVariant, 1> Separators;

    // Makes the rectangle the union of the separators' ones.
    void RecalculateRect();

    // Bit k stands for the kind k of a separator.
    unsigned GetSeparatorKinds() const;
};

// A part of the page that separators frame on up to four sides.
class CSeparatorsBox {
public:
    CSRect Rect;

    CSeparatorsBoxSide& GetLeftSide() { return sides[0]; }
    const CSeparatorsBoxSide& GetLeftSide() const { return sides[0]; }
    CSeparatorsBoxSide& GetTopSide() { return sides[1]; }
    const CSeparatorsBoxSide& GetTopSide() const { return sides[1]; }
    CSeparatorsBoxSide& GetRightSide() { return sides[2]; }
    const CSeparatorsBoxSide& GetRightSide() const { return sides[2]; }
    CSeparatorsBoxSide& GetBottomSide() { return sides[3]; }
    const CSeparatorsBoxSide& GetBottomSide() const { return sides[3]; }

    void SetSides(const CSeparatorsBoxSide& left, const CSeparatorsBoxSide& top, const CSeparatorsBoxSide& right,
        const CSeparatorsBoxSide& bottom);

    // The box without the rectangles of its sides. Nothing may be left of it.
    CSRect GetInnerRect() const;

    bool HasSeparator(const CSeparatorVariant& separator) const;

    // How much of the outline the separators cover. Where several run side by side on one side they count once.
    int CalculateCoveredLength() const;

    int GetSidesCount() const; // that have separators
    unsigned GetSeparatorKinds() const; // see the side

private:
    CSeparatorsBoxSide sides[4]; // left, top, right, bottom
};

}
