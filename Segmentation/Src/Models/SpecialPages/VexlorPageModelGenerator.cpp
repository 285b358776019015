#include "Models/SpecialPages/VexlorPageModelGenerator.h"
#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_VexlorPageModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CVexlorPageModelGenerator; });

constexpr unsigned BodyModels = GetModelsMask(DM_CompoundPageModel, DM_SingleColumnModel,
    DM_ExhaustiveSingleColumnModel, DM_MultyColumnModel, DM_OnePictureModel, DM_EmptyPageModel, DM_EmergencyModel);
constexpr unsigned BodyFlags = AF_ProhibitTablesOfContents | AF_ProhibitWhiteTables | AF_ProhibitCharts;
constexpr unsigned MarginModels =
    GetModelsMask(DM_CompoundPageModel, DM_SingleColumnModel, DM_EmptyPageModel, DM_EmergencyModel);
constexpr unsigned MarginFlags = AF_ProhibitIncuts | AF_ProhibitTablesOfContents | AF_ProhibitTables |
    AF_ProhibitWhiteTables | AF_ProhibitPictures | AF_ProhibitCharts;
constexpr unsigned TableModels = 1u << TSM_ExplicitSeparatorsModel | 1u << TSM_SingleLineModel |
    1u << TSM_TableWithVexlorHeader | 1u << TSM_TableWithVexlorTopAndLeftHeader;

constexpr int MaxPriority = 400;
constexpr CQuality MinSureQuality = 512;
constexpr CQuality HalfQuality = 512;

const CQualityRange<Kst::rational> AspectRange{{6, 10}, 1}; // width to height
constexpr CQualityRange<long long> GridsCountRange{4, 5};
constexpr CQualityRange<long long> RulesCountRange{0, 30}; // of the largest table
constexpr CQualityRange<long long> CellsCountRange{50, 200}; // the same
constexpr CQualityRange<long long> FreeWidthRange{20, 60}; // points beside the widest table
constexpr int TitleBlockTolerance = 5; // points to the lower right corner

// Adds the texts that stick out of a table, which mostly belong to what is around it.
template <class T>
void addObjectsThatStickOut(const CRectangularObjectsContainer<T>& container, const CSRect& table, const CSRect& frame,
    Image::IRegion& region) {
    Kst::CFastArray<const T*, 64> objects;
    container.GetObjectsIntersectingRect(table, objects);
    for (const T* object : objects) {
        const CSRect& rect = object->GetRect();
        if (!table.IncludesRect(rect) && frame.IncludesRect(rect) &&
            rect.Area() > 2 * IntersectRects(rect, table).Area())
            region.UniteRect(rect);
    }
}

}

CVexlorPageModelGenerator::CVexlorPageModelGenerator() = default;
CVexlorPageModelGenerator::~CVexlorPageModelGenerator() = default;

int CVexlorPageModelGenerator::GetPriority() const {
    return static_cast<int>(GetNextQualityBound().Scale(MaxPriority));
}

void CVexlorPageModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    const TLanguageKind languageKind = context.GetPageObjects()->GetPageInfo()->GetLanguageKind();
    if (!IsCjkLanguageKind(languageKind) && !IsRtlLanguageKind(languageKind) &&
        !IsRichDiacriticsLanguageKind(languageKind)) {
        finder = Kst::CPtrOwner<CVexlorSheetFinder>(
            new CVexlorSheetFinder(*context.GetAnalysedArea(), *context.GetPageObjects()->GetExtractedObjects()));
        contentRect = finder->FindContentRect();
    }
    if (contentRect.IsEmpty())
        SetStopped();
}

Kst::CPtr<CDocumentModelInstance> CVexlorPageModelGenerator::DoGenerateNextInstance() {
    if (step < S_Instance) {
        if (!doStep())
            SetStopped();
        return nullptr;
    }
    CVexlorPageDocumentModelInstance::CParts instances;
    for (const CPart& part : parts)
        instances.Add(part.Instance);
    const CQuality quality = DoGetNextInstanceUpperQuality();
    SetStopped();
    return new CVexlorPageDocumentModelInstance(GetContext(), instances, tables, quality);
}

// Takes the next step of the search. False: the page is no such sheet.
bool CVexlorPageModelGenerator::doStep() {
    bool isDone = false;
    switch (step) {
    case S_Frames:
        frames = finder->FindFrames(contentRect);
        isDone = !frames.IsEmpty();
        break;
    case S_Frame:
        isDone = selectFrame();
        break;
    case S_Grids:
        grids = finder->FindGrids(frame);
        isDone = !grids.IsEmpty();
        break;
    case S_Parts:
        isDone = createParts();
        break;
    case S_Tables:
        isDone = analyseTables();
        break;
    default:
        if (!readNextPart())
            return false;
        isDone = std::ranges::all_of(parts, [](const CPart& part) { return part.Instance != nullptr; });
        if (!isDone)
            return true;
    }
    if (isDone)
        step = static_cast<TStep>(step + 1);
    return isDone;
}

