#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include <Comparators.h>
#include <Rect.h>
#include <span>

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

struct CInstancesComparisonContext {
    const CDocumentModelContext& Context;
};

using CInstancesComparison = CComparison<CInstancesComparisonContext, CDocumentModelInstancesPair>;
using CInstancesComparatorRow = CComparatorRow<CInstancesComparisonContext, CDocumentModelInstancesPair>;

// Every comparator of instances has its row here.
std::span<const CInstancesComparatorRow> GetInstancesComparators();

}
