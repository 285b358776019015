#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

std::span<const CInstancesComparatorRow> GetInstancesComparators() {
    return {};
}

}
