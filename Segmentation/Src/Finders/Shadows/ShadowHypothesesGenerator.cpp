/*
 * Runs the shadow search many times over one page area under different assumptions and collects
 * the outcomes as hypotheses. Generate scores the inverted zones, goes through the score levels,
 * then through the combinations of removable objects, and adds two special searches at the end.
 * Level and removal searches first consult the hypotheses gathered so far, so the order of the
 * steps decides which searches are spared. All paths meet in createHypothesis, which runs the
 * finder and bundles the context, its result and the removed objects.
 */
#include "Finders/Shadows/ShadowHypothesesGenerator.h"

#include "Finders/Shadows/ShadowFinder.h"
#include "Finders/Shadows/ShadowObjectsScorer.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CQuality DefaultLevel = 922;
// One bit for each removable group, up to and including RO_NoiseSeparators. That flag has to stay
// the highest one, since Generate counts up to this mask and would not reach a combination with a
// higher bit.
constexpr unsigned AllRemovedObjects = 2 * RO_NoiseSeparators - 1;

const CSRect& getRect(const CShadowPunchHypothesis& punchHole) {
    return punchHole.Rect;
}
const CSRect& getRect(const CRectangularArea& area) {
    return area.GetRect();
}

bool haveSameElements(const Kst::CHashTable<const CInvertedZone*>& a, const Kst::CHashTable<const CInvertedZone*>& b) {
    return a == b;
}
template <class T> bool includesAll(const Kst::CArray<T>& objects, const Kst::CArray<T>& others) {
    return std::ranges::all_of(others, [&](const T& object) { return objects.Find(object) != -1; });
}
// Order and duplicates do not matter: {a, b} equals {b, a, a}.
template <class T> bool haveSameElements(const Kst::CArray<T>& a, const Kst::CArray<T>& b) {
    return includesAll(a, b) && includesAll(b, a);
}

// Are the objects removed already, or do they all lie away from the document that was found?
template <class TObjects>
bool isRemovedOrAway(const TObjects& objects, const TObjects& removedObjects, const CSRect& document) {
    if (haveSameElements(objects, removedObjects))
        return true;
    for (const auto* const object : objects) {
        if (getRect(*object).Intersects(document))
            return false;
    }
    return true;
}
bool isRemovedOrAway(const CShadowDocumentBorderHypothesis* border,
    const CShadowDocumentBorderHypothesis* removedBorder, const CSRect& document) {
    // Two nulls are equal, so a border that is absent on both sides does not force a new search.
    return border == removedBorder || (border != nullptr && !border->Rect.Intersects(document));
}
bool isRemovedOrAway(
    const CAnotherPageTextKernel* kernel, const CAnotherPageTextKernel* removedKernel, const CSRect& document) {
    // The kernel counts as away by its horizontal position alone, so one above or below the
    // document still matters if they share columns.
    return kernel == removedKernel || (kernel != nullptr && !OverlapHorizontally(kernel->Rect, document));
}

// Would a search without these objects only find the document of the hypothesis again?
bool isSuperfluous(const CShadowRemovedObjects& objects, const CShadowHypothesis& hypothesis) {
    const CShadowRemovedObjects& removed = *hypothesis.RemovedObjects;
    // The union covers both the rectangle and the region of the result, so an object has to lie
    // clear of both.
    const CSRect document =
        UniteRects(hypothesis.FinderResult->Rect, CSRect(hypothesis.FinderResult->Region->GetBoundingRect()));
    return isRemovedOrAway(objects.AnotherPageTextKernel, removed.AnotherPageTextKernel, document) &&
        isRemovedOrAway(objects.LeftBorder, removed.LeftBorder, document) &&
        isRemovedOrAway(objects.RightBorder, removed.RightBorder, document) &&
        isRemovedOrAway(objects.TopBorder, removed.TopBorder, document) &&
        isRemovedOrAway(objects.BottomBorder, removed.BottomBorder, document) &&
        isRemovedOrAway(objects.NoiseInvertedZones, removed.NoiseInvertedZones, document) &&
        isRemovedOrAway(objects.PunchHoles, removed.PunchHoles, document) &&
        isRemovedOrAway(objects.HandwrittenTexts, removed.HandwrittenTexts, document) &&
        isRemovedOrAway(objects.NoiseSeparators, removed.NoiseSeparators, document);
}

}

