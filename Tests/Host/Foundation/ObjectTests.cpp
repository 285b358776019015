/*
 * Exercises intrusive reference counting, the owning pointer, the interface casts and the
 * shared-instance registrar. The small classes of the unnamed namespace make lifetimes visible,
 * either through a counter passed in by the test or through a static count of living objects.
 * Misuse is observed through getError, which turns the raised exception into a text that can be
 * compared. The shared-instance tests use the same registrar first under a private heap and then
 * from four threads at once.
 */
#include "Support/Exceptions.h"
#include <Archive.h>
#include <atomic>
#include <gtest/gtest.h>
#include <memory>
#include <MemoryManagers.h>
#include <Object.h>
#include <SharedInstance.h>
#include <string>
#include <thread>
#include <UnicodeStr.h>
#include <vector>

using namespace Kst;

namespace {

class INamed : public virtual IObject {
public:
    virtual int GetNumber() const = 0;
};

class IOther : public virtual IObject {};

class CNamed : public INamed {
public:
    // The counter is not owned and must outlive the object. A copy shares the pointer, so deleting
    // the copy would be counted as well.
    explicit CNamed(int number, int* deletedCount = nullptr) : number(number), deletedCount(deletedCount) {}
    ~CNamed() override {
        if (deletedCount != nullptr)
            ++*deletedCount;
    }

    int GetNumber() const override { return number; }

private:
    int number;
    int* deletedCount;
};

class CNode : public CFastObject {
public:
    CPtr<CNode> Next;
};

// The error that the action raises: "source line", empty without one.
template <class TAction> std::string getError(TAction action) {
    // An action that raises nothing gives an empty text, which no expected "source line" text can
    // equal, so a missing error fails the comparison.
    const auto exception = Support::Catch(action);
    if (exception == nullptr)
        return {};
    return CUtfConverter::ToUtf8(exception->GetSource()) + ' ' + std::to_string(exception->GetLine());
}

class CService : public INamed {
public:
    // Atomic because the thread test creates and deletes services concurrently.
    static inline std::atomic<int> LivingCount = 0;

    // Keeps the manager that is current during construction, so that GetNumber can later answer 1
    // if it was the default one and 0 if it was the caller's heap.
    CService() : manager(CMemoryManagerSwitcher::CurrentManager()) { LivingCount++; }
    ~CService() override { LivingCount--; }

    int GetNumber() const override { return manager == GetDefaultMemoryManager(); }

private:
    IMemoryManager* manager;
};

}

TEST(Object, PointersCountAndDeleteWithTheLast) {
    int deletedCount = 0;
    CPtr<CNamed> first = new CNamed(1, &deletedCount);
    CPtr<const INamed> second = first;
    EXPECT_EQ(first->GetRefCount(), 2);
    EXPECT_TRUE(first == second && second == first.Ptr() && first != nullptr);

    // Moving hands over the reference without counting: the object still has two holders, now
    // second and third.
    const CPtr<IObject> third = std::move(first);
    EXPECT_TRUE(first == nullptr && !first);
    EXPECT_EQ(third->GetRefCount(), 2);

    // Only second lets go of the first object here; third still holds it, so nothing is deleted
    // yet.
    second = new CNamed(2);
    EXPECT_EQ(deletedCount, 0);
    EXPECT_EQ(second->GetNumber(), 2);
    const_cast<CPtr<IObject>&>(third) = nullptr;
    EXPECT_EQ(deletedCount, 1);
}

TEST(Object, AssignmentKeepsTheNewObjectAliveUntilTheOldIsReleased) {
    CPtr<CNode> list = new CNode;
    list->Next = new CNode;
    list->Next->Next = new CNode;
    CNode* const last = list->Next->Next.Ptr();
    // The new head is held only by the Next of the old head. Were the old node released before the
    // new one is counted, the node being assigned would be deleted with it.
    list = list->Next;
    list = list->Next;
    EXPECT_EQ(list, last);
    const CPtr<CNode>& same = list;
    list = same;
    EXPECT_EQ(last->GetRefCount(), 1);
}

TEST(Object, CopiesStartUncounted) {
    const CPtr<CNamed> object = new CNamed(5);
    // The count must not be copied with the other fields: the copy would start with 1, its pointer
    // would make that 2, and the last release would never delete it.
    const CPtr<CNamed> copy = new CNamed(*object);
    EXPECT_EQ(copy->GetRefCount(), 1);
    *copy = *object;
    EXPECT_EQ(copy->GetRefCount(), 1);
    const CPtr<CNode> node = new CNode;
    const CPtr<CNode> nodeCopy = new CNode(*node);
    EXPECT_EQ(nodeCopy->GetRefCount(), 1);
}

