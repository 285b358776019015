#include "Models/Columns/MultyColumn/ColumnCounts.h"

#include "Models/Columns/MultyColumn/ColumnsArea.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int BoundaryStripShare = 20; // the part of a column's width beside its boundary where a separator is sought
const Kst::rational GapColumnsShare(4, 5);
const Kst::rational NearlyFullHeight(9, 10);

// How much of the inside of columns is free of gaps at least.
const Kst::rational MinFullShare(7, 10);
const Kst::rational MinFullShareOfTwoColumns(8, 10);
const Kst::rational MinFullShareOfWholeHeight(3, 10);

bool isCountPossible(const CColumnsArea& area, int columnsCount) {
    const CSRect& rect = area.TextRect;
    const int reach = rect.Width() / columnsCount / BoundaryStripShare;
    const int minHeight = 3 * (area.Measures.TextHeight + area.Measures.LineGap);
    for (int k = 1; k < columnsCount; k++) {
        const int x = rect.Left + rect.Width() * k / columnsCount;
        auto separators = area.ExtractedObjects.GetVertWhiteSeparators().FindInRect(
            CSRect(x - reach, rect.Top, x + reach, rect.Bottom));
        const bool isFound = std::ranges::any_of(separators, [&](const CWhiteSeparator* separator) {
            return IntersectRects(
                       separator->GetRect(), {separator->GetLeft(), rect.Top, separator->GetRight(), rect.Bottom})
                       .Height() >= minHeight;
        });
        if (!isFound)
            return false;
    }
    return true;
}

template <class TObjects>
void addObjectRects(const TObjects& objects, const CSRect& rect, Kst::CArray<CSRect>& objectRects) {
    auto found = objects.FindInRect(rect);
    const Kst::CPtr<const Image::IRegion> region = CreateRegion(rect);
    for (const CRegionObject* object : found) {
        if (DoesObjectIntersectRegion(*object, *region))
            objectRects.Add(IntersectRects(object->GetRect(), rect));
    }
}

// Whether there are gaps at all boundaries, and the columns between them are full.
bool hasGapsAtBoundaries(const Kst::CArray<bool>& marks, int columnsCount, const Kst::rational& minFullShare) {
    const int width = marks.Size();
    const int step = width / columnsCount;
    const int margin = step / 10 / 2;
    if (step / 10 == 0)
        return false;
    for (int k = 1; k < columnsCount; k++) {
        const int boundary = k * width / columnsCount;
        const bool* const from = marks.begin() + std::max(boundary - step / 8, 0);
        const bool* const to = marks.begin() + std::min(boundary + step / 8, width - 1) + 1;
        if (std::find(from, to, true) == to)
            return false;
    }
    int insideWidth = 0;
    int fullWidth = 0;
    for (int i = 0; i < columnsCount; i++) {
        const int from = i * width / columnsCount + margin;
        const int to = (i + 1) * width / columnsCount - margin;
        insideWidth += to - from;
        fullWidth += static_cast<int>(std::count(marks.begin() + from, marks.begin() + to, false));
    }
    return Kst::rational(fullWidth, insideWidth) >= minFullShare;
}

