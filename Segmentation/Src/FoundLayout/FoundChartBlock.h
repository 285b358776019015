#pragma once

#include "FoundLayout/FoundBlock.h"

namespace Folian {

class CChart;

class CFoundChartBlock : public CFoundBlock {
public:
    // The chart may be null; clones share it. The region must be one piece.
    CFoundChartBlock(CChart* chart, const Image::IRegion* region);
    ~CFoundChartBlock() override;

    CChart* GetChart() const { return chart.Ptr(); }

    TFoundBlockType GetType() const override { return FBT_Chart; }
    Kst::CPtr<CFoundBlock> Clone() const override;

private:
    const Kst::CPtr<CChart> chart;
};

}