// The area, page and context objects are held by reference and must outlive the generator.
// areaObjects is declared before contextCreator and therefore exists, still empty, when it is
// passed on; the body fills it afterwards. This order of the members has to stay.
CShadowHypothesesGenerator::CShadowHypothesesGenerator(const Image::IRegion& analysedArea, bool isCentredOnArea,
    const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects)
    : analysedArea(analysedArea),
      pageObjects(pageObjects),
      contextObjects(contextObjects),
      contextCreator(analysedArea, pageObjects, isCentredOnArea, contextObjects, areaObjects) {
    const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    // Page numbers that were read as a line up the page must not get lost either.
    CollectWordFragmentsInRegion(extractedObjects, analysedArea, true, areaObjects.Words);
    CollectBlackSeparatorsInRegion(extractedObjects, analysedArea, areaObjects.BlackSeparators);
    CollectDottedSeparatorsInRegion(extractedObjects, analysedArea, areaObjects.DottedSeparators);
    Kst::CArray<CInvertedZone*> zones;
    CollectInvertedZonesInRegion(extractedObjects, analysedArea, zones);
    for (CInvertedZone* const zone : zones) {
        if (!contextObjects.NoiseInvertedZones.Has(zone))
            areaObjects.InvertedZones.Add(zone);
    }
}

void CShadowHypothesesGenerator::Generate(CHypotheses& hypotheses) const {
    // Without a text kernel area nothing is appended, not even by the special searches at the end.
    if (contextObjects.TextKernel->Rect.IsEmpty())
        return;
    const TLanguageKind languageKind = pageObjects.GetPageInfo()->GetLanguageKind();
    CShadowObjectScores scores;
    CShadowObjectsScorer(*pageObjects.GetExtractedObjects(), languageKind, contextObjects)
        .ScoreObjects(areaObjects.InvertedZones, scores);

    const int levelsCount = HasIntricateLetters(languageKind) ? 4 : 16;
    Kst::CArray<CSRect> knownAreas; // of a level that a hypothesis holds for
    // Both ends are included: 4 steps give the levels 1024, 768, 512, 256 and 0, and 16 steps give
    // 17 levels. The walk goes downwards, and knownAreas carries over from one level to the next.
    for (int i = levelsCount; i >= 0; i--)
        tryLevel(scores, i * 1024 / levelsCount, knownAreas, hypotheses);
    const unsigned presentObjects = getPresentObjects();
    Kst::CHashTable<unsigned> triedFlags; // without those of objects that the page has not
    for (unsigned flags = 1; flags <= AllRemovedObjects; flags++) {
        // Combinations that differ merely in absent groups ask for the same search, so the masked
        // flags tell them apart. With two of the nine groups present, four masks remain, one of
        // them 0, which removes nothing. The unmasked flags can be passed on because absent groups
        // are copied as nulls or empty lists.
        if (triedFlags.Add(flags & presentObjects))
            tryRemoving(flags, scores, hypotheses);
    }

    const auto addHypothesis = [&](Kst::CPtrOwner<CShadowSearchContext> context) {
        // There may be no such context, and createHypothesis would dereference the null.
        if (context == nullptr)
            return;
        Kst::CPtrOwner<CShadowHypothesis> hypothesis = createHypothesis(std::move(context), createRemovedObjects(0));
        if (hypothesis != nullptr)
            hypotheses.Add(hypothesis.Detach());
    };
    addHypothesis(contextCreator.CreateKernelSearchContext(scores, DefaultLevel));
    addHypothesis(contextCreator.CreateNoiseSeparatorsSearchContext());
}

// Has to name the same groups as createRemovedObjects and isSuperfluous. A group missing here
// would be masked out in Generate, and combinations that differ by it would be skipped as already
// tried.
unsigned CShadowHypothesesGenerator::getPresentObjects() const {
    unsigned flags = 0;
    const auto addWhen = [&](bool isPresent, TShadowRemovedObjectsFlags flag) {
        if (isPresent)
            flags |= flag;
    };
    addWhen(contextObjects.LeftBorder != nullptr, RO_LeftBorder);
    addWhen(contextObjects.RightBorder != nullptr, RO_RightBorder);
    addWhen(contextObjects.TopBorder != nullptr, RO_TopBorder);
    addWhen(contextObjects.BottomBorder != nullptr, RO_BottomBorder);
    addWhen(contextObjects.AnotherPageTextKernel != nullptr, RO_AnotherPageTextKernel);
    addWhen(!contextObjects.NoiseInvertedZones.IsEmpty(), RO_NoiseInvertedZones);
    addWhen(!contextObjects.PunchHoles.IsEmpty(), RO_PunchHoles);
    addWhen(!contextObjects.HandwrittenTexts.IsEmpty(), RO_HandwrittenTexts);
    addWhen(!contextObjects.NoiseSeparators.IsEmpty(), RO_NoiseSeparators);
    return flags;
}

