#include "Module/SegmentationHeapScope.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <thread>

using namespace Folian;

TEST(SegmentationHeapScope, CallsShareOneHeapAndRememberTheCaller) {
    Kst::CHeapManager callerHeap;
    callerHeap.Create(0);
    const Kst::CMemoryManagerSwitcher callerSwitcher(&callerHeap);
    {
        const CSegmentationHeapScope outer;
        Kst::CHeapManager* const heap = GetSegmentationHeap();
        EXPECT_EQ(Kst::CMemoryManagerSwitcher::CurrentManager(), heap);
        EXPECT_EQ(GetCallerMemoryManager(), &callerHeap);
        new int(1); // goes with the heap
        {
            const CSegmentationHeapScope inner;
            EXPECT_EQ(GetSegmentationHeap(), heap);
            EXPECT_EQ(GetCallerMemoryManager(), &callerHeap);
        }
        EXPECT_EQ(heap->GetBlockCount(), 1);
        {
            // The host calls back while its own manager is current.
            const Kst::CMemoryManagerSwitcher hostSwitcher(nullptr);
            const CSegmentationHeapScope inner;
            EXPECT_EQ(GetCallerMemoryManager(), Kst::GetDefaultMemoryManager());
        }
        EXPECT_EQ(GetCallerMemoryManager(), &callerHeap);
        std::thread([] { EXPECT_EQ(GetSegmentationHeap(), nullptr); }).join();
    }
    EXPECT_EQ(GetSegmentationHeap(), nullptr);
    EXPECT_EQ(Kst::CMemoryManagerSwitcher::CurrentManager(), &callerHeap);
}

TEST(SegmentationHeapScope, ExceptionOutlivesTheHeap) {
    const auto error = Support::Catch([] {
        const CSegmentationHeapScope scope;
        Kst::GenerateCheck(Kst::ERR_BAD_ARCHIVE, Kst::CUnicodeString(u"a") + u"b");
    });
    EXPECT_EQ(dynamic_cast<Kst::CCheckException&>(*error).GetParam(0), u"ab");
    EXPECT_EQ(GetSegmentationHeap(), nullptr);
}
