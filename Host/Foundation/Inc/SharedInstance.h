#pragma once

#include "CriticalSection.h"
#include "MemoryManagers.h"
#include "Object.h"

namespace Kst {

// Gives a class one shared object, which lives as long as somebody holds it. Register GetOrCreate as the create function
// of such a class.
template <class T> class CSharedInstanceClassRegistrar {
public:
    static CPtr<IObject> GetOrCreate() {
        const CCriticalSectionLock lock(section);
        if (instance != nullptr && instance->TryAddRef()) {
            const CPtr<IObject> result = instance;
            instance->Release();
            return result;
        }
        const CMemoryManagerSwitcher switcher(nullptr);
        instance = new CInstanceControl;
        return instance;
    }

private:
    class CInstanceControl final : public T {
    public:
        ~CInstanceControl() override {
            // A successor may be there already.
            const CCriticalSectionLock lock(section);
            if (instance == this)
                instance = nullptr;
        }
    };

    static inline constinit CCriticalSection section;
    static inline constinit CInstanceControl* instance = nullptr;
};

}
