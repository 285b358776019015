#pragma once

#include <MemoryManagers.h>

namespace Folian {

// A call of the host. Everything that it allocates comes from a heap of its own, which is dropped as a whole when the
// call ends; calls inside the call share it. What the caller keeps is made under the caller's manager, and so is
// everything that the caller does meanwhile:
//
//     const CSegmentationHeapScope heapScope;
//     ...
//     const Kst::CMemoryManagerSwitcher switcher(GetCallerMemoryManager());
//     return new CPageAnalysisParams;
//
// What outlives the call for other reasons belongs to the default manager. Every thread has its own heap.
class CSegmentationHeapScope {
public:
    CSegmentationHeapScope();
    CSegmentationHeapScope(const CSegmentationHeapScope&) = delete;
    CSegmentationHeapScope& operator=(const CSegmentationHeapScope&) = delete;
    ~CSegmentationHeapScope();

private:
    class CHeapEntry { // entered before the heap becomes current, left after it
    public:
        CHeapEntry();
        ~CHeapEntry();

    private:
        Kst::CHeapManager ownHeap; // of the outermost call
        Kst::IMemoryManager* const outerCaller;
    };

    const CHeapEntry entry;
    const Kst::CMemoryManagerSwitcher switcher;
};

// Both are null outside of every call, which stands for the default manager.
Kst::CHeapManager* GetSegmentationHeap();
Kst::IMemoryManager* GetCallerMemoryManager();

}
