/*
 * Checks how COrDocumentModelGenerator merges the instances of its children into one sequence. It
 * asks the child that promises the highest quality and stops when no child can reach the weighted
 * quality of the best instance. CTestOrGenerator opens the protected operations, notes in Asked
 * which child was asked, and lets a test step in through Rule. Tests add children first and then
 * call pull(), which prepares the generator and draws until it is empty.
 */
#include "Models/Framework/OrDocumentModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <functional>
#include <gtest/gtest.h>

using namespace Folian;
using Support::CTestGenerator;

namespace {

class CTestOrGenerator : public COrDocumentModelGenerator {
public:
    using COrDocumentModelGenerator::AddWaits;
    using COrDocumentModelGenerator::Exclude;
    using COrDocumentModelGenerator::ExcludeOthers;
    using COrDocumentModelGenerator::InsertInstance;
    using COrDocumentModelGenerator::RemoveWaits;

    std::vector<const CDocumentModelGenerator*> Asked;
    // Does nothing unless a test sets it. It runs each time a child has been asked, so a rule has
    // to bear being applied repeatedly.
    std::function<void(CTestOrGenerator&)> Rule = [](CTestOrGenerator&) {};
    bool KeepsOrder = true;

protected:
    void ApplyRules(CDocumentModelGenerator& child, const CDocumentModelInstance*) override {
        Asked.push_back(&child);
        Rule(*this);
    }
    // Decides between two children of equal priority; false lets them change places.
    bool ShouldKeepOrder(const CDocumentModelGenerator&, const CDocumentModelGenerator&) const override {
        return KeepsOrder;
    }
};

class OrDocumentModelGeneratorTest : public testing::Test {
protected:
    // Kept by the fixture because the context is made from a plain pointer to it.
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<CTestOrGenerator> generator = new CTestOrGenerator;

    CTestGenerator* add(const std::vector<int>& qualities) {
        CTestGenerator* const child = new CTestGenerator(qualities);
        // The generator holds the child from here on; the pointer that is returned serves to set
        // it up and to compare it with Asked.
        generator->AddChild(child);
        return child;
    }
    std::vector<int> pull(unsigned flags = 0) {
        generator->EnsurePrepared(Support::MakeContext(page.Ptr(), 0, flags));
        return Support::PullQualities(*generator);
    }
};

}

using CAsked = std::vector<const CDocumentModelGenerator*>;

TEST_F(OrDocumentModelGeneratorTest, WithoutChildrenThereIsNothing) {
    EXPECT_EQ(pull(), std::vector<int>());
}

// The best instance counts 7/8 of its quality, in the thorough mode 3/4.
TEST_F(OrDocumentModelGeneratorTest, AsksOnlyWhoCanStillWin) {
    // 7/8 of 900 is 787, so a child that promises 550 cannot win and is not even asked.
    add({550});
    CTestGenerator* const best = add({900});
    EXPECT_EQ(pull(), std::vector<int>({900}));
    EXPECT_EQ(generator->Asked, CAsked({best}));
}

TEST_F(OrDocumentModelGeneratorTest, ThresholdIsReachedExactly) {
    // 7/8 of 900 is 787.5 and counts as 787: an instance of 787 is still handed out, one of 786 is
    // not.
    add({900, 786});
    add({787});
    EXPECT_EQ(pull(), std::vector<int>({900, 787}));
}

TEST_F(OrDocumentModelGeneratorTest, ThoroughModeLooksFurther) {
    // 3/4 of 900 is exactly 675, which is still good enough; 674 is not.
    add({900, 675, 674});
    EXPECT_EQ(pull(AF_ThoroughMode), std::vector<int>({900, 675}));
}

TEST_F(OrDocumentModelGeneratorTest, EqualPriorityKeepsTheOrderUnlessTold) {
    const CDocumentModelGenerator* const first = add({800});
    const CDocumentModelGenerator* const second = add({800});
    const CDocumentModelGenerator* const third = add({800});
    generator->KeepsOrder = false;
    pull();
    // The first one moves to the end in one pass; after it has been asked it has no priority.
    EXPECT_EQ(generator->Asked, CAsked({second, third, first}));
}

