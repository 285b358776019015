#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include <Array.h>

namespace Folian {

// Lets several generators compete. First it collects instances, always asking the child whose next instance can still be
// the best, until no child can beat what is there; then it puts them in order and hands them out from the end of the
// list.
//
// A child can be excluded from the competition, or wait for another one. Derived classes decide about this and about the
// order.
class COrDocumentModelGenerator : public CDocumentModelGenerator {
public:
    using CInstances = Kst::CArray<Kst::CPtr<CDocumentModelInstance>>;

    COrDocumentModelGenerator() = default;

    void AddChild(CDocumentModelGenerator* generator);
    int GetChildrenCount() const { return children.Size(); }
    CDocumentModelGenerator& GetChild(int index) const { return *children[index].Generator; }

    // Looks at the instances that were collected and not handed out yet.
    CQuality GetMaxInstanceQuality() const;

protected:
    // Puts the instances of `source` into `target`, the best one last, by means of `InsertInstance`.
    virtual void InsertInstances(const CInstances& source, CInstances& target) const;
    // What the next instance must reach to be worth the work.
    virtual CQuality GetThreshold() const;
    // Whether of two children of equal priority the one that was added earlier is asked first.
    virtual bool ShouldKeepOrder(const CDocumentModelGenerator& earlier, const CDocumentModelGenerator& later) const;
    // Called after every attempt of a child. The instance may be null.
    virtual void ApplyRules(CDocumentModelGenerator& child, const CDocumentModelInstance* instance);

    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsPreparationShared() const override { return true; }

    void Exclude(const CDocumentModelGenerator& generator);
    // Excludes the other children that the rule applies to, and all that are added later.
    template <class TRule> void ExcludeOthers(const CDocumentModelGenerator& generator, const TRule& appliesTo) {
        areNewChildrenExcluded = true;
        forEachOther(generator, appliesTo, [](CChild& child) { child.IsExcluded = true; });
    }
    void ExcludeOthers(const CDocumentModelGenerator& generator) { ExcludeOthers(generator, isAny); }
    // The other children that the rule applies to are not asked while this one can produce something good enough.
    template <class TRule> void AddWaits(const CDocumentModelGenerator& generator, const TRule& appliesTo) {
        forEachOther(generator, appliesTo, [&generator](CChild& child) {
            if (child.AwaitedGenerators.Find(&generator) == -1)
                child.AwaitedGenerators.Add(&generator);
        });
    }
    template <class TRule> void RemoveWaits(const CDocumentModelGenerator& generator, const TRule& appliesTo) {
        forEachOther(generator, appliesTo, [&generator](CChild& child) {
            const int index = child.AwaitedGenerators.Find(&generator);
            if (index != -1)
                child.AwaitedGenerators.DeleteAt(index);
        });
    }

    // Lowers the quality of instances so that none exceeds the one behind it.
    static void InsertInstance(CInstances& target, const Kst::CPtr<CDocumentModelInstance>& instance, int position);

private:
    enum TState { S_Collecting, S_Collected, S_HandingOut };

    struct CChild {
        Kst::CPtr<CDocumentModelGenerator> Generator;
        int Position = 0; // in the order in which the children were added
        int Priority = 0; // as it was when the children were sorted
        bool IsExcluded = false;
        Kst::CArray<const CDocumentModelGenerator*> AwaitedGenerators;
    };

    CInstances instances;
    TState state = S_Collecting;
    Kst::CArray<CChild> children;
    bool areNewChildrenExcluded = false;

    static constexpr auto isAny = [](const CDocumentModelGenerator&) { return true; };

    template <class TRule, class TAction>
    void forEachOther(const CDocumentModelGenerator& generator, const TRule& appliesTo, const TAction& action) {
        for (CChild& child : children) {
            if (child.Generator != &generator && appliesTo(*child.Generator))
                action(child);
        }
    }

    void collectInstance();
    void sortChildren();
    void orderInstances();
    bool canProduceAbove(const CChild& child, CQuality threshold) const;
    bool canAnyChildProduceAbove(CQuality threshold) const;
    bool isExcluded(const CDocumentModelGenerator& generator) const;
};

}