bool CVexlorPageModelGenerator::selectFrame() {
    const CSeparatorsBox* const selected = finder->SelectFrame(frames);
    if (selected == nullptr)
        return false;
    frame = *selected;
    return true;
}

bool CVexlorPageModelGenerator::createParts() {
    const Kst::CPtr<Image::IRegion> body = createBodyRegion();
    if (body->IsEmpty())
        return false;
    createPart(*body, BodyModels & GetContext().GetRequestedModels(), BodyFlags);

    const CSRect outer = frame.Rect;
    const CSRect inner = frame.GetInnerRect();
    const CSRect& all = GetContext().GetAnalysedAreaRect();
    const Kst::CPtr<Image::IRegion> left = GetContext().GetAnalysedArea()->Copy();
    left->IntersectRect(CSRect(all.Left, outer.Top, inner.Left, outer.Bottom));
    const Kst::CPtr<Image::IRegion> right = GetContext().GetAnalysedArea()->Copy();
    right->IntersectRect(CSRect(inner.Right, outer.Top, all.Right, outer.Bottom));
    const Kst::CPtr<Image::IRegion> top = GetContext().GetAnalysedArea()->Copy();
    top->SubtractRect(CSRect(all.Left, inner.Top, all.Right, all.Bottom));
    const Kst::CPtr<Image::IRegion> bottom = GetContext().GetAnalysedArea()->Copy();
    bottom->SubtractRect(CSRect(all.Left, all.Top, all.Right, inner.Bottom));
    for (const Kst::CPtr<Image::IRegion>& margin : {left, right, top, bottom}) {
        for (const CSeparatorsConglomeratesSet* grid : grids)
            margin->SubtractRect(grid->GetRect());
        if (margin->IsEmpty())
            continue;
        // At the sides texts may be written from top to bottom.
        const bool isSide = margin == left || margin == right;
        createPart(*margin,
            (MarginModels & GetContext().GetRequestedModels()) | (isSide ? GetModelsMask(DM_CjkModel) : 0),
            MarginFlags);
    }
    return true;
}

Kst::CPtr<Image::IRegion> CVexlorPageModelGenerator::createBodyRegion() const {
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const CSRect inner = frame.GetInnerRect();
    Kst::CPtr<Image::IRegion> region = CreateRegion(inner);
    for (const CSeparatorsConglomeratesSet* grid : grids)
        region->SubtractRect(grid->GetRect());
    for (const CSeparatorsConglomeratesSet* grid : grids) {
        addObjectsThatStickOut(extractedObjects.GetWordFragments(), grid->GetRect(), inner, *region);
        addObjectsThatStickOut(extractedObjects.GetRasterComponents(), grid->GetRect(), inner, *region);
    }
    return region;
}

void CVexlorPageModelGenerator::createPart(const Image::IRegion& region, unsigned models, unsigned flags) {
    CDocumentModelContext context = GetContext();
    context.SetAnalysedArea(&region);
    context.SetRequestedModels(models);
    context.AddAnalysisFlags(flags);
    const Kst::CPtr<CDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator(context.GetRxycPage());
    generator->EnsurePrepared(context);
    parts.Add({generator, region.GetArea(), nullptr});
}

// Finds the structure of every table. False when one cannot be read.
bool CVexlorPageModelGenerator::analyseTables() {
    const CDocumentModelContext& context = GetContext();
    Scrivo::IPageObjects* const pageObjects = context.GetPageObjects();
    for (const CSeparatorsConglomeratesSet* grid : grids) {
        const Kst::CPtr<Image::IRegion> region = CreateRegion(grid->GetRect());
        const Kst::CPtr<CLineFragments> lines = CLinesBuilderForTableAnalysis(region.Ptr(), pageObjects).BuildLines();
        Kst::CArray<CTableColumnInfo> columns;
        CTableHypothesesFinder::BuildAreaTableColumns(region.Ptr(), pageObjects, false, columns);
        CTableAnalyzer analyzer(grid->GetRect(), pageObjects, context.GetRecognizer(), 0, lines.Ptr(), columns);
        analyzer.AggressiveDetection = context.HasAnalysisFlag(AF_AggressiveTableExtraction);
        const Kst::CPtr<CTableStructure> structure = analyzer.Analyze(TableModels);
        if (structure == nullptr)
            return false;
        tables.Add(CTableDocumentModelObject::Create(structure.Ptr(), structure->GetQualityRef(), false, pageObjects));
        tables.Last()->CalculateTableInfo();
    }
    return true;
}

