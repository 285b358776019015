/*
 * Checks how votes between pairs become penalties for a list of instances, and how instances of a
 * given type are found inside others. CalculatePenalties is tested with plain functions of two
 * qualities, so order, sums and number of questions can be followed by hand. The search tests nest
 * instances in wrappers: FindModelInstance follows the inner instance of a wrapper, while
 * CollectModelInstances goes through all wrapped parts.
 */
#include "Models/Comparison/InstancesComparators.h"
#include "Models/Framework/ModelInstances.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

using CInstances = Kst::CArray<Kst::CPtr<CDocumentModelInstance>>;

// The instances live as long as the returned array, which must be kept while raw pointers to them
// are in use.
CInstances makeInstances(const std::vector<int>& qualities) {
    CInstances instances;
    for (const int quality : qualities)
        instances.Add(new Support::CTestInstance(CDocumentModelContext(), quality));
    return instances;
}

}

TEST(Comparators, SumOfThePreferencesDownTheOrder) {
    // A positive answer favours the first argument. Penalties add up from the best instance down:
    // with 30 for the lower quality the order is 700, 800, 900, and the penalties are 0, 30 and
    // 60. Two questions are enough for three instances already in order, three are needed to
    // reverse them. The function that always answers 5 shows that the later instance is asked
    // about first: it moves ahead, and the earlier one gets the 5.
    const struct {
        std::vector<int> Qualities;
        int (*Function)(int, int);
        std::vector<int> Penalties;
        int CallsCount;
    } cases[] = {
        {{900}, [](int, int) { return 5; }, {0}, 0}, {{900, 800, 700}, [](int, int) { return 0; }, {0, 0, 0}, 2},
        {{900, 800, 700}, [](int a, int b) { return a < b ? 30 : -30; }, {60, 30, 0}, 3},
        {{900, 800, 700}, [](int a, int b) { return a - b; }, {0, 100, 200}, 2},
        {{900, 800, 700}, [](int a, int b) { return (b - a) * 10; }, {200, 100, 0}, 3},
        {{900, 800}, [](int, int) { return 5; }, {5, 0}, 1}, // the first question decides
    };
    for (const auto& test : cases) {
        int callsCount = 0;
        const Kst::CArray<int> penalties =
            CalculatePenalties(static_cast<int>(test.Qualities.size()), [&](int first, int second) {
                callsCount++;
                // Keeps answers within the range of a vote. A difference of 100 times 10 would be
                // 1000, yet one step costs 100.
                return std::clamp(test.Function(test.Qualities[first], test.Qualities[second]), -MaxVote, MaxVote);
            });
        EXPECT_EQ(std::vector<int>(penalties.begin(), penalties.end()), test.Penalties);
        EXPECT_EQ(callsCount, test.CallsCount);
    }
}

TEST(DocumentModelInstancesPair, NeedsBoth) {
    const CInstances instances = makeInstances({1});
    // The object is built inside the lambda so that the error raised by a missing side is caught
    // by the helper; each side is tried in turn.
    EXPECT_TRUE(Support::IsInternalError([&] { CDocumentModelInstancesPair(instances[0].Ptr(), nullptr); }));
    EXPECT_TRUE(Support::IsInternalError([&] { CDocumentModelInstancesPair(nullptr, instances[0].Ptr()); }));
}

namespace {

// Adds nothing but a type of its own, which a search can tell from a plain test instance. It is
// still a CTestInstance as well.
class CSpecialInstance : public Support::CTestInstance {
public:
    using CTestInstance::CTestInstance;
};

// The wrapped part is registered in both cases, but Inner is set only for a transparent wrapper.
// That makes it possible to test that a search stops at an opaque one although the part is there.
template <class T> Kst::CPtr<T> makeWrapper(const CDocumentModelInstance* inner, bool isTransparent) {
    const Kst::CPtr<T> wrapper = new T(CDocumentModelContext(), 1);
    wrapper->Wrapped.Add(inner);
    wrapper->Inner = isTransparent ? inner : nullptr;
    return wrapper;
}

}

TEST(ModelInstances, LooksThroughWrappersOnly) {
    const Kst::CPtr<CSpecialInstance> special = new CSpecialInstance(CDocumentModelContext(), 1);
    const auto wrapper = makeWrapper<Support::CTestInstance>(special.Ptr(), true);
    const auto outer = makeWrapper<Support::CTestInstance>(wrapper.Ptr(), true);
    const auto opaque = makeWrapper<Support::CTestInstance>(special.Ptr(), false);
    EXPECT_EQ(FindModelInstance<CSpecialInstance>(outer.Ptr()), special.Ptr());
    // The outer wrapper already has the wanted type, so the search ends there and does not go on
    // to the wrapper within it.
    EXPECT_EQ(FindModelInstance<Support::CTestInstance>(outer.Ptr()), outer.Ptr());
    EXPECT_EQ(FindModelInstance<CSpecialInstance>(opaque.Ptr()), nullptr);
    EXPECT_EQ(FindModelInstance<CSpecialInstance>(nullptr), nullptr);
}

TEST(ModelInstances, CollectsFromAllParts) {
    const Kst::CPtr<CSpecialInstance> first = new CSpecialInstance(CDocumentModelContext(), 1);
    const Kst::CPtr<CSpecialInstance> second = new CSpecialInstance(CDocumentModelContext(), 1);
    const auto wrapper = makeWrapper<CSpecialInstance>(first.Ptr(), false);
    const auto page = makeWrapper<Support::CTestInstance>(wrapper.Ptr(), false);
    page->Wrapped.Add(second.Ptr());
    Kst::CArray<const CSpecialInstance*> found;
    CollectModelInstances(*page, found);
    // The order is part of the check: a match comes before the matches inside it, and parts follow
    // in the order they were added. A match does not end the search below it, and none of the
    // wrappers here has Inner set.
    EXPECT_EQ(std::vector<const CSpecialInstance*>(found.begin(), found.end()),
        std::vector<const CSpecialInstance*>({wrapper.Ptr(), first.Ptr(), second.Ptr()}));
}
