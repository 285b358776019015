/*
 * Checks the pointer priority queues: the exact order in which equal keys leave, the places
 * reported to the callback, and the removal or re-keying of arbitrary elements. Tasks carry a
 * letter besides the key, so that popAll can write the order out as text.
 */
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <PriorityQueue.h>
#include <string>

namespace {

struct CTask {
    int Key;
    char Letter;
    // No place in the heap is negative, so a task whose place was never reported is caught by
    // CheckPlaces.
    int Index = -2;
};

struct CLowestKey {
    bool operator()(const CTask* a, const CTask* b) const { return a->Key < b->Key; }
};

// Checks what it hears of places.
class CWatchedQueue : public Gavrel::CPointerPriorityQueue<CTask, CLowestKey> {
public:
    void OnIndexChanged(CTask* task, int index) override { task->Index = index; }
    void CheckPlaces() const {
        for (int i = 0; i < heap.Size(); i++)
            EXPECT_EQ(heap[i]->Index, i);
    }
};

template <class TQueue> std::string popAll(TQueue& queue) {
    std::string text;
    while (!queue.IsEmpty()) {
        CTask* const task = queue.Pop();
        text += std::to_string(task->Key) + task->Letter;
        // Pop hands the task over to the caller, who has to delete it.
        delete task;
    }
    return text;
}

}

// Which of equal elements comes first decides many results.
TEST(PriorityQueue, EqualElementsLeaveInAFixedOrder) {
    const int keys[] = {2, 1, 1, 2, 1, 2};
    CWatchedQueue queue;
    Kst::CPointerArray<CTask> tasks;
    for (int i = 0; i < 6; i++) {
        queue.Push(new CTask{keys[i], static_cast<char>('a' + i)});
        queue.CheckPlaces();
        tasks.Add(new CTask{keys[i], static_cast<char>('a' + i)});
    }
    // Equal keys do not leave in the order of pushing: 2a went in first and comes out last.
    EXPECT_EQ(popAll(queue), "1b1c1e2d2f2a");
    // Rebuilding from a whole array arranges the heap differently from single pushes, hence the
    // other order below. The tasks move over and the array is left empty.
    queue.AppendAndRebuild(tasks);
    queue.CheckPlaces();
    EXPECT_TRUE(tasks.IsEmpty());
    EXPECT_EQ(popAll(queue), "1c1b1e2d2a2f");
    EXPECT_TRUE(Support::IsInternalError([&] { queue.Pop(); }));
    EXPECT_TRUE(Support::IsInternalError([&] { queue.Peek(); }));
    queue.Push(new CTask{1, 'a'}); // deleted by the queue
}

TEST(PriorityQueue, AnyElementCanLeave) {
    Kst::CPointerArray<CTask> tasks;
    Gavrel::CDeletionPriorityQueue<CTask, CLowestKey> queue;
    unsigned random = 1;
    // The shift leaves 0 to 65535, so every key lies above the -1 that the final loop starts from.
    const auto getRandom = [&random] { return static_cast<int>((random = random * 1664525 + 1013904223) >> 16); };
    for (int i = 0; i < 300; i++) {
        tasks.Add(new CTask{getRandom(), 'a'});
        queue.Push(tasks[i]);
    }
    // Of each three tasks one is removed, one gets a new key and one stays untouched, which leaves
    // 300 - 100 = 200.
    for (int i = 0; i < 300; i += 3) {
        queue.Remove(tasks[i]);
        EXPECT_FALSE(queue.Has(tasks[i]));
        tasks[i + 1]->Key = getRandom();
        queue.Update(tasks[i + 1]);
    }
    EXPECT_TRUE(Support::IsInternalError([&] { queue.Remove(tasks[0]); }));
    EXPECT_EQ(queue.Size(), 200);
    for (int key = -1; !queue.IsEmpty();) {
        const CTask* const task = queue.Pop();
        EXPECT_LE(key, task->Key);
        EXPECT_FALSE(queue.Has(task));
        key = task->Key;
    }
}
