#pragma once

#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartAxes.h"
#include <SeparatorsBox.h>

namespace Folian {

enum TBarChartFrameType { BCF_Box = 0, BCF_ThreeDimensional = 1, BCF_None = 2 };

struct CBarChartFrame {
    TBarChartFrameType Type = BCF_None;
    CSeparatorsBox Box;
};

// Bars that stand side by side, or lie one under another when they are horizontal, and grow from one line.
class CBarChart : public CChart {
public:
    ~CBarChart() override;

    TChartType GetType() const override { return CT_Bar; }

    bool IsHorizontal() const { return isHorizontal; }
    bool IsBaseAtStart() const { return isBaseAtStart; } // they grow to the right or downward
    int GetBarWidth() const { return barWidth; } // across the direction in which they grow; -1 when unknown
    const Kst::CArray<CSRect>& GetBars() const { return bars; } // from left to right, or from top to bottom
    const CBarChartFrame& GetFrame() const { return frame; }
    const CChartAxes& GetAxes() const { return axes; }
    bool IsFoundBySeparators() const { return isFoundBySeparators; }

protected:
    bool isHorizontal = false;
    bool isBaseAtStart = false;
    int barWidth = -1;
    Kst::CArray<CSRect> bars;
    CBarChartFrame frame;
    CChartAxes axes;
    bool isFoundBySeparators = false;

    void mergeWith(CChart& other) override;
};

}
