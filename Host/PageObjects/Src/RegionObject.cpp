#include <ObjectFactory.h>
#include <Region.h>
#include <RegionObject.h>

namespace Folian {

CRegionObject::CRegionObject() = default;
CRegionObject::CRegionObject(const CSRect& rect) : CRectangularObject(rect) {
}
CRegionObject::CRegionObject(const CRegionObject& other) = default;
CRegionObject& CRegionObject::operator=(const CRegionObject& other) = default;
CRegionObject::~CRegionObject() = default;

void CRegionObject::SetOwnRegion(Image::IRegion* newRegion) {
    region = newRegion;
}

Kst::CPtr<Image::IRegion> CRegionObject::GetRegion() const {
    if (region)
        return region;
    static const Kst::CObjectMaker<Image::IRegion> maker(u"Image.Region");
    Kst::CPtr<Image::IRegion> result = maker.Create();
    result->SetRect(GetRect());
    return result;
}

bool CRegionObject::HasFreeShape() const {
    return region && !region->IsRectangular();
}

}
