#include "ModelsLibrary.h"

#include "FeaturesRegistry.h"
#include "RuleModels.h"
#include "StandIns.h"

#include <Classification.h>
#include <MemoryManagers.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <vector>

namespace Folian {

namespace {

// Finds the files of models in the folder. One that is missing has none.
std::vector<std::filesystem::path> findModelFiles(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        if (entry.path().extension() == ".model" && !entry.is_directory())
            files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end(),
        [](const auto& a, const auto& b) { return a.filename().u16string() < b.filename().u16string(); });
    return files;
}

std::string readFile(const std::filesystem::path& path) {
    std::ifstream stream(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    if (!stream)
        Kst::GenerateInternalError(path.filename().string().c_str(), 0);
    return text;
}

}

Kst::CPtr<Kst::IObject> CModelsLibrary::FindModel(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name) {
    const Kst::CCriticalSectionLock lock(section);
    const Kst::CMemoryManagerSwitcher switcher(nullptr); // models outlive the running call
    readModels();
    for (CModel& model : models) {
        if (!(model.Entry.Name == name && model.Entry.Group == group))
            continue;
        const int revision = GetFeaturesRegistryRevision();
        if (!model.Object || model.RegistryRevision != revision) {
            model.Object = CreateModel(*model.Entry.Rules);
            model.RegistryRevision = revision;
        }
        return model.Object;
    }
    return nullptr;
}

void CModelsLibrary::GetFaults(Kst::CArray<Kst::CUnicodeString>& faults) {
    const Kst::CCriticalSectionLock lock(section);
    faults.DeleteAll();
    {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        readModels();
    }
    const CModelRules* previousRules = nullptr;
    for (const CModel& model : models) {
        const CModelRules& rules = *model.Entry.Rules;
        if (rules.FeaturesGroup.IsEmpty() || &rules == std::exchange(previousRules, &rules))
            continue;
        for (const CModelTerm& term : rules.Terms) {
            Kst::CArray<Kst::CUnicodeString> names = term.Features;
            if (!term.Condition.IsEmpty())
                names.Add(term.Condition);
            for (const Kst::CUnicodeString& name : names) {
                const Kst::CUnicodeString key = rules.GetFeatureKey(name);
                if (!CFeatureInfo::GetMap().Has(key))
                    faults.Add(model.Entry.Name + u" in " + Kst::CUnicodeString(rules.File.c_str()) + u": " + key);
            }
        }
    }
}

void CModelsLibrary::readModels() {
    if (!models.IsEmpty())
        return;
    Kst::CArray<CModelEntry> entries;
    for (const std::filesystem::path& path : findModelFiles(folder))
        ReadModels({path.filename().string(), readFile(path), {}}, entries);
    for (const CModelsText& file : StandIns)
        ReadModels(file, entries);
    for (const CModelEntry& entry : entries)
        models.Add({entry, nullptr, 0});
}

}
