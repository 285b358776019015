#pragma once

#include <Array.h>
#include <Object.h>
#include <ProbabilityImage.h>
#include <Rect.h>

namespace Folian {

// How much of each square cell the rectangles cover. Overlapping ones count once.
Kst::CPtr<CProbabilityImage> CreateCoverageImage(
    const Kst::CSize& pageSize, int resolution, const Kst::CArray<Kst::CRect>& rects, int cellSize);

}
