#pragma once

#include <algorithm>
#include <ObjectsContainer.h>
#include <Rational.h>

namespace Folian {

// The share of the common width of two rectangles, one below the other, that a horizontal separator between them covers.
template <class TSeparator>
double GetHorzSeparatorCoverage(
    const CSRect& a, const CSRect& b, const CRectangularObjectsContainer<TSeparator>& separators) {
    const CSRect gap(
        std::max(a.Left, b.Left), std::min(a.Bottom, b.Bottom), std::min(a.Right, b.Right), std::max(a.Top, b.Top));
    if (gap.IsEmpty())
        return 0;
    Kst::CFastArray<const TSeparator*, 16> found;
    separators.GetObjectsIntersectingRect(gap, found);
    int covered = 0;
    for (const TSeparator* const separator : found) {
        Kst::Check(!separator->IsVertical());
        covered = std::max(
            covered, std::min<int>(gap.Right, separator->GetRight()) - std::max<int>(gap.Left, separator->GetLeft()));
    }
    return Kst::rational(covered, gap.Width()).ToDouble();
}

// Vertical separators in the gap between two rectangles side by side: what share of its height they cover, and the best
// one.
template <class TSeparator> struct CVertSeparatorCoverage {
    double Share = 0;
    const TSeparator* Best = nullptr;
};
template <class TSeparator>
CVertSeparatorCoverage<TSeparator> GetVertSeparatorCoverage(
    const CSRect& a, const CSRect& b, const CRectangularObjectsContainer<TSeparator>& separators) {
    const CSRect gap(
        std::min(a.Right, b.Right), std::min(a.Top, b.Top), std::max(a.Left, b.Left), std::max(a.Bottom, b.Bottom));
    CVertSeparatorCoverage<TSeparator> coverage;
    if (gap.IsEmpty())
        return coverage;
    Kst::CFastArray<const TSeparator*, 16> found;
    separators.GetObjectsIntersectingRect(gap, found);
    int covered = 0;
    for (const TSeparator* const separator : found) {
        Kst::Check(separator->IsVertical());
        if (coverage.Best == nullptr || coverage.Best->GetQuality() < separator->GetQuality())
            coverage.Best = separator;
        covered += std::min<int>(gap.Bottom, separator->GetBottom()) - std::max<int>(gap.Top, separator->GetTop());
    }
    coverage.Share = Kst::rational(std::min(covered, gap.Height()), gap.Height()).ToDouble();
    return coverage;
}

}
