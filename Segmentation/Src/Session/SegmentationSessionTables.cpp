// The analysis of one table: of the host, of a listed region, or of a block whose cells were left for later.

#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Module/SegmentationHeapScope.h"
#include "Module/Settings.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Session/AnalysisCaches.h"
#include "Session/SegmentationSession.h"
#include <AnalysisCallback.h>
#include <Blocks.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <PropertySet.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int NoTableStructureMessage = 21;
constexpr int TableCellsAnalysisMode = 2;

constexpr unsigned CjkAnalyzerOptions = ~0u;
constexpr int ExtractionAnalysisLevel = 0;
constexpr int FastAnalysisLevel = 1;
constexpr int AccurateAnalysisLevel = 2;

// What is to be found out about the text of cells.
struct CCellsDetection {
    bool Inversion;
    bool Orientation;

    CCellsDetection(const ITableAnalysisParams& params, const IPageRecognizer& recognizer)
        : Inversion(!GetAnalyzeOnlyHeaderSetting() && params.GetDetectCellsInversion()),
          Orientation(!GetAnalyzeOnlyHeaderSetting() && recognizer.GetHandwritingSource() != nullptr &&
              params.GetDetectCellsOrientation()) {}
};

}

void CSegmentationSession::AnalyzeTableBlock(Scrivo::ITableBlock& tableBlock, IAnalysisCallback* callback) {
    const CAnalysisCachesScope cachesScope;
    const Kst::CPtr<CFoundTableBlock> foundTable = FindTableBlockStructure(tableBlock, callback);
    const CFoundLayoutTranslator translator(pageObjects.Ptr(), recognizer.Ptr(), this);
    const Kst::CPtr<Scrivo::ITableBlock> newBlock =
        translator.TranslateTable(*foundTable, tableBlock.GetRegion()->GetBoundingRect());
    ProcessTableCells(*newBlock);
    Kst::Check(IsValidHostBlock(*newBlock));

    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    Kst::ClassCast<Scrivo::IPropertySet>(newBlock).CopyProperties(
        Kst::ClassCast<const Scrivo::IPropertySet>(&tableBlock));
    newBlock->SetRegion(tableBlock.GetRegion());
    Kst::CopyObject(newBlock.Ptr(), &tableBlock);
}

Kst::CPtr<CFoundTableBlock> CSegmentationSession::FindTableBlockStructure(
    Scrivo::ITableBlock& tableBlock, IAnalysisCallback* callback) {
    const unsigned models = GetEnabledTableStructureModels(tableParams.Ptr());
    const Kst::CPtr<Image::IRegion> area = tableBlock.GetRegion()->Copy();
    pageObjects->ConvertRegionFromImage(*area);
    pageObjects->ConvertRegionFromImageFinish(*area);

    const Kst::CPtrOwner<CTableAnalyzer> analyzer = CreateTableAnalyzer(*area);
    Kst::CPtr<CTableStructure> structure =
        GetAnalyzeOnlyHeaderSetting() ? analyzer->AnalyzeOnlyHeader() : analyzer->Analyze(models);
    if (structure == nullptr) {
        if (callback != nullptr) {
            const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
            callback->Notify(NoTableStructureMessage, Kst::CUnicodeString(), &tableBlock);
        }
        structure = analyzer->CreateEmptyStructure();
    }
    return CreateFoundTableBlock(*area, *structure);
}

Kst::CPtrOwner<CTableAnalyzer> CSegmentationSession::CreateTableAnalyzer(const Image::IRegion& area) const {
    const Scrivo::IPageInfo& pageInfo = *pageObjects->GetPageInfo();
    const TLanguageKind languageKind = pageInfo.GetLanguageKind();
    const bool isDigitalPage = IsDigitalPage(pageInfo);

    CLinesBuilderForTableAnalysis linesBuilder(&area, pageObjects.Ptr());
    Kst::CPtr<Image::IRegion> extendedArea;
    const Kst::CPtr<CLineFragments> lines =
        isDigitalPage ? linesBuilder.BuildLinesExtendingRegion(extendedArea) : linesBuilder.BuildLines();
    Kst::CArray<CTableColumnInfo> columns;
    CTableHypothesesFinder::BuildTableColumns(
        pageObjects->GetExtractedObjects(), languageKind, *lines, false, isDigitalPage, columns);

    Kst::CPtrOwner<CTableAnalyzer> analyzer(new CTableAnalyzer(CSRect(area.GetBoundingRect()), pageObjects.Ptr(),
        recognizer.Ptr(), IsCjkLanguageKind(languageKind) ? CjkAnalyzerOptions : 0, lines.Ptr(), columns));
    analyzer->AggressiveDetection = pageParams->GetAggressiveTableDetection();
    analyzer->AnalysisLevel =
        pageParams->GetSpeedQualityMode() == SQM_Accurate ? AccurateAnalysisLevel : FastAnalysisLevel;
    return analyzer;
}

