#pragma once

#include "MemoryManagers.h"
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#endif

// What the memory managers have in common. Each takes its memory in regions, which start at a multiple of 64 KB and fill
// whole units of it. One table for the process names the manager of each unit, so `delete` finds the manager of a block
// by its address.
namespace Kst {

constexpr std::size_t RegionUnit = 65536;
constexpr std::size_t BlockAlignment = 16;

// Answers memory of `size` bytes, rounded up to whole units; `size` becomes that.
void* AllocRegion(std::size_t& size, IMemoryManager* owner);
void FreeRegion(void* region, std::size_t size);

[[noreturn]] void ThrowMemoryException();

inline std::size_t RoundUp(std::size_t size, std::size_t unit) {
    return (size + unit - 1) / unit * unit;
}

// The address sanitizer finds the use of memory that is free within a region.
inline void Poison([[maybe_unused]] void* memory, [[maybe_unused]] std::size_t size) {
#ifdef __SANITIZE_ADDRESS__
    ASAN_POISON_MEMORY_REGION(memory, size);
#endif
}
inline void Unpoison([[maybe_unused]] void* memory, [[maybe_unused]] std::size_t size) {
#ifdef __SANITIZE_ADDRESS__
    ASAN_UNPOISON_MEMORY_REGION(memory, size);
#endif
}

}
