#pragma once

#include "Objects/Charts/ChartAxisText.h"

namespace Folian {

enum TChartSide { CS_Left, CS_Top, CS_Right, CS_Bottom, CS_Count };
constexpr bool IsVerticalSide(int side) { // the axis there runs from top to bottom
    return side == CS_Left || side == CS_Right;
}
constexpr bool IsLowSide(int side) { // where x or y is low
    return side == CS_Left || side == CS_Top;
}

// Without a rectangle there is no axis.
struct CChartAxis {
    CSRect Rect;
    bool IsVertical = true;
    bool HasLine = false; // drawn, and not only told by its labels
    CChartAxisText Labels;
    CChartAxisText Title;

    bool IsPresent() const { return !Rect.IsEmpty(); }
    bool HasTitle() const { return IsPresent() && !Title.Rect.IsEmpty(); }
    CSRect GetBoundingRect() const; // with the texts

    bool IsDifferent(const CChartAxis& other) const { return !(*this == other); }
    bool operator==(const CChartAxis&) const = default;
};

// The axes at the four sides of a chart.
class CChartAxes {
public:
    CChartAxis Axes[CS_Count];

    CChartAxes() { Axes[CS_Top].IsVertical = Axes[CS_Bottom].IsVertical = false; }

    // The axis must have a rectangle and the right direction, and there must be none at this side yet.
    void SetAxis(int side, const CChartAxis& axis);

    int GetAxesCount() const {
        return Axes[CS_Left].IsPresent() + Axes[CS_Top].IsPresent() + Axes[CS_Right].IsPresent() +
            Axes[CS_Bottom].IsPresent();
    }
    bool HasAnyAxis() const { return HasVerticalAxis() || HasHorizontalAxis(); }
    bool HasVerticalAxis() const { return Axes[CS_Left].IsPresent() || Axes[CS_Right].IsPresent(); }
    bool HasHorizontalAxis() const { return Axes[CS_Top].IsPresent() || Axes[CS_Bottom].IsPresent(); }
    bool HasVerticalAxisWithTitle() const { return Axes[CS_Left].HasTitle() || Axes[CS_Right].HasTitle(); }
    bool HasHorizontalAxisWithTitle() const { return Axes[CS_Top].HasTitle() || Axes[CS_Bottom].HasTitle(); }

    CSRect GetBoundingRect() const; // of all axes with their texts
};

}
