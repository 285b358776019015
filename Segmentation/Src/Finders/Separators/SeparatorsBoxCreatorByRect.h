#pragma once

#include <Array.h>
#include <Object.h>
#include <Rational.h>
#include <SeparatorsBox.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Tells whether separators frame a rectangle of the page:
//
//     CSeparatorsBoxCreatorByRect creator(pageObjects, textHeight);
//     creator.SetMinPerimeterCoverage({4, 10});
//     CSeparatorsBox box;
//     if (creator.CreateBox(pictureRect, box)) ...
class CSeparatorsBoxCreatorByRect {
public:
    using CSeparators = Kst::CArray<CSeparatorVariant>;

    // A separator may lie so many pixels from its side. A side lies on the border of the page when it is closer than half
    // of that.
    CSeparatorsBoxCreatorByRect(Scrivo::IPageObjects* pageObjects, int distance);
    ~CSeparatorsBoxCreatorByRect();

    void SetMinPerimeterCoverage(const Kst::rational& share); // 6/10; above 0, at most 1
    // How far a separator may reach beyond the rectangle; at first as far as it may lie from it. -1: any length.
    void SetAlongSearchDistance(int value);
    // How many sides may lie on the border of the page, 0 to 4. They count as covered. 0 at first.
    void SetMaxBorderSides(int count);
    void SetSeparatorKinds(bool withBlack, bool withDotted, bool withGradient); // only black ones at first

    // The box is of use only when the answer is true. The second form takes given separators in place of the page's.
    bool CreateBox(const CSRect& rect, CSeparatorsBox& box) const;
    bool CreateBox(const CSRect& rect, const CSeparators& horzSeparators, const CSeparators& vertSeparators,
        CSeparatorsBox& box) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const int distance;
    Kst::rational minPerimeterCoverage = Kst::rational(6, 10);
    int alongSearchDistance;
    int maxBorderSides = 0;
    bool withBlack = true;
    bool withDotted = false;
    bool withGradient = false;

    bool hasKinds() const { return withBlack || withDotted || withGradient; }
    bool isKindWanted(const CSeparatorVariant& separator) const;
    CSeparators collectSeparators(const CSRect& rect, bool isVertical) const;
    void addToSides(const CSRect& rect, const CSeparators& separators, bool isVertical, CSeparatorsBoxSide& nearSide,
        CSeparatorsBoxSide& farSide) const;
    bool isFramed(const CSeparatorsBox& box) const;
};

}
