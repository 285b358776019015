// Bodies of classes that are not built yet. They answer that nothing was found.

#include "Pending.h"
#include "CompoundPage/CompoundPageDocumentModelGenerator.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include "ModelComparison/InstanceFeatures.h"
#include "ModelComparison/PenaltyFeatures.h"
#include "ModelFramework/ModelGeneratorMaker.h"
#include "Separators/RxycPage.h"
#include "Session/BusinessDocument.h"
#include "Session/SegmentationSession.h"
#include "Tables/TableVsListConflictResolver.h"
#include <Errors.h>
#include <PageObjectsSource.h>

namespace Folian {

// Session. An analysis that cannot be made must not look made.

void CSegmentationSession::AnalyzeRegion(const Image::IRegion*, const Image::IRegion*,
    const Kst::CArray<Kst::CPtr<IRegionDescriptor>>&, Scrivo::ILayout*, IAnalysisCallback*) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::AnalyzeTable(Scrivo::ITableBlock*, IAnalysisCallback*) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::AnalyzeShadows(IDocumentRegionTarget*, Kst::IObject*, Kst::IObject*) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::FindCropHypotheses(Kst::CArray<Kst::CPtr<Image::IRegion>>&, Kst::IObject*,
    const Kst::rational&, const Kst::rational&, const Kst::rational&, const Kst::rational&, const Kst::rational&, int) {
    Kst::GenerateInternalError(std::source_location::current());
}
Kst::CPtr<CProbabilityImage> CSegmentationSession::ExtractHeatmap(int) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::BuildSeparatorsBoxes(const Image::IRegion*, const ISeparatorsBoxesBuildingParams&,
    const Kst::CArray<CSeparatorVariant>&, Kst::CArray<CSeparatorsBox>&) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::FindTableHypotheses(
    const Image::IRegion*, const ITableHypothesesFinderParams&, Kst::CArray<CSRect>&) {
    Kst::GenerateInternalError(std::source_location::current());
}

CQuality GetBusinessDocumentProbability(IPageGrayImage*) {
    return CQuality::WorstQuality;
}

// Document models

unsigned CorrectRequestedModels(unsigned models) {
    // The layout generator makes no generators of these.
    constexpr unsigned NotMadeModels = GetModelsMask(DM_SkewedModel, DM_InvertedModel, DM_PriceListModel);
    const unsigned missingModels = models & ~NotMadeModels & ~CModelGeneratorMaker::GetKnownModels();
    return missingModels == 0 ? models : GetModelsMask(DM_TextOnlyModel);
}

CCompoundPageDocumentModelGenerator::~CCompoundPageDocumentModelGenerator() = default;
int CCompoundPageDocumentModelGenerator::GetSplitKind() const {
    return 0;
}
bool CCompoundPageDocumentModelGenerator::IsInstanceCreated() const {
    return false;
}

// Comparison of instances

const Kst::CArray<CPenaltyFeature>& GetPenaltyFeatures() {
    static constinit const Kst::CArray<CPenaltyFeature> none;
    return none;
}
void AddContentFeatures(
    const CDocumentModelContext&, const CDocumentModelInstance&, CTableVsListConflictResolver&, CTempObjectFeatures&) {
}
void AddModelFeatures(const CDocumentModelContext&, const CDocumentModelInstance&, CTempObjectFeatures&) {
}

// Tables

CTableVsListConflictResolver::CTableVsListConflictResolver(int, Scrivo::IPageInfo*, IPageRecognizer*) {
}
CTableVsListConflictResolver::~CTableVsListConflictResolver() = default;
bool CTableVsListConflictResolver::IsListNotTable(const CTableDocumentModelObject&) const {
    return false;
}

// Separators

CRxycPage::CRxycPage(const Image::IRegion*, IExtractedObjects*, Scrivo::IPageInfo*, const Kst::CArray<CSRect>&, bool) {
}

// Found layout

Kst::CPtr<CFoundLayout> CFoundLayoutConverter::Convert(
    const Image::IRegion&, const CFoundLayout&, CFoundLayoutConverterCallback&) const {
    return nullptr; // cannot be converted
}

}
