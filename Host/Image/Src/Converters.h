#pragma once

#include <CoordinatesConverters.h>

namespace Image {

Kst::CPtr<ICoordinatesConverter> CreateScaleConverter(const Kst::CSize& from, const Kst::CSize& to);
// `offset` is the place of the result's origin in the source.
Kst::CPtr<ICoordinatesConverter> CreateShiftConverter(
    const Kst::CSize& from, const Kst::CSize& to, const Kst::CPoint& offset);

}
