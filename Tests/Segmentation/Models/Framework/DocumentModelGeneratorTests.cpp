/*
 * Checks how generators hand out model instances from best to worst, and how equal generators
 * share them through a cache. A generator must be prepared with a context before it gives
 * anything. It then returns an instance only if that reaches the caller's threshold, and announces
 * a bound on the quality of the next. With a cache in place, each generator keeps its own position
 * in the shared sequence, while the instances are made once.
 */
#include "Models/Framework/DocumentModelGeneratorCache.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/Exceptions.h"
#include <AnalysisCallback.h>
#include <gtest/gtest.h>
#include <thread>

using namespace Folian;
using Support::CTestGenerator;

namespace {

class CCancellingCallback : public IAnalysisCallback {
public:
    explicit CCancellingCallback(int allowedCount) : allowedCount(allowedCount) {}

    bool ShouldContinue(int progress) override {
        EXPECT_EQ(progress, -1);
        // Answers true as often as the count says, then false for good.
        return allowedCount-- > 0;
    }
    void Notify(int, const Kst::CUnicodeString&, Kst::IObject*) override {}

private:
    int allowedCount;
};

// Breaks what it announced.
class CLyingGenerator : public CDocumentModelGenerator {
public:
    CLyingGenerator(int firstBound, int quality, int secondBound)
        : bound(firstBound), quality(quality), secondBound(secondBound) {}

protected:
    void DoPrepare() override {}
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override {
        // The bound changes during generation, so the caller sees firstBound before the instance
        // and secondBound after it.
        bound = secondBound;
        return new Support::CTestInstance(GetContext(), quality);
    }
    CQuality DoGetNextInstanceUpperQuality() const override { return bound; }

private:
    int bound;
    const int quality;
    const int secondBound;
};

// Ties the cache to a scope. Declared first in a test, it is destroyed last, after the generators
// that use it.
struct CCacheScope {
    CCacheScope() { CreateGeneratorCache(); }
    ~CCacheScope() { DestroyGeneratorCache(); }
};

class DocumentModelGeneratorTest : public testing::Test {
protected:
    // Declared before the context, which is made from it; members are initialised in this order.
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());

    Kst::CPtr<CTestGenerator> makeGenerator(const std::vector<int>& qualities) const {
        const Kst::CPtr<CTestGenerator> generator = new CTestGenerator(qualities);
        generator->EnsurePrepared(context);
        return generator;
    }
};

}

TEST_F(DocumentModelGeneratorTest, HandsOutWhatReachesTheThreshold) {
    const Kst::CPtr<CTestGenerator> unprepared = new CTestGenerator({900});
    // Before preparation nothing is known, so the bound is the best possible, but asking for an
    // instance is an error.
    EXPECT_EQ(unprepared->GetNextQualityBound(), CQuality::BestQuality);
    EXPECT_TRUE(Support::IsInternalError([&] { unprepared->GetNextInstance(0); }));

    const Kst::CPtr<CTestGenerator> generator = makeGenerator({900, 700, 500});
    EXPECT_EQ(generator->GetNextInstance(800)->GetQuality(), 900);
    // The next instance has 700, below 800. It is withheld and not lost: the following call with
    // 700 gets it, as equality is enough.
    EXPECT_EQ(generator->GetNextInstance(800), nullptr);
    EXPECT_EQ(generator->GetNextInstance(700)->GetQuality(), 700);
    EXPECT_EQ(generator->GetNextInstance(0)->GetQuality(), 500);
    EXPECT_EQ(generator->GetNextQualityBound(), CQuality::WorstQuality);
    EXPECT_EQ(generator->GetNextInstance(CQuality::WorstQuality), nullptr);
}

TEST(DocumentModelGenerator, PriorityIsRoundedAwayFromZero) {
    // The quality is divided by 4 and halves go away from zero: 513 / 4 = 128.25 gives 128, 2 / 4
    // = 0.5 gives 1, and -0.5 gives -1.
    const int cases[][2] = {{1024, 256}, {513, 128}, {2, 1}, {1, 0}, {-2, -1}};
    for (const auto& [quality, priority] : cases)
        EXPECT_EQ(CDocumentModelGenerator::PriorityFromQuality(quality), priority);
    EXPECT_TRUE(
        Support::IsInternalError([] { CDocumentModelGenerator::PriorityFromQuality(CQuality::UndefinedQuality); }));
}

