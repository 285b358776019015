#pragma once

#include <Array.h>
#include <MemoryManagers.h>
#include <Object.h>

namespace Folian {

// The base of caches that outlive the calls that fill them: entries, with the copies of values in them, are made under
// the default memory manager. A cache is used between `Enable` and `Disable`.
template <class TEntry> class CObjectsCache {
public:
    bool IsEnabled() const { return isEnabled; }
    void Enable() { isEnabled = true; }
    void Disable() { // deletes the entries
        isEnabled = false;
        entries.FreeBuffer();
    }

protected:
    const Kst::CPointerArray<TEntry>& getEntries() const { return entries; } // the oldest first

    // Makes an entry from copies of the values.
    template <class... TValues> void addEntry(const TValues&... values) {
        const Kst::CMemoryManagerSwitcher switcher(Kst::GetDefaultMemoryManager());
        Kst::CPtrOwner<TEntry> entry(new TEntry{values...});
        entries.Add(entry.Ptr());
        entry.Detach();
    }

private:
    bool isEnabled = false;
    Kst::CPointerArray<TEntry> entries;
};

}
