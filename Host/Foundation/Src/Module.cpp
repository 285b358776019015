#include "Module.h"
#include "CriticalSection.h"
#include "Errors.h"
#include "MemoryManagers.h"
#include "StaticPart.h"
#include "UnicodeStr.h"
#include <algorithm>
#include <atomic>
#include <vector>
#ifdef _WIN32
#include <windows.h>
#else
#include <dlfcn.h>
#endif

namespace Kst {

namespace {

constexpr int KestrixVersion = 12014;
constinit std::atomic<int> currentVersion = KestrixVersion;

constinit std::atomic<int> lastStaticPart = 0;
constinit thread_local int openStaticPart = 0;
constinit thread_local bool hasStaticPartError = false;

struct CModule {
    HModule Handle;
    void (*Finalize)();
};

struct CModules {
    CCriticalSection Section;
    std::vector<CModule> Registered;
    std::vector<HModule> ResourceModules;
};

// Never destroyed: modules are unregistered until the very end of the process.
CModules& getModules() {
    static CModules& modules = []() -> CModules& {
        const CMemoryManagerSwitcher switcher(nullptr);
        return *new CModules;
    }();
    return modules;
}

bool isRegistered(HModule module) {
    CModules& modules = getModules();
    const CCriticalSectionLock lock(modules.Section);
    return std::ranges::find(modules.Registered, module, &CModule::Handle) != modules.Registered.end();
}

void* loadLibrary(const CUnicodeString& path) {
#ifdef _WIN32
    return LoadLibraryW(reinterpret_cast<const wchar_t*>(path.Ptr()));
#else
    return dlopen(CUtfConverter::ToUtf8(path).c_str(), RTLD_NOW | RTLD_LOCAL);
#endif
}

CUnicodeString getLoadError() {
#ifdef _WIN32
    return UnicodeStr(static_cast<int>(GetLastError()));
#else
    return CUnicodeString(dlerror());
#endif
}

}

int GetOpenStaticPart() {
    return openStaticPart;
}

void BeginStaticPart() {
    openStaticPart = ++lastStaticPart;
    hasStaticPartError = false;
}

void EndStaticPart() {
    if (hasStaticPartError)
        WithdrawCreateFunctions(openStaticPart);
    openStaticPart = 0;
}

void AddStaticPartError(const char* source, int line) {
    if (openStaticPart == 0)
        GenerateInternalError(source, line);
    CException(source, line).Report();
    hasStaticPartError = true;
}

bool HasStaticPartError() {
    return hasStaticPartError;
}

void AddNotUnloadingResourceModule(HModule module) {
    CModules& modules = getModules();
    const CCriticalSectionLock lock(modules.Section);
    const CMemoryManagerSwitcher switcher(nullptr);
    modules.ResourceModules.push_back(module);
}

void RemoveResourceModule(HModule module) {
    CModules& modules = getModules();
    const CCriticalSectionLock lock(modules.Section);
    std::erase(modules.ResourceModules, module);
}

int GetKestrixVersion() {
    return currentVersion;
}
void SetKestrixVersionForTest(int version) {
    currentVersion = version;
}

void RegisterModule(HModule module, void (*initialize)(), void (*finalize)()) {
    Check(!isRegistered(module));
    const CMemoryManagerSwitcher switcher(nullptr);
    initialize();
    CModules& modules = getModules();
    const CCriticalSectionLock lock(modules.Section);
    modules.Registered.push_back({module, finalize});
}

void UnregisterModule(HModule module) {
    CModules& modules = getModules();
    void (*finalize)() = nullptr;
    {
        const CCriticalSectionLock lock(modules.Section);
        const auto found = std::ranges::find(modules.Registered, module, &CModule::Handle);
        if (found == modules.Registered.end())
            return;
        finalize = found->Finalize;
        modules.Registered.erase(found);
    }
    finalize();
}

HModule GetMainModuleHandle() {
#ifdef _WIN32
    return reinterpret_cast<HModule>(GetModuleHandleW(nullptr));
#else
    static const HModule handle = dlopen(nullptr, RTLD_LAZY);
    return handle;
#endif
}

void* LoadModule(const CUnicodeString& path) {
    // What the module's initialisers allocate lives as long as the module.
    const CMemoryManagerSwitcher switcher(nullptr);
    hasStaticPartError = false;
    void* const library = loadLibrary(path);
    if (library == nullptr) {
        Trace(CUnicodeString(u"Cannot load %0: %1").SubstParam(path, getLoadError()));
        return nullptr;
    }
    if (hasStaticPartError) {
        UnloadModule(library);
        return nullptr;
    }
    return library;
}

void UnloadModule(void* loadedModule) {
#ifdef _WIN32
    FreeLibrary(static_cast<HMODULE>(loadedModule));
#else
    dlclose(loadedModule);
#endif
}

}
