#pragma once

#include "Finders/Tables/Headers/TableHeaderStructuresPair.h"
#include <Classification.h>

namespace Folian {

// Decides which of two headers of a table is better.
class CTableHeaderStructuresComparator {
public:
    explicit CTableHeaderStructuresComparator(const CTableHeaderContext& context);
    ~CTableHeaderStructuresComparator();

    // -100 to 100, above 0 when the first one is better.
    int Compare(const CTableHeaderStructure& first, const CTableHeaderStructure& second) const;

private:
    const CTableHeaderContext context;
    const Kst::CPtr<IClassifier> classifier;
};

}
