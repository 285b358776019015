#pragma once

#include <Array.h>
#include <LineFragment.h>
#include <Rect.h>

namespace Folian {

struct CChartAxisText {
    CSRect Rect; // of all lines and words
    Kst::CArray<Kst::CPtr<CLineFragment>> Lines;
    Kst::CArray<Kst::CPtr<CWordFragment>> Words;
};

// Without a rectangle there is no axis.
struct CChartAxis {
    CSRect Rect;
    bool IsVertical = true;
    bool FinderFlag = false;
    CChartAxisText Labels;
    CChartAxisText Title;

    bool IsPresent() const { return !Rect.IsEmpty(); }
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
};

}
