/*
 * Makes a chart block over a connected region; its clone gets a copy of the region but points to
 * the same chart.
 */
#include "FoundLayout/FoundChartBlock.h"
#include "Objects/Charts/Chart.h"
#include <Region.h>

namespace Folian {

CFoundChartBlock::CFoundChartBlock(CChart* chart, const Image::IRegion* region)
    : CFoundBlock(region, RC_OnePiece), chart(chart) {
}

CFoundChartBlock::~CFoundChartBlock() = default;

Kst::CPtr<CFoundBlock> CFoundChartBlock::Clone() const {
    return new CFoundChartBlock(chart.Ptr(), GetRegion()->Copy().Ptr());
}

}
