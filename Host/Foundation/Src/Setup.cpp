#include "Setup.h"
#include <map>

namespace Kst {

namespace {

struct CSetupStore {
    CCriticalSection Lock;
    std::map<std::pair<CUnicodeString, CUnicodeString>, CUnicodeString> Texts;
};

// Never destroyed: settings may be read until the last module is gone.
CSetupStore& getStore() {
    static CSetupStore* const store = [] {
        const CMemoryManagerSwitcher switcher(nullptr);
        return new CSetupStore;
    }();
    return *store;
}

constinit CCriticalSection cacheSection;
std::atomic<int> generation = 1;

}

constinit CCriticalSection& cacheSetupSection = cacheSection;

CSetupBase::CSetupBase(const CUnicodeString& section, const CUnicodeString& key, TSetupType, TSetupRegistryView)
    : section(section), key(key) {
}

CUnicodeString CSetupBase::GetString() const {
    CSetupStore& store = getStore();
    const CCriticalSectionLock lock(store.Lock);
    const auto found = store.Texts.find({section, key});
    return found == store.Texts.end() ? CUnicodeString() : found->second;
}

void CSetupBase::SetString(const CUnicodeString& text) const {
    CSetupStore& store = getStore();
    const CCriticalSectionLock lock(store.Lock);
    const CMemoryManagerSwitcher switcher(nullptr);
    if (text.IsEmpty())
        store.Texts.erase({section, key});
    else
        store.Texts[{section, key}] = text;
}

void ResetCachedSetups() {
    const CCriticalSectionLock lock(cacheSetupSection);
    generation++;
}

void ClearSetups() {
    {
        CSetupStore& store = getStore();
        const CCriticalSectionLock lock(store.Lock);
        store.Texts.clear();
    }
    ResetCachedSetups();
}

int GetSetupsGeneration() {
    return generation.load();
}

CCacheSetupEnum::CCacheSetupEnum(const CUnicodeString& section, const CUnicodeString& key, int defaultValue,
    const CEnum<int>& names, TSetupType type, TSetupRegistryView view)
    : setup(section, key, type, view), defaultValue(defaultValue), names(&names) {
}

int CCacheSetupEnum::GetValue() const {
    return cache.Get([this] {
        int value = defaultValue;
        names->FindValue(setup.GetString(), value);
        return value;
    });
}

void CCacheSetupEnum::SetValue(int value) const {
    const CUnicodeString& name = names->GetName(value);
    cache.Set(value, [this, &name] { setup.SetString(name); });
}

}
