#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

CRunningTitlesDocumentModelInstance::CRunningTitlesDocumentModelInstance(const CDocumentModelContext& context,
    const CRunningTitles& titles, const Kst::CPtr<CDocumentModelInstance>& inner, CQuality quality)
    : CDocumentModelInstance(context, quality), titles(titles), inner(inner) {
    Kst::Check(inner != nullptr);
}

CRunningTitlesDocumentModelInstance::~CRunningTitlesDocumentModelInstance() = default;

Kst::CPtr<Scrivo::ITextOrientation> CRunningTitlesDocumentModelInstance::GetTextOrientation() const {
    return inner->GetTextOrientation();
}

void CRunningTitlesDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    instances.Add(inner.Ptr());
}

void CRunningTitlesDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const CTitles* const sideTitles : {&titles.Top, &titles.Bottom, &titles.Left, &titles.Right}) {
        for (const Kst::CPtr<CRunningTitleDocumentModelObject>& title : *sideTitles)
            objects.Add(title);
    }
    inner->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CRunningTitlesDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    creator.AddLayout(createTitlesLayout(titles.Left).Ptr(), AM_AsOne);
    creator.AddLayout(createTitlesLayout(titles.Top).Ptr(), AM_AsOne);
    creator.AddLayout(&inner->GetFoundLayout(), AM_EachBlock);
    creator.AddLayout(createTitlesLayout(titles.Bottom).Ptr(), AM_AsOne);
    creator.AddLayout(createTitlesLayout(titles.Right).Ptr(), AM_AsOne);
    return creator.GetLayout();
}

Kst::CPtr<CFoundLayout> CRunningTitlesDocumentModelInstance::createTitlesLayout(const CTitles& sideTitles) const {
    CTitles orderedTitles = sideTitles;
    SortRectObjectsByPosition(orderedTitles, false);
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    for (const Kst::CPtr<CRunningTitleDocumentModelObject>& title : orderedTitles)
        creator.AddDocumentModelObject(title.Ptr(), GetAnalysedArea());
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CRunningTitlesDocumentModelInstance::CreateRegion() const {
    const Kst::CPtr<Image::IRegion> region = inner->GetRegion().Copy();
    for (const CTitles* const sideTitles : {&titles.Top, &titles.Bottom, &titles.Left, &titles.Right}) {
        for (const Kst::CPtr<CRunningTitleDocumentModelObject>& title : *sideTitles)
            region->UniteRect(title->GetRect());
    }
    return region;
}

}
