#include <PageAreas.h>
#include <Region.h>

namespace Folian {

void CInvertedZone::GetBorderRects(Kst::CArray<CSRect>& horizontal, Kst::CArray<CSRect>& vertical) const {
    const bool hasFreeShape = HasFreeShape();
    const Kst::CRect bounds = hasFreeShape ? GetOwnRegion()->GetBoundingRect() : Kst::CRect(GetRect());
    if (bounds.IsEmpty())
        return;

    const auto addStrip = [&](const Kst::CRect& strip, Kst::CArray<CSRect>& strips) {
        if (!hasFreeShape) {
            strips.Add(CSRect(strip));
            return;
        }
        const Kst::CPtr<Image::IRegion> pixels = GetOwnRegion()->Copy();
        pixels->IntersectRect(strip);
        strips.Add(CSRect(pixels->GetBoundingRect()));
    };
    addStrip({bounds.Left, bounds.Top, bounds.Right, bounds.Top + 1}, horizontal);
    addStrip({bounds.Left, bounds.Bottom - 1, bounds.Right, bounds.Bottom}, horizontal);
    addStrip({bounds.Left, bounds.Top, bounds.Left + 1, bounds.Bottom}, vertical);
    addStrip({bounds.Right - 1, bounds.Top, bounds.Right, bounds.Bottom}, vertical);
}

}
