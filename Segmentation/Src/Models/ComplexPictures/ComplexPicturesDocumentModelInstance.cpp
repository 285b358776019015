#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

CComplexPicturesDocumentModelInstance::CComplexPicturesDocumentModelInstance(
    const CDocumentModelContext& context, CContent content, CQuality quality)
    : CDocumentModelInstance(context, quality), content(std::move(content)) {
}

CComplexPicturesDocumentModelInstance::~CComplexPicturesDocumentModelInstance() = default;

void CComplexPicturesDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    for (const Kst::CPtr<CDocumentModelInstance>& instance : content.TextAreas)
        instances.Add(instance.Ptr());
}

void CComplexPicturesDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : content.Pictures)
        objects.Add(picture.Ptr());
    for (const Kst::CPtr<CDocumentModelInstance>& instance : content.TextAreas)
        instance->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CComplexPicturesDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : content.Pictures)
        creator.AddDocumentModelObject(picture.Ptr(), GetAnalysedArea());
    for (const Kst::CPtr<CFoundBlock>& block : content.Blocks)
        creator.AddBlock(block.Ptr());
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CComplexPicturesDocumentModelInstance::CreateRegion() const {
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion();
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : content.Pictures)
        region->Unite(*picture->GetPictureRect().Region);
    for (const Kst::CPtr<CFoundBlock>& block : content.Blocks)
        region->Unite(*block->GetRegion());
    return region;
}

}
