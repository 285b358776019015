#pragma once

#include "Finders/Tables/TableStructuresGeneratorsCommonParams.h"
#include "Objects/Tables/SplitPointTools.h"
#include <optional>

namespace Folian {

class CBlackSeparator;

// Whether dashes stand between the columns of a table: in empty cells, or as the pieces of its rules.
bool IsDashTable(const CSplitPoints& vertSplitPoints, const CTableStructuresGeneratorsCommonParams& params);

// Guesses which of the cuts between the rows of such a table are dashes and no rules. Each hypothesis is the list
// without the cuts that one rule doubts.
class CDashTableHorzSplitsHypothesesGenerator {
public:
    using CHypotheses = Kst::CArray<CSplitPoints>;

    explicit CDashTableHorzSplitsHypothesesGenerator(const CTableStructuresGeneratorsCommonParams& params);

    // These append: for the dashed model, and for tables whose cuts are all drawn.
    void GenerateForDashedModel(const CSplitPoints& splitPoints, CHypotheses& hypotheses) const;
    void Generate(
        const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints, CHypotheses& hypotheses) const;

private:
    using CHypothesis = std::optional<CSplitPoints>; // nothing when it would be the same list

    const CTableStructuresGeneratorsCommonParams& params;
    Kst::CArray<CBlackSeparator*> rules; // the horizontal ones

    // `coveringKinds` are those of parts that confirm the doubtful ones beside them.
    CHypothesis removeUncoveredKind(const CSplitPoints& splitPoints, unsigned kinds, unsigned coveringKinds) const;
    CHypothesis removeParts(const CSplitPoints& splitPoints, unsigned kinds, unsigned coveringKinds) const;
    CHypothesis removeWeakRules(const CSplitPoints& splitPoints) const;
    CHypothesis removeThinRules(const CSplitPoints& splitPoints) const;
    CHypothesis removeDashedLines(const CSplitPoints& splitPoints, const std::optional<int>& dashLength) const;
    CHypothesis removeShortSplitPoints(const CSplitPoints& splitPoints, const CSplitPoints& vertSplitPoints) const;
    CHypothesis removeThinGaps(const CSplitPoints& splitPoints, int minThickness) const;

    std::optional<int> findDashLengthByComponents() const;
    std::optional<int> findDashLengthByDots() const;
};

}
