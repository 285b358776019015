/*
 * Offers free functions on cuts and on the cuts of a table: they pair and merge them, measure how
 * much of them is of given kinds, test them against rows, cells and text, and sort them into drawn
 * and white ones, orientations or borders. They keep no state between calls. Pairing, merging and
 * taking off borders walk through the arrays in order of position and need them sorted that way.
 * Some functions clear the arrays they fill and others append to them, so a caller must look which
 * one it uses.
 */
#include "Objects/Tables/SplitPointTools.h"

#include "Objects/Tables/TableStructure.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <Rational.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality WhiteGapQuality = 778;

// The kinds that can divide a row in DoSplitPointPartsCoverInterval. This is less than
// ExplicitKinds, which also holds zone edges, gradients and lines of objects.
constexpr unsigned RuleKinds = SPK_BlackSeparator | SPK_DottedSeparator;
// Gaps within cells and gaps behind names are not in this set, so SeparateExplicitSplitPoints does
// not put a cut made only of them among the white ones.
constexpr unsigned WhiteKinds = SPK_WhiteGap | SPK_WhiteRect;

// The two limits work in opposite directions: a line fragment counts as crossing text from this
// quality upwards, a word fragment only from the next one downwards.
const CQuality MinCrossedLineQuality = 716;
const CQuality MaxCrossedMarkQuality = 102;

// How far inside the table a cut may still be its border, in line heights.
const Kst::rational HorzBorderTolerance(4, 5);
const Kst::rational VertBorderTolerance(2, 3);

CShortInterval getExtentAcross(const CSplitPoint& splitPoint) {
    const CSRect& rect = splitPoint.GetRect();
    return rect.IsEmpty() ? CShortInterval() : CSplitPoint::GetExtentAcross(splitPoint.IsVertical(), rect);
}

// The end is outside, so of two intervals that touch only one holds the common coordinate, and an
// empty interval holds none.
constexpr bool contains(int begin, int end, int value) {
    return begin <= value && value < end;
}

// The two conditions are not the same: the position is a mean weighted by the drawn parts and need
// not be the middle of the rectangle, so order by position does not settle the order of the
// rectangles.
void checkSorted(const CSplitPoints& splitPoints, bool isByTop) {
    Kst::Check(IsSortedByPosition(splitPoints) && AreObjectsSortedByPosition(splitPoints, isByTop));
}

// The borders of one orientation, from the cuts along it.
void extractBorders(bool areVertical, const CSRect& tableRect, int tolerance, CSplitPoints& splitPoints,
    Kst::CPtr<CSplitPoint>& first, Kst::CPtr<CSplitPoint>& last) {
    checkSorted(splitPoints, !areVertical);
    const CShortInterval table = CSplitPoint::GetExtentAcross(areVertical, tableRect);
    const auto reaches = [areVertical](const CSplitPoint& splitPoint, int edge) {
        const CShortInterval extent = CSplitPoint::GetExtentAcross(areVertical, splitPoint.GetRect());
        // Both ends count here, unlike in contains: a cut that just touches the table's edge
        // reaches it.
        return extent.Begin <= edge && edge <= extent.End;
    };
    // Moves the cut out of the array, so that only inner cuts remain there, still in order.
    const auto take = [&splitPoints](int index, Kst::CPtr<CSplitPoint>& border) {
        border = splitPoints[index];
        splitPoints.DeleteAt(index);
    };
    // Cuts that reach the edges are taken first, on both sides, before a merely near one is tried.
    // Each step asks again whether the array is empty, since the step before may have taken the
    // last cut.
    if (!splitPoints.IsEmpty() && reaches(*splitPoints.First(), table.Begin))
        take(0, first);
    if (!splitPoints.IsEmpty() && reaches(*splitPoints.Last(), table.End))
        take(splitPoints.Size() - 1, last);
    const auto isBehindNames = [](const CSplitPoint& splitPoint) { // which may be as narrow as a letter
        return (splitPoint.GetPartKinds() & SPK_NamesGap) != 0;
    };
    // The second try, for a cut that lies a little inside. In a table from x 0 to 500 with a
    // tolerance of 20, a cut at 15 becomes the first border and one at 20 stays an inner cut. A
    // gap behind names stays too, because the column of names before it can be that narrow.
    if (first == nullptr && !splitPoints.IsEmpty() && splitPoints.First()->GetPosition() < table.Begin + tolerance &&
        !isBehindNames(*splitPoints.First()))
        take(0, first);
    // Here gaps behind names are not excepted. With the same numbers a cut at 481 is taken and one
    // at 480 is not.
    if (last == nullptr && !splitPoints.IsEmpty() && splitPoints.Last()->GetPosition() > table.End - tolerance)
        take(splitPoints.Size() - 1, last);
}

}

