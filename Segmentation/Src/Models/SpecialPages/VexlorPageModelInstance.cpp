#include "Models/SpecialPages/VexlorPageModelInstance.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include <algorithm>
#include <AnalysisParams.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// The median of measures that weigh by the area of their text. -1: nothing was measured.
class CMedianByArea {
public:
    void Add(int value, std::int64_t area) {
        Kst::Check(value == -1 || value >= 1);
        if (value != -1)
            values.Add({value, area});
    }

    int Calculate() {
        std::int64_t rest = 0;
        for (const CValue& value : values)
            rest += value.Area;
        rest /= 2;
        values.QuickSort([](const CValue& a, const CValue& b) { return a.Value < b.Value; });
        for (const CValue& value : values) {
            rest -= value.Area;
            if (rest < 1)
                return value.Value;
        }
        return -1;
    }

private:
    struct CValue {
        int Value;
        std::int64_t Area;
    };
    Kst::CArray<CValue> values;
};

}

CVexlorPageDocumentModelInstance::CVexlorPageDocumentModelInstance(
    const CDocumentModelContext& context, int generatorId, const CParts& parts, const CTables& tables, CQuality quality)
    : CDocumentModelInstance(
          context.GetAnalysedArea(), context.GetPageObjects(), context.GetTableAnalysisParams(), generatorId, quality),
      parts(parts),
      tables(tables) {
    measureText();
}

CVexlorPageDocumentModelInstance::~CVexlorPageDocumentModelInstance() = default;

void CVexlorPageDocumentModelInstance::measureText() {
    CMedianByArea heights, distances;
    for (const Kst::CPtr<CDocumentModelInstance>& part : parts) {
        const std::int64_t area = part->GetAnalysedArea()->GetArea();
        heights.Add(part->GetFirstIntProperty(), area);
        distances.Add(part->GetSecondIntProperty(), area);
    }
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables) {
        const CTableDocumentModelObject::CTableInfo& info = table->GetTableInfo();
        heights.Add(info.Structure->GetTextHeight(), info.Rect.Area());
    }
    kernelHeight = heights.Calculate();
    interlineDistance = distances.Calculate();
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
