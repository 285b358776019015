/*
 * Holds what the document models share about a page: its objects, the analysed area, the page
 * cuts, the recognizer, the table parameters and the callback. Most methods store or return one of
 * these; the others answer questions by combining them with the analysis flags. Those that ask for
 * the language or the page kind go through the page objects, which must be set by then.
 * CalculateAnalysisFlags stores nothing and translates the analysis parameters into the flag bits
 * that such questions test.
 */
#include "Models/Framework/DocumentModelContext.h"
#include "Finders/PageCuts/RxycPage.h"
#include <AnalysisCallback.h>
#include <AnalysisParams.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Region.h>
#include <TextBlockSettings.h>

namespace Folian {

CDocumentModelContext::CDocumentModelContext() = default;
CDocumentModelContext::CDocumentModelContext(const CDocumentModelContext&) = default;
CDocumentModelContext& CDocumentModelContext::operator=(const CDocumentModelContext&) = default;
CDocumentModelContext::~CDocumentModelContext() = default;

const Image::IRegion* CDocumentModelContext::GetAnalysedArea() const {
    return analysedArea.Ptr();
}

// The bounding rectangle is stored along with the area, so the area should be replaced through
// this method to keep the two in step.
void CDocumentModelContext::SetAnalysedArea(const Image::IRegion* area) {
    Kst::Check(area != nullptr);
    analysedArea = area;
    analysedAreaRect = CSRect(area->GetBoundingRect());
}

Scrivo::IPageObjects* CDocumentModelContext::GetPageObjects() const {
    return pageObjects.Ptr();
}

void CDocumentModelContext::SetPageObjects(Scrivo::IPageObjects* newPageObjects) {
    pageObjects = newPageObjects;
}

IPageRecognizer* CDocumentModelContext::GetRecognizer() const {
    return recognizer.Ptr();
}

void CDocumentModelContext::SetRecognizer(IPageRecognizer* newRecognizer) {
    recognizer = newRecognizer;
}

ITableAnalysisParams* CDocumentModelContext::GetTableAnalysisParams() const {
    return tableAnalysisParams.Ptr();
}

void CDocumentModelContext::SetTableAnalysisParams(ITableAnalysisParams* params) {
    tableAnalysisParams = params;
}

IAnalysisCallback* CDocumentModelContext::GetAnalysisCallback() const {
    return analysisCallback.Ptr();
}

void CDocumentModelContext::SetAnalysisCallback(IAnalysisCallback* callback) {
    analysisCallback = callback;
}

// Page cuts and text extraction mode exclude each other. Even reading them fails the check if they
// are set in that mode.
CRxycPage* CDocumentModelContext::GetRxycPage() const {
    Kst::Check(rxycPage == nullptr || !IsTextExtractionMode());
    return rxycPage.Ptr();
}

void CDocumentModelContext::SetRxycPage(CRxycPage* page) {
    // In text extraction mode the one call that passes is setting null where there is null
    // already, so cuts cannot even be cleared then.
    Kst::Check((rxycPage == nullptr && page == nullptr) || !IsTextExtractionMode());
    rxycPage = page;
}

bool CDocumentModelContext::HasOwnPageCuts() const {
    // Without cuts or without an analysed area there is nothing to contradict, and the answer is
    // true. Otherwise the cuts must have been made for exactly the same region. The null tests
    // have to stay in front, as the comparison dereferences both.
    return rxycPage == nullptr || analysedArea == nullptr || rxycPage->GetAnalysedArea().Equals(*analysedArea);
}

void CDocumentModelContext::SetAdditionalThreads(int count) {
    Kst::Check(count >= 0);
    additionalThreads = count;
}

bool CDocumentModelContext::IsTableDetectionAllowed() const {
    if (HasAnalysisFlag(AF_ProhibitWhiteTables))
        return false;
    // Missing table parameters restrict nothing. If they are there, splitting by separators alone
    // rules the detection out.
    return tableAnalysisParams == nullptr || !tableAnalysisParams->GetSplitOnlyBySeparators();
}

bool CDocumentModelContext::IsAccurateModeForLanguage() const {
    // The flag is tested first, so the page objects are not touched unless thorough mode is on.
    return HasAnalysisFlag(AF_ThoroughMode) &&
        !IsRichDiacriticsLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind());
}

bool CDocumentModelContext::IsCjkLanguagePage() const {
    return IsCjkLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind());
}

bool CDocumentModelContext::IsDigitalPage() const {
    // The qualification is needed: a plain IsDigitalPage would find this member, which takes no
    // argument, and hide the free function.
    return Folian::IsDigitalPage(*pageObjects->GetPageInfo());
}

unsigned CDocumentModelContext::CalculateAnalysisFlags(
    const IPageAnalysisParams& params, int pageInfoKind, const Scrivo::IHandwritingSource* handwritingSource) {
    unsigned flags = 0;
    const auto setWhen = [&flags](bool condition, unsigned added) {
        if (condition)
            flags |= added;
    };
    const bool isAccurate = params.GetSpeedQualityMode() == SQM_Accurate;
    // Either source is enough to want handwriting, and the handwriting source may be null. The
    // wish alone sets no flag: it also takes accurate mode and a page that is not digital.
    const bool isHandwritingWanted = params.GetShouldFindHandwrittenTexts() ||
        (handwritingSource != nullptr &&
            (handwritingSource->GetFlags() & Scrivo::IHandwritingSource::HandwritingWanted) != 0);

    setWhen(params.GetAnalysisMode() == AM_TextExtraction, AF_TextOnlyAnalysis);
    setWhen(params.GetAnalysisMode() == AM_NewTextExtraction, AF_TextExtractionAnalysis);
    setWhen(isAccurate && isHandwritingWanted && pageInfoKind != PIK_Digital, AF_NeedHandwrittenTexts);
    // Two bits are set together here; IsTableDetectionAllowed tests the second one.
    setWhen(params.GetProhibitTableDetection(), AF_ProhibitTables | AF_ProhibitWhiteTables);
    setWhen(params.GetProhibitPictureDetection(), AF_ProhibitPictures | AF_ProhibitCharts);
    setWhen(params.GetProhibitCheckmarkDetection(), AF_ProhibitCheckmarks);
    setWhen(params.GetProhibitHiddenTextDetection(), AF_ProhibitHiddenText);
    setWhen(params.GetAggressiveTableDetection(), AF_AggressiveTableExtraction);
    setWhen(params.GetMixedDirectionTextMode() == MDTM_CJKUniform, AF_ProhibitMixedDirection);
    setWhen(params.GetMixedDirectionTextMode() == MDTM_CJKHorizontal, AF_OnlyHorzCJK);
    setWhen(isAccurate, AF_ThoroughMode);
    return flags;
}

}