Kst::CPtr<CSplitPoint> MakeWhiteSplitPoint(bool isVertical, const CSRect& gap) {
    const Kst::CPtr<CSplitPoint> splitPoint = new CSplitPoint(isVertical, gap, SPK_WhiteGap);
    // A new split point starts with the best quality; without this line a mere gap would rank as
    // high as any other cut.
    splitPoint->SetQuality(WhiteGapQuality);
    return splitPoint;
}

// Each cut must hold the position of the other; overlapping is not enough. Extents from 10 to 20
// with position 12 and from 14 to 40 with position 30 overlap, yet the cuts do not coincide.
bool DoSplitPointsCoincide(const CSplitPoint& a, const CSplitPoint& b) {
    Kst::Check(a.IsVertical() == b.IsVertical());
    const CShortInterval extentA = getExtentAcross(a);
    const CShortInterval extentB = getExtentAcross(b);
    return contains(extentA.Begin, extentA.End, b.GetPosition()) &&
        contains(extentB.Begin, extentB.End, a.GetPosition());
}

// Each cut is lengthened by the tolerance at both ends and must then reach the position of the
// other. A horizontal cut from x 0 to 100 reaches a vertical one at 103 with a tolerance of 5, but
// not with 3, as the end itself is outside.
bool DoSplitPointsCross(const CSplitPoint& a, const CSplitPoint& b, int tolerance) {
    Kst::Check(a.IsVertical() != b.IsVertical());
    const auto reaches = [tolerance](const CSplitPoint& splitPoint, int position) {
        const CShortInterval extent = CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), splitPoint.GetRect());
        return contains(extent.Begin - tolerance, extent.End + tolerance, position);
    };
    return reaches(a, b.GetPosition()) && reaches(b, a.GetPosition());
}

int CountCrossingSplitPoints(const CSplitPoint& splitPoint, const CSplitPoints& splitPoints, int tolerance) {
    return static_cast<int>(std::ranges::count_if(splitPoints,
        [&](const Kst::CPtr<CSplitPoint>& other) { return DoSplitPointsCross(splitPoint, *other, tolerance); }));
}

// Walks through both sorted arrays at once and gives each cut one entry, with -1 where it has no
// partner. Positions 10 and 50 against 50 and 90, where the cuts at 50 coincide, give {0, -1}, {1,
// 0}, {-1, 1}. The entries are appended to what the array already holds.
void AlignSplitPoints(const Kst::CPointerArray<CTableSplitPoint>& first,
    const Kst::CPointerArray<CTableSplitPoint>& second, Kst::CArray<CAlignedSplitPoints>& aligned) {
    int i = 0;
    int j = 0;
    while (i < first.Size() && j < second.Size()) {
        if (DoSplitPointsCoincide(first[i]->GetSplitPoint(), second[j]->GetSplitPoint()))
            aligned.Add({i++, j++});
        else if (first[i]->GetPosition() < second[j]->GetPosition())
            aligned.Add({i++, -1});
        else
            aligned.Add({-1, j++});
    }
    while (i < first.Size())
        aligned.Add({i++, -1});
    while (j < second.Size())
        aligned.Add({-1, j++});
}

int GetSplitPointLengthByKindsInInterval(
    const CSplitPoint& splitPoint, unsigned kinds, const CShortInterval& interval) {
    // The covered intervals are disjoint, so stretches where parts overlap count once, unlike in
    // CSplitPoint::CoversInterval.
    Kst::CFastArray<CShortInterval, 16> covered;
    splitPoint.GetCoveredIntervals(kinds, covered);
    int length = 0;
    for (const CShortInterval& part : covered)
        length += GetCommonLength(part, interval);
    return length;
}