// Looks at gaps of growing height, so that columns that stand only in a part of the rectangle are found as well.
unsigned findCountsByGaps(const CColumnsArea& area, unsigned knownCounts) {
    const CSRect& rect = area.TextRect;
    Kst::CArray<CSRect> objectRects;
    addObjectRects(area.ExtractedObjects.GetWordFragments(), rect, objectRects);
    addObjectRects(area.ExtractedObjects.GetHorzBlackSeparators(), rect, objectRects);
    Kst::CArray<int> profile;
    ComputeVerticalGapProfile(rect, objectRects, profile);

    const auto [textHeight, lineGap, wordGap] = area.Measures;
    const int heightStep = 3 * lineGap + 4 * textHeight;
    const int baseTolerance = std::min(wordGap, textHeight);
    unsigned counts = knownCounts;
    for (int step = 1, height = 0; height < rect.Height(); step++) {
        height = std::min(step * heightStep, rect.Height());
        const bool isNearlyFull = height >= NearlyFullHeight * rect.Height();
        int tolerance = step == 1 ? 2 * baseTolerance
            : step == 2           ? 3 * baseTolerance / 2
            : step == 3           ? baseTolerance
                                  : baseTolerance / 2;
        if (isNearlyFull)
            tolerance = std::min(tolerance, baseTolerance);
        Kst::CArray<bool> marks;
        MarkGapColumns(profile, height, tolerance, GapColumnsShare, marks);
        for (int count = MinColumnsCount; count <= MaxColumnsCount; count++) {
            const Kst::rational& minFullShare = isNearlyFull ? MinFullShareOfWholeHeight
                : count == 2                                 ? MinFullShareOfTwoColumns
                                                             : MinFullShare;
            if ((counts >> count & 1) == 0 && hasGapsAtBoundaries(marks, count, minFullShare))
                counts |= 1u << count;
        }
    }
    return counts;
}

}

unsigned FindPossibleColumnCounts(const CColumnsArea& area, unsigned excludedCounts) {
    unsigned counts = 0;
    for (int count = MinColumnsCount; count <= MaxColumnsCount; count++) {
        if ((excludedCounts >> count & 1) == 0 && isCountPossible(area, count))
            counts |= 1u << count;
    }
    return findCountsByGaps(area, counts | excludedCounts) & ~excludedCounts;
}

void ComputeVerticalGapProfile(const CSRect& rect, const Kst::CArray<CSRect>& objectRects, Kst::CArray<int>& profile) {
    struct CColumn {
        short Bottom; // of what was passed there
        short TallestGap;
    };
    Kst::CArray<const CSRect*> fromTop;
    for (const CSRect& object : objectRects) {
        Kst::Check(object.IsEmpty() || rect.IncludesRect(object));
        if (!object.IsEmpty())
            fromTop.Add(&object);
    }
    fromTop.QuickSort([](const CSRect* a, const CSRect* b) { return a->Top < b->Top; });

    Kst::CArray<CColumn> columns;
    columns.SetSize(std::max(rect.Width(), 0));
    std::fill(columns.begin(), columns.end(), CColumn{rect.Top, 0});
    const auto pass = [&columns, &rect](int left, int right, short top, short bottom) {
        for (CColumn *column = columns.begin() + (left - rect.Left), *end = columns.begin() + (right - rect.Left);
             column != end; column++) {
            column->TallestGap = std::max(column->TallestGap, static_cast<short>(top - column->Bottom));
            column->Bottom = std::max(column->Bottom, bottom);
        }
    };
    for (const CSRect* object : fromTop)
        pass(object->Left, object->Right, object->Top, object->Bottom);
    if (!rect.IsEmpty())
        pass(rect.Left, rect.Right, rect.Bottom, rect.Bottom);
    profile.DeleteAll();
    profile.SetBufferSize(columns.Size());
    for (const CColumn& column : columns)
        profile.Add(column.TallestGap);
}

void MarkGapColumns(const Kst::CArray<int>& profile, int minHeight, int tolerance, const Kst::rational& share,
    Kst::CArray<bool>& marks) {
    marks.DeleteAll();
    marks.SetSize(profile.Size());
    const int after = tolerance / 2;
    const int before = tolerance - 1 - after; // the window holds the place itself too
    if (before < 1 || tolerance > profile.Size())
        return;
    const int minCount = (share * tolerance).Round();
    const auto isGap = [&](int x) { return profile[x] >= minHeight ? 1 : 0; };
    int count = 0;
    for (int x = 0; x < tolerance; x++)
        count += isGap(x);
    for (int x = before; x < profile.Size() - after - 1; x++) {
        marks[x] = count >= minCount;
        count += isGap(x + after + 1) - isGap(x - before);
    }
}

}
