/*
 * Holds a finished reading of one text column with its incuts and hands it out as objects, layout
 * and region. Each of these starts from the column and then adds what the incut instances report,
 * so nested incuts are reached through their own instances.
 */
#include "Models/Columns/SingleColumnDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include <AnalysisParams.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

CSingleColumnDocumentModelInstance::CSingleColumnDocumentModelInstance(const CDocumentModelContext& context,
    CTextColumnDocumentModelObject* column, const Kst::CArray<CIncutEntry>& incuts, CQuality quality)
    : CDocumentModelInstance(context, quality), column(column), incuts(incuts) {
    Kst::Check(column != nullptr);
}

CSingleColumnDocumentModelInstance::~CSingleColumnDocumentModelInstance() = default;

// Gives raw pointers; the entries of this instance keep the incuts alive.
void CSingleColumnDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    for (const CIncutEntry& incut : incuts)
        instances.Add(incut.Instance.Ptr());
}

void CSingleColumnDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    objects.Add(column.Ptr());
    for (const CIncutEntry& incut : incuts)
        incut.Instance->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CSingleColumnDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    // The column goes in with its exact region, while CreateRegion below starts from its bounding
    // rectangle.
    creator.AddDocumentModelObject(column.Ptr(), column->GetRegion());
    for (const CIncutEntry& incut : incuts)
        creator.AddLayout(&incut.Instance->GetFoundLayout(), AM_AsOne);
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CSingleColumnDocumentModelInstance::CreateRegion() const {
    // The namespace is needed: inside the class the plain name finds this method, which takes no
    // arguments, and not the free function.
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion(column->GetRect());
    for (const CIncutEntry& incut : incuts)
        region->Unite(incut.Instance->GetRegion());
    return region;
}

}
