#include <InstanceCounter.h>

namespace Folian {

void ResetInstanceCounters() {
    for (CInstanceCounter* counter = CInstanceCounter::GetFirst(); counter != nullptr; counter = counter->GetNext())
        counter->Reset();
}

}