TEST(OrDocumentModelGenerator, QualitiesNeverFallTowardTheEnd) {
    COrDocumentModelGenerator::CInstances instances;
    const struct {
        // Position is the index at which the instance goes in. The steps share one list, so each
        // builds on the result of the one before. 800 put in front of 500 is lowered to 387. 300
        // at the end lowers both instances in front of it. A second 300 behind the first changes
        // nothing, since equal qualities do not fall.
        int Quality, Position;
        std::vector<int> Qualities;
    } steps[] = {{500, 0, {500}}, {800, 0, {387, 500}}, {300, 2, {53, 145, 300}}, {300, 3, {53, 145, 300, 300}}};
    for (const auto& step : steps) {
        CTestOrGenerator::InsertInstance(
            instances, new Support::CTestInstance(CDocumentModelContext(), step.Quality), step.Position);
        std::vector<int> qualities;
        for (const Kst::CPtr<CDocumentModelInstance>& instance : instances)
            qualities.push_back(instance->GetQuality().GetValue());
        EXPECT_EQ(qualities, step.Qualities);
    }
}

TEST_F(OrDocumentModelGeneratorTest, ExcludedChildrenAreNotAsked) {
    CTestGenerator* const first = add({900, 890});
    add({880});
    CTestGenerator* const third = add({870});
    generator->Rule = [&](CTestOrGenerator& self) {
        // The condition picks the children to exclude. It holds for the first child too, but that
        // one is spared as the one whose others are meant, and gives 890 after 900. The second is
        // never asked for its 880, and the third is let through.
        self.ExcludeOthers(*first, [&](const CDocumentModelGenerator& child) { return &child != third; });
    };
    EXPECT_EQ(pull(), std::vector<int>({900, 890, 870}));
    EXPECT_EQ(generator->Asked, CAsked({first, first, third}));
}

TEST_F(OrDocumentModelGeneratorTest, ChildrenWaitForOthers) {
    CTestGenerator* const first = add({900, 800});
    CTestGenerator* const second = add({850});
    // Matches the first child as well, which is asked all the same: no child waits for itself.
    const auto isAny = [](const CDocumentModelGenerator&) { return true; };
    generator->Rule = [&](CTestOrGenerator& self) { self.AddWaits(*first, isAny); };
    EXPECT_EQ(pull(), std::vector<int>({900, 850, 800}));
    // The first child is asked twice in a row, although the second promises 850 against its 800.
    // The order of the results does not suffer: 800 is held back until 850 has been handed out.
    EXPECT_EQ(generator->Asked, CAsked({first, first, second}));
}

TEST_F(OrDocumentModelGeneratorTest, WaitsEnd) {
    CTestGenerator* const first = add({900, 800});
    CTestGenerator* const second = add({850});
    const auto isAny = [](const CDocumentModelGenerator&) { return true; };
    // Set before anything is asked, so the others wait from the start. The rule lifts this after
    // the first answer, and the children are then asked by quality again: 850 before 800.
    generator->AddWaits(*first, isAny);
    generator->Rule = [&](CTestOrGenerator& self) { self.RemoveWaits(*first, isAny); };
    EXPECT_EQ(pull(), std::vector<int>({900, 850, 800}));
    EXPECT_EQ(generator->Asked, CAsked({first, second, first}));
}

namespace {

class CPreparedGenerator : public COrDocumentModelGenerator {
protected:
    void DoPrepare() override {
        // Adds the child before the base class prepares, so that it is there in time. A generator
        // that skips this step has no children, which is how the test below tells the two apart.
        AddChild(new CTestGenerator({700, 600}));
        COrDocumentModelGenerator::DoPrepare();
    }
};

}

TEST_F(OrDocumentModelGeneratorTest, EqualOnesArePreparedOnce) {
    // Has to exist before the first generator is prepared, as the second finds its equal through
    // these caches.
    const CAnalysisCachesScope cachesScope;
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    std::vector<Kst::CPtr<CPreparedGenerator>> generators;
    for (int i = 0; i < 2; i++) {
        generators.push_back(new CPreparedGenerator);
        generators[i]->EnsurePrepared(context);
        // The first generator has its child; the second is equal to it, takes over its work and
        // skips DoPrepare().
        EXPECT_EQ(generators[i]->GetChildrenCount(), i == 0 ? 1 : 0);
    }
    const auto instance = generators[1]->GetNextInstance(CQuality::WorstQuality);
    ASSERT_NE(instance, nullptr);
    EXPECT_EQ(instance->GetQuality(), 700);
    // Both hand out the same object, although the second was asked first: neither uses up the
    // instances of the other.
    EXPECT_EQ(generators[0]->GetNextInstance(CQuality::WorstQuality), instance);
}
