#pragma once

#include "Models/Columns/MultyColumn/ColumnsArea.h"

namespace Folian {

// Tells where in an area the text lies, and which numbers of columns its separators speak against:
//
//     CTextExtent extent(area);
//     const CSRect textRect = extent.Find();
//
// Where words and boxes disagree, the extent wins whose even divisions fall on more separators.
class CTextExtent {
public:
    explicit CTextExtent(const CColumnsArea& area) : area(area), measures(area.Measures) {}

    CSRect Find(); // empty without text
    unsigned GetExcludedCounts() const { return excludedCounts; } // as a set; known when the extent was found

private:
    // How far separators cover the boundaries of even columns, by the number of columns: 0 to 1000.
    struct CScores {
        int Values[MaxColumnsCount + 1] = {};
        int GetMax() const;
    };

    const CColumnsArea& area;
    const CPageTextMeasures& measures;
    unsigned excludedCounts = 0;

    bool isSureWord(const CWordFragment& word) const;
    CSRect findWordsRect(Kst::CArray<int>& profile) const;
    CSRect trimToDenseWords(const CSRect& wordsRect, const Kst::CArray<int>& profile) const;
    CSRect addBoxesAndRules(const CSRect& rect, const CSRect& wordsRect) const;

    CSRect chooseExtent(const CSRect& wordsRect, const CSRect& boxesRect);
    bool isEdgeCrossedByWord(const CSRect& rect) const;

    CScores calculateScores(const CSRect& rect) const;
    int calculateScore(const CSRect& rect, int columnsCount) const;
    unsigned getSupportedCounts(const CSRect& rect, const CScores& scores) const;
    void excludeUnsupportedCounts(const CSRect& rect, const CScores& scores);
    void getBoundaryStrengths(const CSRect& rect, int columnsCount, Kst::CArray<int>& strengths) const;
    int getSeparatorStrength(const CSRect& rect, int x, const CSeparatorVariant& separator) const;
    int getBoundaryTolerance(const CSRect& rect, int columnsCount) const;
};

}
