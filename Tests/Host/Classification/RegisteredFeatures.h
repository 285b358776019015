/*
 * Looks each name up in the shared feature map and creates a description only for a missing one,
 * which then lives as long as the object that created it.
 */
#pragma once

#include <Classification.h>

#include <memory>
#include <vector>

namespace Support {

// Registers features that nothing calculates, for models that name them. One that is there already stays.
class CRegisteredFeatures {
public:
    CRegisteredFeatures(const Kst::CUnicodeString& group, std::initializer_list<const char16_t*> names) {
        for (const char16_t* name : names)
            Add(group, name);
    }

    void Add(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name) {
        const Kst::CUnicodeString key = group + Folian::CFeatureInfo::groupFeatureDelimiter + name;
        if (!Folian::CFeatureInfo::GetMap().Has(key)) {
            features.push_back(
                std::make_unique<Folian::CFeatureInfo>(group, name, name, Folian::CFeatureInfo::VT_Double, nullptr));
        }
    }

private:
    // Pointers keep each description at one address while the vector grows. Tests keep this object
    // alive while they use the names.
    std::vector<std::unique_ptr<Folian::CFeatureInfo>> features;
};

}
