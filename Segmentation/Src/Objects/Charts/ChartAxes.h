#pragma once

#include "Objects/Charts/ChartAxisText.h"

namespace Folian {

// A chart has an axis at each side at most. Vertical axes stand at the left and right.
enum TChartSide : int { CS_Left, CS_Top, CS_Right, CS_Bottom, CS_Count };

constexpr bool IsVerticalSide(int side) {
    return side == CS_Left || side == CS_Right;
}
constexpr bool IsLowSide(int side) { // with low coordinates
    return side == CS_Left || side == CS_Top;
}

// Without a rectangle there is no axis.
struct CChartAxis {
    CSRect Rect;
    bool IsVertical = true;
    bool FinderFlag = false;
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
    bool HasAnyAxis() const { return HasFirstPairAxis() || HasSecondPairAxis(); }
    bool HasFirstPairAxis() const { return Axes[CS_Left].IsPresent() || Axes[CS_Right].IsPresent(); }
    bool HasSecondPairAxis() const { return Axes[CS_Top].IsPresent() || Axes[CS_Bottom].IsPresent(); }
    bool HasFirstPairAxisWithTitle() const { return Axes[CS_Left].HasTitle() || Axes[CS_Right].HasTitle(); }
    bool HasSecondPairAxisWithTitle() const { return Axes[CS_Top].HasTitle() || Axes[CS_Bottom].HasTitle(); }

    CSRect GetBoundingRect() const; // of all axes with their texts
};

}
