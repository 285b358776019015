/*
 * Joins the readings of a drawn sheet's parts and its ruled tables into one page result. The
 * constructor takes both lists ready made and derives the two text measures at once; the other
 * methods answer from the stored lists when asked. Objects, layout and region are built in the
 * same order, parts before tables. Tables stay separate from the parts, so a caller that collects
 * the wrapped instances gets the parts alone.
 */
#include "Models/SpecialPages/VexlorPageModelInstance.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

CVexlorPageDocumentModelInstance::CVexlorPageDocumentModelInstance(
    const CDocumentModelContext& context, const CParts& parts, const CTables& tables, CQuality quality)
    : CDocumentModelInstance(context, quality), parts(parts), tables(tables) {
    measureText();
}

CVexlorPageDocumentModelInstance::~CVexlorPageDocumentModelInstance() = default;

// Takes medians weighted by area, so a large part outweighs several small ones. With heights 20,
// 20 and 30 on areas 100, 100 and 900, the area of 30 is more than half and the answer is 30.
void CVexlorPageDocumentModelInstance::measureText() {
    using CMeasures = Kst::CArray<CWeightedValue>;
    const auto add = [](CMeasures& measures, int value, std::int64_t area) {
        // -1 stands for an unknown measure and is left out; 0 or anything below -1 is an internal
        // error.
        Kst::Check(value == -1 || value >= 1);
        if (value != -1)
            measures.Add({value, static_cast<int>(area)}); // no page has 2^31 pixels
    };
    CMeasures heights;
    CMeasures distances;
    for (const Kst::CPtr<CDocumentModelInstance>& part : parts) {
        const std::int64_t area = part->GetAnalysedArea()->GetArea();
        add(heights, part->GetKernelHeight(), area);
        add(distances, part->GetInterlineDistance(), area);
    }
    // Tables add a text height but no line distance, so a sheet without parts keeps -1 as its line
    // distance.
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables) {
        const CTableDocumentModelObject::CTableInfo& info = table->GetTableInfo();
        add(heights, info.Structure->GetTextHeight(), info.Rect.Area());
    }
    kernelHeight = heights.IsEmpty() ? -1 : CalculateWeightedMedian(heights);
    interlineDistance = distances.IsEmpty() ? -1 : CalculateWeightedMedian(distances);
}

void CVexlorPageDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    for (const Kst::CPtr<CDocumentModelInstance>& part : parts)
        instances.Add(part.Ptr());
}

void CVexlorPageDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const Kst::CPtr<CDocumentModelInstance>& part : parts)
        part->GetObjects(objects);
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables)
        objects.Add(table.Ptr());
}

Kst::CPtr<CFoundLayout> CVexlorPageDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    for (const Kst::CPtr<CDocumentModelInstance>& part : parts)
        creator.AddLayout(&part->GetFoundLayout(), AM_EachBlock);
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables)
        creator.AddDocumentModelObject(table.Ptr(), GetAnalysedArea());
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CVexlorPageDocumentModelInstance::CreateRegion() const {
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion();
    for (const Kst::CPtr<CDocumentModelInstance>& part : parts)
        region->Unite(part->GetRegion());
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables)
        region->UniteRect(table->GetRect());
    return region;
}

}
