#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include <LineFragment.h>
#include <PageInfo.h>

namespace Folian {

// Cleans the cuts that were found in a table before a structure is made of them: those found twice are joined, short and
// weak ones dropped, and white ones that touch two drawn ones. The outputs are appended to and sorted by position.
class CTableSplitPointsFilter {
public:
    // Heights in pixels; that of the words is -1 when unknown.
    CTableSplitPointsFilter(const CSRect& rect, const Scrivo::IPageInfo& pageInfo, const CLineFragments& lines,
        int lineHeight, int wordHeight);

    void FilterHorzSplitPoints(const CSplitPoints& splitPoints, CSplitPoints& filtered) const;
    void FilterVertSplitPoints(const CSplitPoints& splitPoints, CSplitPoints& filtered) const;

    struct CBorders {
        Kst::CPtr<CSplitPoint> Left; // null for none
        Kst::CPtr<CSplitPoint> Top;
        Kst::CPtr<CSplitPoint> Right;
        Kst::CPtr<CSplitPoint> Bottom;
    };
    // Both directions, without the borders of the table.
    CBorders FilterSplitPointsAndBorders(const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints,
        CSplitPoints& filteredHorz, CSplitPoints& filteredVert) const;

    // Tells whether its quality is too low for its kinds. Strictly: a white or dotted cut must be better, a black one
    // may be worse.
    static bool IsWeakSplitPoint(const CSplitPoint& splitPoint, bool isStrict);

private:
    const CSRect rect;
    const CLineFragments& lines;
    const int lineHeight;
    const int referenceHeight; // of words on digital pages
    const int implicitHeight; // the same where the words are known

    void mergeRules(CSplitPoints& explicitSplitPoints) const;
};

}
