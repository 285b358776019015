#include "Models/Wrappers/SkewedDocumentModelGenerator.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Module/SegmentationHeapScope.h"
#include <AnalysisCallback.h>
#include <cmath>
#include <ExtractedObjects.h>
#include <MemoryManagers.h>
#include <numbers>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_SkewedModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CSkewedLayoutDocumentModelGenerator; });

constexpr CQuality SureQuality = 682;
constexpr int WithoutSkew = 1; // skew mode
constexpr int InexactBlockMessage = 17;

// Tangents. Columns of ideographs are harder to tell from rows.
constexpr double MinSlope = 0.01;
constexpr double MinCjkSlope = 0.005;

double getSlope(const Scrivo::IPageObjects& page) {
    return std::fabs(std::tan(page.GetSkewAngle().ToDouble() * std::numbers::pi / 180));
}

// Answers the area of the straightened page. Nothing is found around the leaning picture of a rectangle, so that the
// whole page can be taken.
Kst::CPtr<const Image::IRegion> getStraightArea(const Scrivo::IPageObjects& page) {
    const Kst::CPtr<Image::IRegion> imageArea = page.GetRegion();
    return imageArea->IsRectangular() ? CreateRegion(page.GetExtractedObjects()->GetPageRect())
                                      : ConvertRegionFromImage(*imageArea, page);
}

// Tells the host of blocks that are not exactly where they were found.
class CConverterCallback : public CFoundLayoutConverterCallback {
public:
    explicit CConverterCallback(IAnalysisCallback* callback) : callback(callback) {}

    bool CanConvertTable(const CFoundTableBlock&) override {
        notify();
        return true;
    }
    bool CanSkipBlock(const CFoundBlock&) override {
        notify();
        return false;
    }

private:
    const Kst::CPtr<IAnalysisCallback> callback;

    void notify() const {
        if (callback == nullptr)
            return;
        const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
        callback->Notify(InexactBlockMessage, Kst::CUnicodeString(), nullptr);
    }
};

}

Kst::CPtr<CDocumentModelInstance> CSkewedDocumentModelInstance::Create(
    const CDocumentModelContext& context, const Kst::CPtr<CDocumentModelInstance>& wrapped) {
    CFoundLayoutConverter converter(wrapped->GetPageObjects(), context.GetPageObjects());
    converter.SetReformRegions(true);
    CConverterCallback callback(context.GetAnalysisCallback());
    const Kst::CPtr<CFoundLayout> layout =
        converter.Convert(*wrapped->GetAnalysedArea(), wrapped->GetFoundLayout(), callback);
    return layout == nullptr ? nullptr : new CSkewedDocumentModelInstance(context, wrapped, layout);
}

void CSkewedDocumentModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    const Kst::CPtr<const Image::IRegion> imageArea =
        ConvertRegionToImage(*context.GetAnalysedArea(), *context.GetPageObjects());
    const Kst::CPtr<Scrivo::IPageObjects> straightPage =
        context.GetPageObjects()->CreateTurnedCopy(*imageArea, Scrivo::RT_None, WithoutSkew, false, false, false);
    if (!straightPage->HasSkew() || getSlope(*straightPage) < (context.IsCjkLanguagePage() ? MinCjkSlope : MinSlope)) {
        SetStopped();
        return;
    }
    CDocumentModelContext innerContext = context;
    innerContext.SetRxycPage(nullptr);
    innerContext.SetPageObjects(straightPage.Ptr());
    innerContext.SetAnalysedArea(getStraightArea(*straightPage).Ptr());
    innerContext.SetRecognizer(CreateCopyRecognizer(*straightPage, context.GetRecognizer()).Ptr());
    innerContext.RemoveRequestedModels(GetModelsMask(DM_SkewedModel));
    PrepareInnerGenerator(innerContext);
}

Kst::CPtr<CDocumentModelInstance> CSkewedDocumentModelGenerator::WrapInstance(
    const Kst::CPtr<CDocumentModelInstance>& instance) const {
    return CSkewedDocumentModelInstance::Create(GetContext(), instance);
}

CSkewedLayoutDocumentModelGenerator::CSkewedLayoutDocumentModelGenerator() : CCompetingPagesGenerator(SureQuality) {
}

void CSkewedLayoutDocumentModelGenerator::DoPrepare() {
    if (GetContext().IsModelRequested(DM_SkewedModel)) {
        CDocumentModelContext context = GetContext();
        context.RemoveRequestedModels(GetModelsMask(DM_SkewedModel));
        const Kst::CPtr<CDocumentModelGenerator> generator = new CSkewedDocumentModelGenerator;
        AddChild(generator.Ptr());
        generator->EnsurePrepared(context);
    }
    AddLayoutChild(GetModelsMask(DM_SkewedModel));
    COrDocumentModelGenerator::DoPrepare();
}

Kst::CPtr<CDocumentModelInstance> CSkewedLayoutDocumentModelGenerator::DoGenerateNextInstance() {
    const Kst::CPtr<CDocumentModelInstance> instance = COrDocumentModelGenerator::DoGenerateNextInstance();
    if (instance == nullptr || IsFromThisPage(*instance))
        return instance;
    return CSkewedDocumentModelInstance::Create(GetContext(), instance);
}

}
