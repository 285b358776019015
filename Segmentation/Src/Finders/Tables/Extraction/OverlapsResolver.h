/*
 * Declares a resolver that holds references to an analyzer and a comparator and edits the caller's
 * list of tables in place, with private const helpers that judge a table, a pair of them or a
 * strip of the page.
 */
#pragma once

#include "Finders/Tables/Extraction/FoundTablesAnalyzer.h"
#include "Finders/Tables/Extraction/HypothesesComparator.h"

namespace Folian::TablesExtractor {

// Of tables that overlap one stays.
class COverlapsResolver {
public:
    // Both must outlive the resolver.
    COverlapsResolver(CFoundTablesAnalyzer& analyzer, const CHypothesesComparator& comparator)
        : analyzer(analyzer), comparator(comparator) {}

    void Resolve(CFoundTables& tables) const; // the others keep their order

private:
    CFoundTablesAnalyzer& analyzer;
    const CHypothesesComparator& comparator;

    // Both tables are given by index, so the indices hold only until something is removed from the
    // list.
    bool isFirstBetter(const CFoundTables& tables, int first, int second) const;
    bool extendsVertically(const CTableStructure& table, const CTableStructure& part) const;
    bool isFree(const CSRect& strip, int minArea) const;
    bool isStackOfTables(const CFoundTables& tables, int index) const;
    bool isLongerFilledLinesTable(const CTableStructure& table, const CTableStructure& part) const;
    int getGapBelow(const CTableStructure& table) const; // -1 without text there
};

}
