#include "LibraryFolder.h"
#include "ModelsLibrary.h"

#include <Classification.h>
#include <MemoryManagers.h>
#include <ObjectFactory.h>

namespace Folian {

CClassifiersManager& CClassifiersManager::GetObject() {
    // Never destroyed: models may be asked for until the end of the process.
    static CClassifiersManager* const manager = [] {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        return new CClassifiersManager(*new CModelsLibrary(GetLibraryFolder() / "Models"));
    }();
    return *manager;
}

template <class T>
Kst::CPtr<T> CClassifiersManager::getModel(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name) {
    const Kst::CUnicodeString className = u"Folian.Model." + group + u"." + name;
    if (Kst::IsRegisteredClassName(className))
        return Kst::CreateObject<T>(className);
    return Kst::TryCast<T>(library.FindModel(group, name));
}

Kst::CPtr<IClassifier> CClassifiersManager::GetClassifier(
    const Kst::CUnicodeString& group, const Kst::CUnicodeString& name) {
    return getModel<IClassifier>(group, name);
}

Kst::CPtr<IRegressor> CClassifiersManager::GetRegressor(
    const Kst::CUnicodeString& group, const Kst::CUnicodeString& name) {
    return getModel<IRegressor>(group, name);
}

Kst::CPtr<CImageClassifier> CClassifiersManager::GetRleImageClassifier(
    const Kst::CUnicodeString& group, const Kst::CUnicodeString& name) {
    return getModel<CImageClassifier>(group, name);
}

Kst::CPtr<CImageToImageClassifier> CClassifiersManager::GetImageToImageClassifier(
    const Kst::CUnicodeString& group, const Kst::CUnicodeString& name) {
    return getModel<CImageToImageClassifier>(group, name);
}

void CClassifiersManager::GetFaults(Kst::CArray<Kst::CUnicodeString>& faults) {
    library.GetFaults(faults);
}

}
