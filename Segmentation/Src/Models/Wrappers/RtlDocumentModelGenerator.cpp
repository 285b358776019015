/*
 * Analyses right-to-left pages through their mirror image and converts the layouts found there
 * back to the page. The mirrored copies are kept in a cache of the thread, so generators that work
 * on the same page share one copy. CreateRtlCache must have run in the thread before a generator
 * is prepared, and DestroyRtlCache ends the cache's life.
 */
#include "Models/Wrappers/RtlDocumentModelGenerator.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include <LanguageKind.h>
#include <Map.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_RtlModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CRtlDocumentModelGenerator; });

struct CMirroredPage {
    Kst::CPtr<const Scrivo::IPageObjects> Source; // no other page may take its address
    Kst::CPtr<Scrivo::IPageObjects> Page;
};
using CMirroredPages = Kst::CMap<const Scrivo::IPageObjects*, CMirroredPage>;

// Null outside the span between CreateRtlCache and DestroyRtlCache; both check this, so the calls
// must come in pairs and cannot be nested.
thread_local CMirroredPages* mirroredPages = nullptr;

Kst::CPtr<Scrivo::IPageObjects> getMirroredPage(const Scrivo::IPageObjects& page) {
    Kst::Check(mirroredPages != nullptr);
    if (const CMirroredPage* const found = mirroredPages->Find(&page))
        return found->Page;
    const Kst::CPtr<Scrivo::IPageObjects> mirroredPage =
        page.CreateTurnedCopy(*page.GetRegion(), Scrivo::RT_None, 0, false, true, false);
    return mirroredPages->Add(&page, {&page, mirroredPage}).Page;
}

}

void CreateRtlCache() {
    Kst::Check(mirroredPages == nullptr);
    mirroredPages = new CMirroredPages;
}

void DestroyRtlCache() {
    Kst::Check(mirroredPages != nullptr);
    // The pointer is null again afterwards, which the next CreateRtlCache in this thread relies
    // on.
    delete std::exchange(mirroredPages, nullptr);
}

void CRtlDocumentModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    Kst::Check(IsRtlLanguageKind(page.GetPageInfo()->GetLanguageKind()));
    const Kst::CPtr<Scrivo::IPageObjects> mirroredPage = getMirroredPage(page);
    // The two pages have different coordinates, so the area goes from the page to the image and
    // from there to the mirrored page.
    const Kst::CPtr<const Image::IRegion> imageArea = ConvertRegionToImage(*context.GetAnalysedArea(), page);

    CDocumentModelContext innerContext = context;
    innerContext.SetRxycPage(nullptr);
    innerContext.SetPageObjects(mirroredPage.Ptr());
    innerContext.SetAnalysedArea(ConvertRegionFromImage(*imageArea, *mirroredPage).Ptr());
    // Keeps the inner generator from mirroring the mirrored page again.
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
