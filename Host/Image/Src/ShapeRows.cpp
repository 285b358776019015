/*
 * Turns rectangles and polygons into bands of pixel runs. Rectangles are first taken as they come;
 * if their order does not allow that, the builder is cleared and they are sorted and united
 * pairwise. Polygons are swept downwards row by row: the sides that cross a row give its
 * boundaries, and sorted pairs of these become runs.
 */
#include "ShapeRows.h"

#include <algorithm>

namespace Image {

namespace {

// Takes rectangles that already are in the order of a listing; false at the first one that is not.
bool addOrderedRects(const Kst::CRect* rects, int count, CRowsBuilder& rows) {
    for (int i = 0; i < count;) {
        const Kst::CRect& first = rects[i];
        int last = i + 1;
        // Rectangles with the same top and bottom form one band. They may touch but not overlap,
        // and must go from left to right.
        while (last < count && rects[last].Top == first.Top && rects[last].Bottom == first.Bottom) {
            if (rects[last].Left < rects[last - 1].Right)
                return false;
            last++;
        }
        // The next band may start at this one's bottom at the earliest. Bands added before such a
        // failure remain in the builder.
        if (last < count && rects[last].Top < first.Bottom)
            return false;
        CRleRun* const row = rows.GetRowBuffer(last - i);
        CRleRun* end = row;
        for (; i < last; i++)
            end = AppendRun(row, end, rects[i].Left, rects[i].Right);
        rows.AddRow(first.Top, first.Bottom, end);
    }
    return true;
}

// Unites the rectangles in halves, from single ones upwards. The lists of one level stand one after another in one
// builder.
void uniteRects(CScratchArray<Kst::CRect, 16>& rects, CRowsBuilder& rows) {
    std::sort(rects.begin(), rects.end(),
        [](const Kst::CRect& a, const Kst::CRect& b) { return a.Top != b.Top ? a.Top < b.Top : a.Left < b.Left; });
    CRowsBuilder other;
    CRowsBuilder* current = &rows;
    CRowsBuilder* next = &other;
    CScratchArray<int, 64> listStarts;
    // Removes what an attempt in listing order has left.
    current->DeleteAll();
    for (const Kst::CRect& rect : rects) {
        listStarts.Add(current->GetBandCount());
        current->BeginList();
        current->AddBands(CRowsView(rect), 0, 1);
    }
    // The end of the last list, so that list i spans the entries i and i + 1: three rectangles
    // give 0, 1, 2, 3.
    listStarts.Add(current->GetBandCount());

    for (int listCount = rects.Size(); listCount > 1;) {
        next->DeleteAll();
        int newCount = 0;
        for (int list = 0; list < listCount; list += 2) {
            const int start = listStarts[list];
            const int middle = listStarts[list + 1];
            // With an odd count the last list has no partner and is united with an empty one: 5
            // lists become 3, then 2, then 1.
            const int end = list + 2 <= listCount ? listStarts[list + 2] : middle;
            const CRowsView first(current->GetBands() + start, middle - start, current->GetRuns());
            const CRowsView second(current->GetBands() + middle, end - middle, current->GetRuns());
            // Goes to place list / 2, which is not ahead of the entries still to be read, so one
            // array serves both levels.
            listStarts[newCount++] = next->GetBandCount();
            next->BeginList();
            CombineBands<SR_Unite>(first, second, *next);
        }
        listStarts[newCount] = next->GetBandCount();
        listCount = newCount;
        std::swap(current, next);
    }
    // After an odd number of levels the result is in `other` and has to be copied.
    if (current != &rows) {
        rows.DeleteAll();
        rows.AddBands(CRowsView(other.GetBands(), other.GetBandCount(), other.GetRuns()), 0, other.GetBandCount());
    }
}

// One side of a polygon. A row's boundary is where the side passes the middle of the row, rounded up to the next pixel
// whose centre lies behind it. It is carried from row to row as a whole number and a fraction.
struct CPolygonSide {
    int Top;
    int Bottom;
    std::int64_t X;
    std::int64_t Fraction;
    std::int64_t StepX;
    std::int64_t StepFraction;
    std::int64_t Divisor;

