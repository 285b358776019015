#pragma once

#include <atomic>
#include <SelfRegister.h>

namespace Folian {

// Numbers the objects of one class, so that a map can know them by their numbers: 0, 1, 2 and so on, and again from 0
// after the largest number. Each class has a counter of its own in its source file:
//
//     CInstanceCounter hypothesesCounter;
//
//     CShadowHypothesis::CShadowHypothesis() : Id(hypothesesCounter.TakeId()) {}
class CInstanceCounter : public Gavrel::CSelfRegisterListNode<CInstanceCounter> {
public:
    CInstanceCounter() = default;

    int TakeId() { return static_cast<int>(next.fetch_add(1, std::memory_order_relaxed) & 0x7FFFFFFF); }
    void Reset() { next = 0; }

private:
    std::atomic<unsigned> next = 0;
};

// All counters begin again at 0.
void ResetInstanceCounters();

}

extern template class Gavrel::CSelfRegisterListNode<Folian::CInstanceCounter>;
