#pragma once

#include "PageSplit.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// A straight cut along a strip through the whole area. The area must outlive it and get no more objects.
class CPageSimpleSplit : public CPageSplit {
public:
    // The strip: columns of a vertical split, rows of a horizontal one.
    CPageSimpleSplit(const CPageArea& area, const CShortInterval& interval, bool isVertical);

    const CPageArea& GetPageArea() const { return area; }
    const CShortInterval& GetInterval() const { return interval; }
    bool IsVertical() const { return isVertical; }
    const CSRect& GetRect() const; // of the strip within the area
    CShortInterval GetLineInterval() const; // its extent along the split
    int GetDistanceToAreaBorder() const;

    // What is left of the strip beside the objects that reach into it; may be empty.
    const CShortInterval& GetFreeInterval() const;
    int GetFreeWidth(bool ignoresCrossingObjects) const; // 0 when more than separators cross the strip
    const Kst::CArray<const CPageAreaObject*>& GetCrossingObjects() const;
    const Kst::CArray<CSeparatorVariant>& GetParallelSeparators() const;
    const Kst::CArray<CSeparatorVariant>& GetCrossingSeparators() const;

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

    const CPageArea& area;
    const CShortInterval interval;
    const bool isVertical;
    mutable CSRect rect; // empty until it is asked for
    mutable CStripObjects stripObjects;

    const CStripObjects& getStripObjects() const;
    CShortInterval getExtentAcross(const CSRect& objectRect) const;
    bool isCrossing(const CPageAreaObject& object) const;
    CShortInterval calculateFreeInterval(const Kst::CArray<const CPageAreaObject*>& objects) const;
};

}
