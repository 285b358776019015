#pragma once

#include "Module.h"
#include "Object.h"
#include <typeinfo>

// Objects of other modules are created by the name of their class:
//
//     const Kst::CPtr<Image::IRegion> region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
namespace Kst {

typedef HModule (*TModuleInstanceGetter)();
typedef CPtr<IObject> (*TCreateObjectFunction)();

// A name or type that is registered already is an internal error.
void RegisterCreateObjectFunction(TCreateObjectFunction, const std::type_info& type, const CUnicodeString& name);
void UnregisterCreateObjectFunction(const std::type_info& type); // an unknown one: nothing
bool IsRegisteredClassName(const CUnicodeString& name);
CUnicodeString GetRegisteredClassName(const std::type_info& type); // empty: not registered

// An unknown name is an internal error. Some classes answer a shared object. The calling module has no effect.
CPtr<IObject> DoCreateObject(const CUnicodeString& name, TModuleInstanceGetter caller = nullptr);
template <class T> CPtr<T> CreateObject(const CUnicodeString& name, TModuleInstanceGetter caller = nullptr) {
    return InterfaceCast<T>(DoCreateObject(name, caller));
}

// Makes many objects of one class: the name is looked up once, so the class must stay registered.
//
//     static const Kst::CObjectMaker<Image::IRegion> maker(u"Image.Region");
//     const Kst::CPtr<Image::IRegion> region = maker.Create();
TCreateObjectFunction GetCreateObjectFunction(const CUnicodeString& name); // an unknown name is an internal error
template <class T> class CObjectMaker {
public:
    explicit CObjectMaker(const CUnicodeString& name) : create(GetCreateObjectFunction(name)) {}
    CPtr<T> Create() const { return InterfaceCast<T>(create()); }

private:
    const TCreateObjectFunction create;
};

// Registers a class as long as the registrar lives:
//
//     const Kst::CClassRegistrar<CRegion> regionRegistrar(u"Image.Region");
template <class T> class CClassRegistrar {
public:
    explicit CClassRegistrar(
        const CUnicodeString& name,
        TCreateObjectFunction create = []() -> CPtr<IObject> { return static_cast<IObject*>(new T); }) {
        RegisterCreateObjectFunction(create, typeid(T), name);
    }
    CClassRegistrar(const CClassRegistrar&) = delete;
    CClassRegistrar& operator=(const CClassRegistrar&) = delete;
    ~CClassRegistrar() { UnregisterCreateObjectFunction(typeid(T)); }
};

// The operations below work through IObject::Serialize, so the classes concerned implement it.

// Both objects must be of the same class. `from` is stored completely before `to` changes.
void CopyObject(const IObject* from, IObject* to);
// The class must be registered.
CPtr<IObject> DuplicateObject(const IObject* object);
// Two nulls are equal; objects of different classes are not.
bool IsEqualBySerialization(const IObject* first, const IObject* second);

}
