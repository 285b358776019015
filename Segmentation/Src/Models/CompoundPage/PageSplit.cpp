#include "PageSplit.h"

#include "PageSimpleSplit.h"
#include <Errors.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

template <class T> const T& castSplit(const CPageSplit& split, TPageSplitType type) {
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
    Kst::Check(cornerRegion != nullptr && !cornerRegion->IsEmpty());
}
void CPageSplitBySeparatorsCorner::GetPartsRegions(
    const CPageArea&, int, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const {
    regions.Add(cornerRegion->Copy());
    if (!restRegion->IsEmpty())
        regions.Add(restRegion->Copy());
}

}
