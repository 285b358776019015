// While instances are collected, each call asks one child for one instance: the first in the order of priority that can
// still beat the best one so far. Such a call answers null, so that whoever asks may turn to others in between. When no
// child can beat the best instance any more, all are put in order and handed out. Children that promise less than what is
// there are never asked, which saves the most expensive models.

#include "Models/Framework/OrDocumentModelGenerator.h"

namespace Folian {

namespace {

// An instance that exceeds the next better one ends a little below it.
constexpr int LoweringFactor = 1016;

}

void COrDocumentModelGenerator::AddChild(CDocumentModelGenerator* generator) {
    Kst::Check(generator != nullptr);
    CChild child;
    child.Generator = generator;
    child.Position = children.Size();
    child.IsExcluded = areNewChildrenExcluded;
    children.Add(child);
}

void COrDocumentModelGenerator::Exclude(const CDocumentModelGenerator& generator) {
    for (CChild& child : children) {
        if (child.Generator == &generator)
            child.IsExcluded = true;
    }
}

void COrDocumentModelGenerator::DoPrepare() {
    for (const CChild& child : children)
        child.Generator->EnsurePrepared(GetContext());
    state = S_Collecting;
}

Kst::CPtr<CDocumentModelInstance> COrDocumentModelGenerator::DoGenerateNextInstance() {
    if (state == S_Collecting)
        collectInstance();
    if (state == S_Collecting)
        return nullptr;
    if (state == S_Collected)
        orderInstances();

    if (instances.IsEmpty()) {
        SetStopped();
        return nullptr;
    }
    const Kst::CPtr<CDocumentModelInstance> best = instances.Last();
    instances.DeleteLast();
    return best;
}

// Answers the bound of the best child. Children count also after all instances were collected, so that the bound never
// lies below what is handed out.
CQuality COrDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    CQuality bound = GetMaxInstanceQuality();
    for (const CChild& child : children) {
        if (bound >= CQuality::BestQuality)
            break;
        bound = std::max(bound, child.Generator->GetNextQualityBound());
    }
    return bound;
}

CQuality COrDocumentModelGenerator::GetMaxInstanceQuality() const {
    CQuality best = CQuality::WorstQuality;
    for (const Kst::CPtr<CDocumentModelInstance>& instance : instances)
        best = std::max(best, instance->GetRawQuality());
    return best;
}

CQuality COrDocumentModelGenerator::GetThreshold() const {
    const bool isThoroughMode = GetContext().HasAnalysisFlag(AF_ThoroughMode);
    CQuality threshold = CQuality::WorstQuality;
    for (const Kst::CPtr<CDocumentModelInstance>& instance : instances)
        threshold = std::max(threshold, instance->GetWeightedQuality(isThoroughMode));
    return threshold;
}

bool COrDocumentModelGenerator::ShouldKeepOrder(const CDocumentModelGenerator&, const CDocumentModelGenerator&) const {
    return true;
}

void COrDocumentModelGenerator::ApplyRules(CDocumentModelGenerator&, const CDocumentModelInstance*) {
}

void COrDocumentModelGenerator::collectInstance() {
    const CQuality threshold = GetThreshold();
    if (!canAnyChildProduceAbove(threshold)) {
        state = S_Collected;
        return;
    }

    sortChildren();
    int index = 0;
    while (!canProduceAbove(children[index], threshold))
        index++;
    const Kst::CPtr<CDocumentModelGenerator> child = children[index].Generator;
    const Kst::CPtr<CDocumentModelInstance> instance = child->GenerateNextInstance(threshold);
    ApplyRules(*child, instance.Ptr());
    if (instance != nullptr)
        instances.Add(instance);

    if (!canAnyChildProduceAbove(GetThreshold()))
        state = S_Collected;
}

void COrDocumentModelGenerator::sortChildren() {
    for (CChild& child : children)
        child.Priority = child.Generator->GetPriority();
    children.QuickSort([](const CChild& a, const CChild& b) {
        return a.Priority != b.Priority ? a.Priority > b.Priority : a.Position < b.Position;
    });
    for (int i = 1; i < children.Size(); i++) {
        CChild& earlier = children[i - 1];
        CChild& later = children[i];
        if (earlier.Priority == later.Priority && !ShouldKeepOrder(*earlier.Generator, *later.Generator))
            std::swap(earlier, later);
    }
}

bool COrDocumentModelGenerator::canAnyChildProduceAbove(CQuality threshold) const {
    for (const CChild& child : children) {
        if (canProduceAbove(child, threshold))
            return true;
    }
    return false;
}

bool COrDocumentModelGenerator::canProduceAbove(const CChild& child, CQuality threshold) const {
    if (child.IsExcluded)
        return false;
    if (!child.Generator->IsPrepared())
        return true;
    if (!child.Generator->HasNextInstanceAbove(threshold))
        return false;
    for (const CDocumentModelGenerator* awaited : child.AwaitedGenerators) {
        if (!isExcluded(*awaited) && awaited->HasNextInstanceAbove(threshold))
            return false;
    }
    return true;
}

bool COrDocumentModelGenerator::isExcluded(const CDocumentModelGenerator& generator) const {
    for (const CChild& child : children) {
        if (child.Generator == &generator)
            return child.IsExcluded;
    }
    return false;
}

void COrDocumentModelGenerator::orderInstances() {
    CInstances ordered;
    InsertInstances(instances, ordered);
    instances = std::move(ordered);
    state = S_HandingOut;
}

void COrDocumentModelGenerator::InsertInstances(const CInstances& source, CInstances& target) const {
    for (const Kst::CPtr<CDocumentModelInstance>& instance : source) {
        int position = 0;
        while (position < target.Size() && target[position]->GetQuality() <= instance->GetQuality())
            position++;
        InsertInstance(target, instance, position);
    }
}

void COrDocumentModelGenerator::InsertInstance(
    CInstances& target, const Kst::CPtr<CDocumentModelInstance>& instance, int position) {
    target.InsertAt(instance, position);
    for (int i = target.Size() - 2; i >= 0; i--) {
        const CQuality limit = target[i + 1]->GetQuality();
        if (limit < target[i]->GetQuality())
            target[i]->MultiplyQuality(CQuality::Multiply(limit.GetValue(), LoweringFactor));
    }
}

}
