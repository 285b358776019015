#include "Models/Wrappers/ShadowDocumentModelGenerator.h"
#include "Finders/Shadows/ShadowExpert.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include "Models/Wrappers/TransformedPageModel.h"
#include <cmath>
#include <PageObjectsSource.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_ShadowModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CShadowDocumentModelGenerator; });

constexpr int MaxPriority = 400;
constexpr int FullContentWeight = 16;

// The more of the document its objects cover, the more its reading counts. Even little text makes a document.
int calculateContentWeight(double coverage) {
    double content = 8 * (coverage - 0.01) + 0.416;
    if (coverage < 0.001)
        content = 128 * coverage;
    else if (coverage < 0.01)
        content = 32 * (coverage - 0.001) + 0.128;
    return static_cast<int>(std::ceil(FullContentWeight * std::min(1.0, content)));
}

}

CShadowDocumentModelGenerator::CShadowDocumentModelGenerator() = default;
CShadowDocumentModelGenerator::~CShadowDocumentModelGenerator() = default;

int CShadowDocumentModelGenerator::GetPriority() const {
    return static_cast<int>(GetNextQualityBound().Scale(MaxPriority));
}

void CShadowDocumentModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    if (context.IsDigitalPage())
        SetStopped();
}

CQuality CShadowDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    return isStarted ? calculateQuality(inner->GetNextQualityBound()) : CQuality::BestQuality;
}

Kst::CPtr<CDocumentModelInstance> CShadowDocumentModelGenerator::DoGenerateNextInstance() {
    if (!isStarted) {
        isStarted = true;
        findDocument();
        return nullptr;
    }
    if (!inner->HasNextInstanceAbove(CQuality::WorstQuality)) {
        SetStopped();
        return nullptr;
    }
    const Kst::CPtr<CDocumentModelInstance> instance = inner->GenerateNextInstance(CQuality::WorstQuality);
    if (instance == nullptr)
        return nullptr;
    SetStopped();
    return wrapInstance(instance);
}

void CShadowDocumentModelGenerator::findDocument() {
    const CDocumentModelContext& context = GetContext();
    CShadowExpert expert(context.GetAnalysedArea(), context.GetPageObjects(),
        context.HasAnalysisFlag(AF_DoublePagePart), 1, context.HasAnalysisFlag(AF_NeedHandwrittenTexts),
        context.GetRecognizer());
    const Kst::CPtr<CShadowOnDocument> document = expert.GetNextShadowOnDocument();
    if (document != nullptr) {
        contentWeight =
            calculateContentWeight(static_cast<double>(document->KeptObjectsArea) / document->Region->GetArea());
    }
    if (contentWeight == 0) {
        SetStopped();
        return;
    }
    isConfirmed = document->IsConfirmedByFinder;
    documentRegion = document->Region;
    sheet = document->Sheet;
    CDocumentModelContext innerContext = context;
    innerContext.SetAnalysedArea(documentRegion.Ptr());
    innerContext.RemoveRequestedModels(GetModelsMask(DM_ShadowModel));
    inner = new CLayoutDocumentModelGenerator;
    inner->EnsurePrepared(innerContext);
}

CQuality CShadowDocumentModelGenerator::calculateQuality(CQuality innerQuality) const {
    return CQuality::CombineQualities(CQuality::BestQuality, contentWeight, innerQuality, FullContentWeight);
}

Kst::CPtr<CDocumentModelInstance> CShadowDocumentModelGenerator::wrapInstance(
    const Kst::CPtr<CDocumentModelInstance>& instance) const {
    const CDocumentModelContext& context = GetContext();
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    return new CShadowDocumentModelInstance(context, CSRect(documentRegion->GetBoundingRect()), instance,
        ConvertRegionFromImage(*page.GetRegion(), page).Ptr(), calculateQuality(instance->GetQuality()), sheet.Ptr());
}

}
