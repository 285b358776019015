/*
 * Keeps the shape, object and side of an incut; the special members are defaulted here because the
 * header only declares the region type that its smart pointer holds.
 */
#include "Objects/Text/TextColumnIncut.h"
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

CTextColumnIncut::CTextColumnIncut() = default;
CTextColumnIncut::CTextColumnIncut(const CTextColumnIncut& other) = default;
CTextColumnIncut::CTextColumnIncut(CTextColumnIncut&& other) noexcept = default;
CTextColumnIncut& CTextColumnIncut::operator=(const CTextColumnIncut& other) = default;
CTextColumnIncut& CTextColumnIncut::operator=(CTextColumnIncut&& other) noexcept = default;
CTextColumnIncut::~CTextColumnIncut() = default;

// An own region is handed out itself and not as a copy.
Kst::CPtr<Image::IRegion> CTextColumnIncut::GetRegion() const {
    return region != nullptr ? region : CreateRegion(rect);
}

void CTextColumnIncut::SetRegion(Image::IRegion* value) {
    region = value;
}

void CTextColumnIncut::SetObject(CRectangularObject* value) {
    object = value;
}

// One field holds the side, so setting the right one replaces the left one.
void CTextColumnIncut::setSide(TSide newSide, bool value) {
    if (value)
        side = newSide;
    else if (side == newSide)
        side = S_None;
}

}