// Makes one attempt to read a part. False: it cannot be read.
bool CVexlorPageModelGenerator::readNextPart() {
    for (CPart& part : parts) {
        if (part.Instance != nullptr)
            continue;
        if (!part.Generator->HasNextInstanceAbove(CQuality::WorstQuality))
            return false;
        part.Instance = part.Generator->GenerateNextInstance(CQuality::WorstQuality);
        return true;
    }
    return true;
}

// Estimates the quality that is still possible: what is not known yet is taken to be good. Each product is truncated,
// so the order of the factors counts.
CQuality CVexlorPageModelGenerator::DoGetNextInstanceUpperQuality() const {
    CQuality quality = RisingQuality(Kst::rational(contentRect.Width(), contentRect.Height()), AspectRange);
    if (step <= S_Grids)
        return quality;
    quality = multiplyByGridsQuality(quality);
    if (step > S_Tables)
        quality = quality * rateTables();
    if (step == S_Instance)
        quality = quality * rateParts();
    return quality * rateTitleBlockHeight();
}

bool CVexlorPageModelGenerator::IsInstanceSure() const {
    return step == S_Instance && DoGetNextInstanceUpperQuality() > MinSureQuality;
}

const CSeparatorsConglomeratesSet* CVexlorPageModelGenerator::findTitleBlock() const {
    const int tolerance = ConvertPointsToPixels(
        TitleBlockTolerance, GetContext().GetPageObjects()->GetExtractedObjects()->GetResolution());
    const auto* const found = std::ranges::find_if(grids, [&](const CSeparatorsConglomeratesSet* grid) {
        return std::abs(frame.Rect.Bottom - grid->GetRect().Bottom) < tolerance &&
            std::abs(frame.Rect.Right - grid->GetRect().Right) < tolerance;
    });
    return found == grids.end() ? nullptr : *found;
}

// Lowers the quality for unusual tables. There should be few, rich in rules and narrower than the sheet, with one in
// the lower right and one in the upper left part.
CQuality CVexlorPageModelGenerator::multiplyByGridsQuality(CQuality quality) const {
    const int resolution = GetContext().GetPageObjects()->GetExtractedObjects()->GetResolution();
    const CSRect& rect = frame.Rect;
    const CSRect leftBand(rect.Left, rect.Top, rect.Left + rect.Width() / 8, rect.Bottom + rect.Height() / 10);
    int freeWidth = rect.Width();
    int rulesCount = 0;
    bool isAnyInLeftBand = false;
    for (const CSeparatorsConglomeratesSet* grid : grids) {
        freeWidth = std::min(freeWidth, rect.Width() - grid->GetRect().Width());
        rulesCount = std::max(rulesCount, grid->GetHorizontalCount() + grid->GetVerticalCount());
        isAnyInLeftBand = isAnyInLeftBand || DoRectsOverlap(grid->GetRect(), leftBand);
    }
    return quality * FallingQuality(grids.Size(), GridsCountRange) *
        RisingQuality(freeWidth,
            {ConvertPointsToPixels(FreeWidthRange.First, resolution),
                ConvertPointsToPixels(FreeWidthRange.Second, resolution)}) *
        RisingQuality(rulesCount, RulesCountRange) *
        (findTitleBlock() != nullptr ? CQuality::BestQuality : HalfQuality) *
        (isAnyInLeftBand ? CQuality::BestQuality : HalfQuality);
}

// Lowers the quality for a title block as high as the sheet.
CQuality CVexlorPageModelGenerator::rateTitleBlockHeight() const {
    const CSeparatorsConglomeratesSet* const titleBlock = findTitleBlock();
    const int height = frame.Rect.Height();
    return titleBlock == nullptr ? CQuality::BestQuality
                                 : FallingQuality(titleBlock->GetRect().Height(), {height * 7 / 10, height});
}

CQuality CVexlorPageModelGenerator::rateTables() const {
    int cellsCount = 0;
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables)
        cellsCount = std::max(cellsCount, table->GetTableInfo().Structure->GetCells().GetCellsCount());
    return RisingQuality(cellsCount, CellsCountRange);
}

CQuality CVexlorPageModelGenerator::rateParts() const {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CPart& part : parts)
        pieces.Add({part.Instance->GetRawQuality(), part.Area});
    return CQuality::CombineQualities(pieces);
}

}
