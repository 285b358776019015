#pragma once

#include <Object.h>
#include <RectangularArea.h>

namespace Image {
class IRegion;
}

namespace Folian {

// An object that may have a shape of its own. With a free shape tests and measures go by the region, otherwise by the
// rectangle. Copies share the region.
class CRegionObject : public CRectangularObject {
public:
    CRegionObject();
    explicit CRegionObject(const CSRect& rect);
    CRegionObject(const CRegionObject& other);
    CRegionObject& operator=(const CRegionObject& other);
    ~CRegionObject() override;

    Image::IRegion* GetOwnRegion() const { return region.Ptr(); } // or null

    // Leaves the rectangle alone.
    void SetOwnRegion(Image::IRegion* newRegion);

    // The own region itself, to be copied before it is changed, else a new one of the rectangle.
    Kst::CPtr<Image::IRegion> GetRegion() const;

    // Whether the own region is more than a plain rectangle.
    bool HasFreeShape() const;

private:
    Kst::CPtr<Image::IRegion> region;
};

}
