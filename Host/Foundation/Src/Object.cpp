#include "Object.h"

namespace Kst {

IObject::~IObject() = default;

bool IObject::TryAddRef() const {
    int count = refCount.load(std::memory_order_relaxed);
    while (count > 0) {
        if (refCount.compare_exchange_weak(count, count + 1, std::memory_order_acquire, std::memory_order_relaxed))
            return true;
    }
    return false;
}

void IObject::Serialize(CArchive&) {
    GenerateInternalError("Object", __LINE__);
}

CFastObject::~CFastObject() = default;

void GenerateNullReferenceError() {
    GenerateInternalError("Object", 376);
}
void GenerateEmptyOwnerError() {
    GenerateInternalError("PtrOwner", __LINE__);
}
void GenerateInterfaceCastError() {
    GenerateInternalError("Errors", 154);
}
void GenerateClassCastError() {
    GenerateInternalError("Errors", 162);
}

}
