#include "Models/Wrappers/TwoPagesDocumentModelGenerator.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Wrappers/SkewedDocumentModelGenerator.h"
#include "Models/Wrappers/TwoPagesDocumentModelInstance.h"
#include "Module/ModuleEntry.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageServices.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_TwoPagesModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CTwoPagesDocumentModelGenerator; });

constexpr CQuality MinSureSplitQuality = 768;
constexpr int GutterMarginPoints = 24;
constexpr int MinCommonRowsShare = 8; // of the lower one of two blocks

// Models of pages that are never half of a double page.
constexpr unsigned SinglePageModels = GetModelsMask(DM_TwoPagesModel, DM_BusinessLetterModel, DM_RequisitesModel,
    DM_LegalPreprintedModel, DM_SignatureVerificationModel);

Kst::CPtr<IPageServicesSession> createPageServices() {
    const auto services = Kst::CreateObject<IPageServices>(u"Folian.PageServices", GetModuleInstance);
    return services->CreateSession();
}

// Rates the proportions of a page, which may be up to 1.8 times as high as wide.
CQuality calculateProportionQuality(const Kst::CRect& rect) {
    if (rect.IsEmpty())
        return CQuality::BestQuality;
    return FallingQuality(rect.Height(), {9 * rect.Width() / 5, 18 * rect.Width() / 5});
}

// How likely two blocks on both sides of the gutter are one: by the gap between them and by how they are aligned.
class CBlocksPair {
public:
    CBlocksPair(const CFoundBlock& first, const CFoundBlock& second, int resolution)
        : first(first.GetRect()),
          second(second.GetRect()),
          type(first.GetType()),
          isOfOneType(first.GetType() == second.GetType()),
          resolution(resolution) {}

    CQuality CalculateUnity() const {
        const int lowerHeight = std::min(first.Height(), second.Height());
        const int commonRows = GetCommonLength({first.Top, first.Bottom}, {second.Top, second.Bottom});
        if (!isOfOneType || MinCommonRowsShare * commonRows < lowerHeight)
            return CQuality::WorstQuality;
        const int shift = std::max(std::abs(first.Top - second.Top), std::abs(first.Bottom - second.Bottom));
        if (type == FBT_Picture || type == FBT_Table) {
            const int height = std::max(first.Height(), second.Height());
            return getCloseness(-16, 16) * RisingQuality(shift, {-height, height});
        }
        if (type != FBT_Text)
            return CQuality::WorstQuality;
        return std::max({getCloseness(-4, 4) * RisingQuality(commonRows, {-lowerHeight, lowerHeight}),
            getCloseness(-6, 6) * RisingQuality(shift, {-lowerHeight, lowerHeight / 2}),
            getCloseness(0, 16) * FallingQuality(shift, {0, toPixels(4)})});
    }

private:
    const CSRect& first;
    const CSRect& second;
    const TFoundBlockType type;
    const bool isOfOneType;
    const int resolution;

    int toPixels(int points) const { return ConvertPointsToPixels(points, resolution); }
    CQuality getCloseness(int goodPoints, int badPoints) const {
        return FallingQuality(CalculateHorzGap(first, second), {-toPixels(-goodPoints), toPixels(badPoints)});
    }
};

}

CTwoPagesDocumentModelGenerator::CTwoPagesDocumentModelGenerator() = default;
CTwoPagesDocumentModelGenerator::~CTwoPagesDocumentModelGenerator() = default;

void CTwoPagesDocumentModelGenerator::DoPrepare() {
    split = detectSplit();
    isSplitSure = split != nullptr && split->GetQuality() >= MinSureSplitQuality;
    if (!isSplitSure)
        SetStopped();
}

CQuality CTwoPagesDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    return isSplitSure ? CQuality::BestQuality : CQuality::WorstQuality;
}

// Finds where the double page is split; null also when one of the pages is not to be analysed.
Kst::CPtr<IDoublePageSplit> CTwoPagesDocumentModelGenerator::detectSplit() const {
    const CDocumentModelContext& context = GetContext();
    const auto orientation = Kst::CreateObject<Scrivo::IOrientation>(u"Scrivo.Orientation");
    orientation->SetRotation(Scrivo::RT_None);
    orientation->SetMirroring(0);
    const auto params =
        Kst::CreateObject<IDoublePageSplitDetectionParams>(u"Folian.DoublePageSplitDetectionParams", GetModuleInstance);
    params->SetFirst(true);
    params->SetSecond(true);
    const Kst::CPtr<IPageServicesSession> services = createPageServices();
    const Kst::CPtr<IDoublePageSplit> found =
        services->DetectDoublePageSplit(context.GetPageObjects(), orientation.Ptr(), params.Ptr());
    if (found == nullptr)
        return nullptr;
    Kst::CRect first;
    Kst::CRect second;
    services->DividePage(found.Ptr(), context.GetPageObjects()->GetExtractedObjects()->GetPageRect(), first, second);
    const Image::IRegion& area = *context.GetAnalysedArea();
    return area.IntersectsRect(first) && area.IntersectsRect(second) ? found : nullptr;
}

