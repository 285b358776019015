#pragma once

#include "Finders/Tables/TableAnalysisStopper.h"
#include "Finders/Tables/TableStructuresGeneratorsCommonParams.h"

namespace Folian {

class CTableStructuresComparator;

// Lets every model propose structures of a table and picks the best one.
class CTableStructuresGenerator {
public:
    using CStructures = Kst::CArray<Kst::CPtr<CTableStructure>>;

    explicit CTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params)
        : params(params), stopper(new CDefaultTableAnalysisStopper) {}

    unsigned Models = AllTableStructureModels; // a set of TTableStructureModel

    void SetStopper(ITableAnalysisStopper* value); // asked only when pairs are compared

    Kst::CPtr<CTableStructure> Generate() const; // null when no model has a proposal that holds

private:
    const CTableStructuresGeneratorsCommonParams params;
    Kst::CPtr<ITableAnalysisStopper> stopper;

    Kst::CPtr<CTableStructure> generateByComparison() const;
    static bool replaceIfBetter(const CTableStructuresComparator& comparator,
        const Kst::CPtr<CTableStructure>& candidate, Kst::CPtr<CTableStructure>& best);
    bool isConclusive(const CTableStructure& structure) const;

    Kst::CPtr<CTableStructure> generateByScoring() const;
    Kst::CPtr<CTableStructure> selectByScoring(const CStructures& structures) const;

    // The same table with better rows, if the text shows any.
    Kst::CPtr<CTableStructure> followTextRows(
        const Kst::CPtr<CTableStructure>& structure, const CTableStructuresComparator* comparator) const;
    // The comparator, if any, learns what was found out about the structure.
    bool acceptStructure(CTableStructure& structure, const CTableStructuresComparator* comparator) const;
    CQuality calculateStructureQuality(
        const CTableStructure& structure, const CTableStructuresComparator* comparator) const;
};

}
