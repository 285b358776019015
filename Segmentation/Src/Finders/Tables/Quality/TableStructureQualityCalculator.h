#pragma once

#include "Finders/Tables/Quality/TableStructureMeasures.h"

namespace Folian {

// Rates the rows and columns of a table by single criteria. The structure must not change meanwhile.
class CTableStructureQualityCalculator {
public:
    // The page objects and the lines may be missing. The word height is -1 when unknown.
    CTableStructureQualityCalculator(
        const CTableStructure& structure, const CTableQualityCalculatorParams& params, int wordHeight)
        : measures(structure, params, wordHeight) {}

    CQuality CalculateQuality(TTableStructureQualityCriterion criterion) const; // never undefined

    static const char16_t* GetCriterionName(TTableStructureQualityCriterion criterion); // "Grid" ...

private:
    const CTableStructureMeasures measures;
};

constexpr int TableStructureCriteriaCount = TSC_CellsCount + 1;

}
