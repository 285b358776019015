/*
 * Tests how segmentation objects and their sessions are made, shared and dropped, and how their
 * parameters are checked and completed. The fixture builds a page, a recognizer and default
 * parameters, and holds the segmentation object for the whole test, so that further requests get
 * that same object. Tests of the object's birth and end use plain TEST, because there no fixture
 * may keep it alive. Several tests change the fixture's parameters step by step, so the order of
 * their lines matters.
 */
#include "Session/Segmentation.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <InstanceCounter.h>
#include <ObjectFactory.h>
#include <PageRecognizer.h>
#include <Setup.h>
#include <thread>
#include <vector>

using namespace Folian;

namespace {

CInstanceCounter counter;

class SegmentationTest : public testing::Test {
protected:
    // Members are initialized in the order of declaration: the recognizer needs the page, and both
    // sets of parameters need the segmentation object.
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<IPageRecognizer> recognizer = createRecognizer();
    const Kst::CPtr<ISegmentation> segmentation = Kst::CreateObject<ISegmentation>(u"Folian.Segmentation");
    const Kst::CPtr<IPageAnalysisParams> pageParams = segmentation->CreatePageAnalysisParams();
    const Kst::CPtr<ITableAnalysisParams> tableParams = segmentation->CreateTableAnalysisParams();

    Kst::CPtr<IPageRecognizer> createRecognizer() const {
        return Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    }
    // Hands over fresh clones each time, so two calls can share a session only if parameters are
    // compared by content, not by address. Later changes to the fixture's parameters do not reach
    // the clones.
    Kst::CPtr<ISegmentationSession> createSession() const {
        return segmentation->CreateSegmentationSession(
            page.Ptr(), recognizer.Ptr(), pageParams->Clone().Ptr(), tableParams->Clone().Ptr());
    }
    // Returns "interface::method index" of the argument that was refused, or an empty string if
    // the call went through. The index counts from 0: page, recognizer, page parameters, table
    // parameters. The arguments hide the fixture members of the same names, so that a test can
    // pass null; the parameters are the fixture's own, as the test has left them.
    Kst::CUnicodeString getBadArgument(Scrivo::IPageObjects* page, IPageRecognizer* recognizer) const {
        const auto error = Support::Catch<Kst::CCheckException>(
            [&] { segmentation->CreateSegmentationSession(page, recognizer, pageParams.Ptr(), tableParams.Ptr()); });
        if (error == nullptr)
            return {};
        EXPECT_EQ(error->GetMessageId(), u"ERR_FL__SEGMENTATION__BAD_PARAM_CALL");
        return error->GetParam(0) + u"::" + error->GetParam(1) + u" " + error->GetParam(2);
    }
};

}

// The fixture already holds the object, so the second request must find it and must not restart
// the counters: after id 0 comes id 1. A restart would give 0 again.
TEST_F(SegmentationTest, OneObjectForAll) {
    EXPECT_EQ(Kst::CreateObject<ISegmentation>(u"Folian.Segmentation"), segmentation);
    counter.TakeId();
    EXPECT_EQ(counter.TakeId(), 1);
}

// No fixture here, so nothing holds an earlier object and the request makes a new one. The id
// taken before it would otherwise be followed by a higher one, not by 0.
TEST(Segmentation, EveryNewObjectRestartsTheCounters) {
    counter.TakeId();
    const auto segmentation = Kst::CreateObject<ISegmentation>(u"Folian.Segmentation");
    EXPECT_EQ(counter.TakeId(), 0);
}

TEST_F(SegmentationTest, FirstBadArgumentIsReported) {
    // Both are null, but only the first is named.
    EXPECT_EQ(getBadArgument(nullptr, nullptr), u"ISegmentation::CreateSegmentationSession 0");
    EXPECT_EQ(getBadArgument(page.Ptr(), nullptr), u"ISegmentation::CreateSegmentationSession 1");
    EXPECT_TRUE(getBadArgument(page.Ptr(), recognizer.Ptr()).IsEmpty());
    // Disabling a model is accepted by itself; it is refused only together with the single line
    // mode set below.
    tableParams->SetDisabledModels(1u << 2);
    EXPECT_TRUE(getBadArgument(page.Ptr(), recognizer.Ptr()).IsEmpty());
    tableParams->SetSingleLine(true);
    EXPECT_EQ(getBadArgument(page.Ptr(), recognizer.Ptr()), u"ISegmentation::CreateSegmentationSession 3");
    // The table parameters are still bad, so index 2 also shows that page parameters are checked
    // before them.
    pageParams->SetPageSize({-1, 0});
    EXPECT_EQ(getBadArgument(page.Ptr(), recognizer.Ptr()), u"ISegmentation::CreateSegmentationSession 2");
}

