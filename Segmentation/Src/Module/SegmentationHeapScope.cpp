/*
 * Keeps two pointers for each thread: the heap of the outermost scope and the manager of whoever
 * called in. A scope's entry sets them before its switcher makes the heap current, and puts them
 * back after the switcher has gone.
 */
#include "Module/SegmentationHeapScope.h"

namespace Folian {

namespace {

// Plain pointers: a thread's object with a destructor would keep the module loaded until the thread ends.
constinit thread_local Kst::CHeapManager* segmentationHeap = nullptr;
constinit thread_local Kst::IMemoryManager* callerMemoryManager = nullptr;

}

Kst::CHeapManager* GetSegmentationHeap() {
    return segmentationHeap;
}

Kst::IMemoryManager* GetCallerMemoryManager() {
    return callerMemoryManager;
}

CSegmentationHeapScope::CHeapEntry::CHeapEntry() : outerCaller(callerMemoryManager) {
    if (segmentationHeap == nullptr) {
        ownHeap.Create(0);
        segmentationHeap = &ownHeap;
    }
    Kst::IMemoryManager* const current = Kst::CMemoryManagerSwitcher::CurrentManager();
    // A scope entered while the shared heap is current keeps the caller already noted; under
    // another manager, that manager is the caller until this scope ends.
    if (current != segmentationHeap)
        callerMemoryManager = current;
}

CSegmentationHeapScope::CHeapEntry::~CHeapEntry() {
    callerMemoryManager = outerCaller;
    // Only the scope that created the heap passes this test.
    if (segmentationHeap == &ownHeap) {
        segmentationHeap = nullptr;
        ownHeap.Destroy(true);
    }
}

CSegmentationHeapScope::CSegmentationHeapScope() : switcher(segmentationHeap) {
}
CSegmentationHeapScope::~CSegmentationHeapScope() = default;

}
