#pragma once

#include "Objects/Tables/TableSplitLine.h"
#include <Array.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CLineFragments;

// Finds places of tables that have no rules. White gaps between lines side by side are chained down the page, as long as
// the lines on both sides stay aligned. Chains that run beside each other over the same rows divide the columns of a table.
class CTableHypothesesByWhiteRectsFinder {
public:
    // The page and the lines must outlive the finder. A line height of -1 is unknown.
    CTableHypothesesByWhiteRectsFinder(
        const CSRect& areaRect, const Scrivo::IPageObjects* pageObjects, const CLineFragments& lines, int lineHeight);

    // Appends the tables, which reach around whole lines.
    void FindHypotheses(Kst::CArray<CTableSplitLine>& hypotheses) const;

private:
    const CSRect areaRect;
    const CLineFragments& lines;
    const int lineHeight;
    const int minGapWidth;

    CSRect growByLines(CSRect rect) const;
};

}
