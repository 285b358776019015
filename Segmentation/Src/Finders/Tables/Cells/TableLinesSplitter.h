#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include <LineFragment.h>

namespace Folian {

// Appends the pieces of a line that is cut at the positions, the last one first.
void SplitTableLine(const CLineFragment& line, Kst::CArray<int>& positions, CLineFragments& pieces);

// Cuts the lines of a table that run over the border between two cells, where the text around them confirms the border.
//
//     lines = CTableLinesSplitter(rect, lineHeight, horzSplitPoints, vertSplitPoints).Split(*lines);
class CTableLinesSplitter {
public:
    CTableLinesSplitter(
        const CSRect& rect, int lineHeight, const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints);

    Kst::CPtr<CLineFragments> Split(CLineFragments& lines) const; // the same container when no line is cut

private:
    struct CCut {
        CLineFragment* Line;
        int Position;
    };
    using CCuts = Kst::CArray<CCut>;

    const CSRect rect;
    const int lineHeight;
    Kst::CArray<int> columns; // x of the cuts between columns, ascending
    Kst::CArray<int> rows;

    CCuts findColumnCuts(const CLineFragments& lines) const;
    CCuts findRowCuts(const CLineFragments& lines) const;
    void validateColumnCuts(const CLineFragments& lines, CCuts& cuts) const;
    int findMaxGap(const CLineFragments& lines, const CSRect& left, const CSRect& right) const;
    bool isRowCutConfirmed(const CLineFragments& lines, const CCut& cut) const;
};

}
