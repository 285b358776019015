/*
 * Splits a page with vertical text into areas of one direction and hands each to a layout
 * generator, the vertical ones on a turned copy of the page. Preparation does the division and
 * sets up the generators; generating then asks them one time each and wraps their answers in a
 * single instance. A page without vertical text gets one generator for its whole context. Turned
 * copies sit in a cache per thread, which must exist before a page with vertical areas is
 * prepared.
 */
#include "Models/Text/CjkDocumentModelGenerator.h"

#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Text/CjkDirectionAreas.h"
#include "Models/Text/CjkDocumentModelInstance.h"
#include "Models/Text/CjkPageWords.h"
#include "Models/Text/CjkProtectedAreas.h"
#include "Module/TableAnalysisParams.h"
#include "Module/TableStructureModel.h"
#include <algorithm>
#include <Map.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <TextOrientation.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_CjkModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CCjkDocumentModelGenerator; });

constexpr unsigned AreaModels =
    GetModelsMask(DM_CompoundPageModel, DM_SingleColumnModel, DM_ExhaustiveSingleColumnModel, DM_MultyColumnModel,
        DM_OnePictureModel, DM_EmptyPageModel, DM_TextOnlyModel, DM_EmergencyModel, DM_TextExtraction);

// Models of tables that go by numbers and single lines, which does not work for vertical text.
constexpr unsigned HorizontalTextTableModels =
    1U << TSM_SingleLineModel | 1U << TSM_DigitBodyModel | 1U << TSM_FilledLinesTableModel;

constexpr int AnySkew = 2; // skew mode

struct CTurnedPage {
    Kst::CPtr<const Scrivo::IPageObjects> Source; // no other page may take its address
    Kst::CPtr<Scrivo::IPageObjects> Page;
};
using CTurnedPages = Kst::CMap<const Scrivo::IPageObjects*, CTurnedPage>;

thread_local CTurnedPages* turnedPages = nullptr;

Kst::CPtr<Scrivo::IPageObjects> getTurnedPage(const Scrivo::IPageObjects& page) {
    Kst::Check(turnedPages != nullptr);
    // Generators on the same page get the same copy. A new copy takes in the page's region as far
    // as it lies on the image.
    if (const CTurnedPage* const found = turnedPages->Find(&page))
        return found->Page;
    const Kst::CPtr<Image::IRegion> imageRegion = page.GetRegion()->Copy();
    imageRegion->IntersectRect(page.GetImageRect());
    const Kst::CPtr<Scrivo::IPageObjects> turnedPage =
        page.CreateTurnedCopy(*imageRegion, Scrivo::RT_Counterclockwise, AnySkew, false, false, false);
    return turnedPages->Add(&page, {&page, turnedPage}).Page;
}

Kst::CPtr<ITableAnalysisParams> makeVertAreaTableParams(const ITableAnalysisParams* params) {
    // Changes a clone, so the caller's parameters stay as they are for horizontal areas; without
    // parameters, default ones are made.
    const Kst::CPtr<ITableAnalysisParams> result = params != nullptr ? params->Clone() : new CTableAnalysisParams;
    result->SetDisabledModels(result->GetDisabledModels() | HorizontalTextTableModels);
    return result;
}

// All blocks stay whole.
class CNoDivisionRule : public CRxycBlockDivisionRule {
public:
    bool IsDivisionAllowed(const CRxycBlock&) const override { return false; }
};

}

void CCjkDocumentModelGenerator::CreateCache() {
    Kst::Check(turnedPages == nullptr);
    turnedPages = new CTurnedPages;
}

void CCjkDocumentModelGenerator::DestroyCache() {
    Kst::Check(turnedPages != nullptr);
    // The pointer is cleared before the delete. Generators that hold a turned page keep it alive
    // through their own pointer.
    delete std::exchange(turnedPages, nullptr);
}

CCjkDocumentModelGenerator::CCjkDocumentModelGenerator() = default;
CCjkDocumentModelGenerator::~CCjkDocumentModelGenerator() = default;

void CCjkDocumentModelGenerator::DoPrepare() {
    // Scattered text is not divided at all. divideByDirection adds no generator before it answers
    // false, so the one added here stands alone.
    if (GetContext().GetPageObjects()->GetPageKind() == PGK_ScatteredText || !divideByDirection())
        addHorzGenerator(GetContext());
}

