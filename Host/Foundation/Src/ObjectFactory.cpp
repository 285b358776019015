#include "ObjectFactory.h"
#include "Archive.h"
#include "CriticalSection.h"
#include "HashTable.h"
#include "MemoryManagers.h"
#include "StaticPart.h"
#include <typeindex>
#include <unordered_map>

namespace Kst {

namespace {

struct CClass {
    TCreateObjectFunction Create;
    std::type_index Type;
    int StaticPart; // during which it was registered
};

struct CNameHash {
    std::size_t operator()(const CUnicodeString& name) const { return CalculateHash(name); }
};

struct CClasses {
    CCriticalSection Section;
    std::unordered_map<CUnicodeString, CClass, CNameHash> ByName;
    // Not a map in order: the order of type_info is none when some types are local to their files.
    std::unordered_map<std::type_index, CUnicodeString> Names;
};

// Never destroyed: it serves the first initialiser and the last destructor of every module.
CClasses& getClasses() {
    static CClasses& classes = []() -> CClasses& {
        const CMemoryManagerSwitcher switcher(nullptr);
        return *new CClasses;
    }();
    return classes;
}

TCreateObjectFunction findCreateFunction(const CUnicodeString& name) {
    CClasses& classes = getClasses();
    const CCriticalSectionLock lock(classes.Section);
    const auto found = classes.ByName.find(name);
    return found != classes.ByName.end() ? found->second.Create : nullptr;
}

void store(const IObject* object, CArchive& archive) {
    // Storing changes nothing; Serialize is not const because loading goes the same way.
    const_cast<IObject*>(object)->Serialize(archive);
}

void load(IObject* object, const CArchive& source) {
    const CArray<unsigned char>& data = source.GetData();
    CArchive archive(source.GetName(), data.GetPtr(), data.Size());
    object->Serialize(archive);
}

const char16_t* const copyArchiveName = u"copy";

}

void RegisterCreateObjectFunction(
    TCreateObjectFunction create, const std::type_info& type, const CUnicodeString& name) {
    CClasses& classes = getClasses();
    const CCriticalSectionLock lock(classes.Section);
    const CMemoryManagerSwitcher switcher(nullptr);
    if (classes.ByName.contains(name) || classes.Names.contains(type))
        GenerateInternalError("ObjectFactory", __LINE__);
    classes.ByName.emplace(name, CClass{create, type, GetOpenStaticPart()});
    classes.Names.emplace(type, name);
}

void UnregisterCreateObjectFunction(const std::type_info& type) {
    CClasses& classes = getClasses();
    const CCriticalSectionLock lock(classes.Section);
    const auto found = classes.Names.find(type);
    if (found == classes.Names.end())
        return;
    classes.ByName.erase(found->second);
    classes.Names.erase(found);
}

void WithdrawCreateFunctions(int staticPart) {
    CClasses& classes = getClasses();
    const CCriticalSectionLock lock(classes.Section);
    std::erase_if(classes.ByName, [&](const auto& item) {
        if (item.second.StaticPart != staticPart)
            return false;
        classes.Names.erase(item.second.Type);
        return true;
    });
}

bool IsRegisteredClassName(const CUnicodeString& name) {
    return findCreateFunction(name) != nullptr;
}

CUnicodeString GetRegisteredClassName(const std::type_info& type) {
    CClasses& classes = getClasses();
    const CCriticalSectionLock lock(classes.Section);
    const auto found = classes.Names.find(type);
    return found != classes.Names.end() ? found->second : CUnicodeString();
}

TCreateObjectFunction GetCreateObjectFunction(const CUnicodeString& name) {
    const TCreateObjectFunction create = findCreateFunction(name);
    if (create == nullptr)
        GenerateInternalError("ObjectFactory", __LINE__);
    return create;
}

CPtr<IObject> DoCreateObject(const CUnicodeString& name, TModuleInstanceGetter) {
    return GetCreateObjectFunction(name)();
}

void CopyObject(const IObject* from, IObject* to) {
    Check(from != nullptr && to != nullptr && typeid(*from) == typeid(*to));
    if (from == to)
        return;
    CArchive archive(copyArchiveName);
    store(from, archive);
    load(to, archive);
}

CPtr<IObject> DuplicateObject(const IObject* object) {
    Check(object != nullptr);
    const CPtr<IObject> result = DoCreateObject(GetRegisteredClassName(typeid(*object)));
    CopyObject(object, result.Ptr());
    return result;
}

bool IsEqualBySerialization(const IObject* first, const IObject* second) {
    if (first == second)
        return true;
    if (first == nullptr || second == nullptr || typeid(*first) != typeid(*second))
        return false;
    CArchive firstArchive(copyArchiveName);
    CArchive secondArchive(copyArchiveName);
    store(first, firstArchive);
    store(second, secondArchive);
    const CArray<unsigned char>& firstData = firstArchive.GetData();
    const CArray<unsigned char>& secondData = secondArchive.GetData();
    return std::equal(firstData.begin(), firstData.end(), secondData.begin(), secondData.end());
}

}
