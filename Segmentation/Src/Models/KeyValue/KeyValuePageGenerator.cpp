/*
 * Decides whether a page can be read as a form, and if so makes a single instance from it.
 * DoPrepare builds the shared page, and findGap runs the cheap measures on it until the gap
 * between keys and values is known or one of them rules the form out. Generating then measures the
 * rows, divides the page into blocks and tables, rates both and reads the incuts last. Each step
 * relies on members of the page that earlier ones filled or cut down, so their order matters. The
 * quality is a product that is carried along and checked against limits on the way.
 */
#include "Models/KeyValue/KeyValuePageGenerator.h"

#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/KeyValue/KeyValueBlocksRating.h"
#include "Models/KeyValue/KeyValueGapFinder.h"
#include "Models/KeyValue/KeyValueIncuts.h"
#include "Models/KeyValue/KeyValueMeasures.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Models/KeyValue/KeyValueTableQualityCalculator.h"
#include "Models/KeyValue/KeyValueTablesMaker.h"
#include <algorithm>
#include <ArrayTools.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxInvertedZones = 11;
constexpr CQuality SecondGapQuality = 819; // there may be several text columns
constexpr CQuality MinGapPlaceQuality = 768;
constexpr CQuality MinQualityWithoutIncuts = 128;
constexpr CQuality MinQuality = 64;

// Rates the place of the gap, which should lie in the left third of the area, as keys are shorter than values.
CQuality rateGapPlace(const CSRect& gap, const CSRect& area) {
    // For an area from 300 to 2400 the third lies at 1000 and the middle at 1350. A gap centred at
    // 1000 or before loses nothing, and behind that the quality falls towards the middle.
    const int third = (area.Right + 2 * area.Left) / 3;
    const int middle = (area.Left + area.Right) / 2;
    return FallingQuality((gap.Left + gap.Right) / 2, {third, middle}) | MinGapPlaceQuality;
}

// Whether the rectangles have more than half a line in common.
bool sharesRowsWith(const CSRect& zone, const CRects& rects, int lineHeight) {
    // At a line height of 30 a common height of 16 counts and one of 15 does not, so a slight
    // touch is allowed.
    return std::ranges::any_of(rects, [&](const CSRect& rect) { return GetCommonHeight(zone, rect) > lineHeight / 2; });
}

const CModelGeneratorMaker maker(DM_KeyValueModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CKeyValuePageGenerator; });

}

CKeyValuePageGenerator::CKeyValuePageGenerator() = default;

CKeyValuePageGenerator::~CKeyValuePageGenerator() = default;

void CKeyValuePageGenerator::DoPrepare() {
    page = Kst::CPtrOwner<CKeyValuePage>(new CKeyValuePage(GetContext()));
    // findGap has to come first, as it also lowers pageQuality.
    if (!findGap() || pageQuality <= CQuality::WorstQuality)
        SetStopped();
}

bool CKeyValuePageGenerator::findGap() {
    // The incuts are taken off before the lines are built and the columns measured, so that these
    // cover only the rest of the area.
    CutOutSideIncuts(*page);
    if (page->AreaRect.IsEmpty())
        return false;
    BuildKeyValueLines(*page);
    if (page->Lines->IsEmpty())
        return false;
    FindWideInvertedZones(*page);
    if (page->InvertedZones.Size() > MaxInvertedZones)
        return false;
    Kst::CArray<int> columns = MeasureColumns(*page);
    // Without a line height there are no columns either, and the steps below need both.
    if (page->LineHeight == -1)
        return false;
    // The columns are cut together with the area, so that the gap finder gets the two in
    // agreement.
    TrimAreaToText(*page, columns);
    if (page->AreaRect.IsEmpty())
        return false;
    // The region is brought in line with the rectangle, which has been cut on its own up to here.
    page->AreaRegion->IntersectRect(page->AreaRect);
    FindLongRules(*page);
    if (!CKeyValueGapFinder(*page, columns).Find(page->Gap))
        return false;
    if (!page->Gap.IsOnlyOne)
        pageQuality = pageQuality * SecondGapQuality;
    pageQuality = pageQuality * rateGapPlace(page->Gap.Rect, page->AreaRect);
    return true;
}