int GetSplitPointLengthByKinds(const CSplitPoint& splitPoint, unsigned kinds) {
    return GetSplitPointLengthByKindsInInterval(splitPoint, kinds, {SHRT_MIN, SHRT_MAX});
}

void SumSplitPointLengths(
    const Kst::CPointerArray<CTableSplitPoint>& splitPoints, unsigned kinds, int& kindsLength, int& length) {
    kindsLength = 0;
    length = 0;
    for (const CTableSplitPoint* split : splitPoints) {
        const CSplitPoint& splitPoint = split->GetSplitPoint();
        kindsLength += GetSplitPointLengthByKinds(splitPoint, kinds);
        // This is the length of the whole rectangle, including stretches that no part fills, so
        // the two sums together tell what share of the cuts is of the wanted kinds.
        length += CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), splitPoint.GetRect()).Length();
    }
}

// Measures the cuts of one orientation whose position falls within the rectangle, and clips their
// lengths to it. For a rectangle from x 0 to 100, a black horizontal cut from x 80 to 200 adds 20
// to both lengths if black is asked for, and with a threshold of 15 it is also a long one. An
// empty rectangle leaves all four results at 0.
void GetSplitPointsLengthsInRect(const CTableStructure& structure, unsigned kinds, const CSRect& rect,
    bool isHorizontal, int threshold, bool withBorders, int& kindsLength, int& length, int& longCount, int& count) {
    kindsLength = 0;
    length = 0;
    longCount = 0;
    count = 0;
    if (rect.IsEmpty())
        return;
    // The helpers ask whether the cut is vertical, hence the negated flag.
    const CShortInterval along = CSplitPoint::GetExtentAlong(!isHorizontal, rect);
    const CShortInterval across = CSplitPoint::GetExtentAcross(!isHorizontal, rect);
    const auto addSplit = [&](const CTableSplitPoint* split) {
        if (split == nullptr || !contains(across.Begin, across.End, split->GetPosition()))
            return;
        const CSplitPoint& splitPoint = split->GetSplitPoint();
        const int splitKindsLength = GetSplitPointLengthByKindsInInterval(splitPoint, kinds, along);
        kindsLength += splitKindsLength;
        length += GetCommonLength(CSplitPoint::GetExtentAlong(!isHorizontal, splitPoint.GetRect()), along);
        if (splitKindsLength > threshold)
            longCount++;
        count++;
    };
    const CTableGridStructure& grid = structure.GetGrid();
    for (const CTableSplitPoint* split : isHorizontal ? grid.GetHorzSplits() : grid.GetVertSplits())
        addSplit(split);
    if (withBorders) {
        // A side without a border gives null, which addSplit passes over.
        addSplit(grid.GetBorder(isHorizontal ? TCS_Top : TCS_Left));
        addSplit(grid.GetBorder(isHorizontal ? TCS_Bottom : TCS_Right));
    }
}

// All four sides need a border, but one part of a wanted kind is enough for a side, however short
// it is.
bool IsTableFramedBySplitPointKinds(const CTableStructure& structure, unsigned kinds) {
    return std::all_of(std::begin(TableCellSides), std::end(TableCellSides), [&](TTableCellSide side) {
        const CTableSplitPoint* const border = structure.GetGrid().GetBorder(side);
        return border != nullptr && (border->GetSplitPoint().GetPartKinds() & kinds) != 0;
    });
}

// Stretches are merged before they are added up, so parts from 0 to 10 and from 5 to 20 give 20
// and not 25.
int GetPartsHorzUnionLength(const Kst::CArray<CSplitPointPart>& parts) {
    Kst::CFastArray<CShortInterval, 16> extents;
    for (const CSplitPointPart& part : parts) {
        if (part.Rect.Left < part.Rect.Right)
            extents.Add({part.Rect.Left, part.Rect.Right});
    }
    MergeIntervals(extents, -1);
    return CalculateIntervalsLength(extents);
}

