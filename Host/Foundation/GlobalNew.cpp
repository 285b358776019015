// The allocation functions of every program and library of ours: `new` and `delete` work on the current memory manager.
// All forms are here because a sanitizer replaces those that are missing. The aligned forms stay with the C++ runtime.

#include "Errors.h"
#include "MemoryManagers.h"
#include <new>

namespace {

void* allocOrNull(std::size_t size) noexcept {
    try {
        return Kst::doAlloc(size);
    } catch (Kst::CMemoryException* exception) {
        delete exception;
        return nullptr;
    }
}

}

void* operator new(std::size_t size) {
    return Kst::doAlloc(size);
}
void* operator new[](std::size_t size) {
    return Kst::doAlloc(size);
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return allocOrNull(size);
}
void* operator new[](std::size_t size, const std::nothrow_t&) noexcept {
    return allocOrNull(size);
}

void operator delete(void* block) noexcept {
    Kst::doFree(block);
}
void operator delete[](void* block) noexcept {
    Kst::doFree(block);
}
void operator delete(void* block, std::size_t) noexcept {
    Kst::doFree(block);
}
void operator delete[](void* block, std::size_t) noexcept {
    Kst::doFree(block);
}
void operator delete(void* block, const std::nothrow_t&) noexcept {
    Kst::doFree(block);
}
void operator delete[](void* block, const std::nothrow_t&) noexcept {
    Kst::doFree(block);
}
