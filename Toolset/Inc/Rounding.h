#pragma once

namespace Folian {

// To the nearest whole number; halves go away from 0.
constexpr int Round(double value) {
    return static_cast<int>(value > 0 ? value + 0.5 : value - 0.5);
}

// The same for a / b, exactly. b is above 0.
constexpr int DivideRounded(long long a, long long b) {
    return static_cast<int>(a > 0 ? (a + b / 2) / b : (a - b / 2) / b);
}

}
