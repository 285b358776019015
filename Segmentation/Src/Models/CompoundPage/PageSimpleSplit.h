#pragma once

#include "PageSplit.h"
#include <Rational.h>

namespace Folian::CompoundPageDocumentModelGenerator {

// A straight cut along a strip through the whole area. The area must outlive it and get no more objects.
class CPageSimpleSplit : public CPageSplit {
public:
    // The strip: columns of a vertical split, rows of a horizontal one.
    CPageSimpleSplit(const CPageArea& area, const CShortInterval& interval, bool isVertical);

    const CShortInterval& GetInterval() const { return interval; }
    bool IsVertical() const { return isVertical; }
    const CSRect& GetRect() const; // of the strip within the area
    CShortInterval GetLineInterval() const; // its extent along the split
    int GetDistanceToAreaBorder() const;

    // What is left of the strip beside the objects that reach into it; may be empty.
    const CShortInterval& GetFreeInterval() const;
    int GetFreeWidth(bool ignoresCrossingObjects) const; // 0 when more than separators cross the strip
    const Kst::CArray<CSeparatorVariant>& GetParallelSeparators() const;
    const Kst::CArray<CSeparatorVariant>& GetCrossingSeparators() const;

    // The text lines that can be seen from the strip: to the left of it or above it, and to the right or below. They are
    // sorted by that side and belong to the area.
    const Kst::CArray<const CLineFragment*>& GetFirstSideLines() const { return getSideLines().First; }
    const Kst::CArray<const CLineFragment*>& GetSecondSideLines() const { return getSideLines().Second; }

    // How wide a clean strip would divide the area as well: separators along the strip make it wider, separators across
    // it narrower. In pixels.
    int GetEffectiveWidth(bool ignoresCrossingObjects) const;
    CQuality CalculateQuality(bool ignoresCrossingObjects) const; // how surely it divides the area

    // Each part reaches a little into the strip.
    void GetPartsRegions(const CPageArea& splitArea, int resolution,
        Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const override;

private:
    struct CStripObjects {
        bool AreKnown = false;
        CShortInterval FreeInterval;
        Kst::CArray<const CPageAreaObject*> Crossing;
        Kst::CArray<CSeparatorVariant> ParallelSeparators;
        Kst::CArray<CSeparatorVariant> CrossingSeparators;
    };

    struct CSideLines {
        bool AreKnown = false;
        Kst::CArray<const CLineFragment*> First;
        Kst::CArray<const CLineFragment*> Second;
    };

    const CPageArea& area;
    const CShortInterval interval;
    const bool isVertical;
    mutable CSRect rect; // empty until it is asked for
    mutable CStripObjects stripObjects;
    mutable CSideLines sideLines;

    const CStripObjects& getStripObjects() const;
    const CSideLines& getSideLines() const;
    CShortInterval getExtentAcross(const CSRect& objectRect) const;
    CShortInterval getExtentAlong(const CSRect& objectRect) const;
    bool isCrossing(const CPageAreaObject& object) const;
    CShortInterval calculateFreeInterval(const Kst::CArray<const CPageAreaObject*>& objects) const;

    int getSeparatorsCoverage(bool withWhite) const;
    Kst::rational getParallelSeparatorsFactor() const;
    Kst::rational getCrossingSeparatorsFactor() const;
    bool isStrongCrossingSeparator(const CSeparatorVariant& separator) const;
};

// The value at x of the straight line through (x1, y1) and (x2, y2).
Kst::rational InterpolateLinearly(const Kst::rational& x1, const Kst::rational& x2, const Kst::rational& y1,
    const Kst::rational& y2, const Kst::rational& x);

}