Kst::CPtr<CDocumentModelInstance> CTwoPagesDocumentModelGenerator::DoGenerateNextInstance() {
    SetStopped();
    const CDocumentModelContext& context = GetContext();
    const Kst::CPtr<IPageServicesSession> services = createPageServices();
    Kst::CRect firstRect;
    Kst::CRect secondRect;
    services->DividePage(split.Ptr(), context.GetAnalysedAreaRect(), firstRect, secondRect);
    const Kst::CPtr<CDocumentModelGenerator> firstGenerator = createPageGenerator(firstRect);
    const Kst::CPtr<CDocumentModelGenerator> secondGenerator = createPageGenerator(secondRect);
    if (!firstGenerator->HasNextInstanceAbove(CQuality::WorstQuality) ||
        !secondGenerator->HasNextInstanceAbove(CQuality::WorstQuality))
        return nullptr;
    Kst::CPtr<CDocumentModelInstance> first = pullInstance(*firstGenerator);
    Kst::CPtr<CDocumentModelInstance> second = first == nullptr ? nullptr : pullInstance(*secondGenerator);
    if (second == nullptr)
        return nullptr;

    if (!services->IsFirstPageFirst(first->GetTextOrientation().Ptr(), second->GetTextOrientation().Ptr(),
            context.GetPageObjects()->GetPageInfo(), split->GetKind()))
        std::swap(first, second);
    return new CTwoPagesDocumentModelInstance(context, first, second, split, calculateQuality(*first, *second));
}

Kst::CPtr<CDocumentModelGenerator> CTwoPagesDocumentModelGenerator::createPageGenerator(
    const Kst::CRect& pageRect) const {
    const Kst::CPtr<Image::IRegion> area = CreateRegion(pageRect);
    area->Intersect(*GetContext().GetAnalysedArea());
    Kst::Check(!area->IsEmpty());
    CDocumentModelContext context = GetContext();
    context.SetAnalysedArea(area.Ptr());
    context.RemoveRequestedModels(SinglePageModels);
    context.AddAnalysisFlags(AF_DoublePagePart);
    const Kst::CPtr<CDocumentModelGenerator> generator = new CSkewedLayoutDocumentModelGenerator;
    generator->EnsurePrepared(context);
    return generator;
}

Kst::CPtr<CDocumentModelInstance> CTwoPagesDocumentModelGenerator::pullInstance(CDocumentModelGenerator& generator) {
    while (const Kst::CPtr<CDocumentModelInstance> instance = generator.GetNextInstance(CQuality::WorstQuality)) {
        if (instance->GetQuality() >= CQuality::WorstQuality)
            return instance;
    }
    return nullptr;
}

// Quality

CQuality CTwoPagesDocumentModelGenerator::calculateQuality(
    const CDocumentModelInstance& first, const CDocumentModelInstance& second) const {
    const Kst::CRect firstRect = first.GetRegion().GetBoundingRect();
    const Kst::CRect secondRect = second.GetRegion().GetBoundingRect();
    if (first.GetQuality() <= CQuality::WorstQuality || second.GetQuality() <= CQuality::WorstQuality ||
        firstRect.Width() + secondRect.Width() == 0)
        return CQuality::WorstQuality;
    const CQuality pagesQuality =
        CQuality::CombineQualities(first.GetQuality(), firstRect.Width(), second.GetQuality(), secondRect.Width());
    const CQuality proportions = calculateProportionQuality(firstRect) | calculateProportionQuality(secondRect);
    return proportions * CQuality::CombineGeometricQualities(split->GetQuality(), 1, pagesQuality, 1) *
        calculateGutterQuality(first, second);
}

// Lowers the quality for blocks that seem to run across the gutter, which speak against two pages.
CQuality CTwoPagesDocumentModelGenerator::calculateGutterQuality(
    const CDocumentModelInstance& first, const CDocumentModelInstance& second) const {
    const int resolution = GetContext().GetPageObjects()->GetExtractedObjects()->GetResolution();
    const int margin = ConvertPointsToPixels(GutterMarginPoints, resolution);
    const auto getBlocksAtGutter = [&](const CDocumentModelInstance& page) {
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        page.GetFoundLayout().GetLeafBlocks(blocks);
        for (int i = blocks.Size() - 1; i >= 0; i--) {
            const CSRect& rect = blocks[i]->GetRect();
            if (CalculateGap(rect.Left, rect.Right, split->GetLeft(), split->GetRight()) > margin)
                blocks.DeleteAt(i);
        }
        return blocks;
    };
    CQuality quality = CQuality::BestQuality;
    const Kst::CArray<Kst::CPtr<const CFoundBlock>> secondBlocks = getBlocksAtGutter(second);
    for (const Kst::CPtr<const CFoundBlock>& firstBlock : getBlocksAtGutter(first)) {
        for (const Kst::CPtr<const CFoundBlock>& secondBlock : secondBlocks) {
            const CQuality unity = CBlocksPair(*firstBlock, *secondBlock, resolution).CalculateUnity();
            quality = quality * (CQuality::BestQuality.GetValue() - unity.GetValue());
        }
    }
    return quality;
}

}
