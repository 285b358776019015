/*
 * Keeps the bars in order along their row and folds the axes into the base chart, where their
 * texts become lines. Axes that carry texts must be set before `SetTextBlocks`, since `AddLine`
 * refuses lines after it.
 */
#include "Objects/Charts/BarChart.h"

#include <Errors.h>
#include <RectTools.h>

namespace Folian {

bool CBarChartFrame::operator==(const CBarChartFrame& other) const {
    Kst::Check(Type != BCF_None && other.Type != BCF_None);
    return Type == other.Type && Box.Rect == other.Box.Rect;
}

CBarChart::~CBarChart() = default;

CSRect CBarChart::GetBarsRect() const {
    return UniteRects(bars);
}

void CBarChart::AddBars(const Kst::CArray<CSRect>& newBars) {
    bars.Append(newBars);
    const bool isVertical = base.IsVertical;
    // The whole array is sorted again, because new bars may stand between those added earlier.
    bars.QuickSort(
        [isVertical](const CSRect& a, const CSRect& b) { return isVertical ? a.Left < b.Left : a.Top < b.Top; });
}

void CBarChart::SetFrame(const CBarChartFrame& newFrame) {
    Kst::Check(!HasFrame());
    frame = newFrame;
}

void CBarChart::SetAxes(const CChartAxes& newAxes) {
    Kst::Check(newAxes.HasAnyAxis());
    for (const int side : {CS_Top, CS_Left, CS_Bottom, CS_Right}) {
        const CChartAxis& axis = newAxes.Axes[side];
        if (!axis.IsPresent())
            continue;
        axes.SetAxis(side, axis);
        addAxisText(axis.Labels);
        addAxisText(axis.Title);
    }
    // The lines of text have widened the chart already; this adds the rectangles of the axes
    // themselves.
    uniteRect(axes.GetBoundingRect());
}

void CBarChart::addAxisText(const CChartAxisText& text) {
    for (const Kst::CPtr<CLineFragment>& line : text.Lines)
        AddLine(line.Ptr());
    for (const Kst::CPtr<CWordFragment>& word : text.Words)
        AddWordFragmentAsLine(word.Ptr());
}

bool CBarChart::HasValueAxis() const {
    // Vertical bars are measured on the left or right. With a left axis alone, vertical bars have
    // a value axis and no category axis, and horizontal bars the reverse.
    return base.IsVertical ? axes.HasFirstPairAxis() : axes.HasSecondPairAxis();
}

bool CBarChart::HasCategoryAxis() const {
    return base.IsVertical ? axes.HasSecondPairAxis() : axes.HasFirstPairAxis();
}

void CBarChart::mergeWith(CChart&) {
    Kst::Check(false);
}

}
