#pragma once

#include "Finders/Tables/Structures/TableAnalysisProbabilityImagesExtractor.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures whose cuts a network saw on the image of the table. Only the most thorough analysis asks it.
class CSPLERGETableStructuresGenerator {
public:
    explicit CSPLERGETableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params) : params(params) {}

    void Generate(CTableStructures& structures) const;

private:
    const CTableStructuresGeneratorsCommonParams params;

    void findRowCuts(CTableAnalysisProbabilityImagesExtractor& images, CSplitPoints& splitPoints) const;
    void findColumnCuts(CTableAnalysisProbabilityImagesExtractor& images, CSplitPoints& splitPoints) const;
};

}
