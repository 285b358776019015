#pragma once

#include "Finders/Separators/SeparatorsFrame.h"
#include "PageArea.h"

namespace Folian::CompoundPageDocumentModelGenerator {

enum TPageSplitType { PST_Simple, PST_BoxInternal, PST_BoxCutting, PST_SeparatorsCorner };

class CPageSimpleSplit;
class CPageSplitByBoxInternal;
class CPageSplitByBoxCutting;
class CPageSplitBySeparatorsCorner;

// One way to divide a page area into parts.
class CPageSplit {
public:
    CPageSplit(const CPageSplit&) = delete;
    CPageSplit& operator=(const CPageSplit&) = delete;
    virtual ~CPageSplit() = default;

    // Appends the regions of the parts. The resolution is in dots per inch.
    virtual void GetPartsRegions(
        const CPageArea& area, int resolution, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const = 0;

    TPageSplitType GetType() const { return type; }
    CQuality GetQuality() const { return quality; } // undefined until it is set
    void SetQuality(CQuality value) { quality = value; }

    // The type must be the right one.
    const CPageSimpleSplit& AsSimpleSplit() const;
    const CPageSplitByBoxInternal& AsBoxInternalSplit() const;
    const CPageSplitByBoxCutting& AsBoxCuttingSplit() const;
    const CPageSplitBySeparatorsCorner& AsSeparatorsCornerSplit() const;

protected:
    explicit CPageSplit(TPageSplitType type);

private:
    const TPageSplitType type;
    CQuality quality;
};

// The inside of a box of separators is the only part.
class CPageSplitByBoxInternal : public CPageSplit {
public:
    CPageSplitByBoxInternal(const CSeparatorsBox& box, const Image::IRegion* innerRegion);

    const CSeparatorsBox& GetBox() const { return box; }
    void GetPartsRegions(
        const CPageArea& area, int resolution, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const override;

private:
    const Kst::CPtr<const Image::IRegion> innerRegion;
    const CSeparatorsBox box;
};

// The area is cut along a box of separators.
class CPageSplitByBoxCutting : public CPageSplit {
public:
    CPageSplitByBoxCutting(const CSeparatorsBox& box, CQuality boxQuality,
        const Kst::CArray<Kst::CPtr<const Image::IRegion>>& partsRegions);

    const CSeparatorsBox& GetBox() const { return box; }
    CQuality GetBoxQuality() const { return boxQuality; }
    void GetPartsRegions(
        const CPageArea& area, int resolution, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const override;

private:
    const Kst::CArray<Kst::CPtr<const Image::IRegion>> partsRegions;
    const CQuality boxQuality;
    const CSeparatorsBox box;
};

// Two separators cut a block off in a corner; the rest, if any, is the other part.
class CPageSplitBySeparatorsCorner : public CPageSplit {
public:
    CPageSplitBySeparatorsCorner(
        const CCornerSeparatorsFrame& frame, const Image::IRegion* cornerRegion, const Image::IRegion* restRegion);

    const CCornerSeparatorsFrame& GetFrame() const { return frame; }
    void GetPartsRegions(
        const CPageArea& area, int resolution, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const override;

private:
    const Kst::CPtr<const Image::IRegion> cornerRegion;
    const Kst::CPtr<const Image::IRegion> restRegion;
    const CCornerSeparatorsFrame frame;
};

// The parts that a split makes. A box, or the corner between two rules, comes after what stands above it or to its left.
void GetPartsInReadingOrder(
    const CPageSplit& split, const CPageArea& area, Kst::CArray<Kst::CPtr<const Image::IRegion>>& parts);

}
