#pragma once

#include "Objects/Charts/ChartAxisText.h"

namespace Folian {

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
    CChartAxis Axes[4]; // left, top, right, bottom

    CChartAxes() { Axes[1].IsVertical = Axes[3].IsVertical = false; }

    // The axis must have a rectangle and the right direction, and there must be none at this side yet.
    void SetAxis(int side, const CChartAxis& axis);

    int GetAxesCount() const {
        return Axes[0].IsPresent() + Axes[1].IsPresent() + Axes[2].IsPresent() + Axes[3].IsPresent();
    }
    bool HasAnyAxis() const { return HasFirstPairAxis() || HasSecondPairAxis(); }
    bool HasFirstPairAxis() const { return Axes[0].IsPresent() || Axes[2].IsPresent(); } // left or right
    bool HasSecondPairAxis() const { return Axes[1].IsPresent() || Axes[3].IsPresent(); } // top or bottom
    bool HasFirstPairAxisWithTitle() const { return Axes[0].HasTitle() || Axes[2].HasTitle(); }
    bool HasSecondPairAxisWithTitle() const { return Axes[1].HasTitle() || Axes[3].HasTitle(); }

    CSRect GetBoundingRect() const; // of all axes with their texts
};

}
