/*
 * Presents the readings of several areas as a single one: a request is passed on to the areas in
 * the order given, and their answers are joined. The generator builds such instances both to judge
 * a split and as its final result.
 */
#include "CompoundPageDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Objects/DocumentModelObject.h"
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

// The copied array shares ownership of the readings, so they outlive the tree of areas that they
// were collected from.
CCompoundPageDocumentModelInstance::CCompoundPageDocumentModelInstance(
    const CDocumentModelContext& context, const CInstances& areas, CQuality quality)
    : CDocumentModelInstance(context, quality), areas(areas) {
}
CCompoundPageDocumentModelInstance::~CCompoundPageDocumentModelInstance() = default;

int CCompoundPageDocumentModelInstance::GetKernelHeight() const {
    struct CHeight {
        int Value;
        std::int64_t Weight;
        auto operator<=>(const CHeight&) const = default;
    };
    Kst::CArray<CHeight> heights;
    std::int64_t weight = 0;
    for (const Kst::CPtr<CDocumentModelInstance>& area : areas) {
        if (area->GetKernelHeight() == -1)
            continue;
        heights.Add({area->GetKernelHeight(), area->GetRegion().GetArea()});
        weight += heights.Last().Weight;
    }
    heights.QuickSort();
    // The weights are pixel areas: heights 20, 30 and 40 with weights 100, 300 and 100 start with
    // a rest of 250, which falls to 150 and then to -150, so 30 is returned. Of two areas of equal
    // weight the smaller height wins. Without any known height the result is -1.
    std::int64_t rest = weight / 2;
    for (const CHeight& height : heights) {
        rest -= height.Weight;
        if (rest < 1)
            return height.Value;
    }
    return -1;
}

void CCompoundPageDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    for (const Kst::CPtr<CDocumentModelInstance>& area : areas)
        instances.Add(area.Ptr());
}

void CCompoundPageDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const Kst::CPtr<CDocumentModelInstance>& area : areas)
        area->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CCompoundPageDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    for (const Kst::CPtr<CDocumentModelInstance>& area : areas)
        creator.AddLayout(&area->GetFoundLayout(), AM_AsOne);
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CCompoundPageDocumentModelInstance::CreateRegion() const {
    // The qualifier is needed, as the method of the same name hides the free function.
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion();
    for (const Kst::CPtr<CDocumentModelInstance>& area : areas)
        region->Unite(area->GetRegion());
    return region;
}

}