TEST_F(SegmentationTest, ValidationBeforehand) {
    const auto services = Kst::CreateObject<ISegmentationValidationServices>(u"Folian.SegmentationValidationServices");
    // This mixed direction mode is tried together with the new text extraction, and the pair must
    // be accepted.
    pageParams->SetAnalysisMode(AM_NewTextExtraction);
    pageParams->SetMixedDirectionTextMode(MDTM_EuropeanBroadcastVerticalTexts);
    EXPECT_TRUE(services->IsValidPageAnalysisParams(pageParams.Ptr()));
    pageParams->SetMixedDirectionTextMode(MDTM_Unknown);
    EXPECT_FALSE(services->IsValidPageAnalysisParams(pageParams.Ptr()));
    // Back to a known mode, so that the negative number of threads is what gets refused.
    pageParams->SetMixedDirectionTextMode(MDTM_General);
    pageParams->SetAdditionalThreads(-1);
    EXPECT_FALSE(services->IsValidPageAnalysisParams(pageParams.Ptr()));
    // Bad values give false, but a null pointer is an error of the caller and throws.
    EXPECT_TRUE(Support::IsInternalError([&] { services->IsValidPageAnalysisParams(nullptr); }));
    EXPECT_TRUE(Support::IsInternalError([&] { services->IsValidTableAnalysisParams(nullptr); }));
}

TEST_F(SegmentationTest, SessionIsSharedForTheSameAnalysis) {
    // Held to the end of the test: a session that is still alive cannot lend its address to a new
    // one, so the comparisons below mean what they say.
    const Kst::CPtr<ISegmentationSession> session = createSession();
    EXPECT_EQ(createSession(), session);
    // Same page and equal parameters, but another recognizer, which is enough for a session of its
    // own.
    EXPECT_NE(segmentation->CreateSegmentationSession(
                  page.Ptr(), createRecognizer().Ptr(), pageParams.Ptr(), tableParams.Ptr()),
        session);
    pageParams->SetSpeedQualityMode(SQM_Accurate);
    EXPECT_NE(createSession(), session);
}

TEST_F(SegmentationTest, SessionStaysWithItsMemoryManager) {
    // Declared before the sessions, so it is destroyed after them; a session made under this heap
    // must not outlive it.
    Kst::CHeapManager heap;
    heap.Create(0);
    Kst::CPtr<ISegmentationSession> session;
    {
        const Kst::CMemoryManagerSwitcher switcher(&heap);
        session = createSession();
        // Under the same manager the session is shared as usual.
        EXPECT_EQ(createSession(), session);
    }
    // The switcher is gone and the former manager is back. The session made under the heap is
    // still alive, yet it must not be given out here.
    const Kst::CPtr<ISegmentationSession> other = createSession();
    EXPECT_NE(other, session);
    // Leaves the session made under the former manager as the only one held. The last check
    // expects it to be given out under the heap as well, so sharing works in this direction only.
    session = nullptr;
    const Kst::CMemoryManagerSwitcher switcher(&heap);
    EXPECT_EQ(createSession(), other);
}

TEST(Segmentation, SessionMayOutliveItsMaker) {
    // Static, so that the lambda can count without capturing anything.
    static int reportsCount = 0;
    Kst::SetTraceFunction([](const Kst::CUnicodeString&) { reportsCount++; });
    {
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
        const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
        auto segmentation = Kst::CreateObject<ISegmentation>(u"Folian.Segmentation");
        const Kst::CPtr<ISegmentationSession> session =
            segmentation->CreateSegmentationSession(page.Ptr(), recognizer.Ptr(),
                segmentation->CreatePageAnalysisParams().Ptr(), segmentation->CreateTableAnalysisParams().Ptr());
        // The session is still alive when its maker is let go, and that must be reported once. The
        // session is const and lives to the end of the block, where the second report is due.
        segmentation = nullptr;
        EXPECT_EQ(reportsCount, 1);
    }
    EXPECT_EQ(reportsCount, 2);
    // The trace function is global, so it is taken off before other tests run.
    Kst::SetTraceFunction(nullptr);
}

