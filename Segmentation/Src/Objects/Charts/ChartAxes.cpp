/*
 * Places axes at the sides of a chart and unites their rectangles with those of their texts.
 */
#include "Objects/Charts/ChartAxes.h"
#include <Errors.h>
#include <RectTools.h>

namespace Folian {

CSRect CChartAxis::GetBoundingRect() const {
    return UniteRects(UniteRects(Rect, Labels.Rect), Title.Rect);
}

void CChartAxes::SetAxis(int side, const CChartAxis& axis) {
    Kst::Check(side >= 0 && side < CS_Count && axis.IsPresent());
    // The constructor fixes the direction of each side, so a vertical axis is refused at the top.
    Kst::Check(!Axes[side].IsPresent() && Axes[side].IsVertical == axis.IsVertical);
    Axes[side] = axis;
}

CSRect CChartAxes::GetBoundingRect() const {
    CSRect rect;
    for (const CChartAxis& axis : Axes)
        rect.UnionRect(axis.GetBoundingRect());
    return rect;
}

}
