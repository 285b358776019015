#pragma once

#include "Finders/Tables/Extraction/EdgeCandidates.h"
#include "Finders/Tables/Extraction/OverlapsResolver.h"
#include "Finders/Tables/Extraction/SeparatorsExtender.h"
#include "Finders/Tables/Extraction/TableMargins.h"

namespace Folian::TablesExtractor {

// Finds better tables around those that were found: wider ones, taller ones, and both in turn.
class CTableGrower {
public:
    // All must outlive the grower.
    CTableGrower(CFoundTablesAnalyzer& analyzer, const COverlapsResolver& resolver, const CTableMargins& margins);

    // These append new tables. The first is for the usual thresholds, the others for the secondary ones.
    void Grow(const CFoundTable& table, CFoundTables& newTables);
    void Widen(const CFoundTables& tables, CFoundTables& newTables);
    void ExtendVertically(const CFoundTables& tables, CFoundTables& newTables);

private:
    CFoundTablesAnalyzer& analyzer;
    const COverlapsResolver& resolver;
    const CTableMargins& margins;
    const CTableSides sides;
    CSeparatorsExtender extender;
    const int resolution;
    const CSRect areaRect;

    bool isSecondary() const { return analyzer.GetModes().SecondaryThresholds; }
    bool isFull() const;
    bool isBusy() const;

    // True when there is a table, however bad.
    bool addGrown(
        const CSRect& rect, const CFoundTable& table, int textHeight, bool checkSides, CFoundTables& newTables);
    template <class TFirst, class TSecond>
    void growInTurns(CFoundTables& first, CFoundTables& second, const TFirst& growFirst, const TSecond& growSecond);

    void widenTable(const CFoundTable& table, int textHeight, CFoundTables& newTables);
    void moveSide(const CFoundTable& table, const CEdgeCandidates& candidates, TTableCellSide side, int textHeight,
        CFoundTables& newTables);

    void extendTable(const CFoundTable& table, const CFoundTables& others, CFoundTables& newTables);
    void extendTo(const CFoundTable& table, const CEdgeCandidates& candidates, bool isUpward, CFoundTables& newTables);
    void removeInsideTables(const CFoundTables& tables, CEdgeCandidates& candidates) const;
    void widenToWords(CSRect& band) const;
};

}