// Short means that the cut spans less than half of the width or that its parts fill less than a
// quarter. For a width of 400, a span of 180 is short, and so is a span of 300 whose parts cover
// only 90. A vertical cut never is.
bool IsShortHorzSplitPoint(const CSplitPoint& splitPoint, const CSRect& rect) {
    return !splitPoint.IsVertical() &&
        (2 * splitPoint.GetRect().Width() < rect.Width() ||
            4 * GetPartsHorzUnionLength(splitPoint.GetParts()) < rect.Width());
}

// Eats up the interval from both ends in one pass, which works because the parts are sorted along
// the cut. From 0 to 100, a part from 0 to 60 moves the start to 60, and a part from 50 to 120
// then holds both ends: true. With a second part from 70 to 120 the end moves to 70 and the
// stretch from 60 to 70 stays open: false.
bool DoSplitPointPartsCoverInterval(const CSplitPoint& splitPoint, int from, int to) {
    Kst::Check(from <= to);
    for (const CSplitPointPart& part : splitPoint.GetParts()) {
        if ((part.Kind & RuleKinds) == 0)
            continue;
        const CShortInterval extent = CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), part.Rect);
        const bool holdsFrom = contains(extent.Begin, extent.End, from);
        const bool holdsTo = contains(extent.Begin, extent.End, to);
        if (holdsFrom && holdsTo)
            return true;
        if (holdsFrom)
            from = extent.End;
        if (holdsTo)
            to = extent.Begin;
    }
    return false;
}

bool IsRowFreeOfVertSplits(const CTableStructure& structure, int row, int margin, int bottomLimit) {
    const CTableGridStructure& grid = structure.GetGrid();
    const Kst::CPointerArray<CTableSplitPoint>& horzSplits = grid.GetHorzSplits();
    if (horzSplits.IsEmpty())
        return false;
    // There is one row more than there are cuts between rows, so the number of cuts is itself a
    // valid row, the last one.
    Kst::Check(row >= 0 && row <= horzSplits.Size());
    const int top = (row == 0 ? structure.GetTop() : horzSplits[row - 1]->GetPosition()) + margin;
    const int bottom = (row == horzSplits.Size() ? structure.GetBottom() : horzSplits[row]->GetPosition()) - margin;
    const auto dividesRow = [top, bottom](const CTableSplitPoint* split) {
        return split != nullptr && DoSplitPointPartsCoverInterval(split->GetSplitPoint(), top, bottom);
    };
    const Kst::CPointerArray<CTableSplitPoint>& vertSplits = grid.GetVertSplits();
    // A margin that uses up the whole row skips this test, which also keeps the order of ends that
    // DoSplitPointPartsCoverInterval demands.
    if (top < bottom &&
        (std::ranges::any_of(vertSplits, dividesRow) || dividesRow(grid.GetLeftBorder()) ||
            dividesRow(grid.GetRightBorder())))
        return false;

    // The first row is seen from the cut below it, through the cells before that cut, and the
    // other rows from the cut above them, through the cells after it. A cell that lies across this
    // cut joins the row to its neighbour, so the answer is no.
    const CTableSplitSegments& segments = horzSplits[std::max(row - 1, 0)]->GetSegments();
    if (!segments.CellsAcross.IsEmpty())
        return false;
    const Kst::CArray<const CTableCell*>& cells = row == 0 ? segments.CellsBefore : segments.CellsAfter;
    const auto count = std::ranges::count_if(cells, [bottomLimit](const CTableCell* cell) {
        return !cell->GetContentRect().IsEmpty() && cell->GetContentRect().Bottom > bottomLimit;
    });
    // Some cells may have content that goes below the limit: one with up to 7 inner vertical cuts,
    // two from 8 cuts on.
    return count <= std::min(vertSplits.Size() / 8 + 1, 2);
}

