#include "Models/Wrappers/RunningTitlesDocumentModelGenerator.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include "Models/Wrappers/RunningTitles/TitledPageJudge.h"
#include "Models/Wrappers/RunningTitles/TitlesVariant.h"
#include "Models/Wrappers/RunningTitles/TitlesVariantsBuilder.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <PageObjectsSource.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_RunningTitlesModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CRunningTitlesDocumentModelGenerator; });

// Above those that a quality gives.
constexpr int FirstPriority = 257;
constexpr int SurePriority = 258;

// What a generator promises counts for no more than this.
constexpr CQuality MaxExpectedQuality = 682;

template <class T> CRunningTitles::CTitles getObjects(const Kst::CArray<Kst::CPtr<T>>& hypotheses) {
    CRunningTitles::CTitles objects;
    for (const Kst::CPtr<T>& hypothesis : hypotheses)
        objects.Add(hypothesis->GetObject());
    return objects;
}

}

CRunningTitlesDocumentModelGenerator::CRunningTitlesDocumentModelGenerator() = default;
CRunningTitlesDocumentModelGenerator::~CRunningTitlesDocumentModelGenerator() = default;

int CRunningTitlesDocumentModelGenerator::GetPriority() const {
    if (areTitlesSure)
        return SurePriority;
    return isStarted ? CDocumentModelGenerator::GetPriority() : FirstPriority;
}

CQuality CRunningTitlesDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    if (!isStarted)
        return CQuality::BestQuality;
    CQuality best = CQuality::WorstQuality;
    for (const Kst::CPtr<CTitlesVariant>& variant : variants) {
        const CDocumentModelGenerator* const generator = variant->GetBodyGenerator();
        const CQuality bodyBound = generator == nullptr ? CQuality::BestQuality : generator->GetNextQualityBound();
        best = std::max(best, variant->CombineQualities(bodyBound));
    }
    return best;
}

Kst::CPtr<CDocumentModelInstance> CRunningTitlesDocumentModelGenerator::DoGenerateNextInstance() {
    Kst::CPtr<CDocumentModelInstance> instance;
    if (isStarted)
        instance = makeNextInstance();
    else
        findVariants();
    isStarted = true;
    sortVariants();
    return instance;
}

// Variants

// Finds the variants. The first one has all titles. Then those sides are left out that are not sure: a line of the body
// may have been taken for a title.
void CRunningTitlesDocumentModelGenerator::findVariants() {
    CTitlesVariantsBuilder builder(GetContext());
    const unsigned sides = builder.GetFoundSides();
    Kst::CArray<unsigned> seenSides;
    addVariant(builder, sides, seenSides);
    bool isTopSure = false;
    bool isBottomSure = false;
    if (!variants.IsEmpty()) {
        const CTitlesVariant& variant = *variants.First();
        isTopSure = AreSureTitles(variant.GetTitles().Top, variant.GetBodyRect());
        isBottomSure = AreSureTitles(variant.GetTitles().Bottom, variant.GetBodyRect());
    }
    if ((sides & TS_Bottom) != 0 && !isBottomSure)
        addVariant(builder, sides & ~TS_Bottom, seenSides);
    if ((sides & TS_Top) != 0 && !isTopSure) {
        addVariant(builder, sides & ~TS_Top, seenSides);
        if ((sides & TS_Bottom) != 0 && !isBottomSure)
            addVariant(builder, sides & ~TS_Top & ~TS_Bottom, seenSides);
    }
}

void CRunningTitlesDocumentModelGenerator::addVariant(
    CTitlesVariantsBuilder& builder, unsigned sides, Kst::CArray<unsigned>& seenSides) {
    if (sides == 0)
        return;
    const Kst::CPtr<CTitlesVariant> variant = builder.CreateVariant(sides);
    if (variant == nullptr || seenSides.Find(sides) != -1)
        return;
    seenSides.Add(sides);
    variants.Add(variant);
    areTitlesSure |= variant->IsSure();
}

// Puts the variant that promises most last, from where it is taken. Only that one gets a generator, and then may have
// to wait again.
void CRunningTitlesDocumentModelGenerator::sortVariants() {
    do {
        for (int i = 1; i < variants.Size(); i++) {
            if (isBetter(*variants[i - 1], *variants[i]))
                std::swap(variants[i - 1], variants[i]);
        }
    } while (!variants.IsEmpty() && ensureBodyGenerator(*variants.Last()));
}

