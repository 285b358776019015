#pragma once

#include <algorithm>

namespace Folian {

// Lengths are given in points, 72 to the inch, and used in whole pixels, at least 1.
constexpr int PointsToPixels(int points, int resolution) {
    return std::max(points * resolution / 72, 1);
}

}
