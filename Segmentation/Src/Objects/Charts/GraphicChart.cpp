/*
 * Maintains the axes of a graphic chart and tells line art from text among words. An axis is set
 * whole or grows with its text lines, and when two charts merge, each side ends up with the longer
 * of the two axes.
 */
#include "Objects/Charts/GraphicChart.h"
#include <algorithm>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

void CGraphicChart::SetAxis(int side, const CChartAxis& axis) {
    axes.SetAxis(side, axis);
    uniteRect(axis.Rect);
}

void CGraphicChart::AddAxisLine(int side, bool isTitle, CLineFragment* line) {
    Kst::Check(side >= 0 && side < CS_Count);
    AddLine(line);
    CChartAxis& axis = axes.Axes[side];
    (isTitle ? axis.Title : axis.Labels).AddLine(line);
    axis.Rect = axis.GetBoundingRect();
}

// Takes the axes that this chart does not have and those that are longer.
void CGraphicChart::mergeWith(CChart& other) {
    CChartAxes& otherAxes = Kst::ClassCast<CGraphicChart>(&other).axes;
    const auto getLength = [](const CChartAxis& axis) { return GetSizeAlong(axis.Rect, axis.IsVertical); };
    for (int side = 0; side < CS_Count; side++) {
        CChartAxis& axis = axes.Axes[side];
        CChartAxis& otherAxis = otherAxes.Axes[side];
        // At equal length the chart keeps its own axis.
        if (!otherAxis.IsPresent() || (axis.IsPresent() && getLength(otherAxis) <= getLength(axis)))
            continue;
        axis.Rect = CSRect();
        SetAxis(side, otherAxis);
        otherAxis.Rect = CSRect();
    }
}

bool IsGraphicWordFragment(const CWordFragment& word, int minSize) {
    const CSRect& rect = word.GetRect();
    if (std::min(rect.Width(), rect.Height()) <= minSize || word.GetRasterInfo() == nullptr)
        return false;
    // At most a fifth of the rectangle may be black: 100 by 50 pixels allow 1000. The factor is a
    // long long so that the product cannot overflow an int.
    return 5LL * word.GetRasterInfo()->BlackPixels <= rect.Area();
}

}
