/*
 * Registers a module under the address of a local variable and counts how often its start and end
 * functions run. Registration calls the first at once, and unregistering calls the second. The
 * last test covers a library that cannot be loaded.
 */
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <MemoryManagers.h>
#include <Module.h>

using namespace Kst;

namespace {

// Kept outside the test because the module functions are lambdas without captures.
int startedCount = 0;
int endedCount = 0;
IMemoryManager* managerAtStart = nullptr;

}

TEST(Module, RegistrationInitialisesAndFinalisesOnce) {
    int mark = 0;
    CHeapManager heap;
    heap.Create(0);
    {
        const CMemoryManagerSwitcher switcher(&heap);
        const auto initialize = [] {
            startedCount++;
            managerAtStart = CMemoryManagerSwitcher::CurrentManager();
        };
        RegisterModule(&mark, initialize, [] { endedCount++; });
    }
    // Fails if registering left a block in the private heap that was current.
    heap.Destroy(false);
    EXPECT_EQ(managerAtStart, GetDefaultMemoryManager());
    EXPECT_TRUE(Support::IsInternalError([&] {
        RegisterModule(
            &mark, [] {}, [] {});
    }));
    EXPECT_EQ(endedCount, 0);
    UnregisterModule(&mark);
    // Repeating this is allowed and must not run the end function again.
    UnregisterModule(&mark);
    EXPECT_EQ(startedCount, 1);
    EXPECT_EQ(endedCount, 1);
}

TEST(Module, MissingLibraryIsNotLoaded) {
    SetTraceFunction([](const CUnicodeString&) {});
    EXPECT_EQ(LoadModule(u"./NoSuchModule.so"), nullptr);
    SetTraceFunction(nullptr);
    EXPECT_NE(GetMainModuleHandle(), nullptr);
}
