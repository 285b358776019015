#pragma once

#include "UnicodeString.h"

namespace Kst {

// A library that brings classes to the host. On Windows the system's handle, else an address inside the library.
typedef void* HModule;

// A module builds its static objects between BeginStaticPart and EndStaticPart, and destroys them between another pair.
// Internal errors end the process meanwhile. What a wrong installation can cause is reported by AddStaticPartError
// instead: the module is then refused, and EndStaticPart withdraws the classes that it registered.
void BeginStaticPart();
void EndStaticPart();
void AddStaticPartError(const char* source, int line);
// True when this thread's last static part had errors.
bool HasStaticPartError();

void AddNotUnloadingResourceModule(HModule module);
void RemoveResourceModule(HModule module);

// The version of the host that a module was built for must be this one.
int GetKestrixVersion();
void SetKestrixVersionForTest(int version);

// Calls `initialize` at once and `finalize` when the module is unregistered.
void RegisterModule(HModule module, void (*initialize)(), void (*finalize)());
void UnregisterModule(HModule module); // an unknown one: nothing

// The handle of the program itself.
HModule GetMainModuleHandle();

// Answers null when the library is missing or was refused.
void* LoadModule(const CUnicodeString& path);
void UnloadModule(void* loadedModule);

}
