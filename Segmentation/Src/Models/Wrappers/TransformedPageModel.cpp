#include "Models/Wrappers/TransformedPageModel.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Module/ModuleEntry.h"
#include "Objects/DocumentModelObject.h"
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <Region.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

class CConverterCallback : public CFoundLayoutConverterCallback {
public:
    bool CanConvertTable(const CFoundTableBlock&) override { return true; }
};

}

CTransformedPageInstance::CTransformedPageInstance(const CDocumentModelContext& context,
    const Kst::CPtr<CDocumentModelInstance>& wrapped, const Kst::CPtr<CFoundLayout>& convertedLayout)
    : CDocumentModelInstance(context, wrapped->GetRawQuality()), wrapped(wrapped), convertedLayout(convertedLayout) {
}

CTransformedPageInstance::~CTransformedPageInstance() = default;

Kst::CPtr<Scrivo::ITextOrientation> CTransformedPageInstance::GetTextOrientation() const {
    return wrapped->GetTextOrientation();
}

void CTransformedPageInstance::CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const {
    instances.Add(wrapped.Ptr());
}

void CTransformedPageInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    wrapped->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CTransformedPageInstance::CreateFoundLayout() const {
    return convertedLayout;
}

Kst::CPtr<const Image::IRegion> CTransformedPageInstance::CreateRegion() const {
    return ConvertRegionBetweenPages(wrapped->GetRegion(), wrapped->GetPageObjects(), GetPageObjects());
}

void CTransformedPageGenerator::PrepareInnerGenerator(const CDocumentModelContext& innerContext) {
    inner = new CLayoutDocumentModelGenerator;
    inner->EnsurePrepared(innerContext);
}

Kst::CPtr<CDocumentModelInstance> CTransformedPageGenerator::DoGenerateNextInstance() {
    const Kst::CPtr<CDocumentModelInstance> instance = inner->GenerateNextInstance(CQuality::WorstQuality);
    return instance == nullptr ? nullptr : WrapInstance(instance);
}

CQuality CTransformedPageGenerator::DoGetNextInstanceUpperQuality() const {
    return inner->GetNextQualityBound();
}

Kst::CPtr<IPageRecognizer> CreateCopyRecognizer(const Scrivo::IPageObjects& copy, const IPageRecognizer* original) {
    if (original == nullptr)
        return nullptr;
    const auto services = Kst::CreateObject<IPageServices>(u"Folian.PageServices", GetModuleInstance);
    return copy.CreateRecognizer(
        services->CreateSession().Ptr(), original->GetHandwritingSource(), original->GetImageContext());
}

Kst::CPtr<CFoundLayout> ConvertLayoutToPage(
    const CDocumentModelInstance& instance, Scrivo::IPageObjects* page, bool isMirrored) {
    CFoundLayoutConverter converter(instance.GetPageObjects(), page);
    converter.SetMirrored(isMirrored);
    CConverterCallback callback;
    return converter.Convert(*instance.GetAnalysedArea(), instance.GetFoundLayout(), callback);
}

Kst::CPtr<const Image::IRegion> ConvertRegionToImage(const Image::IRegion& region, const Scrivo::IPageObjects& page) {
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    page.ConvertRegionToImagePrepare(*result);
    page.ConvertRegionToImage(*result);
    result->IntersectRect(page.GetImageRect());
    Kst::Check(!result->IsEmpty());
    return result;
}

Kst::CPtr<const Image::IRegion> ConvertRegionFromImage(
    const Image::IRegion& imageRegion, const Scrivo::IPageObjects& page) {
    const Kst::CPtr<Image::IRegion> result = imageRegion.Copy();
    page.ConvertRegionFromImage(*result);
    page.ConvertRegionFromImageFinish(*result);
    result->IntersectRect(page.GetExtractedObjects()->GetPageRect());
    Kst::Check(!result->IsEmpty());
    return result;
}

}
