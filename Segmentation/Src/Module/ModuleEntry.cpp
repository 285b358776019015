// Linked last: its object completes the registration when all other static objects of the module are there.

#include "Module/ModuleEntry.h"

#include "Module/ModuleRegistry.h"
#include <Errors.h>
#ifdef _WIN32
#include <windows.h>
#endif

namespace Folian {

namespace {

constexpr int RequiredKestrixVersion = 12014;

enum TEntryReason { ER_ProcessDetach = 0, ER_ProcessAttach = 1 }; // as the system numbers them

#ifdef _WIN32
extern "C" char __ImageBase;
void* const thisModule = &__ImageBase;
#else
constinit char moduleMark = 0;
void* const thisModule = &moduleMark;
#endif

constinit Kst::HModule moduleInstance = nullptr;

// Runs before all initialisers of the module and after all of its destructors.
void ModuleStaticsEntryPoint(Kst::HModule module, TEntryReason reason) {
    if (reason == ER_ProcessDetach) {
        Kst::EndStaticPart();
        return;
    }
    Kst::BeginStaticPart();
    if (moduleInstance != nullptr && moduleInstance != module)
        Kst::AddStaticPartError("ModuleEntry", __LINE__);
    moduleInstance = module;
}

// Runs after all initialisers and before all destructors. False: the module must not be used.
bool ModuleEntryPoint(Kst::HModule module, TEntryReason reason) {
    if (reason == ER_ProcessDetach) {
        Kst::BeginStaticPart();
        Kst::UnregisterModule(module);
        return true;
    }
    Kst::RegisterModule(module, InitializeModule, FinalizeModule);
    Kst::EndStaticPart();
    return !Kst::HasStaticPartError();
}

struct CStaticsHook {
    CStaticsHook() { ModuleStaticsEntryPoint(thisModule, ER_ProcessAttach); }
    ~CStaticsHook() { ModuleStaticsEntryPoint(thisModule, ER_ProcessDetach); }
};

struct CStaticsGlue {
    CStaticsGlue() {
        Kst::AddNotUnloadingResourceModule(GetModuleInstance());
        if (Kst::GetKestrixVersion() != RequiredKestrixVersion)
            Kst::AddStaticPartError("ModuleEntry", __LINE__);
    }
    ~CStaticsGlue() { Kst::RemoveResourceModule(GetModuleInstance()); }
};

__attribute__((init_priority(101))) const CStaticsHook staticsHook;
__attribute__((init_priority(102))) const CStaticsGlue staticsGlue;

#ifndef _WIN32
struct CEntryHook {
    CEntryHook() { ModuleEntryPoint(thisModule, ER_ProcessAttach); }
    ~CEntryHook() { ModuleEntryPoint(thisModule, ER_ProcessDetach); }
};
const CEntryHook entryHook;
#endif

}

Kst::HModule GetModuleInstance() {
    if (moduleInstance == nullptr)
        moduleInstance = Kst::GetMainModuleHandle();
    Kst::Check(moduleInstance != nullptr);
    return moduleInstance;
}

}

#ifdef _WIN32
extern "C" BOOL WINAPI DllMain(HINSTANCE, DWORD reason, LPVOID) {
    using namespace Folian;
    if (reason != DLL_PROCESS_ATTACH && reason != DLL_PROCESS_DETACH)
        return TRUE;
    return ModuleEntryPoint(thisModule, static_cast<TEntryReason>(reason)) ? TRUE : FALSE;
}
#endif