TEST(Object, TryAddRefDoesNotReviveTheDead) {
    // An object that no pointer holds has a count of 0, which TryAddRef takes for dead. After one
    // plain AddRef it succeeds and the count becomes 2.
    const CNamed object(1);
    EXPECT_FALSE(object.TryAddRef());
    object.AddRef();
    EXPECT_TRUE(object.TryAddRef());
    EXPECT_EQ(object.GetRefCount(), 2);
}

TEST(Object, Casts) {
    const CPtr<IObject> object = new CNamed(3);
    const CPtr<IObject> null;
    EXPECT_EQ(InterfaceCast<INamed>(object)->GetNumber(), 3);
    EXPECT_EQ(ClassCast<CNamed>(object.Ptr()).GetNumber(), 3);
    EXPECT_EQ(TryCast<INamed>(object), object);
    EXPECT_EQ(TryCast<IOther>(object), nullptr);
    // TryCast passes null through, whereas InterfaceCast and ClassCast raise an error for it, as
    // the next test shows.
    EXPECT_EQ(TryCast<INamed>(null), nullptr);
}

TEST(Object, MisuseIsAnInternalError) {
    const CPtr<IObject> object = new CNamed(3);
    const CPtr<INamed> null;
    const CPtrOwner<CNamed> empty;
    // The numbers are the lines the exceptions report, so they are tied to the exact place of each
    // check. Where only a prefix is compared, the line may change freely.
    EXPECT_EQ(getError([&] { null->GetNumber(); }), "Object 376");
    EXPECT_EQ(getError([&] { *null; }), "Object 376");
    EXPECT_EQ(getError([&] { InterfaceCast<IOther>(object); }), "Errors 154");
    EXPECT_EQ(getError([&] { InterfaceCast<INamed>(null); }), "Errors 154");
    EXPECT_EQ(getError([&] { ClassCast<IOther>(object); }), "Errors 162");
    EXPECT_EQ(getError([&] { ClassCast<CNamed>(null.Ptr()); }), "Errors 162");
    EXPECT_EQ(getError([&] { empty->GetNumber(); }).substr(0, 9), "PtrOwner ");
    CArchive archive(u"file");
    EXPECT_EQ(getError([&] { object->Serialize(archive); }).substr(0, 7), "Object ");
}

TEST(Object, OwnerDeletesWhatItGivesUp) {
    int deletedCount = 0;
    CPtrOwner<CNamed> owner(new CNamed(1, &deletedCount));
    // Resetting to the pointer already held must not delete it.
    owner.Reset(owner.Ptr());
    EXPECT_EQ(deletedCount, 0);
    owner.Reset(new CNamed(2, &deletedCount));
    EXPECT_EQ(deletedCount, 1);
    CPtrOwner<INamed> other = std::move(owner);
    EXPECT_TRUE(owner == nullptr);
    // Detach gives the object up without deleting it, so the unique_ptr has to. That happens at
    // the end of the scope, after the last check of the counter.
    const std::unique_ptr<INamed> detached(other.Detach());
    EXPECT_FALSE(other);
    EXPECT_EQ(deletedCount, 1);
}

TEST(SharedInstance, LivesAsLongAsSomebodyHoldsIt) {
    using CRegistrar = CSharedInstanceClassRegistrar<CService>;
    CHeapManager heap;
    heap.Create(0);
    {
        const CMemoryManagerSwitcher switcher(&heap);
        CPtr<IObject> first = CRegistrar::GetOrCreate();
        EXPECT_EQ(first, CRegistrar::GetOrCreate());
        // The temporary pointer of the line above is gone and the registrar adds no reference of
        // its own, so one holder remains and the service dies with it.
        EXPECT_EQ(first->GetRefCount(), 1);
        EXPECT_EQ(InterfaceCast<INamed>(first)->GetNumber(), 1);
    }
    heap.Destroy(false);
    EXPECT_EQ(CService::LivingCount, 0);
}

TEST(SharedInstance, ThreadsNeverSeeADeadOne) {
    std::atomic<int> faultCount = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; i++) {
        threads.emplace_back([&] {
            // Each round drops its pointer at the end, so the service can die and be made anew
            // while other threads ask for it.
            for (int round = 0; round < 5000; round++) {
                const CPtr<IObject> service = CSharedInstanceClassRegistrar<CService>::GetOrCreate();
                if (service->GetRefCount() < 1 || CService::LivingCount < 1)
                    faultCount++;
            }
        });
    }
    // Destroying a jthread joins it, so the counters are final before they are read.
    threads.clear();
    EXPECT_EQ(faultCount, 0);
    EXPECT_EQ(CService::LivingCount, 0);
}