// Whether the first variant comes before the second one. Sure titles come first, unless they are among those of a
// variant that promises more.
bool CRunningTitlesDocumentModelGenerator::isBetter(const CTitlesVariant& a, const CTitlesVariant& b) {
    const CQuality qualityA = estimateQuality(a);
    const CQuality qualityB = estimateQuality(b);
    if (a.IsSure() == b.IsSure())
        return qualityA > qualityB || (qualityA == qualityB && a.ContainsTitles(b));
    if (a.IsSure())
        return !(b.ContainsTitles(a) && qualityA < qualityB);
    return a.ContainsTitles(b) && qualityA > qualityB;
}

CQuality CRunningTitlesDocumentModelGenerator::estimateQuality(const CTitlesVariant& variant) {
    const COrDocumentModelGenerator* const generator = variant.GetBodyGenerator();
    if (generator == nullptr)
        return variant.CombineQualities(MaxExpectedQuality);
    return variant.CombineQualities(
        std::max(std::min(generator->GetNextQualityBound(), MaxExpectedQuality), generator->GetMaxInstanceQuality()));
}

// Makes the generator of the body. False: there is one already.
bool CRunningTitlesDocumentModelGenerator::ensureBodyGenerator(CTitlesVariant& variant) const {
    if (variant.GetBodyGenerator() != nullptr)
        return false;
    CDocumentModelContext context = GetContext();
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    // When a line of the text was taken for a title, the cuts of the whole page can be of no use to the rest.
    CRxycPage* rxycPage = context.GetRxycPage();
    if (rxycPage != nullptr && rxycPage->IsPartOfBlock(variant.GetBody()))
        rxycPage = nullptr;
    variant.SetBodyGenerator(MakeLayoutGenerator(IsReadInverted(page, variant.GetBody()), rxycPage).Ptr());

    context.SetAnalysedArea(&variant.GetBody());
    context.RemoveRequestedModels(GetModelsMask(DM_RunningTitlesModel));
    const CTitleHypotheses& titles = variant.GetTitles();
    if (titles.Left.Size() == 1 && titles.Top.IsEmpty() && titles.Bottom.IsEmpty() && titles.Right.IsEmpty())
        context.SetRequestedModels(context.GetRequestedModels() | GetModelsMask(DM_LegalPreprintedModel));
    variant.GetBodyGenerator()->EnsurePrepared(context);
    return true;
}

// Instances

Kst::CPtr<CDocumentModelInstance> CRunningTitlesDocumentModelGenerator::makeNextInstance() {
    if (variants.IsEmpty())
        return nullptr;
    const Kst::CPtr<CTitlesVariant> variant = variants.Last();
    if (!variant->GetBodyGenerator()->HasNextInstanceAbove(CQuality::WorstQuality)) {
        variants.DeleteLast();
        return nullptr; // another generator may be better than the next variant
    }
    const Kst::CPtr<CDocumentModelInstance> body =
        variant->GetBodyGenerator()->GenerateNextInstance(CQuality::WorstQuality);
    if (body == nullptr)
        return nullptr; // it needs another attempt

    const CTitledPageJudge judge(GetContext(), *variant, *body);
    const CQuality quality = judge.CalculateQuality();
    const CTitleHypotheses& titles = variant->GetTitles();
    const Kst::CPtr<CDocumentModelInstance> instance = new CRunningTitlesDocumentModelInstance(GetContext(),
        {getObjects(titles.Top), getObjects(titles.Bottom), getObjects(titles.Left), getObjects(titles.Right)}, body,
        quality);
    variants.DeleteLast();
    if (judge.AreTitlesConfirmed(quality))
        confirmTitles(*variant);
    return instance;
}

// Leaves the variants that differ from the confirmed one only in titles that are not sure.
void CRunningTitlesDocumentModelGenerator::confirmTitles(const CTitlesVariant& variant) {
    areTitlesSure = true;
    RemoveIf(variants,
        [&](const auto& other) { return !variant.ContainsTitles(*other) && !other->ContainsSureTitles(variant); });
}

}
