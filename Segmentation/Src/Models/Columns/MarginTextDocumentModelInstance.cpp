/*
 * Joins the columns of the margins with an instance for the main text and presents them as one
 * reading of the area. Objects, layout and region are each put together from the main instance and
 * from those columns that are not null. The parts are fixed at construction, and only the main
 * instance is required.
 */
#include "Models/Columns/MarginTextDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

CMarginTextDocumentModelInstance::CMarginTextDocumentModelInstance(const CDocumentModelContext& context,
    CTextColumnDocumentModelObject* leftColumn, CTextColumnDocumentModelObject* rightColumn,
    CDocumentModelInstance* mainInstance, CQuality quality)
    : CDocumentModelInstance(context, quality),
      leftColumn(leftColumn),
      rightColumn(rightColumn),
      mainInstance(mainInstance) {
    // The other methods use the main instance without a test for null.
    Kst::Check(mainInstance != nullptr);
}

CMarginTextDocumentModelInstance::~CMarginTextDocumentModelInstance() = default;

void CMarginTextDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    // The margin columns are objects and not instances, so only the main text is reported.
    instances.Add(mainInstance.Ptr());
}

void CMarginTextDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    // Both margins come before the main text here, unlike in the layout, so callers can't take
    // this for the order from left to right.
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : {leftColumn, rightColumn}) {
        if (column != nullptr)
            objects.Add(column);
    }
    mainInstance->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CMarginTextDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    if (leftColumn != nullptr)
        creator.AddDocumentModelObject(leftColumn.Ptr(), leftColumn->GetRegion());
    // The main text is added between the margins, which keeps the parts in order from left to
    // right.
    creator.AddLayout(&mainInstance->GetFoundLayout(), AM_AsOne);
    if (rightColumn != nullptr)
        creator.AddDocumentModelObject(rightColumn.Ptr(), rightColumn->GetRegion());
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CMarginTextDocumentModelInstance::CreateRegion() const {
    // The region of the main instance is its own, so a copy is widened. Each column adds its whole
    // rectangle, even where its own region is smaller.
    const Kst::CPtr<Image::IRegion> region = mainInstance->GetRegion().Copy();
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : {leftColumn, rightColumn}) {
        if (column != nullptr)
            region->UniteRect(column->GetRect());
    }
    return region;
}

}
