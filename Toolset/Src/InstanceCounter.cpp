#include <InstanceCounter.h>

template class Gavrel::CSelfRegisterListNode<Folian::CInstanceCounter>;

namespace Folian {

void ResetInstanceCounters() {
    for (CInstanceCounter* counter = CInstanceCounter::GetFirst(); counter != nullptr; counter = counter->GetNext())
        counter->Reset();
}

}
