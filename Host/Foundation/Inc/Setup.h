#pragma once
#include "CriticalSection.h"
#include "Enum.h"
#include "MemoryManagers.h"
#include "UnicodeStr.h"
#include <atomic>
#include <utility>

// Settings: texts under a section and a key, in one store for the whole process. It starts empty; the program that
// hosts a module fills it. A setting that is absent, or whose text does not convert, has its default.
//
//     const CCacheSetup<int> maxDepth(u"Reader\\Limits", u"MaxDepth", 16);
//     if (depth > maxDepth.GetValue()) ...
namespace Kst {

enum TSetupType { ST_System = 0, ST_Module = 1 };
enum TSetupRegistryView { SRV_Default = 0 };

// The type and the view say where a store kept by the operating system would look; this store has one place.
class CSetupBase {
public:
    CSetupBase(const CUnicodeString& section, const CUnicodeString& key, TSetupType type = ST_Module,
        TSetupRegistryView view = SRV_Default);

    CUnicodeString GetString() const; // absent: empty
    void SetString(const CUnicodeString& text) const; // empty: removes it

private:
    CUnicodeString section;
    CUnicodeString key;
};

// Turns text into a value; false when the text is none. A type of its own brings ParseValue and UnicodeStr beside its
// definition.
template <class T> bool ParseValue(const CUnicodeString& text, T& value) {
    return text.Value(value);
}
inline bool ParseValue(const CUnicodeString& text, CUnicodeString& value) {
    value = text;
    return true;
}

// Reads the store every time.
template <class T> class CSetup : public CSetupBase {
public:
    CSetup(const CUnicodeString& section, const CUnicodeString& key, T defaultValue, TSetupType type = ST_Module,
        TSetupRegistryView view = SRV_Default)
        : CSetupBase(section, key, type, view), defaultValue(std::move(defaultValue)) {}

    T GetValue() const {
        const CUnicodeString text = GetString();
        T value = defaultValue;
        return !text.IsEmpty() && ParseValue(text, value) ? value : defaultValue;
    }
    void SetValue(const T& value) const { SetString(UnicodeStr(value)); }

private:
    T defaultValue;
};

// Held while a cached setting is read from the store or written.
extern CCriticalSection& cacheSetupSection;

// Tests call these: cached settings read the store again; the second empties it first.
void ResetCachedSetups();
void ClearSetups();

// Grows with every reset of the cached settings; never 0.
int GetSetupsGeneration();

// What a cached setting keeps: the value, and the generation in which it was read.
template <class T> class CSetupCache {
public:
    CSetupCache() = default;
    CSetupCache(const CSetupCache& other) { *this = other; }
    CSetupCache& operator=(const CSetupCache& other) {
        const int otherGeneration = other.generation.load();
        value = other.value.load();
        generation = otherGeneration;
        return *this;
    }

    template <class TRead> T Get(TRead read) const {
        if (generation.load() != GetSetupsGeneration()) {
            const CCriticalSectionLock lock(cacheSetupSection);
            const CMemoryManagerSwitcher switcher(nullptr);
            const int current = GetSetupsGeneration();
            if (generation.load() != current) {
                value = read();
                generation = current;
            }
        }
        return value.load();
    }
    template <class TWrite> void Set(T newValue, TWrite write) const {
        const CCriticalSectionLock lock(cacheSetupSection);
        const CMemoryManagerSwitcher switcher(nullptr);
        value = newValue;
        generation = GetSetupsGeneration();
        write();
    }

private:
    mutable std::atomic<T> value{};
    mutable std::atomic<int> generation = 0; // 0: not read yet
};

// Reads the store once.
template <class T> class CCacheSetup {
public:
    CCacheSetup(const CUnicodeString& section, const CUnicodeString& key, T defaultValue, TSetupType type = ST_Module,
        TSetupRegistryView view = SRV_Default)
        : setup(section, key, defaultValue, type, view) {}

    T GetValue() const {
        return cache.Get([this] { return setup.GetValue(); });
    }
    void SetValue(T value) const {
        cache.Set(value, [this, value] { setup.SetValue(value); });
    }

private:
    CSetup<T> setup;
    CSetupCache<T> cache;
};

// A cached number whose text is one of the names, which must live as long as the setting.
class CCacheSetupEnum {
public:
    CCacheSetupEnum(const CUnicodeString& section, const CUnicodeString& key, int defaultValue, const CEnum<int>& names,
        TSetupType type = ST_Module, TSetupRegistryView view = SRV_Default);

    int GetValue() const;
    void SetValue(int value) const;

private:
    CSetupBase setup;
    int defaultValue;
    const CEnum<int>* names;
    CSetupCache<int> cache;
};

}
