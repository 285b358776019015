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
    // The product over a set, until nothing is left of it. `visit` is told each criterion that was asked and its answer.
    template <class TVisit> CQuality CalculateProduct(unsigned criteria, const TVisit& visit) const;

    static const char16_t* GetCriterionName(TTableStructureQualityCriterion criterion); // "Grid" ...

private:
    const CTableStructureMeasures measures;
};

constexpr int TableStructureCriteriaCount = TSC_CellsCount + 1;

template <class TVisit>
CQuality CTableStructureQualityCalculator::CalculateProduct(unsigned criteria, const TVisit& visit) const {
    CQuality product = CQuality::BestQuality;
    for (int i = 0; i < TableStructureCriteriaCount && product != CQuality::WorstQuality; i++) {
        if ((criteria >> i & 1) == 0)
            continue;
        const auto criterion = static_cast<TTableStructureQualityCriterion>(i);
        const CQuality quality = CalculateQuality(criterion);
        visit(criterion, quality);
        product = product * quality;
    }
    return product;
}

}
