#include "Finders/Shadows/ShadowCommonStructures.h"

#include <algorithm>
#include <InstanceCounter.h>
#include <IntervalTools.h>
#include <utility>

namespace Folian {

namespace {

CInstanceCounter hypothesesCounter;

}

CShadowDocumentBorderHypothesis::CShadowDocumentBorderHypothesis(
    int start, int end, const CSRect& pageRect, Kst::CArray<CShortInterval>&& intervals, bool isVertical)
    : Start(start), End(end), Intervals(std::move(intervals)), IsVertical(isVertical) {
    MergeIntervals(Intervals, 0);
    const auto [low, high] = std::minmax(start, end);
    Rect = isVertical ? CSRect(low, pageRect.Top, high + 1, pageRect.Bottom)
                      : CSRect(pageRect.Left, low, pageRect.Right, high + 1);
}

int CShadowDocumentBorderHypothesis::GetSide(int x, int y, const CSRect& pageRect) const {
    const Kst::CPoint first = IsVertical ? Kst::CPoint{Start, 0} : Kst::CPoint{0, Start};
    const Kst::CPoint last = IsVertical ? Kst::CPoint{End, pageRect.Bottom} : Kst::CPoint{pageRect.Right, End};
    Kst::Check(!(first == last));
    const long long side = static_cast<long long>(last.X - first.X) * (y - first.Y) -
        static_cast<long long>(last.Y - first.Y) * (x - first.X);
    return (side > 0) - (side < 0);
}

CShadowHypothesis::CShadowHypothesis() : Id(hypothesesCounter.TakeId()) {
}

}
