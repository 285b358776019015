#include "Objects/Charts/ChartAxes.h"
#include <Errors.h>

namespace Folian {

void CChartAxes::SetAxis(int side, const CChartAxis& axis) {
    Kst::Check(side >= 0 && side < 4 && axis.IsPresent());
    Kst::Check(!Axes[side].IsPresent() && Axes[side].IsVertical == axis.IsVertical);
    Axes[side] = axis;
}

}
