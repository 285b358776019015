#pragma once

#include <Array.h>
#include <RectangularArea.h>
#include <SeparatorVariant.h>

namespace Folian {

// A small arrangement of separators that enclose or cut off a part of a block. A set of types is a word with bit k for
// the type k.
enum TSeparatorsFrameType { SFT_Simple, SFT_Extended, SFT_Zigzag, SFT_Shifted, SFT_Corner };

class CSeparatorsFrame : public CRectangularArea {
public:
    virtual ~CSeparatorsFrame() = default;

    TSeparatorsFrameType GetType() const { return type; }

    // Each once, in the order of the constructor.
    const Kst::CArray<CSeparatorVariant>& GetSeparators() const { return separators; }

    // The rows in which the sides run beside each other; of a zigzag those between its two bends.
    const CShortInterval& GetInnerRows() const { return innerRows; }

protected:
    // Neither the rectangle nor the rows may be empty.
    CSeparatorsFrame(TSeparatorsFrameType type, const CSRect& rect, const CShortInterval& innerRows,
        const Kst::CFastArray<CSeparatorVariant, 4>& separators);

    CSRect getRectBetweenSides() const; // from middle to middle of the first two separators, over the inner rows

private:
    TSeparatorsFrameType type;
    CShortInterval innerRows;
    Kst::CFastArray<CSeparatorVariant, 4> separators;
};

// Two vertical rules side by side.
class CSimpleSeparatorsFrame : public CSeparatorsFrame {
public:
    CSimpleSeparatorsFrame(const CSeparatorVariant& left, const CSeparatorVariant& right);

    const CSeparatorVariant& GetLeftSeparator() const { return GetSeparators()[0]; }
    const CSeparatorVariant& GetRightSeparator() const { return GetSeparators()[1]; }
};

// Two vertical rules side by side. A third one comes down to them from above, and a fourth one goes on below.
class CExtendedSeparatorsFrame : public CSeparatorsFrame {
public:
    CExtendedSeparatorsFrame(const CSeparatorVariant& left, const CSeparatorVariant& right,
        const CSeparatorVariant& upper, const CSeparatorVariant& lower);

    const CSeparatorVariant& GetLeftSeparator() const { return GetSeparators()[0]; }
    const CSeparatorVariant& GetRightSeparator() const { return GetSeparators()[1]; }
    const CSeparatorVariant& GetUpperSeparator() const { return GetSeparators()[2]; }
    const CSeparatorVariant& GetLowerSeparator() const { return GetSeparators()[3]; }
    CSRect GetInnerRect() const { return getRectBetweenSides(); }
};

// Two vertical rules side by side, of which one begins and ends higher.
class CShiftedSeparatorsFrame : public CSeparatorsFrame {
public:
    // The upper and the lower separator are the left and the right one once more.
    CShiftedSeparatorsFrame(const CSeparatorVariant& left, const CSeparatorVariant& right,
        const CSeparatorVariant& upper, const CSeparatorVariant& lower);

    const CSeparatorVariant& GetLeftSeparator() const { return GetSeparators()[0]; }
    const CSeparatorVariant& GetRightSeparator() const { return GetSeparators()[1]; }
    const CSeparatorVariant& GetUpperSeparator() const { return GetSeparators()[isLeftUpper ? 0 : 1]; }
    const CSeparatorVariant& GetLowerSeparator() const { return GetSeparators()[isLeftUpper ? 1 : 0]; }
    CSRect GetInnerRect() const { return getRectBetweenSides(); }

private:
    bool isLeftUpper;
};

// A vertical rule that jogs sideways twice.
class CZigzagSeparatorsFrame : public CSeparatorsFrame {
public:
    CZigzagSeparatorsFrame(
        const CSeparatorVariant& upper, const CSeparatorVariant& middle, const CSeparatorVariant& lower);

    const CSeparatorVariant& GetUpperSeparator() const { return GetSeparators()[0]; }
    const CSeparatorVariant& GetMiddleSeparator() const { return GetSeparators()[1]; }
    const CSeparatorVariant& GetLowerSeparator() const { return GetSeparators()[2]; }
};

enum TCornerPosition { CP_TopLeft, CP_TopRight, CP_BottomLeft, CP_BottomRight };

// A vertical and a horizontal rule that meet and cut off a corner. The rectangle is that corner.
class CCornerSeparatorsFrame : public CSeparatorsFrame {
public:
    CCornerSeparatorsFrame(TCornerPosition position, const CSeparatorVariant& vertical,
        const CSeparatorVariant& horizontal, const CSRect& rect);

    TCornerPosition GetPosition() const { return position; }
    const CSeparatorVariant& GetVertSeparator() const { return GetSeparators()[0]; }
    const CSeparatorVariant& GetHorzSeparator() const { return GetSeparators()[1]; }

private:
    TCornerPosition position;
};

}
