#pragma once

#include "Finders/TextColumns/Analysis/ColumnsPair.h"
#include <Classification.h>

namespace Folian::TextColumnAnalysis {

// Decides which of two readings of an area is the better column.
class CColumnsComparator {
public:
    explicit CColumnsComparator(const CContext& context);
    ~CColumnsComparator();

    bool IsFirstBetter(const CColumnsPair& pair) const; // false also for equal ones

private:
    const CContext& context;
    const Kst::CPtr<IClassifier> classifier;

    CQuality getQuality(const CColumnsPair& pair, TPairClassificationTarget target) const;
};

}
