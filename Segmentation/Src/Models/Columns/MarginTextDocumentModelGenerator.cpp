/*
 * Offers up to three readings of an area: margins on both sides, on the left alone or on the right
 * alone. The first call only finds the sides and ranks the readings by the best quality they could
 * reach. Each later call takes the most promising one, cuts the area at the middle of its gaps and
 * has the main text analysed by a nested generator. Candidates hold mere flags, so the found sides
 * must stay unchanged until the last candidate is used.
 */
#include "Models/Columns/MarginTextDocumentModelGenerator.h"

#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include <AnalysisCallback.h>
#include <AnalysisParams.h>
#include <Classification.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Region.h>

namespace Folian {

namespace {

// DM_MarginTextModel is not in the mask, so the nested analysis does not request this same model
// again.
constexpr unsigned MainTextModels = GetModelsMask(DM_CompoundPageModel, DM_SingleColumnModel,
    DM_ExhaustiveSingleColumnModel, DM_MultyColumnModel, DM_ComplexPicturesModel, DM_EmergencyModel);
const CQuality MinMainTextQuality = 512;
constexpr int MainTextWeight = 4; // that of the margins is 1

const CModelGeneratorMaker maker(DM_MarginTextModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CMarginTextDocumentModelGenerator; });

}

CMarginTextDocumentModelGenerator::CMarginTextDocumentModelGenerator() = default;
CMarginTextDocumentModelGenerator::~CMarginTextDocumentModelGenerator() = default;

CQuality CMarginTextDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    // Nothing is known before the sides are found, so the bound has to be the highest one.
    if (!areSidesFound)
        return CQuality::BestQuality;
    return candidates.IsEmpty() ? CQuality::WorstQuality : candidates.Last().Quality;
}

Kst::CPtr<CDocumentModelInstance> CMarginTextDocumentModelGenerator::DoGenerateNextInstance() {
    if (!areSidesFound) {
        areSidesFound = true;
        CMarginSidesFinder(GetContext()).FindSides(left, right);
        createCandidates();
        // Null does not end the generation here, as SetStopped is not called. The next call starts
        // on the candidates, whose bounds are known by then.
        return nullptr;
    }
    if (candidates.IsEmpty()) {
        SetStopped();
        return nullptr;
    }
    const CCandidate candidate = candidates.Last();
    candidates.DeleteLast();
    // This too may be null, when the main text finds no good reading. The candidate is gone
    // already, so the next call goes on with the one after it.
    return createInstance(candidate);
}

void CMarginTextDocumentModelGenerator::createCandidates() {
    const bool hasLeft = left.Column != nullptr;
    const bool hasRight = right.Column != nullptr;
    // Gaps that meet or cross would leave no main text between them, so such sides are offered
    // only one at a time.
    if (hasLeft && hasRight && left.GetGapMiddle() < right.GetGapMiddle())
        addCandidate(true, true, CQuality::CombineQualities(left.GetTotalQuality(), 1, right.GetTotalQuality(), 1));
    if (hasLeft)
        addCandidate(true, false, left.GetTotalQuality());
    if (hasRight)
        addCandidate(false, true, right.GetTotalQuality());
    // The list is used from its end. At equal quality the reading with fewer sides sorts first, so
    // the one with both margins is tried before it.
    candidates.QuickSort([](const CCandidate& a, const CCandidate& b) {
        return a.Quality != b.Quality ? a.Quality < b.Quality : a.GetSidesCount() < b.GetSidesCount();
    });
}

void CMarginTextDocumentModelGenerator::addCandidate(bool hasLeft, bool hasRight, CQuality sidesQuality) {
    // The main text is not analysed yet and counts as perfect, which makes this an upper bound.
    // `createInstance` puts the real quality in its place with the same weights.
    candidates.Add({hasLeft, hasRight, sidesQuality,
        CQuality::CombineQualities(sidesQuality, 1, CQuality::BestQuality, MainTextWeight)});
}

Kst::CPtr<CDocumentModelInstance> CMarginTextDocumentModelGenerator::createInstance(const CCandidate& candidate) const {
    Kst::CRect mainRect = GetContext().GetAnalysedAreaRect();
    if (candidate.HasLeft)
        mainRect.Left = left.GetGapMiddle();
    if (candidate.HasRight)
        mainRect.Right = right.GetGapMiddle();
    const Kst::CPtr<Image::IRegion> mainRegion = GetContext().GetAnalysedArea()->Copy();
    mainRegion->IntersectRect(mainRect);
    Kst::Check(!mainRegion->IsEmpty());
    const Kst::CPtr<CDocumentModelInstance> mainInstance = findMainInstance(*mainRegion);
    if (mainInstance == nullptr)
        return nullptr;
    return new CMarginTextDocumentModelInstance(GetContext(), candidate.HasLeft ? left.Column.Ptr() : nullptr,
        candidate.HasRight ? right.Column.Ptr() : nullptr, mainInstance.Ptr(),
        CQuality::CombineQualities(candidate.SidesQuality, 1, mainInstance->GetRawQuality(), MainTextWeight));
}

Kst::CPtr<CDocumentModelInstance> CMarginTextDocumentModelGenerator::findMainInstance(
    const Image::IRegion& region) const {
    // A copy is changed, so the generator's own context keeps its area and its requested models.
    CDocumentModelContext context = GetContext();
    context.SetAnalysedArea(&region);
    context.SetRequestedModels(MainTextModels);
    const Kst::CPtr<CLayoutDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator(context.GetRxycPage());
    generator->EnsurePrepared(context);
    // The first instance that is good enough wins, and the others are not compared. The limit is
    // tested again on the raw quality, as that may differ from the one by which instances are
    // handed out.
    while (const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(MinMainTextQuality)) {
        if (instance->GetRawQuality() >= MinMainTextQuality)
            return instance;
    }
    return nullptr;
}

}
