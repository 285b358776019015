#pragma once

#include "Finders/Tables/TableStructuresPair.h"
#include <Classification.h>

namespace Folian {

// Tells which of two structures of one table is better.
class CTableStructuresComparator {
public:
    explicit CTableStructuresComparator(const CTableStructuresGeneratorsCommonParams& params);
    ~CTableStructuresComparator();

    bool IsFirstBetter(const CTableStructuresPair& pair) const;

    // Spares the comparator rating the structure once more by this criterion.
    void RememberQuality(
        const CTableStructure& structure, TTableStructureQualityCriterion criterion, CQuality quality) const {
        context.GetRememberedQuality(structure, criterion) = quality;
    }

private:
    const CTableStructuresComparisonContext context;
    const Kst::CPtr<IClassifier> classifier;
};

// The scores of structures that compete for a table, in their order: the lower, the better.
Kst::CArray<double> CalculateTableStructuresScores(const CTableStructuresGeneratorsCommonParams& params,
    const Kst::CArray<Kst::CPtr<CTableStructure>>& structures, const IRegressor& regressor);

}
