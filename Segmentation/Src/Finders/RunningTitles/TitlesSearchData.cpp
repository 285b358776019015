/*
 * Holds the geometry that the steps of the title search share: a comparison of heights, the gap
 * between two rectangles and the cover of one rectangle by others.
 */
#include "Finders/RunningTitles/TitlesSearchData.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

bool AreHeightsTooDifferent(int a, int b) {
    // About 1.85: heights 20 and 37 still go together, 20 and 38 do not.
    static const Kst::rational maxRatio(1107, 598);
    const auto [lower, higher] = std::minmax({a, b});
    return higher > maxRatio * lower;
}

CSRect GetRectBetween(const CSRect& a, const CSRect& b) {
    if (OverlapVertically(a, b)) {
        return {
            std::min(a.Right, b.Right), std::max(a.Top, b.Top), std::max(a.Left, b.Left), std::min(a.Bottom, b.Bottom)};
    }
    if (OverlapHorizontally(a, b)) {
        return {
            std::max(a.Left, b.Left), std::min(a.Bottom, b.Bottom), std::min(a.Right, b.Right), std::max(a.Top, b.Top)};
    }
    // Without common rows or columns there is no gap to describe.
    return {};
}

CCoveredShare CalculateCoveredShare(const CSRect& rect, const Kst::CArray<CSRect>& others) {
    CCoveredShare result;
    // Shares are not added up: the largest single one counts, and the first of equal ones wins. A
    // rectangle that holds the whole one ends the search.
    for (int i = 0; i < others.Size(); i++) {
        const CQuality share(IntersectRects(rect, others[i]).Area(), rect.Area());
        if (share > result.Share)
            result = {share, i};
        if (others[i].IncludesRect(rect))
            return {CQuality::BestQuality, i};
    }
    return result;
}

}
