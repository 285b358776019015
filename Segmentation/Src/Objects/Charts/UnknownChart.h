#pragma once

#include "Objects/Charts/Chart.h"

namespace Folian {

// A drawing that was recognized as a chart without telling what it consists of. It is never merged with another one.
class CUnknownChart : public CChart {
public:
    TChartType GetType() const override { return CT_Unknown; }

protected:
    void mergeWith(CChart&) override { Kst::Check(false); }
};

}
