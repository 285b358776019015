#pragma once

#include <Array.h>
#include <Setup.h>

namespace Folian {

// Switches in the settings for things that have a number and a name: each is a key of one section and says "True",
// "False" or "Default".
class CAttributesRegistryData {
public:
    explicit CAttributesRegistryData(const char16_t* section) : section(section) {}

    void Add(int id, const Kst::CUnicodeString& name);
    void Clear();

    // The fallback when the switch says "Default" or there is none. Of several with one id the first counts.
    bool GetValue(int id, bool fallback) const;

private:
    struct CItem {
        int Id;
        Kst::CCacheSetupEnum Switch;
    };

    const char16_t* const section;
    Kst::CArray<CItem> items;
};

}
