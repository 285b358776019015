#pragma once

#include "Finders/Tables/TableHeaderAnalysisCommonParams.h"
#include "Objects/Tables/TableHeaderStructure.h"

namespace Folian {

struct CTableHeaderStructureHypothesis {
    Kst::CPtr<CTableHeaderStructure> Structure;
    int Penalty = 0; // 0 for the best
};

// Finds which rows on top of a table, or which columns at its left, are its header and how they are cut into cells. The
// split points of the table are given. Answers are remembered between `CreateCache` and `DestroyCache`.
class CTableHeaderStructuresGenerator {
public:
    explicit CTableHeaderStructuresGenerator(const CTableHeaderAnalysisCommonParams& params);
    ~CTableHeaderStructuresGenerator();

    static void CreateCache();
    static void DestroyCache();

    // The models to try, a set of TTableHeaderStructureModel; at first all.
    unsigned Models = 0x3F;

    // The best first. None: the table has no header.
    void Generate(Kst::CArray<CTableHeaderStructureHypothesis>& hypotheses);
    void GenerateLeftHeader(Kst::CArray<CTableHeaderStructureHypothesis>& hypotheses);

private:
    const CTableHeaderAnalysisCommonParams params;

    void findOrGenerate(TTableHeaderSide side, Kst::CArray<CTableHeaderStructureHypothesis>& hypotheses) const;
    void generate(Kst::CArray<CTableHeaderStructureHypothesis>& hypotheses) const;
    void generateLeftHeader(Kst::CArray<CTableHeaderStructureHypothesis>& hypotheses) const;
};

}
