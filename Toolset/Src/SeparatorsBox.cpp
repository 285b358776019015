#include <RectTools.h>
#include <SeparatorsBox.h>

#include <algorithm>
#include <IntervalTools.h>
#include <iterator>
#include <TextExtents.h>

namespace Folian {

namespace {

CShortInterval getExtent(const CSRect& rect, bool isVertical) {
    return rect.IsEmpty() ? CShortInterval() : GetExtentAlong(rect, isVertical);
}

int calculateCoveredLength(const CSeparatorsBoxSide& side, const CShortInterval& boxExtent, bool isVertical) {
    Kst::CFastArray<CShortInterval, 16> covered;
    for (const CSeparatorVariant& separator : side.Separators) {
        const CShortInterval extent = getExtent(separator.GetRect(), isVertical);
        const CShortInterval part(std::max(extent.Begin, boxExtent.Begin), std::min(extent.End, boxExtent.End));
        if (!part.IsEmpty())
            covered.Add(part);
    }
    MergeIntervals(covered, 0);
    return CalculateIntervalsLength(covered);
}

}

void CSeparatorsBoxSide::RecalculateRect() {
    Rect = UniteRects(Separators);
}

unsigned CSeparatorsBoxSide::GetSeparatorKinds() const {
    unsigned kinds = 0;
    for (const CSeparatorVariant& separator : Separators)
        kinds |= 1u << separator.GetKind();
    return kinds;
}

void CSeparatorsBox::SetSides(const CSeparatorsBoxSide& left, const CSeparatorsBoxSide& top,
    const CSeparatorsBoxSide& right, const CSeparatorsBoxSide& bottom) {
    GetLeftSide() = left;
    GetTopSide() = top;
    GetRightSide() = right;
    GetBottomSide() = bottom;
}

CSRect CSeparatorsBox::GetInnerRect() const {
    CSRect rect = Rect;
    if (!GetLeftSide().Rect.IsEmpty())
        rect.Left = std::max(rect.Left, GetLeftSide().Rect.Right);
    if (!GetTopSide().Rect.IsEmpty())
        rect.Top = std::max(rect.Top, GetTopSide().Rect.Bottom);
    if (!GetRightSide().Rect.IsEmpty())
        rect.Right = std::min(rect.Right, GetRightSide().Rect.Left);
    if (!GetBottomSide().Rect.IsEmpty())
        rect.Bottom = std::min(rect.Bottom, GetBottomSide().Rect.Top);
    return rect;
}

bool CSeparatorsBox::HasSeparator(const CSeparatorVariant& separator) const {
    return std::any_of(std::begin(sides), std::end(sides),
        [&](const CSeparatorsBoxSide& side) { return ContainsSeparatorVariant(side.Separators, separator); });
}

int CSeparatorsBox::CalculateCoveredLength() const {
    const CShortInterval columns = getExtent(Rect, false);
    const CShortInterval rows = getExtent(Rect, true);
    return calculateCoveredLength(GetTopSide(), columns, false) +
        calculateCoveredLength(GetBottomSide(), columns, false) + calculateCoveredLength(GetLeftSide(), rows, true) +
        calculateCoveredLength(GetRightSide(), rows, true);
}

int CSeparatorsBox::GetSidesCount() const {
    return static_cast<int>(std::count_if(
        std::begin(sides), std::end(sides), [](const CSeparatorsBoxSide& side) { return !side.Separators.IsEmpty(); }));
}

unsigned CSeparatorsBox::GetSeparatorKinds() const {
    unsigned kinds = 0;
    for (const CSeparatorsBoxSide& side : sides)
        kinds |= side.GetSeparatorKinds();
    return kinds;
}

}