    // `from` lies above `to`.
    CPolygonSide() = default;
    // For row y the side's position is from.X + (2 * (y - from.Y) + 1) * width / (2 * height);
    // adding height - 1 before the division rounds it to the pixel. From (0, 0) to (3, 2) the
    // divisor is 4: the first row gives 4 / 4, X = 1, and the step 6 / 4 leads to X = 2 with
    // fraction 2 in the second.
    CPolygonSide(const Kst::CPoint& from, const Kst::CPoint& to)
        : Top(std::max(from.Y, MinCoordinate)), Bottom(std::min(to.Y, MaxCoordinate)) {
        const std::int64_t height = static_cast<std::int64_t>(to.Y) - from.Y;
        const std::int64_t width = static_cast<std::int64_t>(to.X) - from.X;
        Divisor = 2 * height;
        const std::int64_t halfRows = 2 * (static_cast<std::int64_t>(Top) - from.Y) + 1;
        // 128 bits, as the product of two coordinate differences can exceed 64.
        divide(static_cast<__int128>(halfRows) * width + height - 1, X, Fraction);
        X += from.X;
        divide(2 * width, StepX, StepFraction);
    }

    void GoDown() {
        X += StepX;
        Fraction += StepFraction;
        // Both fractions are below the divisor, so one carry is enough.
        if (Fraction >= Divisor) {
            Fraction -= Divisor;
            X++;
        }
    }

private:
    void divide(__int128 value, std::int64_t& quotient, std::int64_t& rest) const {
        quotient = static_cast<std::int64_t>(value / Divisor);
        rest = static_cast<std::int64_t>(value % Divisor);
        // Division truncates towards zero, but sides that go left need rounding down: -3 / 4
        // becomes -1 with rest 1.
        if (rest < 0) {
            rest += Divisor;
            quotient--;
        }
    }
};

}

void AddRectsRows(CScratchArray<Kst::CRect, 16>& rects, CRowsBuilder& rows) {
    if (!addOrderedRects(rects.GetPtr(), rects.Size(), rows))
        uniteRects(rects, rows);
}

void AddPolygonRows(const Kst::CPoint* points, int count, CRowsBuilder& rows) {
    CScratchArray<CPolygonSide, 16> sides;
    for (int i = 0; i < count; i++) {
        const Kst::CPoint& from = points[i];
        const Kst::CPoint& to = points[i + 1 < count ? i + 1 : 0];
        // A horizontal side passes no row's middle, and its height of 0 would be the divisor.
        if (from.Y == to.Y)
            continue;
        const CPolygonSide side = from.Y < to.Y ? CPolygonSide(from, to) : CPolygonSide(to, from);
        if (side.Top < side.Bottom)
            sides.Add(side);
    }
    std::sort(sides.begin(), sides.end(), [](const CPolygonSide& a, const CPolygonSide& b) { return a.Top < b.Top; });

    CScratchArray<CPolygonSide, 16> crossed;
    CScratchArray<std::int64_t, 16> boundaries;
    int next = 0;
    for (int y = MinCoordinate; next < sides.Size() || crossed.Size() > 0; y++) {
        // Jumps over the rows between separate parts; the loop's condition ensures that a side is
        // left here.
        if (crossed.Size() == 0)
            y = sides[next].Top;
        for (; next < sides.Size() && sides[next].Top == y; next++)
            crossed.Add(sides[next]);
        boundaries.DeleteAll();
        for (CPolygonSide& side : crossed) {
            boundaries.Add(side.X);
            side.GoDown();
        }
        std::sort(boundaries.begin(), boundaries.end());
        // The sides form a closed line, so their boundaries come in pairs: 2, 5, 6, 9 gives [2, 5)
        // and [6, 9).
        CRleRun* const row = rows.GetRowBuffer(boundaries.Size() / 2);
        CRleRun* end = row;
        for (int i = 0; i + 1 < boundaries.Size(); i += 2)
            end = AppendRun(row, end, boundaries[i], boundaries[i + 1]);
        rows.AddRow(y, y + 1, end);
        // `Bottom` is exclusive: a side leaves before the one that continues it at the same point
        // enters, so their common corner counts once.
        CPolygonSide* const remaining = std::remove_if(
            crossed.begin(), crossed.end(), [y](const CPolygonSide& side) { return side.Bottom == y + 1; });
        crossed.SetSize(static_cast<int>(remaining - crossed.begin()));
    }
}

}
