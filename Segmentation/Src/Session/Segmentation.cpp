#include "Session/Segmentation.h"

#include "Module/PageAnalysisParams.h"
#include "Module/SegmentationHeapScope.h"
#include "Module/Settings.h"
#include "Module/TableAnalysisParams.h"
#include "Module/ValidationServices.h"
#include "Session/SegmentationSession.h"
#include <ExtractedObjects.h>
#include <InstanceCounter.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RecognizerTools.h>
#include <SharedInstance.h>

namespace Folian {

namespace {

const Kst::CClassRegistrar<CSegmentation> registrar(
    u"Folian.Segmentation", Kst::CSharedInstanceClassRegistrar<CSegmentation>::GetOrCreate);

constinit Kst::CCriticalSection currentSegmentationSection;
constinit CSegmentation* currentSegmentation = nullptr;

// Work that the host's additional threads can take over.
constexpr unsigned WorkerTask0 = 1u << 0;
constexpr unsigned WorkerTask1 = 1u << 1;
constexpr unsigned WorkerTask2 = 1u << 2;

bool isTextExtractionMode(const IPageAnalysisParams& params) {
    return params.GetAnalysisMode() == AM_TextExtraction || params.GetAnalysisMode() == AM_NewTextExtraction;
}

}

CSegmentation::CSegmentation() {
    const Kst::CCriticalSectionLock lock(currentSegmentationSection);
    currentSegmentation = this;
    ResetInstanceCounters();
}

CSegmentation::~CSegmentation() {
    {
        // Another thread may have made the next object already.
        const Kst::CCriticalSectionLock lock(currentSegmentationSection);
        if (currentSegmentation == this)
            currentSegmentation = nullptr;
    }
    if (!sessions.IsEmpty())
        Kst::CException(__FILE__, __LINE__).Report();
}

Kst::CPtr<CSegmentation> GetCurrentSegmentation() {
    const Kst::CCriticalSectionLock lock(currentSegmentationSection);
    if (currentSegmentation == nullptr || !currentSegmentation->TryAddRef())
        return nullptr;
    const Kst::CPtr<CSegmentation> result = currentSegmentation;
    currentSegmentation->Release();
    return result;
}

Kst::CPtr<ISegmentationSession> CSegmentation::CreateSegmentationSession(Scrivo::IPageObjects* pageObjects,
    IPageRecognizer* recognizer, IPageAnalysisParams* pageParams, ITableAnalysisParams* tableParams) {
    const CSegmentationHeapScope heapScope;
    const bool areArgumentsValid[] = {pageObjects != nullptr, recognizer != nullptr,
        pageParams != nullptr && IsValidPageAnalysisParams(*pageParams),
        tableParams != nullptr && IsValidTableAnalysisParams(*tableParams)};
    for (int i = 0; i < 4; i++) {
        if (!areArgumentsValid[i])
            ReportBadParamCall(u"ISegmentation", u"CreateSegmentationSession", i);
    }

    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    const Kst::CCriticalSectionLock lock(sessionsSection);
    for (CSegmentationSession* const session : sessions) {
        if (!session->IsCreatedFor(pageObjects, recognizer, *pageParams, *tableParams, GetCallerMemoryManager()))
            continue;
        if (!session->TryAddRef())
            continue; // its last reference went a moment ago
        const Kst::CPtr<ISegmentationSession> result = session;
        session->Release();
        return result;
    }
    return new CSegmentationSession(pageObjects, recognizer, pageParams, tableParams);
}

Kst::CPtr<IPageAnalysisParams> CSegmentation::GetEffectivePageAnalysisParams(const IPageAnalysisParams* params) {
    const CSegmentationHeapScope heapScope;
    Kst::Check(params != nullptr);
    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    const Kst::CPtr<IPageAnalysisParams> result = params->Clone();
    result->SetProhibitTableDetection(GetEffectiveProhibitTableDetection(params->GetProhibitTableDetection()));
    result->SetAggressiveTableDetection(GetEffectiveAggressiveTableDetection(params->GetAggressiveTableDetection()));
    result->SetProhibitPictureDetection(GetEffectiveProhibitPictureDetection(params->GetProhibitPictureDetection()));
    result->SetProhibitCheckmarkDetection(
        GetEffectiveProhibitCheckmarkDetection(params->GetProhibitCheckmarkDetection()));
    result->SetProhibitHiddenTextDetection(
        GetEffectiveProhibitHiddenTextDetection(params->GetProhibitHiddenTextDetection()));
    result->SetProhibitSeparatorDetection(
        GetEffectiveProhibitSeparatorDetection(params->GetProhibitSeparatorDetection()));
    result->SetProhibitSolidLayerDetection(
        GetEffectiveProhibitSolidLayerDetection(params->GetProhibitSolidLayerDetection()));
    result->SetExtractUncoveredXTextAfterAnalysis(
        GetEffectiveExtractUncoveredXTextAfterAnalysis(params->GetExtractUncoveredXTextAfterAnalysis()));
    result->SetExtractSealsAfterAnalysis(GetEffectiveExtractSealsAfterAnalysis(params->GetExtractSealsAfterAnalysis()));
    result->SetMixedDirectionTextMode(GetEffectiveMixedDirectionTextMode(params->GetMixedDirectionTextMode()));
    result->SetPageSize(GetEffectivePageSize(params->GetPageSize()));
    result->SetShouldFindHandwrittenTexts(
        GetEffectiveShouldFindHandwrittenTexts(params->GetShouldFindHandwrittenTexts()));
    result->SetAnalysisMode(GetEffectiveAnalysisMode(params->GetAnalysisMode()));
    result->SetSpeedQualityMode(GetEffectiveSpeedQualityMode(params->GetSpeedQualityMode()));
    result->SetAdditionalThreads(GetEffectiveAdditionalThreads(params->GetAdditionalThreads()));
    return result;
}

Kst::CPtr<ITableAnalysisParams> CSegmentation::GetEffectiveTableAnalysisParams(const ITableAnalysisParams* params) {
    const CSegmentationHeapScope heapScope;
    Kst::Check(params != nullptr);
    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    const Kst::CPtr<ITableAnalysisParams> result = params->Clone();
    result->SetSingleLine(GetEffectiveSingleLine(params->GetSingleLine()));
    result->SetSplitOnlyBySeparators(GetEffectiveSplitOnlyBySeparators(params->GetSplitOnlyBySeparators()));
    result->SetDetectCellsInversion(GetEffectiveDetectCellsInversion(params->GetDetectCellsInversion()));
    result->SetDetectCellsOrientation(GetEffectiveDetectCellsOrientation(params->GetDetectCellsOrientation()));
    return result;
}

Kst::CPtr<IPageAnalysisParams> CSegmentation::CreatePageAnalysisParams() {
    const CSegmentationHeapScope heapScope;
    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    return new CPageAnalysisParams;
}

Kst::CPtr<ITableAnalysisParams> CSegmentation::CreateTableAnalysisParams() {
    const CSegmentationHeapScope heapScope;
    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    return new CTableAnalysisParams;
}

bool CSegmentation::SetUpAdditionalThreads(Scrivo::IPageObjects* pageObjects, const IPageAnalysisParams* params) {
    Kst::Check(pageObjects != nullptr && params != nullptr);
    if (IsPageLargerThan40Inches(*pageObjects))
        return false;
    if (params->GetSpeedQualityMode() != SQM_Accurate)
        return false;

    const bool isTextExtraction = isTextExtractionMode(*params);
    const bool isIdDocument = IsIdDocumentKind(pageObjects->GetPageKind());
    const bool isWorthIt = !IsRichDiacriticsLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind()) ||
        isTextExtraction || params->GetExtractSealsAfterAnalysis() ||
        (!isIdDocument && params->GetShouldFindHandwrittenTexts());
    if (!isWorthIt || params->GetAdditionalThreads() < 1)
        return false;

