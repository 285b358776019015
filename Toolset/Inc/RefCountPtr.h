#pragma once

#include <Object.h>

namespace Folian {

// Shares an object that does not count its references itself, such as an array. The object goes with the last copy;
// using an empty pointer's object is an internal error.
template <class T> class CRefCountPtr {
public:
    CRefCountPtr() = default;
    explicit CRefCountPtr(Kst::CPtrOwner<T> object) : holder(new CHolder(std::move(object))) {}

    T* operator->() const { return holder->Object.operator->(); }
    T& operator*() const { return *holder->Object; }
    explicit operator bool() const { return static_cast<bool>(holder); }

private:
    struct CHolder : Kst::CFastObject {
        explicit CHolder(Kst::CPtrOwner<T> object) : Object(std::move(object)) {}
        const Kst::CPtrOwner<T> Object;
    };

    Kst::CPtr<CHolder> holder;
};

}
