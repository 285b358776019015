#pragma once

#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartAxes.h"

namespace Folian {

// Line art drawn over axes.
class CGraphicChart : public CChart {
public:
    TChartType GetType() const override { return CT_Graphic; }
    const CChartAxes& GetAxes() const { return axes; }
    void SetAxis(int side, const CChartAxis& axis); // see `CChartAxes`; the chart grows over it
    // Adds to the labels or the title of an axis, which may be absent yet and reaches over its texts.
    void AddAxisLine(int side, bool isTitle, CLineFragment* line);

protected:
    void mergeWith(CChart& other) override;

private:
    CChartAxes axes;
};

// Whether a word is line art rather than text: large, with little ink in its rectangle.
bool IsGraphicWordFragment(const CWordFragment& word, int minSize);

}
