/*
 * Narrows a set of document models, one bit each, down to those to be tried on a page. The
 * analysis mode or, for an identity document, also the speed and quality mode gives the starting
 * set, from which language and parameters only take away. The switches of the settings and the
 * limits on page size are separate steps, each of which takes a set and answers a new one. Only
 * the step for the page size can add a model, so that an oversized page never ends up without one.
 */
#include "Models/Framework/RequestedModels.h"
#include "Module/DocumentModel.h"
#include "Module/ModuleRegistry.h"
#include "Module/SegmentationHeapScope.h"
#include <AnalysisCallback.h>
#include <AnalysisParams.h>
#include <cstdint>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <Images.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>

namespace Folian {

namespace {

constexpr int MaxSideInches = 70;
constexpr std::int64_t MaxPagePixels = 250'000'000;
constexpr int MaxObjectsCount = 200'000;
constexpr int OversizedPageMessage = 20;

constexpr unsigned OversizedPageModels =
    GetModelsMask(DM_TwoPagesModel, DM_TextOnlyModel, DM_CjkModel, DM_RtlModel, DM_TextExtraction);

// A mode that is not listed ends in an internal error, so a new mode needs a case here.
unsigned getModelsOfMode(int analysisMode) {
    switch (analysisMode) {
    case AM_Default:
        return AllModelsMask & ~GetModelsMask(DM_TextOnlyModel, DM_TextExtraction, DM_ID);
    case AM_TextExtraction:
        return GetModelsMask(DM_CjkModel, DM_TextOnlyModel);
    case AM_NewTextExtraction:
        return GetModelsMask(DM_CjkModel, DM_TextExtraction);
    }
    Kst::GenerateInternalError(std::source_location::current());
}

unsigned getModelsOfIdDocument(const IPageAnalysisParams& params) {
    // The accurate mode leaves the identity model alone in the set. Otherwise the page gets the
    // same models as in a text mode, and the CJK model must still pass the language test in
    // GetAllowedModels.
    if (params.GetSpeedQualityMode() == SQM_Accurate)
        return GetModelsMask(DM_ID);
    return GetModelsMask(
        DM_CjkModel, params.GetAnalysisMode() == AM_NewTextExtraction ? DM_TextExtraction : DM_TextOnlyModel);
}

bool isCjkModelAllowed(int mixedDirectionMode, TLanguageKind languageKind) {
    switch (mixedDirectionMode) {
    case MDTM_General:
    case MDTM_CJKUniform:
        return IsCjkLanguageKind(languageKind);
    case MDTM_CJKHorizontal:
        return false;
    case MDTM_EuropeanBroadcastVerticalTexts:
        return true;
    }
    Kst::GenerateInternalError(std::source_location::current());
}

bool isOversized(const Scrivo::IPageObjects& page) {
    const Kst::CPtr<Image::IImageInfo> image = GetPageImageSource(page)->GetImageInfo();
    // Exceeding one limit is enough, while a page exactly at a limit passes. The product needs 64
    // bits: 50,000 by 50,000 pixels make 2,500,000,000, more than a 32-bit int holds.
    return GetPageSideInInches(page) > MaxSideInches ||
        static_cast<std::int64_t>(image->GetWidth()) * image->GetHeight() > MaxPagePixels ||
        page.GetExtractedObjects()->GetObjectsCount() > MaxObjectsCount;
}

}

unsigned GetAllowedModels(const Scrivo::IPageInfo& pageInfo, const IPageAnalysisParams& params,
    const ITableAnalysisParams* tableAnalysisParams, int pageKind) {
    unsigned models = IsIdDocumentPage(pageInfo, pageKind) ? getModelsOfIdDocument(params)
                                                           : getModelsOfMode(params.GetAnalysisMode());
    // The rules below only clear bits, so their order does not matter and a model that is already
    // absent does no harm.
    const auto removeWhen = [&models](bool condition, unsigned removed) {
        if (condition)
            models &= ~removed;
    };
    const TLanguageKind languageKind = pageInfo.GetLanguageKind();
    const bool areTablesProhibited = params.GetProhibitTableDetection();
    const bool areWhiteTablesProhibited =
        areTablesProhibited || (tableAnalysisParams != nullptr && tableAnalysisParams->GetSplitOnlyBySeparators());

    removeWhen(params.GetSpeedQualityMode() == SQM_Fast, GetModelsMask(DM_SignatureVerificationModel));
    removeWhen(!isCjkModelAllowed(params.GetMixedDirectionTextMode(), languageKind), GetModelsMask(DM_CjkModel));
    removeWhen(!IsRtlLanguageKind(languageKind), GetModelsMask(DM_RtlModel));
    removeWhen(areWhiteTablesProhibited, GetModelsMask(DM_KeyValueModel, DM_TwinTablesModel));
    removeWhen(areTablesProhibited, GetModelsMask(DM_VexlorPageModel));
    removeWhen(params.GetProhibitTwoPagesModel(), GetModelsMask(DM_TwoPagesModel));
    removeWhen(params.GetProhibitShadowModel(), GetModelsMask(DM_ShadowModel));
    return models;
}

unsigned ApplyModelSwitches(unsigned models) {
    for (int model = 0; model < DocumentModelsCount; model++) {
        if (IsDocumentModelDisabled(static_cast<TDocumentModel>(model)))
            models &= ~GetModelsMask(model);
    }
    return models;
}

unsigned RestrictModelsByPage(
    unsigned models, const Scrivo::IPageObjects& page, int analysisMode, IAnalysisCallback* callback) {
    if (page.IsSourceImageSynthetic())
        models &= ~GetModelsMask(DM_ShadowModel);
    if (!isOversized(page))
        return models;

    if (callback != nullptr) {
        // The caller's memory manager is in force only while the callback runs; the end of this
        // block switches back.
        const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
        callback->Notify(OversizedPageMessage, Kst::CUnicodeString(), nullptr);
    }
    models &= OversizedPageModels;
    // The emergency model is added even if the given set lacks it, so in the default mode the set
    // cannot be empty below.
    if (analysisMode == AM_Default)
        models |= GetModelsMask(DM_EmergencyModel);
    // An oversized identity document has lost its only model.
    return models != 0 ? models : GetModelsMask(DM_TextOnlyModel);
}

bool IsIdDocumentPage(const Scrivo::IPageInfo& pageInfo, int pageKind) {
    return !IsDigitalPage(pageInfo) && IsIdDocumentKind(pageKind);
}

}
