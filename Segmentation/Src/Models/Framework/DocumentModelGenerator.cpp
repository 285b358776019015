/*
 * Hands out instances one by one under an upper bound that is known beforehand, and lets equal
 * generators share the work. Preparation ties a generator to an entry of the thread's cache; the
 * generator that opened the entry produces, and each one that belongs to it reads the entry's list
 * at its own position, `producedCount`. Bounds are remembered per step of a counter of the thread,
 * which moves on with preparation, production and fetching. Instances can be asked for only after
 * preparation.
 */
#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Framework/DocumentModelGeneratorCache.h"
#include "Models/Framework/RequestedModels.h"
#include "Module/SegmentationHeapScope.h"
#include <AnalysisCallback.h>
#include <cmath>
#include <ExtractedObjects.h>
#include <MemoryManagers.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <typeinfo>

namespace Folian {

namespace {

constexpr int UnknownProgress = -1;

// Counts what generators do in this thread: between two steps no bound changes.
constinit thread_local unsigned currentStep = 1;

bool areEqual(const Image::IRegion* first, const Image::IRegion* second) {
    return first == second || (first != nullptr && second != nullptr && first->Equals(*second));
}

// Reaching the threshold is enough, but the worst quality means that nothing is left, so it fails
// even against a threshold that is itself the worst.
bool isAbove(CQuality bound, CQuality threshold) {
    return bound >= threshold && bound > CQuality::WorstQuality;
}

}

CDocumentModelGenerator::CDocumentModelGenerator() {
}

CDocumentModelGenerator::~CDocumentModelGenerator() = default;

void CDocumentModelGenerator::EnsurePrepared(const CDocumentModelContext& newContext) {
    if (!isPrepared && !isStopped)
        prepare(newContext);
}

void CDocumentModelGenerator::prepare(const CDocumentModelContext& newContext) {
    context = newContext;
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    if (!areaRect.IsEmpty())
        Kst::Check(context.GetPageObjects()->GetExtractedObjects()->GetPageRect().IncludesRect(areaRect));
    Kst::Check(cacheIndex == -1);
    CDocumentModelGeneratorCache* const cache = CDocumentModelGeneratorCache::Get();
    // This search runs before `DoPrepare`, so an `IsEqual` used with shared preparation must not
    // depend on its results. On success `DoPrepare` is skipped and bounds and instances come from
    // the owner.
    if (cache != nullptr && IsPreparationShared())
        cacheIndex = cache->FindEqual(*this);
    if (cacheIndex == -1) {
        DoPrepare();
        // Searched again because `DoPrepare` may have prepared further generators, which add
        // entries of their own.
        if (cache != nullptr)
            cacheIndex = cache->FindEqual(*this);
        if (cache != nullptr && cacheIndex == -1)
            cacheIndex = cache->Add(this);
    }
    isPrepared = true;
    // Until now this generator answered the best quality; bounds that others derived from that in
    // the current step are outdated.
    currentStep++;
}

CQuality CDocumentModelGenerator::GetNextQualityBound() const {
    if (!isPrepared)
        return CQuality::BestQuality;
    if (isExhausted)
        return CQuality::WorstQuality;
    if (knownBoundStep == currentStep)
        return knownBound;
    // An instance already in the list comes with the bound noted at its production, so a generator
    // that reads along sees the same falling bounds as the owner did, however far the owner has
    // got.
    const CProducedInstance* const produced = findNextProducedInstance();
    knownBound = produced != nullptr ? produced->Bound : getProducer().calculateNextQualityBound();
    knownBoundStep = currentStep;
    isExhausted = knownBound <= CQuality::WorstQuality;
    return knownBound;
}

bool CDocumentModelGenerator::IsNextInstanceSure() const {
    if (!isPrepared)
        return false;
    // The noted answer counts here, since the producer's own answer is already about a later
    // instance.
    const CProducedInstance* const produced = findNextProducedInstance();
    return produced != nullptr ? produced->IsSure : getProducer().IsInstanceSure();
}

bool CDocumentModelGenerator::HasNextInstanceAbove(CQuality threshold) const {
    Kst::Check(isPrepared);
    return isAbove(GetNextQualityBound(), threshold);
}

Kst::CPtr<CDocumentModelInstance> CDocumentModelGenerator::GenerateNextInstance(CQuality threshold) {
    Kst::Check(isPrepared);
    CheckCancellation();
    // Kept for the two checks below: neither the raw quality of the new instance nor the next
    // bound may exceed it. With a bound of 900, an instance of 950 is an internal error.
    const CQuality bound = GetNextQualityBound();
    if (!isAbove(bound, threshold))
        return nullptr;

    Kst::CPtr<CDocumentModelInstance> instance = fetchOrGenerateNextInstance();
    Kst::Check(instance == nullptr || instance->GetRawQuality() <= bound);
    Kst::Check(GetNextQualityBound() <= bound);
    return instance;
}

Kst::CPtr<CDocumentModelInstance> CDocumentModelGenerator::GetNextInstance(CQuality threshold) {
    // Attempts without a result are repeated until the bound drops below the threshold. Only the
    // bound is compared, so the instance returned may itself be worse than the threshold.
    while (HasNextInstanceAbove(threshold)) {
        if (Kst::CPtr<CDocumentModelInstance> instance = GenerateNextInstance(threshold))
            return instance;
    }
    return nullptr;
}

int CDocumentModelGenerator::GetPriority() const {
    return PriorityFromQuality(GetNextQualityBound());
}

bool CDocumentModelGenerator::IsEqual(const CDocumentModelGenerator& other) const {
    return HasEqualContext(other) && context.GetRequestedModels() == other.context.GetRequestedModels() &&
        typeid(*this) == typeid(other);
}

bool CDocumentModelGenerator::IsInstanceAcceptable(const CDocumentModelInstance&) const {
    return true;
}

// Four points of quality make one of priority, so close qualities can tie: 1000 and 1001 both give
// 250, 1002 gives 251.
int CDocumentModelGenerator::PriorityFromQuality(CQuality quality) {
    return static_cast<int>(std::round(quality.ToInt() * 256 / 1024.0));
}

unsigned CDocumentModelGenerator::GetRequestedModels(const Scrivo::IPageInfo& pageInfo,
    const IPageAnalysisParams& params, const ITableAnalysisParams* tableAnalysisParams, int pageKind) {
    return ApplyModelSwitches(GetAllowedModels(pageInfo, params, tableAnalysisParams, pageKind));
}

bool CDocumentModelGenerator::IsInstanceSure() const {
    return false;
}

// Recognizer, callback and thread count are not compared: contexts that differ only in these still
// share instances. The regions come last, after the cheaper comparisons.
bool CDocumentModelGenerator::HasEqualContext(const CDocumentModelGenerator& other) const {
    return context.GetPageObjects() == other.context.GetPageObjects() &&
        context.GetTableAnalysisParams() == other.context.GetTableAnalysisParams() &&
        context.GetAnalysisFlags() == other.context.GetAnalysisFlags() &&
        context.GetAnalysedAreaRect() == other.context.GetAnalysedAreaRect() &&
        context.HasOwnPageCuts() == other.context.HasOwnPageCuts() &&
        areEqual(context.GetAnalysedArea(), other.context.GetAnalysedArea());
}

void CDocumentModelGenerator::CheckCancellation() const {
    if (context.GetAnalysisCallback() == nullptr)
        return;
    // The host's code runs under its own memory manager; the switch ends with this function, also
    // when the exception leaves it.
    const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
    if (!context.GetAnalysisCallback()->ShouldContinue(UnknownProgress))
        throw new CAnalysisCancelException;
}

// The generator that produces the instances for this one: itself or the equal one that was prepared first.
CDocumentModelGenerator& CDocumentModelGenerator::getProducer() const {
    CDocumentModelGeneratorCache* const cache = CDocumentModelGeneratorCache::Get();
    if (cacheIndex == -1 || cache == nullptr)
        return const_cast<CDocumentModelGenerator&>(*this);
    CDocumentModelGenerator& owner = cache->GetOwner(cacheIndex);
    Kst::Check(owner.cacheIndex == cacheIndex);
    return owner;
}

// Answers the next instance for this generator, if some equal generator already had it produced; else null.
const CProducedInstance* CDocumentModelGenerator::findNextProducedInstance() const {
    CDocumentModelGeneratorCache* const cache = CDocumentModelGeneratorCache::Get();
    if (cacheIndex == -1 || cache == nullptr)
        return nullptr;
    const Kst::CArray<CProducedInstance>& instances = cache->GetInstances(cacheIndex);
    Kst::Check(producedCount <= instances.Size());
    // With three instances in the list, a count of 2 gives the last one and a count of 3 gives
    // null, which means that a new one has to be produced.
    return producedCount < instances.Size() ? &instances[producedCount] : nullptr;
}

CQuality CDocumentModelGenerator::calculateNextQualityBound() const {
    return isStopped ? CQuality::WorstQuality : DoGetNextInstanceUpperQuality();
}

Kst::CPtr<CDocumentModelInstance> CDocumentModelGenerator::fetchOrGenerateNextInstance() {
    Kst::CPtr<CDocumentModelInstance> instance;
    if (const CProducedInstance* const produced = findNextProducedInstance()) {
        instance = produced->Instance;
    } else {
        CDocumentModelGenerator& producer = getProducer();
        // The owner's `producedCount` stays as it is when another generator makes it produce, so
        // the owner later fetches this instance from the list too.
        instance = producer.produceInstance();
        if (&producer != this)
            return nullptr; // a new instance is in the cache now and taken from there at the next attempt
    }
    if (instance != nullptr) {
        producedCount++;
        currentStep++;
    }
    return instance;
}

Kst::CPtr<CDocumentModelInstance> CDocumentModelGenerator::produceInstance() {
    CProducedInstance produced;
    // Bound and sureness describe the coming instance and must be read before
    // `DoGenerateNextInstance` moves the generator on.
    produced.Bound = calculateNextQualityBound();
    produced.IsSure = IsInstanceSure();
    produced.Instance = DoGenerateNextInstance();
    // The list is looked up only now, because entries added during the production can move it.
    // Attempts without a result are not recorded.
    if (produced.Instance != nullptr && cacheIndex != -1 && CDocumentModelGeneratorCache::Get() != nullptr)
        CDocumentModelGeneratorCache::Get()->GetInstances(cacheIndex).Add(produced);
    // Needed after a fruitless attempt too: otherwise the old bound would still be taken as known
    // and `GetNextInstance` could repeat itself without end.
    currentStep++;
    return produced.Instance;
}

}
