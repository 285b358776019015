#include "Models/BusinessDocuments/RequisitesDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include <algorithm>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CPart = CRequisitesDocumentModelInstance::CPart;

// Combines the qualities of the parts of the page, which count by their height.
CQuality calculateQuality(
    const CPart& head, const CRequisitesDocumentModelObject& requisites, const CPart& footer, CQuality quality) {
    Kst::CArray<CQualityPerPiece> parts;
    for (const CPart& part : {head, footer}) {
        if (part != nullptr)
            parts.Add({part->GetRawQuality(), part->GetAnalysedArea()->GetBoundingRect().Height()});
    }
    if (parts.IsEmpty())
        return quality;
    const int height = requisites.GetRect().Height();
    if (parts.Size() == 1)
        return CQuality::CombineGeometricQualities(quality, height, parts[0].Quality, parts[0].Weight);
    const CQuality partsQuality =
        CQuality::CombineGeometricQualities(parts[1].Quality, parts[1].Weight, parts[0].Quality, parts[0].Weight);
    return CQuality::CombineGeometricQualities(quality, height, partsQuality, parts[0].Weight + parts[1].Weight);
}

}

CRequisitesDocumentModelInstance::CRequisitesDocumentModelInstance(const CDocumentModelContext& context,
    const CPart& head, const Kst::CPtr<CRequisitesDocumentModelObject>& requisites, const CSeals& seals,
    const CPart& footer, CQuality requisitesQuality)
    : CDocumentModelInstance(context, calculateQuality(head, *requisites, footer, requisitesQuality)),
      head(head),
      requisites(requisites),
      seals(seals),
      footer(footer) {
    Kst::Check(std::ranges::none_of(seals, [](const auto& seal) { return seal->GetRect().IsEmpty(); }));
}

CRequisitesDocumentModelInstance::~CRequisitesDocumentModelInstance() = default;

template <class TGetValue> int CRequisitesDocumentModelInstance::calculateMedian(const TGetValue& getValue) const {
    Kst::CArray<CWeightedValue> values;
    const auto add = [&values](int value, int height) {
        if (value != -1)
            values.Add({value, height});
    };
    for (const CPart& part : {head, footer}) {
        if (part != nullptr)
            add(getValue(*part), part->GetRegion().GetBoundingRect().Height());
    }
    add(getValue(*requisites), requisites->GetRect().Height());
    return values.IsEmpty() ? -1 : CalculateWeightedMedian(values);
}

int CRequisitesDocumentModelInstance::GetKernelHeight() const {
    struct {
        int operator()(const CDocumentModelInstance& part) const { return part.GetKernelHeight(); }
        int operator()(const CRequisitesDocumentModelObject& object) const { return object.GetKernelHeight(); }
    } getKernelHeight;
    return calculateMedian(getKernelHeight);
}

int CRequisitesDocumentModelInstance::GetInterlineDistance() const {
    struct {
        int operator()(const CDocumentModelInstance& part) const { return part.GetInterlineDistance(); }
        int operator()(const CRequisitesDocumentModelObject& object) const { return object.GetInterlineDistance(); }
    } getInterlineDistance;
    return calculateMedian(getInterlineDistance);
}

void CRequisitesDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    if (head != nullptr)
        head->GetObjects(objects);
    objects.Add(requisites);
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : seals)
        objects.Add(seal);
    if (footer != nullptr)
        footer->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CRequisitesDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    if (head != nullptr)
        creator.AddLayout(&head->GetFoundLayout(), AM_EachBlock);
    creator.AddDocumentModelObject(requisites.Ptr(), GetAnalysedArea());
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : seals)
        creator.AddDocumentModelObject(seal.Ptr(), GetAnalysedArea());
    if (footer != nullptr)
        creator.AddLayout(&footer->GetFoundLayout(), AM_EachBlock);
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CRequisitesDocumentModelInstance::CreateRegion() const {
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion();
    if (head != nullptr)
        region->Unite(head->GetRegion());
    region->UniteRect(requisites->GetRect());
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : seals)
        region->Unite(*seal->GetRegion());
    if (footer != nullptr)
        region->Unite(footer->GetRegion());
    return region;
}

}
