#pragma once

#include "Errors.h"
#include <atomic>
#include <type_traits>
#include <utility>

namespace Kst {

class CArchive;

// The virtual base of every interface. Objects are counted, by all threads together, and deleted with the last
// reference; CPtr does the counting.
class IObject {
public:
    IObject() = default;
    IObject(const IObject&) : refCount(0) {}
    IObject& operator=(const IObject&) { return *this; }
    virtual ~IObject();

    void AddRef() const { refCount.fetch_add(1, std::memory_order_relaxed); }
    void Release() const {
        if (refCount.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }
    int GetRefCount() const { return refCount.load(std::memory_order_relaxed); }
    // Does not revive an object that has lost its last reference: false then.
    bool TryAddRef() const;

    // Stores or loads the object. An object that does not override this cannot be copied or archived: internal error.
    virtual void Serialize(CArchive& archive);

private:
    mutable std::atomic<int> refCount = 0;
};

// The base of counted objects that only one thread uses at a time.
class CFastObject {
public:
    CFastObject() = default;
    CFastObject(const CFastObject&) {}
    CFastObject& operator=(const CFastObject&) { return *this; }
    virtual ~CFastObject();

    void AddRef() const { refCount++; }
    void Release() const {
        if (--refCount == 0)
            delete this;
    }
    int GetRefCount() const { return refCount; }

private:
    mutable int refCount = 0;
};

[[noreturn]] void GenerateNullReferenceError();
[[noreturn]] void GenerateEmptyOwnerError();
[[noreturn]] void GenerateInterfaceCastError();
[[noreturn]] void GenerateClassCastError();

// Shares an object that counts its references. Using a null pointer's object is an internal error. An object on the
// stack must never be held by a CPtr.
template <class T> class CPtr {
public:
    CPtr() = default;
    CPtr(std::nullptr_t) {}
    CPtr(T* object) : object(object) { addRef(); }
    CPtr(const CPtr& other) : object(other.object) { addRef(); }
    CPtr(CPtr&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template <class S>
    requires std::is_convertible_v<S*, T*> CPtr(const CPtr<S>& other) : object(other.object) { addRef(); }
    template <class S>
    requires std::is_convertible_v<S*, T*> CPtr(CPtr<S>&& other)
    noexcept : object(std::exchange(other.object, nullptr)) {}
    ~CPtr() {
        if (object != nullptr)
            object->Release();
    }

    // The old object is released last.
    CPtr& operator=(CPtr other) noexcept {
        std::swap(object, other.object);
        return *this;
    }

    T* Ptr() const { return object; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (object == nullptr)
            GenerateNullReferenceError();
        return *object;
    }
    explicit operator bool() const { return object != nullptr; }

    template <class S> bool operator==(const CPtr<S>& other) const { return object == other.Ptr(); }
    template <class S> bool operator==(S* other) const { return object == other; }
    bool operator==(std::nullptr_t) const { return object == nullptr; }

private:
    T* object = nullptr;

    void addRef() const {
        if (object != nullptr)
            object->AddRef();
    }

    template <class S> friend class CPtr;
};

// The sole owner of an object, which it deletes at its end or when it gets another one.
template <class T> class CPtrOwner {
public:
    CPtrOwner() = default;
    explicit CPtrOwner(T* object) : object(object) {}
    CPtrOwner(CPtrOwner&& other) noexcept : object(other.Detach()) {}
    template <class S>
    requires std::is_convertible_v<S*, T*> CPtrOwner(CPtrOwner<S>&& other)
    noexcept : object(other.Detach()) {}
    ~CPtrOwner() { delete object; }

    CPtrOwner& operator=(CPtrOwner&& other) noexcept {
        if (this != &other)
            Reset(other.Detach());
        return *this;
    }

    void Reset(T* newObject = nullptr) {
        if (newObject != object)
            delete std::exchange(object, newObject);
    }
    // Gives the object away.
    T* Detach() { return std::exchange(object, nullptr); }

    T* Ptr() const { return object; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (object == nullptr)
            GenerateEmptyOwnerError();
        return *object;
    }
    explicit operator bool() const { return object != nullptr; }
    bool operator==(std::nullptr_t) const { return object == nullptr; }

private:
    T* object = nullptr;
};

template <class S> S* GetRawPointer(S* object) {
    return object;
}
template <class S> S* GetRawPointer(const CPtr<S>& object) {
    return object.Ptr();
}

// The object seen as T, null when it is null or no T. `object` is a CPtr or a plain pointer here and below.
template <class T, class S> T* TryCast(const S& object) {
    return dynamic_cast<T*>(GetRawPointer(object));
}

// The object's interface T. An object without it, or none at all, is an internal error.
template <class T, class S> CPtr<T> InterfaceCast(const S& object) {
    T* const result = TryCast<T>(object);
    if (result == nullptr)
        GenerateInterfaceCastError();
    return result;
}

// The object as the class T that it must be: anything else is an internal error.
template <class T, class S> T& ClassCast(const S& object) {
    T* const result = TryCast<T>(object);
    if (result == nullptr)
        GenerateClassCastError();
    return *result;
}

}
