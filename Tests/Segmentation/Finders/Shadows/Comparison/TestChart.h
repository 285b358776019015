#pragma once

#include "Objects/Charts/Chart.h"

namespace Support {

class CTestChart : public Folian::CChart {
public:
    CTestChart(const CSRect& rect, Folian::TChartType type, int quality) : type(type) {
        uniteRect(rect);
        SetQuality(quality);
    }
    Folian::TChartType GetType() const override { return type; }

private:
    const Folian::TChartType type;

    void mergeWith(CChart&) override {}
};

}