// Divides the area by the direction of its text. False when there is no vertical text.
bool CCjkDocumentModelGenerator::divideByDirection() {
    const CDocumentModelContext& context = GetContext();
    const Kst::CArray<CSRect> protectedRects = FindCjkTables(context);
    const CCjkPageWords pageWords(context);
    const Kst::CPtr<CRxycPage> rxycPage = pageWords.CreateRxycPage(protectedRects);
    const Kst::CPtr<CWordFragments> words = pageWords.BuildWords(*rxycPage);
    // The first of two exits: without vertical words the coverage need not be built. The second,
    // below, applies when the joined areas include no vertical one.
    if (!pageWords.HasVerticalText(*words, protectedRects))
        return false;

    const CNoDivisionRule noDivisionRule;
    const Kst::CPtrOwner<CRxycCoverage> coverage = rxycPage->CreateCjkCoverage(words.Ptr(), protectedRects,
        FindCjkSeparatorsBoxes(context), FindCjkPictures(context, *words),
        context.HasAnalysisFlag(AF_ProhibitMixedDirection) ? &noDivisionRule : nullptr);
    CCjkDirectionAreas areas = CollectCjkDirectionAreas(*coverage);
    if (std::ranges::none_of(areas, [](const CCjkDirectionArea& area) { return area.IsVertical(); }))
        return false;

    // Fetched as late as this so that pages without vertical areas cost no turning;
    // addVertAreaGenerator needs it set.
    turnedPage = getTurnedPage(*context.GetPageObjects());
    // A single area must be vertical here, after the test above. The whole analysed area is taken
    // instead of its region, so nothing outside the blocks is lost.
    if (areas.Size() == 1) {
        addVertAreaGenerator(*context.GetAnalysedArea());
        return true;
    }
    AttachSeparatorsToCjkAreas(*context.GetPageObjects()->GetExtractedObjects(), *context.GetAnalysedArea(), areas);
    for (const CCjkDirectionArea& area : areas) {
        if (area.IsVertical())
            addVertAreaGenerator(*area.Region);
        else if (!area.Region->IsEmpty())
            addHorzAreaGenerator(*area.Region);
    }
    return true;
}

void CCjkDocumentModelGenerator::addHorzGenerator(const CDocumentModelContext& context) {
    horzGenerators.Add(new CLayoutDocumentModelGenerator(context.GetRxycPage()));
    horzGenerators.Last()->EnsurePrepared(context);
}

void CCjkDocumentModelGenerator::addHorzAreaGenerator(const Image::IRegion& area) {
    CDocumentModelContext context = GetContext();
    context.SetAnalysedArea(&area);
    // Intersecting the masks keeps a model off that was not requested.
    context.SetRequestedModels(context.GetRequestedModels() & AreaModels);
    addHorzGenerator(context);
}

void CCjkDocumentModelGenerator::addVertAreaGenerator(const Image::IRegion& area) {
    CDocumentModelContext context = GetContext();
    // Must come before SetPageObjects below: the context still has to name the unturned page, from
    // which the area is converted.
    const Kst::CPtr<const Image::IRegion> turnedArea =
        ConvertRegionBetweenPages(area, context.GetPageObjects(), turnedPage.Ptr());
    Kst::Check(!turnedArea->IsEmpty());
    // The blocks of the context belong to the unturned page, so the generator does without them.
    context.SetRxycPage(nullptr);
    context.SetPageObjects(turnedPage.Ptr());
    context.SetAnalysedArea(turnedArea.Ptr());
    context.SetTableAnalysisParams(makeVertAreaTableParams(context.GetTableAnalysisParams()).Ptr());
    context.SetRequestedModels(context.GetRequestedModels() & AreaModels);
    context.AddAnalysisFlags(AF_ProhibitWhiteTables | AF_RotatedImage);
    vertGenerators.Add(new CLayoutDocumentModelGenerator);
    vertGenerators.Last()->EnsurePrepared(context);
}

Kst::CPtr<CDocumentModelInstance> CCjkDocumentModelGenerator::DoGenerateNextInstance() {
    const auto takeInstances = [](const CGenerators& generators) {
        CCjkDocumentModelInstance::CInstances instances;
        for (const Kst::CPtr<CLayoutDocumentModelGenerator>& generator : generators) {
            if (const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(CQuality::WorstQuality))
                instances.Add(instance);
        }
        return instances;
    };
    const CCjkDocumentModelInstance::CInstances horzInstances = takeInstances(horzGenerators);
    const CCjkDocumentModelInstance::CInstances vertInstances = takeInstances(vertGenerators);
    // Stops after one instance, as each generator was asked just once. An area without an answer
    // is left out; null results when none has one.
    SetStopped();
    if (horzInstances.IsEmpty() && vertInstances.IsEmpty())
        return nullptr;
    return new CCjkDocumentModelInstance(GetContext(), horzInstances, vertInstances, turnedPage.Ptr());
}

// Answers the quality that the best area may still reach.
CQuality CCjkDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    // Starts from the lowest value, so one area that can still do well is enough to keep the bound
    // high.
    CQuality bound = CQuality::WorstQuality;
    for (const CGenerators* generators : {&horzGenerators, &vertGenerators}) {
        for (const Kst::CPtr<CLayoutDocumentModelGenerator>& generator : *generators)
            bound = std::max(bound, generator->GetNextQualityBound());
    }
    return bound;
}

// Whether the whole page runs in one direction.
bool CCjkDocumentModelGenerator::IsInstanceSure() const {
    // One list is empty when the page was not divided, leaving a horizontal generator alone, or
    // when no horizontal area was left. With generators in both, the result is not sure.
    return GetContext().IsCjkLanguagePage() && GetContext().GetPageObjects()->GetPageKind() == PGK_MixedDirection &&
        (horzGenerators.IsEmpty() || vertGenerators.IsEmpty());
}

}
