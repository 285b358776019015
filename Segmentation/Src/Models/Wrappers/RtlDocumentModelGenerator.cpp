#include "Models/Wrappers/RtlDocumentModelGenerator.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Wrappers/PageCopies.h"
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_RtlModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CRtlDocumentModelGenerator; });

thread_local CPageCopies* mirroredPages = nullptr;

}

void CreateRtlCache() {
    Kst::Check(mirroredPages == nullptr);
    mirroredPages = new CPageCopies;
}

void DestroyRtlCache() {
    Kst::Check(mirroredPages != nullptr);
    delete std::exchange(mirroredPages, nullptr);
}

void CRtlDocumentModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    Kst::Check(IsRtlLanguageKind(page.GetPageInfo()->GetLanguageKind()));
    Kst::Check(mirroredPages != nullptr);
    const Kst::CPtr<Scrivo::IPageObjects> mirroredPage = mirroredPages->GetOrMake(
        page, [&page] { return page.CreateTurnedCopy(*page.GetRegion(), Scrivo::RT_None, 0, false, true, false); });
    const Kst::CPtr<const Image::IRegion> imageArea = ConvertRegionToImage(*context.GetAnalysedArea(), page);

    CDocumentModelContext innerContext = context;
    innerContext.SetRxycPage(nullptr);
    innerContext.SetPageObjects(mirroredPage.Ptr());
    innerContext.SetAnalysedArea(ConvertRegionFromImage(*imageArea, *mirroredPage).Ptr());
    innerContext.RemoveRequestedModels(GetModelsMask(DM_RtlModel));
    innerContext.AddAnalysisFlags(AF_VerticallyMirroredImage);
    PrepareInnerGenerator(innerContext);
}

Kst::CPtr<CDocumentModelInstance> CRtlDocumentModelGenerator::WrapInstance(
    const Kst::CPtr<CDocumentModelInstance>& instance) const {
    const Kst::CPtr<CFoundLayout> layout = ConvertLayoutToPage(*instance, GetContext().GetPageObjects(), true);
    if (layout == nullptr)
        return nullptr;
    return new CRtlDocumentModelInstance(GetContext(), instance, layout);
}

}
