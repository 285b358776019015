#pragma once

#include "ModelFile.h"

#include <CriticalSection.h>

#include <filesystem>

namespace Folian {

// The models that are described by files: those of a folder, in the order of the file names, and the ones that this
// library brings. Of several models with one name the first counts. Everything is read with the first request and kept.
class CModelsLibrary {
public:
    explicit CModelsLibrary(const std::filesystem::path& folder) : folder(folder) {}

    // The model made for the features that are registered now. Null: unknown.
    Kst::CPtr<Kst::IObject> FindModel(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name);

    // Lists the features that a model names but nobody has registered.
    void GetFaults(Kst::CArray<Kst::CUnicodeString>& faults);

private:
    struct CModel {
        CModelEntry Entry;
        Kst::CPtr<Kst::IObject> Object; // null until it is asked for
        int RegistryRevision = 0; // of the features registry when the object was made
    };

    const std::filesystem::path folder;
    Kst::CCriticalSection section;
    Kst::CArray<CModel> models;

    void readModels();
};

}
