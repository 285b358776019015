#pragma once

#include "Finders/Tables/Structures/TableColumnsSearch.h"

namespace Folian {

// Tells how surely a white gap parts two columns of a table.
class CTableColumnGapRater {
public:
    explicit CTableColumnGapRater(const CTableColumnsSearch& search) : search(search) {}

    // Rates a gap by the text profile of the table: it should be low, wide and steep. Text in it counts against it.
    CQuality CalculateGapQuality(const CShortInterval& gap, const Kst::CArray<int>& profile) const;
    // Along white separators of the page a gap is surer.
    void CorrectBySeparators(CSplitPoint& splitPoint) const;
    // A gap that commas or points mark on many lines may be one inside numbers or sentences.
    CQuality CalculatePunctuationPenalty(const CSplitPoint& splitPoint) const;

private:
    using CIntervals = Kst::CArray<CShortInterval>;

    const CTableColumnsSearch& search;

    CQuality calculateEmptiness(const CSRect& rect) const;
    void collectMarkTops(const CSRect& rect, Kst::CArray<int>& tops) const;
    void collectRows(const CSRect& rect, CIntervals& rows) const;
};

}