// Makes a block of the structure. The area grows over the whole table.
Kst::CPtr<CFoundTableBlock> CSegmentationSession::CreateFoundTableBlock(
    Image::IRegion& area, CTableStructure& structure) const {
    area.UniteRect(structure.GetRect());
    const Kst::CPtr<CTableDocumentModelObject> table =
        CTableDocumentModelObject::Create(&structure, CQuality::BestQuality, false, pageObjects.Ptr());
    table->CalculateTableInfo();
    CFoundLayoutCreator creator(pageObjects->GetExtractedObjects());
    creator.AddDocumentModelObject(table.Ptr(), &area);

    Kst::CArray<Kst::CPtr<CFoundBlock>> blocks;
    creator.GetLayout()->GetLeafBlocksForChange(blocks);
    Kst::Check(blocks.Size() == 1);
    return &Kst::ClassCast<CFoundTableBlock>(blocks.First());
}

bool CSegmentationSession::ShouldFindHandwrittenTexts() const {
    return pageParams->GetShouldFindHandwrittenTexts();
}

Kst::CPtr<CFoundTableBlock> CSegmentationSession::AnalyzeTableForTranslator(const Image::IRegion* region) {
    Kst::Check(region != nullptr);
    const Kst::CPtr<Image::IRegion> area = region->Copy();
    const Kst::CPtrOwner<CTableAnalyzer> analyzer = CreateTableAnalyzer(*area);
    analyzer->AnalysisLevel = ExtractionAnalysisLevel; // the rows and columns that made it a table should stay
    const Kst::CPtr<CTableStructure> structure = analyzer->Analyze(GetEnabledTableStructureModels(tableParams.Ptr()));
    return structure != nullptr ? CreateFoundTableBlock(*area, *structure) : nullptr;
}

void CSegmentationSession::AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget& textBlock) {
    const CCellsDetection detection(*tableParams, *recognizer);
    const auto params = Kst::CreateObject<Scrivo::ITextBlockAnalysisParams>(u"Scrivo.TextBlockAnalysisParams");
    params->SetAnalysisMode(TableCellsAnalysisMode);
    params->SetDetectOrientation(detection.Orientation);
    Kst::CPtr<Scrivo::ITextOrientation> fixedOrientation;
    if (!detection.Orientation) {
        fixedOrientation = Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation");
        fixedOrientation->GetOrientation()->SetRotation(Scrivo::RT_None);
    }
    params->SetDetectInversion(detection.Inversion);
    textBlock.AnalyzeText(pageObjects->GetPageInfo(), params.Ptr(), recognizer->GetHandwritingSource(),
        fixedOrientation.Ptr(), detection.Inversion ? 0 : -1);
}

void CSegmentationSession::ProcessTableCells(Scrivo::ITableBlock& tableBlock) const {
    const Kst::CPtr<IPageServicesSession> pageServices =
        Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession();
    const CCellsDetection detection(*tableParams, *recognizer);
    if (detection.Inversion)
        pageServices->DetectCellsInversion(pageObjects.Ptr(), &tableBlock);
    if (!detection.Orientation)
        return;
    const auto params = Kst::CreateObject<IOrientationDetectionParams>(u"Folian.OrientationDetectionParams");
    params->SetFirst(1);
    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    pageServices->DetectCellsOrientation(pageObjects.Ptr(), recognizer->GetHandwritingSource(), params.Ptr(),
        recognizer->GetImageContext(), &tableBlock);
}

}