TEST(Segmentation, ThreadsMakeAndDropTheObjectAtOnce) {
    // Atomic, because the trace function may be called from several threads at once.
    static std::atomic<int> reportsCount = 0;
    Kst::SetTraceFunction([](const Kst::CUnicodeString&) { reportsCount++; });
    const auto use = [] {
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(100, 100).Build();
        const auto builder = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder");
        // Four threads with 300 rounds each make 1200 requests, which overlap at random, so that
        // one thread may ask for the object while another drops it.
        for (int i = 0; i < 300; i++) {
            const auto segmentation = Kst::CreateObject<ISegmentation>(u"Folian.Segmentation");
            // Declared after the segmentation object and so destroyed before it. This is the
            // proper order, which is why no report is expected, unlike in the test above.
            const Kst::CPtr<ISegmentationSession> session =
                segmentation->CreateSegmentationSession(page.Ptr(), builder->CreateRecognizer(page.Ptr()).Ptr(),
                    segmentation->CreatePageAnalysisParams().Ptr(), segmentation->CreateTableAnalysisParams().Ptr());
        }
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back(use);
    // All threads must be done before the trace function is removed and the count is read.
    for (std::thread& thread : threads)
        thread.join();
    Kst::SetTraceFunction(nullptr);
    EXPECT_EQ(reportsCount, 0);
}

TEST_F(SegmentationTest, EffectiveParamsFollowTheSettings) {
    const Kst::CSetupBase setup(u"Folian.Segmentation\\PageAnalysisParams", u"ProhibitPictureDetection");
    pageParams->SetProhibitShadowModel(true);
    // Without a setting the effective parameters equal the given ones, including the changed
    // shadow model flag.
    EXPECT_TRUE(Kst::IsEqualBySerialization(
        segmentation->GetEffectivePageAnalysisParams(pageParams.Ptr()).Ptr(), pageParams.Ptr()));
    setup.SetString(u"True");
    // The value was already read by the call above, so the cache must be dropped for the new one
    // to be seen.
    Kst::ResetCachedSetups();
    const Kst::CPtr<IPageAnalysisParams> effective = segmentation->GetEffectivePageAnalysisParams(pageParams.Ptr());
    EXPECT_TRUE(effective->GetProhibitPictureDetection());
    EXPECT_TRUE(effective->GetProhibitShadowModel());
    // The setting goes into the returned parameters only; those of the caller stay as they were.
    EXPECT_FALSE(pageParams->GetProhibitPictureDetection());
    // Settings are global too, and would otherwise reach later tests.
    Kst::ClearSetups();
    EXPECT_TRUE(Support::IsInternalError([&] { segmentation->GetEffectivePageAnalysisParams(nullptr); }));
    EXPECT_TRUE(Support::IsInternalError([&] { segmentation->GetEffectiveTableAnalysisParams(nullptr); }));
}

TEST_F(SegmentationTest, AdditionalThreadsForSlowPages) {
    // Every call sets the speed and the number of threads anew, so nothing is carried from one
    // case to the next but the flag for seals, which is set before the last case.
    const auto isWorthIt = [&](int width, int languageKind, bool isAccurate, int threadsCount) {
        Support::CPageMaker maker(width, 100);
        maker.Description.LanguageKind = languageKind;
        pageParams->SetSpeedQualityMode(isAccurate ? SQM_Accurate : SQM_Fast);
        pageParams->SetAdditionalThreads(threadsCount);
        return segmentation->SetUpAdditionalThreads(maker.Build().Ptr(), pageParams.Ptr());
    };
    EXPECT_TRUE(isWorthIt(1000, 0, true, 2));
    // The widest page that still gets threads. At 300 pixels per inch, 12150 / 300 = 40.5 inches
    // is already too wide.
    EXPECT_TRUE(isWorthIt(12149, 0, true, 2));
    EXPECT_FALSE(isWorthIt(12150, 0, true, 2)); // 40.5 inches
    EXPECT_FALSE(isWorthIt(1000, 0, false, 2));
    EXPECT_FALSE(isWorthIt(1000, 0, true, 0));
    EXPECT_FALSE(isWorthIt(1000, 7, true, 2));
    pageParams->SetExtractSealsAfterAnalysis(true);
    // The same case as the one refused just before, now accepted because of the seals.
    EXPECT_TRUE(isWorthIt(1000, 7, true, 2));
}
