#pragma once

#include "Finders/Tables/Extraction/FoundTable.h"
#include <PageObjectsSource.h>

namespace Folian::TablesExtractor {

// Decides which of two tables that overlap stays.
class CHypothesesComparator {
public:
    CHypothesesComparator(Scrivo::IPageObjects* pageObjects, const CSRect& areaRect);

    bool UseSecondaryThresholds = false;

    bool IsFirstBetter(const CFoundTable& first, const CFoundTable& second) const; // also when both are equal

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const CSRect areaRect;
    const int resolution;

    int calculateScore(const CFoundTable& first, const CFoundTable& second) const; // not below 0: the first is better
    int compareByContinuation(const CTableStructure& a, const CTableStructure& b) const;
    bool isNestedInFullWidth(const CTableStructure& table, const CTableStructure& part) const;
    int calculateContinuationBonus(
        const CTableStructure& table, const CTableStructure& part, bool isOnlyHorizontal) const;
    bool isFramedAndIsolated(const CTableStructure& table) const;
    int compareByCutWords(const CSRect& a, const CSRect& b) const;
};

}
