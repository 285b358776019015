#pragma once

#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartAxes.h"
#include <SeparatorsBox.h>

namespace Folian {

// The line from which bars grow. Vertical bars stand side by side on a row of pixels, horizontal ones lie one under
// another at a column.
struct CBarsBase {
    bool IsVertical = true;
    bool IsBaseAtStart = false; // they grow downward or to the right
    int BaseLine = -1;

    // The edge of a bar, or of anything that may be one, that should lie on the line.
    int GetBaseEdge(const CSRect& rect) const {
        return IsVertical ? (IsBaseAtStart ? rect.Top : rect.Bottom) : (IsBaseAtStart ? rect.Left : rect.Right);
    }
    int GetDistance(const CSRect& rect) const {
        const int distance = GetBaseEdge(rect) - BaseLine;
        return distance < 0 ? -distance : distance;
    }
};

enum TBarChartFrameType { BCF_Box = 0, BCF_ThreeDimensional = 1, BCF_None = 2 };

struct CBarChartFrame {
    TBarChartFrameType Type = BCF_None;
    CSeparatorsBox Box;

    // Both must be frames. The separators of the sides do not count.
    bool operator==(const CBarChartFrame& other) const;
};

// Bars that stand side by side, or lie one under another when they are horizontal, and grow from one line. It is never
// merged with another chart.
class CBarChart : public CChart {
public:
    explicit CBarChart(const CBarsBase& base) : base(base) {}
    ~CBarChart() override;

    TChartType GetType() const override { return CT_Bar; }

    const CBarsBase& GetBase() const { return base; }
    bool IsHorizontal() const { return !base.IsVertical; }
    bool IsBaseAtStart() const { return base.IsBaseAtStart; } // they grow to the right or downward
    int GetBaseLine() const { return base.BaseLine; }

    int GetBarWidth() const { return barWidth; } // across the direction in which they grow; -1 when unknown
    void SetBarWidth(int width) { barWidth = width; }

    const Kst::CArray<CSRect>& GetBars() const { return bars; } // from left to right, or from top to bottom
    CSRect GetBarsRect() const;
    void AddBars(const Kst::CArray<CSRect>& newBars); // the rectangle of the chart stays as it is

    const CBarChartFrame& GetFrame() const { return frame; }
    bool HasFrame() const { return frame.Type != BCF_None; }
    void SetFrame(const CBarChartFrame& newFrame); // once

    // The axes get the sides that are given, at least one, each once. The chart grows over them and takes their texts.
    const CChartAxes& GetAxes() const { return axes; }
    void SetAxes(const CChartAxes& newAxes);
    bool HasValueAxis() const; // along the bars
    bool HasCategoryAxis() const; // across them

    // The bars of a drawing in perspective may end at different heights.
    bool IsBaseIrregular() const { return isBaseIrregular; }
    void SetBaseIrregular(bool value) { isBaseIrregular = value; }
    bool IsFoundByRaster() const { return isFoundByRaster; }
    void SetFoundByRaster() { isFoundByRaster = true; }
    bool IsFoundBySeparators() const { return isFoundBySeparators; }
    void SetFoundBySeparators() { isFoundBySeparators = true; }

protected:
    void mergeWith(CChart& other) override;

private:
    const CBarsBase base;
    int barWidth = -1;
    Kst::CArray<CSRect> bars;
    CBarChartFrame frame;
    CChartAxes axes;
    bool isBaseIrregular = false;
    bool isFoundByRaster = false;
    bool isFoundBySeparators = false;

    void addAxisText(const CChartAxisText& text);
};

}