    unsigned tasks = 0;
    if ((params->GetProhibitTableDetection() && isTextExtraction) || isIdDocument)
        tasks |= WorkerTask0;
    if (isTextExtraction || isIdDocument)
        tasks |= WorkerTask1;
    if (params->GetProhibitPictureDetection() || !isIdDocument)
        tasks |= WorkerTask2;
    pageObjects->GetExtractedObjects()->RequestWorkerThreads(tasks, params->GetAdditionalThreads());
    return true;
}

void CSegmentation::AddSession(CSegmentationSession* session) {
    const Kst::CMemoryManagerSwitcher switcher(nullptr);
    const Kst::CCriticalSectionLock lock(sessionsSection);
    Kst::Check(sessions.Find(session) == -1);
    sessions.Add(session);
}

bool CSegmentation::RemoveSession(CSegmentationSession* session) {
    const Kst::CMemoryManagerSwitcher switcher(nullptr);
    const Kst::CCriticalSectionLock lock(sessionsSection);
    const int index = sessions.Find(session);
    if (index != -1)
        sessions.DeleteAt(index);
    return index != -1;
}

Kst::CPtr<CPageLock> CSegmentation::GetPageLock(const Scrivo::IPageObjects* pageObjects) {
    const Kst::CMemoryManagerSwitcher switcher(nullptr);
    const Kst::CCriticalSectionLock lock(sessionsSection);
    for (const CSegmentationSession* session : sessions) {
        if (session->GetPageObjects() == pageObjects)
            return session->GetPageLock();
    }
    return new CPageLock;
}

bool IsPageLargerThan40Inches(const Scrivo::IPageObjects& page) {
    return GetPageSideInInches(page) > 40;
}

}
