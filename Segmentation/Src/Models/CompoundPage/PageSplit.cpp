/*
 * Holds what the kinds of page split have in common, and the box and corner splits, whose parts
 * are made beforehand and just handed out. A type tag set by each constructor guards the casts
 * from the base class. GetPartsInReadingOrder gets the parts through the virtual method and then
 * moves the box or corner behind the parts that are read before it.
 */
#include "PageSplit.h"

#include "PageArea.h"
#include "PageSimpleSplit.h"
#include <algorithm>
#include <Errors.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

template <class T> const T& castSplit(const CPageSplit& split, TPageSplitType type) {
    // The tag is the one thing that tells the class, so it must be checked before the static cast.
    Kst::Check(split.GetType() == type);
    return static_cast<const T&>(split);
}

}

CPageSplit::CPageSplit(TPageSplitType type) : type(type) {
}

const CPageSimpleSplit& CPageSplit::AsSimpleSplit() const {
    return castSplit<CPageSimpleSplit>(*this, PST_Simple);
}
const CPageSplitByBoxInternal& CPageSplit::AsBoxInternalSplit() const {
    return castSplit<CPageSplitByBoxInternal>(*this, PST_BoxInternal);
}
const CPageSplitByBoxCutting& CPageSplit::AsBoxCuttingSplit() const {
    return castSplit<CPageSplitByBoxCutting>(*this, PST_BoxCutting);
}
const CPageSplitBySeparatorsCorner& CPageSplit::AsSeparatorsCornerSplit() const {
    return castSplit<CPageSplitBySeparatorsCorner>(*this, PST_SeparatorsCorner);
}

CPageSplitByBoxInternal::CPageSplitByBoxInternal(const CSeparatorsBox& box, const Image::IRegion* innerRegion)
    : CPageSplit(PST_BoxInternal), innerRegion(innerRegion), box(box) {
}
void CPageSplitByBoxInternal::GetPartsRegions(
    const CPageArea&, int, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const {
    regions.Add(innerRegion);
}

// The part that belongs to the box must be the first of partsRegions, since GetPartsInReadingOrder
// moves that one.
CPageSplitByBoxCutting::CPageSplitByBoxCutting(
    const CSeparatorsBox& box, CQuality boxQuality, const Kst::CArray<Kst::CPtr<const Image::IRegion>>& partsRegions)
    : CPageSplit(PST_BoxCutting), partsRegions(partsRegions), boxQuality(boxQuality), box(box) {
}
void CPageSplitByBoxCutting::GetPartsRegions(
    const CPageArea&, int, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const {
    regions.Append(partsRegions);
}

CPageSplitBySeparatorsCorner::CPageSplitBySeparatorsCorner(
    const CCornerSeparatorsFrame& frame, const Image::IRegion* cornerRegion, const Image::IRegion* restRegion)
    : CPageSplit(PST_SeparatorsCorner), cornerRegion(cornerRegion), restRegion(restRegion), frame(frame) {
    // The corner is handed out unconditionally, so it has to exist. A missing rest is passed as an
    // empty region, not as null.
    Kst::Check(cornerRegion != nullptr && !cornerRegion->IsEmpty());
}
void CPageSplitBySeparatorsCorner::GetPartsRegions(
    const CPageArea&, int, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const {
    regions.Add(cornerRegion->Copy());
    if (!restRegion->IsEmpty())
        regions.Add(restRegion->Copy());
}

void GetPartsInReadingOrder(
    const CPageSplit& split, const CPageArea& area, Kst::CArray<Kst::CPtr<const Image::IRegion>>& parts) {
    // The parts must be empty on entry: the regions are appended, and the first in the array is
    // taken for the box or corner.
    split.GetPartsRegions(area, area.GetResolution(), parts);
    if (split.GetType() == PST_Simple)
        return;
    // Tables and charts in a box may reach out of it. They do not tell what stands beside the box.
    const Kst::CRect box = split.GetType() == PST_BoxCutting ? Kst::CRect(split.AsBoxCuttingSplit().GetBox().Rect)
                                                             : parts[0]->GetBoundingRect();
    const CSRect& areaRect = area.GetRect();
    const Kst::CRect above(box.Left, areaRect.Top, box.Right, box.Top);
    const Kst::CRect left(areaRect.Left, box.Top, box.Left, box.Bottom);
    // One pixel straight above or straight left of the box is enough to put a part before it. The
    // partition is stable, so parts on the same side of the box keep their order.
    const auto firstAfterBox =
        std::stable_partition(parts.begin() + 1, parts.end(), [&](const Kst::CPtr<const Image::IRegion>& part) {
            return part->GetPixelCountInRect(above) + part->GetPixelCountInRect(left) > 0;
        });
    // Moves the box behind the parts that precede it: box, A, B, C with A and B before it becomes
    // A, B, box, C. If none precede it, nothing moves.
    std::rotate(parts.begin(), parts.begin() + 1, firstAfterBox);
}

}