TEST_F(DocumentModelGeneratorTest, BoundsMustHold) {
    const struct {
        int FirstBound, Quality, SecondBound;
        // An instance may equal its bound but not exceed it, as 801 does after 800. Nor may the
        // bound rise: 801 after 800 is an error although the instance itself, at 700, was fine.
        bool IsError;
    } cases[] = {{800, 800, 800, false}, {800, 801, 0, true}, {800, 700, 801, true}};
    for (const auto& test : cases) {
        const Kst::CPtr<CDocumentModelGenerator> generator =
            new CLyingGenerator(test.FirstBound, test.Quality, test.SecondBound);
        generator->EnsurePrepared(context);
        EXPECT_EQ(Support::IsInternalError([&] { generator->GenerateNextInstance(0); }), test.IsError);
    }
}

TEST_F(DocumentModelGeneratorTest, AreaMustLieOnThePage) {
    // Made by hand, because makeGenerator would already prepare it, and preparation is where the
    // area is checked.
    const Kst::CPtr<CTestGenerator> generator = new CTestGenerator({900});
    context.SetAnalysedArea(CreateRegion({0, 0, 1601, 1200}).Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { generator->EnsurePrepared(context); }));
}

TEST_F(DocumentModelGeneratorTest, HostCancelsBeforeAnyInstance) {
    // One permission covers one instance: preparation uses none of it, and the second request is
    // cancelled. The count of 1 shows that the host is asked before the work is done, not after.
    const Kst::CPtr<IAnalysisCallback> callback = new CCancellingCallback(1);
    context.SetAnalysisCallback(callback.Ptr());
    const Kst::CPtr<CTestGenerator> generator = makeGenerator({900, 800});
    EXPECT_NE(generator->GetNextInstance(0), nullptr);
    EXPECT_NE(Support::Catch<CAnalysisCancelException>([&] { generator->GetNextInstance(0); }), nullptr);
    EXPECT_EQ(generator->GeneratedCount, 1);
}

TEST_F(DocumentModelGeneratorTest, EqualGeneratorsShareTheirInstances) {
    const CCacheScope cache;
    // Prepared first, this one does the generating for both, even when the reader is the first to
    // ask. The third generator has other qualities and therefore shares nothing.
    const Kst::CPtr<CTestGenerator> owner = makeGenerator({900, 800});
    const Kst::CPtr<CTestGenerator> reader = makeGenerator({900, 800});
    const Kst::CPtr<CTestGenerator> other = makeGenerator({900});

    const Kst::CPtr<CDocumentModelInstance> first = reader->GetNextInstance(0);
    EXPECT_EQ(reader->GetNextQualityBound(), 800);
    EXPECT_EQ(owner->GetNextQualityBound(), 900); // of the instance that it has not handed out yet
    EXPECT_EQ(owner->GetNextInstance(0), first);
    const Kst::CPtr<CDocumentModelInstance> second = owner->GetNextInstance(0);
    EXPECT_EQ(reader->GetNextInstance(0), second);
    EXPECT_EQ(reader->GetNextInstance(0), nullptr);
    EXPECT_NE(other->GetNextInstance(0), first);
    EXPECT_EQ(owner->GeneratedCount, 2);
    EXPECT_EQ(reader->GeneratedCount, 0);
}

TEST_F(DocumentModelGeneratorTest, FlagIsThatOfTheNextInstance) {
    const CCacheScope cache;
    const Kst::CPtr<CTestGenerator> owner = makeGenerator({900, 800});
    const Kst::CPtr<CTestGenerator> reader = makeGenerator({900, 800});
    // The flag is stored with the instance generated here. Resetting it afterwards affects what
    // the owner reports next, but the reader still has the first instance ahead and must see true
    // until it has taken it.
    owner->IsSure = true;
    owner->GetNextInstance(0);
    owner->IsSure = false;
    EXPECT_FALSE(owner->IsNextInstanceSure());
    EXPECT_TRUE(reader->IsNextInstanceSure());
    reader->GetNextInstance(0);
    EXPECT_FALSE(reader->IsNextInstanceSure());
}

TEST(DocumentModelGeneratorCache, IsThereOnce) {
    EXPECT_TRUE(Support::IsInternalError([] { DestroyGeneratorCache(); }));
    const CCacheScope cache;
    EXPECT_TRUE(Support::IsInternalError([] { CreateGeneratorCache(); }));
    // A cache belongs to its thread: a second one can be made here while that of the test exists.
    // An exception that escaped from the thread would end the program, so a plain join is check
    // enough.
    std::thread([] { const CCacheScope cacheOfAnotherAnalysis; }).join();
}