// The distance from where the content before the cut ends to where the content after it begins,
// but at least the thickness of the cut. Content that ends at 100 and goes on at 112 around a cut
// 4 thick gives 12; if the contents overlap, the result is 4. Cells without content are passed
// over, and -1 means that one side has none at all.
int GetTableSplitPointWhiteGap(const CTableSplitPoint& splitPoint) {
    const bool isVertical = splitPoint.IsVertical();
    int end = INT_MIN;
    for (const CTableCell* cell : splitPoint.GetSegments().CellsBefore) {
        const CSRect& rect = cell->GetContentRect();
        if (!rect.IsEmpty())
            end = std::max<int>(end, CSplitPoint::GetExtentAcross(isVertical, rect).End);
    }
    int begin = INT_MAX;
    for (const CTableCell* cell : splitPoint.GetSegments().CellsAfter) {
        const CSRect& rect = cell->GetContentRect();
        if (!rect.IsEmpty())
            begin = std::min<int>(begin, CSplitPoint::GetExtentAcross(isVertical, rect).Begin);
    }
    if (end == INT_MIN || begin == INT_MAX)
        return -1;
    const CSRect& rect = splitPoint.GetSplitPoint().GetRect();
    return std::max(CSplitPoint::GetExtentAcross(isVertical, rect).Length(), begin - end);
}

int GetMedianSplitPointWhiteGap(const CTableStructure& structure, bool isVertical) {
    Kst::CFastArray<int, 64> gaps;
    const CTableGridStructure& grid = structure.GetGrid();
    for (const CTableSplitPoint* split : isVertical ? grid.GetVertSplits() : grid.GetHorzSplits()) {
        const int gap = GetTableSplitPointWhiteGap(*split);
        // Cuts with no content on one side have no gap to measure and must not enter the median as
        // -1.
        if (gap != -1)
            gaps.Add(gap);
    }
    return gaps.IsEmpty() ? -1 : CalculateMedian(gaps);
}

bool IsExplicitHorzSplitPointCrossedByText(
    const CLineFragments& lines, const IExtractedObjects& extractedObjects, const CSplitPoint& splitPoint) {
    Kst::Check(!splitPoint.IsVertical());
    if (!splitPoint.IsDrawn())
        return false;
    auto crossedLines = lines.FindInRect<CLineFragment>(splitPoint.GetRect());
    auto crossedWords = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(splitPoint.GetRect());
    Kst::CFastArray<CSRect, 64> texts;
    for (const CLineFragment* line : crossedLines) {
        if (line->GetTextQuality() >= MinCrossedLineQuality)
            texts.Add(line->GetRect());
    }
    for (const CWordFragment* word : crossedWords) {
        if (word->GetQuality() <= MaxCrossedMarkQuality)
            texts.Add(word->GetRect());
    }

    for (const CSplitPointPart& part : splitPoint.GetParts()) {
        if ((part.Kind & ExplicitKinds) == 0)
            continue;
        Kst::CFastArray<CShortInterval, 64> crossed;
        for (const CSRect& text : texts) {
            // The text must begin at or above the top of the part and end below its bottom; text
            // that only touches the part from one side does not cross it.
            if (OverlapHorizontally(text, part.Rect) && text.Top <= part.Rect.Top && part.Rect.Bottom < text.Bottom)
                crossed.Add({text.Left, text.Right});
        }
        // One crossing is not enough: a single part must be crossed at two separate places. Texts
        // from 10 to 50 and from 40 to 90 merge into one, while texts from 10 to 50 and from 70 to
        // 90 stay two. Crossings of different parts are not added together.
        MergeIntervals(crossed, 0);
        if (crossed.Size() > 1)
            return true;
    }
    return false;
}

void SeparateExplicitSplitPoints(
    const CSplitPoints& splitPoints, CSplitPoints& explicitSplitPoints, CSplitPoints& whiteSplitPoints) {
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        // Being drawn is asked first, so a cut with both drawn and white parts goes to the
        // explicit ones. A cut that is neither goes to no array.
        if (splitPoint->IsDrawn())
            explicitSplitPoints.Add(splitPoint);
        else if ((splitPoint->GetPartKinds() & WhiteKinds) != 0)
            whiteSplitPoints.Add(splitPoint);
    }
}

void SeparateSplitPointsByOrientation(
    const CSplitPoints& splitPoints, CSplitPoints& horzSplitPoints, CSplitPoints& vertSplitPoints) {
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        (splitPoint->IsVertical() ? vertSplitPoints : horzSplitPoints).Add(splitPoint);
}

