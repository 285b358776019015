#pragma once

#include "Charts/Chart.h"
#include "Charts/ChartAxes.h"

namespace Folian {

// Line art drawn over axes.
class CGraphicChart : public CChart {
public:
    ~CGraphicChart() override;

    TChartType GetType() const override { return CT_Graphic; }
    const CChartAxes& GetAxes() const { return axes; }

protected:
    CChartAxes axes;

    void mergeWith(CChart& other) override;
};

// Whether a word is line art rather than text: large, with little ink in its rectangle.
bool IsGraphicWordFragment(const CWordFragment& word, int minSize);

}
