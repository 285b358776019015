#pragma once

#include <ObjectFactory.h>

namespace Image {

// Registers a class without state: everybody gets the same object, which stays until the end of the process.
template <class T> class CSharedObjectRegistrar : private Kst::CClassRegistrar<T> {
public:
    explicit CSharedObjectRegistrar(const Kst::CUnicodeString& name) : Kst::CClassRegistrar<T>(name, &getObject) {}

private:
    static Kst::CPtr<Kst::IObject> getObject() {
        static T* const object = create();
        return static_cast<Kst::IObject*>(object);
    }
    static T* create() {
        T* const object = new T;
        object->AddRef();
        return object;
    }
};

}
