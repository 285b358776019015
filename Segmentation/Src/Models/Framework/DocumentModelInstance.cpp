/*
 * Holds what readings of a page have in common: area, page objects and raw quality, taken from the
 * generator's context, with neutral answers for what a model does not override. Layout and region
 * come from the model's own methods at the first request and are kept from then on.
 */
#include "Models/Framework/DocumentModelInstance.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Module/ModuleEntry.h"
#include "Objects/DocumentModelObject.h"
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <TextOrientation.h>

namespace Folian {

CDocumentModelInstance::CDocumentModelInstance(const CDocumentModelContext& context, CQuality quality)
    : analysedArea(context.GetAnalysedArea()), pageObjects(context.GetPageObjects()), quality(quality) {
}

CDocumentModelInstance::~CDocumentModelInstance() = default;

int CDocumentModelInstance::GetKernelHeight() const {
    return -1;
}

int CDocumentModelInstance::GetInterlineDistance() const {
    return -1;
}

Kst::CPtr<Scrivo::ITextOrientation> CDocumentModelInstance::GetTextOrientation() const {
    const auto orientation = Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation", GetModuleInstance);
    orientation->GetOrientation()->SetRotation(Scrivo::RT_None);
    orientation->GetOrientation()->SetMirroring(0);
    orientation->SetTextDirection(Scrivo::WM_Horizontal);
    return orientation;
}

void CDocumentModelInstance::CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>&) const {
}

const CDocumentModelInstance* CDocumentModelInstance::GetInnerInstance() const {
    return nullptr;
}

const Image::IRegion* CDocumentModelInstance::GetAnalysedArea() const {
    return analysedArea.Ptr();
}

Scrivo::IPageObjects* CDocumentModelInstance::GetPageObjects() const {
    return pageObjects.Ptr();
}

// Uses the raw quality, so `MultiplyQuality` has no influence here. By default a raw quality of
// 800 becomes 800 * 768 / 1024 = 600 in thorough mode and 700 otherwise.
CQuality CDocumentModelInstance::GetWeightedQuality(bool isThoroughMode) const {
    return CQuality::Multiply(CalculateQuality(isThoroughMode).GetValue(), quality.GetValue());
}

// Callers get the kept object itself, so a change made by one is seen by those that ask later.
CFoundLayout& CDocumentModelInstance::GetFoundLayout() const {
    if (foundLayout == nullptr)
        foundLayout = CreateFoundLayout();
    return *foundLayout;
}

const Image::IRegion& CDocumentModelInstance::GetRegion() const {
    if (region == nullptr)
        region = CreateRegion();
    return *region;
}

CQuality CDocumentModelInstance::CalculateQuality(bool isThoroughMode) const {
    return isThoroughMode ? 768 : 896;
}

}
