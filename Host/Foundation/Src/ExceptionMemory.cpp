// In a file of their own: inlined, they make the compiler warn of mismatched allocation functions.

#include "Errors.h"
#include <atomic>
#include <cstdlib>

namespace Kst {

namespace {

// Out of memory is reported even when there is none left for the report.
constexpr std::size_t MaxReservedSize = 64;
constexpr int ReserveSize = 32; // exceptions at a time

struct CReservedPlace {
    alignas(16) char Memory[MaxReservedSize];
    std::atomic<bool> IsTaken;
};

constinit CReservedPlace reserve[ReserveSize] = {};

void* takeReservedPlace() {
    for (CReservedPlace& place : reserve) {
        if (!place.IsTaken.exchange(true))
            return place.Memory;
    }
    std::abort();
}

}

static_assert(sizeof(CMemoryException) <= MaxReservedSize);

void* CException::operator new(std::size_t size) {
    if (void* const memory = std::malloc(size))
        return memory;
    if (size > MaxReservedSize)
        throw new CMemoryException;
    return takeReservedPlace();
}

void CException::operator delete(void* exception) noexcept {
    for (CReservedPlace& place : reserve) {
        if (exception == place.Memory) {
            place.IsTaken = false;
            return;
        }
    }
    std::free(exception);
}

}
