#include "Models/Wrappers/TwoPagesDocumentModelInstance.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Objects/DocumentModelObject.h"
#include <PageObjectsSource.h>
#include <PageServices.h>
#include <RegionTools.h>

namespace Folian {

CTwoPagesDocumentModelInstance::CTwoPagesDocumentModelInstance(const CDocumentModelContext& context,
    const Kst::CPtr<CDocumentModelInstance>& firstPage, const Kst::CPtr<CDocumentModelInstance>& secondPage,
    const Kst::CPtr<IDoublePageSplit>& split, CQuality quality)
    : CDocumentModelInstance(context, quality), firstPage(firstPage), secondPage(secondPage), split(split) {
    Kst::Check(firstPage != nullptr && secondPage != nullptr && split != nullptr);
}

CTwoPagesDocumentModelInstance::~CTwoPagesDocumentModelInstance() = default;

void CTwoPagesDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    instances.Add(firstPage.Ptr());
    instances.Add(secondPage.Ptr());
}

void CTwoPagesDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    firstPage->GetObjects(objects);
    secondPage->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CTwoPagesDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    creator.AddLayout(&firstPage->GetFoundLayout(), AM_EachBlock);
    creator.AddLayout(&secondPage->GetFoundLayout(), AM_EachBlock);
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CTwoPagesDocumentModelInstance::CreateRegion() const {
    return UniteRegions(firstPage->GetRegion(), secondPage->GetRegion());
}

}