void CShadowHypothesesGenerator::tryLevel(
    const CShadowObjectScores& scores, CQuality level, Kst::CArray<CSRect>& knownAreas, CHypotheses& hypotheses) const {
    Kst::CArray<CSRect> innerAreas = contextCreator.GetInnerAreas(scores, level);
    // knownAreas starts out empty, so without the emptiness test a level with no inner areas would
    // match it before a hypothesis exists.
    if (!innerAreas.IsEmpty() && std::ranges::equal(innerAreas, knownAreas))
        return;
    const Kst::CPtr<Image::IRegion> innerRegion = CreateRegionFromRects(innerAreas);
    for (const CShadowHypothesis* const hypothesis : hypotheses) {
        // A document that already encloses all inner areas of this level answers it too.
        // Remembering the areas spares the next level with the same ones the region test.
        if (hypothesis->FinderResult->Region->ContainsRegion(*innerRegion)) {
            knownAreas = std::move(innerAreas);
            return;
        }
    }
    Kst::CPtrOwner<CShadowRemovedObjects> nothing = createRemovedObjects(0);
    // The context is created in a statement of its own because `nothing` is read here and moved
    // from in the next call.
    Kst::CPtrOwner<CShadowSearchContext> context = contextCreator.CreateSearchContext(scores, level, *nothing);
    Kst::CPtrOwner<CShadowHypothesis> hypothesis = createHypothesis(std::move(context), std::move(nothing));
    if (hypothesis != nullptr)
        hypotheses.Add(hypothesis.Detach());
}

void CShadowHypothesesGenerator::tryRemoving(
    unsigned flags, const CShadowObjectScores& scores, CHypotheses& hypotheses) const {
    Kst::CPtrOwner<CShadowRemovedObjects> removedObjects = createRemovedObjects(flags);
    for (const CShadowHypothesis* const hypothesis : hypotheses) {
        if (isSuperfluous(*removedObjects, *hypothesis))
            return;
    }
    Kst::CPtrOwner<CShadowSearchContext> context =
        contextCreator.CreateSearchContext(scores, DefaultLevel, *removedObjects);
    Kst::CPtrOwner<CShadowHypothesis> hypothesis = createHypothesis(std::move(context), std::move(removedObjects));
    if (hypothesis != nullptr)
        hypotheses.Add(hypothesis.Detach());
}

bool CShadowHypothesesGenerator::CreateBaseHypothesis(Kst::CPtrOwner<CShadowHypothesis>& hypothesis) const {
    Kst::CPtrOwner<CShadowHypothesis> baseHypothesis =
        createHypothesis(contextCreator.CreateBaseSearchContext(), createRemovedObjects(0));
    if (baseHypothesis == nullptr)
        return false;
    hypothesis = std::move(baseHypothesis);
    return true;
}

// Takes over both arguments; they are destroyed when the search fails. The context must not be
// null, and the removed objects must be given even if nothing is removed, since isSuperfluous
// dereferences them later.
Kst::CPtrOwner<CShadowHypothesis> CShadowHypothesesGenerator::createHypothesis(
    Kst::CPtrOwner<CShadowSearchContext> context, Kst::CPtrOwner<CShadowRemovedObjects> removedObjects) const {
    Kst::CPtrOwner<CShadowFinderResult> result = CShadowFinder(analysedArea, pageObjects).Find(*context);
    if (result == nullptr)
        return {};
    Kst::CPtrOwner<CShadowHypothesis> hypothesis(new CShadowHypothesis);
    hypothesis->SearchContext = std::move(context);
    hypothesis->FinderResult = std::move(result);
    hypothesis->RemovedObjects = std::move(removedObjects);
    return hypothesis;
}

// Picks the flagged groups out of the context objects. Borders, punch holes and texts are pointed
// to rather than copied, so isSuperfluous can compare them by address, and the context objects
// have to outlive the result.
Kst::CPtrOwner<CShadowRemovedObjects> CShadowHypothesesGenerator::createRemovedObjects(unsigned flags) const {
    Kst::CPtrOwner<CShadowRemovedObjects> objects(new CShadowRemovedObjects);
    if (flags & RO_LeftBorder)
        objects->LeftBorder = contextObjects.LeftBorder.Ptr();
    if (flags & RO_RightBorder)
        objects->RightBorder = contextObjects.RightBorder.Ptr();
    if (flags & RO_TopBorder)
        objects->TopBorder = contextObjects.TopBorder.Ptr();
    if (flags & RO_BottomBorder)
        objects->BottomBorder = contextObjects.BottomBorder.Ptr();
    if (flags & RO_AnotherPageTextKernel)
        objects->AnotherPageTextKernel = contextObjects.AnotherPageTextKernel.Ptr();
    if (flags & RO_NoiseInvertedZones)
        objects->NoiseInvertedZones = contextObjects.NoiseInvertedZones;
    if (flags & RO_PunchHoles) {
        for (const CShadowPunchHypothesis* const punchHole : contextObjects.PunchHoles)
            objects->PunchHoles.Add(punchHole);
    }
    if (flags & RO_HandwrittenTexts) {
        const Kst::CList<CHandwrittenText>& texts = contextObjects.HandwrittenTexts;
        for (const CHandwrittenText* text = texts.GetFirst(); text != nullptr; text = texts.GetNext(text))
            objects->HandwrittenTexts.Add(text);
    }
    if (flags & RO_NoiseSeparators)
        objects->NoiseSeparators = contextObjects.NoiseSeparators;
    return objects;
}

}