// Unlike SeparateExplicitSplitPoints it loses no cut: whatever is not drawn stays in the first
// array, in its old order.
void ExtractExplicitSplitPoints(CSplitPoints& splitPoints, CSplitPoints& explicitSplitPoints) {
    CSplitPoints others;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        (splitPoint->IsDrawn() ? explicitSplitPoints : others).Add(splitPoint);
    splitPoints = std::move(others);
}

void ExtractHorzBorderSplitPoints(const CSRect& tableRect, int lineHeight, CSplitPoints& horzSplitPoints,
    Kst::CPtr<CSplitPoint>& top, Kst::CPtr<CSplitPoint>& bottom) {
    // A line height of 30 gives a tolerance of 24 here and of 20 for the vertical borders.
    const int tolerance = (HorzBorderTolerance * lineHeight).RoundAwayFromZero();
    extractBorders(false, tableRect, tolerance, horzSplitPoints, top, bottom);
}

void ExtractVertBorderSplitPoints(const CSRect& tableRect, int lineHeight, CSplitPoints& vertSplitPoints,
    Kst::CPtr<CSplitPoint>& left, Kst::CPtr<CSplitPoint>& right) {
    const int tolerance = (VertBorderTolerance * lineHeight).RoundAwayFromZero();
    extractBorders(true, tableRect, tolerance, vertSplitPoints, left, right);
}

void GetSplitPointPositions(const CSplitPoints& splitPoints, Kst::CArray<int>& positions) {
    positions.DeleteAll();
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        positions.Add(splitPoint->GetPosition());
}

void GetSplitPointsOfTableSplitPoints(
    const Kst::CPointerArray<CTableSplitPoint>& tableSplitPoints, CSplitPoints& splitPoints) {
    splitPoints.DeleteAll();
    // The array refers to the table's own split points and not to copies, so a change to one of
    // them would show in the table.
    for (const CTableSplitPoint* split : tableSplitPoints)
        splitPoints.Add(&split->GetSplitPoint());
}

// Fills the enlarged array from its end, so that no entry of the target is overwritten before it
// has been moved. Positions 10 and 40 with a source of 20: 40 goes to the last place, 20 before
// it, and the loop ends with 10 where it was. At equal positions the source's cut comes first.
void MergeSortedSplitPointArrays(CSplitPoints& target, const CSplitPoints& source) {
    int i = target.Size() - 1;
    int j = source.Size() - 1;
    target.SetSize(target.Size() + source.Size());
    for (int place = target.Size() - 1; j >= 0; place--) {
        const bool isTargetNext = i >= 0 && target[i]->GetPosition() >= source[j]->GetPosition();
        target[place] = isTargetNext ? target[i--] : source[j--];
    }
}

// Inserts new cuts between those already there, unless they have the same position as one of them
// or overlap a neighbour vertically. With 10, 50 and 90 present, a new cut at 30 goes in if it is
// clear of those at 10 and 50, and a second one at 50 is dropped. Only cuts before the last one
// present are considered.
void MergeSplitPointsIntoSortedArray(const CSplitPoints& newSplitPoints, CSplitPoints& sorted) {
    if (newSplitPoints.IsEmpty())
        return;
    checkSorted(newSplitPoints, true);
    checkSorted(sorted, true);
    int j = 0;
    for (int i = 0; i < newSplitPoints.Size() && j < sorted.Size() - 1;) {
        const Kst::CPtr<CSplitPoint>& added = newSplitPoints[i];
        const int position = added->GetPosition();
        const auto overlaps = [&](int index) { return OverlapVertically(added->GetRect(), sorted[index]->GetRect()); };
        // Moves on until the new cut lies before entry j + 1. A cut that was just inserted there
        // is passed in the same way, so the next new one is also compared with it.
        if (position >= sorted[j + 1]->GetPosition()) {
            j++;
        } else if (position == sorted[j]->GetPosition()) {
            i++;
            j++;
        } else if (position > sorted[j]->GetPosition()) {
            if (!overlaps(j) && !overlaps(j + 1))
                sorted.InsertAt(added, j + 1);
            i++;
        } else {
            // Stepping j past the inserted cut keeps it on the same entry as before.
            if (!overlaps(j))
                sorted.InsertAt(added, j++);
            i++;
        }
    }
    checkSorted(sorted, true);
}

}
