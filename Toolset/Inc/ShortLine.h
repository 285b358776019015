#pragma once

#include <Errors.h>
#include <Rect.h>

namespace Gavrel::Geometry {

// The line through two points of a page, which must not coincide: a * x + b * y + c = 0.
class CShortLine {
public:
    CShortLine(const CSPoint& from, const CSPoint& to)
        : a(from.Y - to.Y), b(to.X - from.X), c(static_cast<long long>(from.X) * to.Y - to.X * from.Y) {
        Kst::Check(a != 0 || b != 0);
    }

    // 1 to the right of the way from the first point to the second, -1 to the left, 0 on the line.
    int GetSide(const CSPoint& point) const {
        const long long value = a * point.X + b * point.Y + c;
        return value > 0 ? 1 : value < 0 ? -1 : 0;
    }

private:
    long long a;
    long long b;
    long long c;
};

}