// Both factors are part of the product in generateInstance, which multiplies further ones, so this
// can serve as a bound before the costly work is done. The gap must have been found.
CQuality CKeyValuePageGenerator::DoGetNextInstanceUpperQuality() const {
    return pageQuality * page->Gap.Quality;
}

Kst::CPtr<CDocumentModelInstance> CKeyValuePageGenerator::DoGenerateNextInstance() {
    // Stopped before the work begins, so that no second instance is asked for, whether this one
    // succeeds or not.
    SetStopped();
    return generateInstance();
}

Kst::CPtr<CDocumentModelInstance> CKeyValuePageGenerator::generateInstance() {
    // The profiles of the rows depend on the gap and can therefore not be measured before it is
    // found.
    MeasureRows(*page);
    CKeyValueTablesMaker tablesMaker(*page);
    const CKeyValueAreas areas = CKeyValueAreasFinder(*page).Find(tablesMaker);
    // A zone wholly inside a table is taken as part of it. Those that remain speak against the
    // form if they share rows with a block or a table, so this must come before
    // hasZoneAcrossAreas.
    RemoveIf(page->InvertedZones, [&areas](const CInvertedZone* zone) {
        return std::ranges::any_of(
            areas.Tables, [zone](const CSRect& table) { return table.IncludesRect(zone->GetRect()); });
    });
    if (areas.Tables.IsEmpty() || hasZoneAcrossAreas(areas))
        return nullptr;

    CKeyValueBlocksRating blocksRating(*page);
    // The blocks are read before the tables are rated, because the paragraphs that come from them
    // are handed to the calculator.
    blocksRating.ReadBlocks(areas.Blocks);
    const CKeyValueTablesMaker::CTables tables = tablesMaker.MakeTables(areas.Tables, areas.Blocks);
    if (tables.IsEmpty())
        return nullptr;
    const CQuality tablesQuality = CKeyValueTableQualityCalculator(&page->PageObjects, &page->AnalysedArea,
        blocksRating.GetParagraphs(), page->Gap.Rect, page->LineHeight, *page->Lines)
                                       .CalculateQuality(tables);
    CQuality quality = page->Gap.Quality *
        CombineBlocksAndTables(areas, blocksRating.GetBlocksQuality(), tablesQuality) *
        (pageQuality * blocksRating.GetMarksQuality()) * blocksRating.RateOtherWords(areas.Blocks, tables);
    // The order saves work and is needed: the incuts are read only for a form that is good enough
    // without them, and reading them lowers `quality`, which the last check then looks at again.
    if (quality < MinQualityWithoutIncuts || !readIncuts(quality) || quality < MinQuality)
        return nullptr;
    return new CKeyValuePageInstance(GetContext(), page->Incuts, blocksRating.GetParagraphs(), tables, quality);
}

bool CKeyValuePageGenerator::hasZoneAcrossAreas(const CKeyValueAreas& areas) const {
    return std::ranges::any_of(page->InvertedZones, [&](const CInvertedZone* zone) {
        return sharesRowsWith(zone->GetRect(), areas.Blocks, page->LineHeight) ||
            sharesRowsWith(zone->GetRect(), areas.Tables, page->LineHeight);
    });
}

// Reads the incuts. Answers false when one of them cannot be read.
bool CKeyValuePageGenerator::readIncuts(CQuality& quality) {
    for (CIncutEntry& entry : page->Incuts) {
        // The instance is kept in the entry, as the page instance later demands one for every
        // incut.
        entry.Instance = ReadSideIncut(GetContext(), entry.Incut);
        if (entry.Instance == nullptr)
            return false;
        quality = quality * entry.Instance->GetRawQuality();
    }
    return true;
}

}
