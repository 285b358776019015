#include "PageAreaObjectsContainer.h"

#include <Errors.h>
#include <RectObjects.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

constexpr int MinMappedObjects = 20;
constexpr unsigned KindsMask = 0xFFFF;

}

CPageAreaObjectsContainer::CPageAreaObjectsContainer(const CSRect& rect) : rect(rect) {
    Kst::Check(!rect.IsEmpty());
}

void CPageAreaObjectsContainer::Add(Kst::CPtrOwner<CPageAreaObject> object) {
    if (areMapsBuilt) {
        for (CKind& kind : kinds)
            kind.Map.Reset();
        areMapsBuilt = false;
    }
    kinds[object->GetType()].Objects.Add(object.Ptr());
    object.Detach();
}

void CPageAreaObjectsContainer::buildMaps() const {
    if (areMapsBuilt)
        return;
    for (CKind& kind : kinds) {
        if (kind.Objects.Size() < MinMappedObjects)
            continue;
        kind.Map.Reset(new CRectangularAreasMapBody(kind.Objects.Size()));
        for (const CPageAreaObject* object : kind.Objects)
            kind.Map->AddObject(object);
    }
    areMapsBuilt = true;
}

void CPageAreaObjectsContainer::GetObjects(
    const CPageAreaObjectRequest& request, Kst::CArray<const CPageAreaObject*>& found) const {
    Kst::Check(found.IsEmpty() && (request.GetKinds() & KindsMask) >> PAOT_Count == 0);
    buildMaps();
    const bool isWholeArea = request.GetRect().IncludesRect(rect);
    const auto addAccepted = [&](const CPageAreaObject* object) {
        if (request.Accepts(*object))
            found.Add(object);
    };
    for (int type = 0; type < PAOT_Count; type++) {
        const CKind& kind = kinds[type];
        if ((request.GetKinds() & 1u << type) == 0)
            continue;
        if (kind.Map != nullptr && !isWholeArea) {
            CFoundAreas areas;
            kind.Map->FindAreasInRect(request.GetRect(), areas);
            for (const CRectangularArea* area : areas)
                addAccepted(static_cast<const CPageAreaObject*>(area));
        } else {
            for (const CPageAreaObject* object : kind.Objects)
                addAccepted(object);
        }
    }
}

template <class TPageAreaObject, class T>
void CPageAreaObjectsContainer::getObjectsOfKind(
    TPageAreaObjectType type, const CSRect& where, Kst::CArray<const T*>& found) const {
    Kst::Check(found.IsEmpty());
    Kst::CArray<const CPageAreaObject*> objects;
    GetObjects(CPageAreaObjectRequest(1u << type, where), objects);
    for (const CPageAreaObject* object : objects) {
        const auto* const typedObject = dynamic_cast<const TPageAreaObject*>(object);
        Kst::Check(typedObject != nullptr);
        found.Add(typedObject->GetObject());
    }
}

void CPageAreaObjectsContainer::GetLineFragments(const CSRect& where, Kst::CArray<const CLineFragment*>& found) const {
    getObjectsOfKind<CPageAreaLine>(PAOT_LineFragment, where, found);
}
void CPageAreaObjectsContainer::GetTables(
    const CSRect& where, Kst::CArray<const CTableDocumentModelObject*>& found) const {
    getObjectsOfKind<CPageAreaTable>(PAOT_Table, where, found);
}
void CPageAreaObjectsContainer::GetCharts(
    const CSRect& where, Kst::CArray<const CChartDocumentModelObject*>& found) const {
    getObjectsOfKind<CPageAreaChart>(PAOT_Chart, where, found);
}
void CPageAreaObjectsContainer::GetPictures(
    const CSRect& where, Kst::CArray<const CPictureDocumentModelObject*>& found) const {
    getObjectsOfKind<CPageAreaPicture>(PAOT_Picture, where, found);
}
void CPageAreaObjectsContainer::GetSeparatorsBoxes(
    const CSRect& where, Kst::CArray<const CSeparatorsBox*>& found) const {
    getObjectsOfKind<CPageAreaSeparatorsBox>(PAOT_SeparatorsBox, where, found);
}
void CPageAreaObjectsContainer::GetRectangularObjects(
    const CSRect& where, Kst::CArray<const CRectangularObject*>& found) const {
    getObjectsOfKind<CPageAreaRectangularObject>(PAOT_RectangularObject, where, found);
}
void CPageAreaObjectsContainer::GetInvertedZones(const CSRect& where, Kst::CArray<const CInvertedZone*>& found) const {
    getObjectsOfKind<CPageAreaInvertedZone>(PAOT_InvertedZone, where, found);
}
void CPageAreaObjectsContainer::GetSeparators(const CSRect& where, Kst::CArray<const CSeparatorVariant*>& found) const {
    getObjectsOfKind<CPageAreaSeparator>(PAOT_Separator, where, found);
}
void CPageAreaObjectsContainer::GetAdditionalTextBlocks(
    const CSRect& where, Kst::CArray<const CAdditionalTextBlock*>& found) const {
    getObjectsOfKind<CPageAreaTextBlock>(PAOT_AdditionalTextBlock, where, found);
}

}
