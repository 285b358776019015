#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include <StructuresComparatorBase.h>

namespace Folian {

// Two interpretations of a page that compete. Both must be there.
class CDocumentModelInstancesPair {
public:
    CDocumentModelInstancesPair(const CDocumentModelInstance* first, const CDocumentModelInstance* second)
        : first(first), second(second) {
        Kst::Check(first != nullptr && second != nullptr);
    }

    const CDocumentModelInstance& GetFirst() const { return *first; }
    const CDocumentModelInstance& GetSecond() const { return *second; }

private:
    Kst::CPtr<const CDocumentModelInstance> first;
    Kst::CPtr<const CDocumentModelInstance> second;
};

using CModelInstancesComparator = CStructuresComparatorBase<CDocumentModelContext, CDocumentModelInstancesPair>;

}
