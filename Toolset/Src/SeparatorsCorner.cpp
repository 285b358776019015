#include <SeparatorsCorner.h>

#include <algorithm>
#include <climits>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Keeps the rectangle in range: on large pages a strip may reach beyond the coordinates that there are.
CSRect createClampedRect(int left, int top, int right, int bottom) {
    const auto clamp = [](int value) { return std::clamp(value, SHRT_MIN, SHRT_MAX); };
    return CSRect(clamp(left), clamp(top), clamp(right), clamp(bottom));
}

bool hasEndWithin(int begin, int end, int from, int to) {
    return (from <= begin && begin < to) || (from <= end && end < to);
}

bool areDisjoint(int beginA, int endA, int beginB, int endB) {
    return beginA >= endB || endA <= beginB;
}

}

CSeparatorsCorner::CSeparatorsCorner(const CRectangularArea& horzSeparator, const CRectangularArea& vertSeparator)
    : CRectangularArea(
          CSRect(vertSeparator.GetLeft(), horzSeparator.GetTop(), vertSeparator.GetRight(), horzSeparator.GetBottom())),
      horzSeparator(horzSeparator),
      vertSeparator(vertSeparator) {
}

TSeparatorsCornerType CSeparatorsCorner::GetType() const {
    const int horzCenterX = (horzSeparator.GetLeft() + horzSeparator.GetRight()) / 2;
    const int horzCenterY = (horzSeparator.GetTop() + horzSeparator.GetBottom()) / 2;
    const int vertCenterX = (vertSeparator.GetLeft() + vertSeparator.GetRight()) / 2;
    const int vertCenterY = (vertSeparator.GetTop() + vertSeparator.GetBottom()) / 2;
    const bool isRight = vertCenterX >= horzCenterX;
    if (horzCenterY >= vertCenterY)
        return isRight ? SCT_BottomRight : SCT_BottomLeft;
    return isRight ? SCT_TopRight : SCT_TopLeft;
}

CSRect CSeparatorsCorner::GetSeparatorsRect() const {
    return UniteRects(horzSeparator.GetRect(), vertSeparator.GetRect());
}

CSeparatorsCornersBuilder::CSeparatorsCornersBuilder(const Kst::CArray<CSeparatorVariant>& horzSeparators,
    const Kst::CArray<CSeparatorVariant>& vertSeparators, int distance)
    : distance(distance), horzSeparators(horzSeparators), vertSeparators(vertSeparators.Size()) {
    for (const CSeparatorVariant& separator : vertSeparators)
        this->vertSeparators.AddObject(separator.GetRectangularArea());
}

void CSeparatorsCornersBuilder::BuildCorners(Kst::CPointerArray<CSeparatorsCorner>& corners) const {
    const CSRect& bounds = vertSeparators.GetObjectsRect();
    for (const CSeparatorVariant& separator : horzSeparators) {
        const CRectangularArea& area = *separator.GetRectangularArea();
        for (const bool isBelow : {true, false}) {
            const int top = isBelow ? area.GetTop() - distance : bounds.Top;
            const int bottom = isBelow ? bounds.Bottom : area.GetBottom() + distance;
            for (const int end : {area.GetLeft(), area.GetRight()}) {
                buildCornersInStrip(area, createClampedRect(end - distance, top, end + distance, bottom), corners);
            }
        }
    }
}

// Builds corners of the horizontal separator and vertical ones in the strip, which lies at an end of it and begins or
// stops at its height.
void CSeparatorsCornersBuilder::buildCornersInStrip(
    const CRectangularArea& horzSeparator, const CSRect& strip, Kst::CPointerArray<CSeparatorsCorner>& corners) const {
    CFoundAreas areas;
    CollectAreasIntersectingRect(vertSeparators, strip, areas);
    for (const CRectangularArea* vertSeparator : areas) {
        if (vertSeparator->GetTop() < strip.Top || vertSeparator->GetBottom() > strip.Bottom)
            continue;
        const long long dx = CalculateHorzGap(vertSeparator->GetRect(), horzSeparator.GetRect());
        const long long dy = CalculateVertGap(vertSeparator->GetRect(), horzSeparator.GetRect());
        if (dx * dx + dy * dy <= static_cast<long long>(distance) * distance)
            corners.Add(new CSeparatorsCorner(horzSeparator, *vertSeparator));
    }
}

bool HasDisjointSeparatorsPair(const CSRect& rect, int minLength, const Kst::CArray<CSeparatorVariant>& vertSeparators,
    const Kst::CArray<CSeparatorVariant>& horzSeparators) {
    Kst::CFastArray<CSRect, 32> vertRects;
    for (const CSeparatorVariant& separator : vertSeparators) {
        if (separator.GetHeight() >= minLength &&
            hasEndWithin(separator.GetTop(), separator.GetBottom(), rect.Top, rect.Bottom))
            vertRects.Add(separator.GetRect());
    }
    return std::ranges::any_of(horzSeparators, [&](const CSeparatorVariant& separator) {
        const CSRect& horz = separator.GetRect();
        return horz.Width() >= minLength && hasEndWithin(horz.Left, horz.Right, rect.Left, rect.Right) &&
            std::ranges::any_of(vertRects, [&](const CSRect& vert) {
                return areDisjoint(vert.Top, vert.Bottom, horz.Top, horz.Bottom) &&
                    areDisjoint(vert.Left, vert.Right, horz.Left, horz.Right);
            });
    });
}

}
