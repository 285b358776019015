#include "Objects/RegionFormer.h"

#include <algorithm>
#include <climits>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <RleRows.h>

namespace Folian {

using Image::IRegion;

namespace {

const Kst::rational MaxDentLength(24); // points
const Kst::rational MinDentDepth(8);
constexpr int MaxCorridorIntervals = 5;
constexpr int FreeRows = 2; // around the margin, at least

// A border runs through a corridor of rows: in each row it must lie in a range, and it should keep to few straight
// segments. Of equally good borders the one with the smallest coordinates is taken.
class CCorridor {
public:
    // The range of a row is [begin, end]. Neighbouring rows that have nothing in common are widened until they meet.
    CCorridor(const Kst::CArray<int>& begins, const Kst::CArray<int>& ends);

    Kst::CArray<int> TraceBorder() const; // for at least two rows

private:
    struct CRange {
        int Begin;
        int End; // exclusive
        bool Has(int x) const { return x >= Begin && x < End; }
        bool Meets(const CRange& other) const { return std::max(Begin, other.Begin) < std::min(End, other.End); }
        bool operator==(const CRange&) const = default;
    };

    // What it costs to arrive in a part of a row.
    struct CInterval : CRange {
        int Cost;
        bool IsContinued; // a segment from the row before goes on here

        bool IsLike(const CInterval& other) const { return Cost == other.Cost && IsContinued == other.IsContinued; }
        bool operator==(const CInterval&) const = default;
    };
    using CRow = Kst::CFastArray<CInterval, MaxCorridorIntervals + 2>;

    Kst::CArray<CRange> ranges;
    Kst::CArray<CInterval> intervals;
    Kst::CArray<CRange> rows; // the places of their intervals; equal rows may share them

    void joinRanges();
    void addRow(const CRow& row);
    static CRow propagateCosts(const CInterval* previous, const CInterval* previousEnd, const CRange& range);
    static void coverRange(CRow& row, const CRange& range, int newCost);

    const CInterval* getRow(int row) const { return intervals.GetPtr() + rows[row].Begin; }
    const CInterval* getRowEnd(int row) const { return intervals.GetPtr() + rows[row].End; }
    const CInterval& getCheapestInterval(int row) const;
    int getCost(int row, int x) const;
    int findSegmentStart(int lastRow, int x, int cost) const;
};

CCorridor::CCorridor(const Kst::CArray<int>& begins, const Kst::CArray<int>& ends) {
    ranges.SetBufferSize(begins.Size());
    for (int i = 0; i < begins.Size(); i++) {
        Kst::Check(begins[i] <= ends[i]);
        ranges.Add({begins[i], ends[i] + 1});
    }
    joinRanges();

    rows.SetBufferSize(ranges.Size());
    addRow({CInterval{ranges.First(), 0, false}});
    bool isSettled = false; // nothing changes until the range does
    for (int i = 1; i < ranges.Size(); i++) {
        const bool isSameRange = ranges[i] == ranges[i - 1];
        if (isSettled && isSameRange) {
            rows.Add(rows.Last());
            continue;
        }
        const CRow row = propagateCosts(getRow(i - 1), getRowEnd(i - 1), ranges[i]);
        isSettled = isSameRange && std::equal(row.begin(), row.end(), getRow(i - 1), getRowEnd(i - 1));
        addRow(row);
    }
}

void CCorridor::joinRanges() {
    for (int i = 0; i + 1 < ranges.Size(); i++) {
        if (ranges[i].Meets(ranges[i + 1]))
            continue;
        const CRange hull{std::min(ranges[i].Begin, ranges[i + 1].Begin), std::max(ranges[i].End, ranges[i + 1].End)};
        ranges[i] = ranges[i + 1] = hull;
    }
}

void CCorridor::addRow(const CRow& row) {
    Kst::Check(row.Size() <= MaxCorridorIntervals);
    rows.Add({intervals.Size(), intervals.Size() + row.Size()});
    intervals.Append(row);
}

CCorridor::CRow CCorridor::propagateCosts(
    const CInterval* previous, const CInterval* previousEnd, const CRange& range) {
    CRow row;
    int bestCost = INT_MAX;
    for (; previous != previousEnd && previous->Begin < range.End; previous++) {
        if (previous->End <= range.Begin)
            continue;
        CInterval interval = *previous;
        if (!interval.IsContinued) {
            interval.Cost++;
            interval.IsContinued = true;
        }
        bestCost = std::min(bestCost, interval.Cost);
        row.Add(interval);
    }
    Kst::Check(!row.IsEmpty());

    // To begin a new segment here is never dearer than this.
    const int newCost = bestCost + 1;
    for (CInterval& interval : row) {
        if (interval.Cost > newCost) {
            interval.Cost = newCost;
            interval.IsContinued = false;
        }
    }
    for (int i = row.Size() - 2; i >= 0; i--) {
        if (row[i].IsLike(row[i + 1])) {
            row[i].End = row[i + 1].End;
            row.DeleteAt(i + 1);
        }
    }
    coverRange(row, range, newCost);
    return row;
}

// Clips the row to the range and fills what is missing at its ends with new segments.
void CCorridor::coverRange(CRow& row, const CRange& range, int newCost) {
    const CInterval newInterval{range, newCost, false};
    if (row.First().Begin <= range.Begin || row.First().IsLike(newInterval)) {
        row.First().Begin = range.Begin;
    } else {
        CInterval first = newInterval;
        first.End = row.First().Begin;
        row.InsertAt(first, 0);
    }
    if (row.Last().End >= range.End || row.Last().IsLike(newInterval)) {
        row.Last().End = range.End;
    } else {
        CInterval last = newInterval;
        last.Begin = row.Last().End;
        row.Add(last);
    }
}

Kst::CArray<int> CCorridor::TraceBorder() const {
    Kst::CArray<int> border;
    border.SetSize(ranges.Size());
    for (int row = ranges.Size() - 1; row > 0;) {
        const CInterval& interval = getCheapestInterval(row);
        const int start = findSegmentStart(row, interval.Begin, interval.Cost);
        Kst::Check(start < row);
        std::fill(border.begin() + start, border.begin() + row + 1, interval.Begin);
        row = start; // belongs to the next segment, too
    }
    return border;
}

const CCorridor::CInterval& CCorridor::getCheapestInterval(int row) const {
    return *std::min_element(
        getRow(row), getRowEnd(row), [](const CInterval& a, const CInterval& b) { return a.Cost < b.Cost; });
}

int CCorridor::getCost(int row, int x) const {
    for (const CInterval *interval = getRow(row), *end = getRowEnd(row); interval != end; interval++) {
        if (interval->Has(x))
            return interval->Cost;
    }
    Kst::GenerateInternalError(std::source_location::current());
}

// Answers where the segment began: where it was cheaper by one. It may as well begin earlier, which is done when the
// border comes from larger coordinates.
int CCorridor::findSegmentStart(int lastRow, int x, int cost) const {
    int start = lastRow - 1;
    while (getCost(start, x) != cost - 1) {
        start--;
        Kst::Check(start >= 0);
    }
    int earliestStart = start;
    while (earliestStart > 0 && ranges[earliestStart - 1].Has(x))
        earliestStart--;
    const bool isFree = earliestStart == 0 || x < ranges[earliestStart - 1].Begin;
    return isFree ? earliestStart : start;
}

// One side of the outline. Coordinates across it grow outward on all sides: they are negated for left and top, so that
// the four sides are one case.
class CSide {
public:
    enum TDirection { D_Left, D_Top, D_Right, D_Bottom };

    // At first the side may lie anywhere in the frame.
    CSide(TDirection direction, const Kst::CRect& frame);

    void AddPart(const Kst::CRect& rect);
    void FillDents(int maxLength, int minDepth);
    void LimitByBaseRegion(const IRegion& region, const IRegion& transposedRegion);
    void LimitByObstacle(const Kst::CRect& rect);

    // The coordinates of the side for each row, or for each column at top and bottom.
    Kst::CArray<int> ChooseBorder(int margin) const;

private:
    const TDirection direction;
    int first; // the first row or column
    Kst::CArray<int> envelope; // the outermost parts
    Kst::CArray<int> limits; // how far outward the side may lie

    bool isByRows() const { return direction == D_Left || direction == D_Right; }
    bool isNegated() const { return direction == D_Left || direction == D_Top; }
    int getOuterEdge(const Kst::CRect& rect) const;
    int getInnerEdge(const Kst::CRect& rect) const;
    // The places that a rectangle takes in the two arrays.
    int getBegin(const Kst::CRect& rect) const;
    int getEnd(const Kst::CRect& rect) const;
    Kst::CArray<int> growEnvelope(int margin) const;
};

CSide::CSide(TDirection direction, const Kst::CRect& frame) : direction(direction) {
    first = isByRows() ? frame.Top : frame.Left;
    const int count = isByRows() ? frame.Height() : frame.Width();
    Kst::Check(count > 0);
    envelope.SetSize(count);
    limits.SetSize(count);
    std::fill(envelope.begin(), envelope.end(), getInnerEdge(frame));
    std::fill(limits.begin(), limits.end(), getOuterEdge(frame));
}

int CSide::getOuterEdge(const Kst::CRect& rect) const {
    switch (direction) {
    case D_Left:
        return -rect.Left;
    case D_Top:
        return -rect.Top;
    case D_Right:
        return rect.Right;
    default:
        return rect.Bottom;
    }
}

int CSide::getInnerEdge(const Kst::CRect& rect) const {
    switch (direction) {
    case D_Left:
        return -rect.Right;
    case D_Top:
        return -rect.Bottom;
    case D_Right:
        return rect.Left;
    default:
        return rect.Top;
    }
}

int CSide::getBegin(const Kst::CRect& rect) const {
    return std::max((isByRows() ? rect.Top : rect.Left) - first, 0);
}

int CSide::getEnd(const Kst::CRect& rect) const {
    return std::min((isByRows() ? rect.Bottom : rect.Right) - first, envelope.Size());
}

void CSide::AddPart(const Kst::CRect& rect) {
    const int edge = getOuterEdge(rect);
    // Without a branch, so that many places are done at once.
    int* const edges = envelope.GetPtr();
    const int* const lastEdges = limits.GetPtr();
    for (int i = getBegin(rect), end = getEnd(rect); i < end; i++)
        edges[i] = edge <= lastEdges[i] ? std::max(edges[i], edge) : edges[i];
}

// Fills dents, which are short stretches that lie deeper than their two neighbours.
void CSide::FillDents(int maxLength, int minDepth) {
    const int size = envelope.Size();
    for (int i = 0; i < size;) {
        const int value = envelope[i];
        while (i < size && envelope[i] == value)
            i++;
        for (;;) {
            int dentEnd = i;
            while (dentEnd < size && dentEnd - i <= maxLength && envelope[dentEnd] <= value - minDepth)
                dentEnd++;
            if (dentEnd == i || dentEnd == size || dentEnd - i > maxLength)
                break;
            std::fill(envelope.begin() + i, envelope.begin() + dentEnd, value);
            i = dentEnd;
            while (i < size && envelope[i] == value)
                i++;
        }
    }
}

void CSide::LimitByBaseRegion(const IRegion& region, const IRegion& transposedRegion) {
    const IRegion& rows = isByRows() ? region : transposedRegion;
    for (int i = 0; i < limits.Size(); i++) {
        const Image::CRleRun* run = rows.GetRowRuns(first + i);
        if (IsRleRowEnd(*run))
            continue;
        int edge = -run->Start;
        if (!isNegated()) {
            while (!IsRleRowEnd(run[1]))
                run++;
            edge = run->End;
        }
        if (edge >= envelope[i])
            limits[i] = std::min(limits[i], edge);
    }
}

void CSide::LimitByObstacle(const Kst::CRect& rect) {
    const int begin = getBegin(rect);
    const int end = getEnd(rect);
    const int edge = getInnerEdge(rect);
    if (begin >= end || *std::max_element(envelope.begin() + begin, envelope.begin() + end) > edge)
        return;
    for (int i = begin; i < end; i++)
        limits[i] = std::min(limits[i], edge);
}

Kst::CArray<int> CSide::ChooseBorder(int margin) const {
    const Kst::CArray<int> content = margin == 0 ? envelope : growEnvelope(margin);
    Kst::CArray<int> border = content.Size() == 1 ? content : CCorridor(content, limits).TraceBorder();
    if (isNegated()) {
        for (int& value : border)
            value = -value;
    }
    return border;
}

Kst::CArray<int> CSide::growEnvelope(int margin) const {
    const int size = envelope.Size();
    Kst::CArray<int> moved;
    moved.SetSize(size);
    for (int i = 0; i < size; i++)
        moved[i] = std::min(limits[i], envelope[i] + margin);
    Kst::CArray<int> runEnds; // of the run of equal values that each place is in
    runEnds.SetSize(size);
    for (int i = size - 1; i >= 0; i--)
        runEnds[i] = i + 1 < size && moved[i + 1] == moved[i] ? runEnds[i + 1] : i + 1;
    Kst::CArray<int> grown = moved;
    for (int i = 0; i < size; i++) {
        for (int k = std::max(i - margin, 0), end = std::min(i + margin, size); k < end; k = runEnds[k]) {
            if (moved[k] <= limits[i])
                grown[i] = std::max(grown[i], moved[k]);
        }
    }
    return grown;
}

// Mends places where the borders have changed sides: they are drawn straight on until they are right again.
void resolveCrossings(Kst::CArray<int>& lowBorder, Kst::CArray<int>& highBorder) {
    for (int i = 0; i < lowBorder.Size(); i++) {
        const int begin = i;
        while (i < lowBorder.Size() && highBorder[i] < lowBorder[i])
            i++;
        if (i == begin || i == lowBorder.Size())
            continue;
        const int low = std::min(lowBorder[begin], lowBorder[i]);
        const int high = std::max(highBorder[begin], highBorder[i]);
        std::fill(lowBorder.begin() + begin, lowBorder.begin() + i, low);
        std::fill(highBorder.begin() + begin, highBorder.begin() + i, high);
    }
}

// What lies in each row from the low to the high border. Rows that are alike become one rectangle.
Kst::CPtr<IRegion> createRegionBetween(
    const Kst::CArray<int>& lowBorder, const Kst::CArray<int>& highBorder, int firstRow) {
    Kst::CArray<Kst::CRect> rects;
    for (int begin = 0, end = 0; begin < lowBorder.Size(); begin = end) {
        const int low = lowBorder[begin];
        const int high = highBorder[begin];
        while (end < lowBorder.Size() && lowBorder[end] == low && highBorder[end] == high)
            end++;
        if (low < high)
            rects.Add({low, firstRow + begin, high, firstRow + end});
    }
    return CreateRegionFromRects(rects);
}

}

CRegionFormer::CRegionFormer(
    const IRegion* baseRegion, int resolution, int lineHeight, const CRegions& parts, const CRegions& obstacles)
    : baseRegion(baseRegion), resolution(resolution), lineHeight(lineHeight), parts(parts), obstacles(obstacles) {
    Kst::Check(!this->baseRegion->IsEmpty());
}

CRegionFormer::~CRegionFormer() = default;

Kst::CPtr<IRegion> CRegionFormer::FormRegion(int margin, bool simplifyFarObstacles) const {
    const Kst::CRect partsRect = getPartsRect(margin);
    CRegions nearObstacles = collectObstacles(partsRect);
    if (nearObstacles.IsEmpty() && baseRegion->ContainsRect(partsRect))
        return CreateRegion(partsRect);

    const Kst::CPtr<IRegion> content = uniteTouchingRegions(parts);
    if (content->IsEmpty())
        return content;
    if (simplifyFarObstacles) {
        const Kst::CPtr<IRegion> surroundings = content->Copy();
        surroundings->Inflate(margin, margin);
        for (Kst::CPtr<IRegion>& obstacle : nearObstacles) {
            const Kst::CRect rect = obstacle->GetBoundingRect();
            if (!surroundings->IntersectsRect(rect))
                obstacle = CreateRegion(rect);
        }
    }
    const Kst::CPtr<IRegion> obstacleArea = uniteTouchingRegions(nearObstacles);

    Kst::CRect frame = baseRegion->GetBoundingRect();
    const Kst::CRect contentRect = content->GetBoundingRect();
    if (baseRegion->IsRectangular() && frame.IncludesRect(contentRect)) {
        // Far from the parts there is nothing to outline. The free rows around them let the borders begin as they like,
        // and are as wide as a gap between parts must be deep to count as a dent.
        const int room = margin + std::max(FreeRows, getMinDentDepth());
        Kst::CRect surroundingRect = partsRect;
        surroundingRect.InflateRect(room, room);
        frame.IntersectRect(surroundingRect);
    } else {
        frame.UnionRect(contentRect);
    }
    return finishRegion(*formOutline(frame, nearObstacles, margin), *content, *obstacleArea);
}

Kst::CRect CRegionFormer::getPartsRect(int margin) const {
    Kst::CRect rect;
    for (const Kst::CPtr<IRegion>& part : parts)
        rect.UnionRect(part->GetBoundingRect());
    rect.InflateRect(margin, margin);
    return rect;
}

int CRegionFormer::getMinDentDepth() const {
    return std::min(lineHeight, ConvertPointsToPixels(MinDentDepth, resolution));
}

// The obstacles as far as they lie in the rectangle.
CRegionFormer::CRegions CRegionFormer::collectObstacles(const Kst::CRect& rect) const {
    CRegions result;
    for (const Kst::CPtr<IRegion>& obstacle : obstacles) {
        const Kst::CRect obstacleRect = obstacle->GetBoundingRect();
        if (!rect.Intersects(obstacleRect) || !obstacle->IntersectsRect(rect))
            continue;
        result.Add(obstacle);
        if (!rect.IncludesRect(obstacleRect)) {
            result.Last() = obstacle->Copy();
            result.Last()->IntersectRect(rect);
        }
    }
    return result;
}

// The union of the regions that have pixels in the base region.
Kst::CPtr<IRegion> CRegionFormer::uniteTouchingRegions(const CRegions& regions) const {
    Kst::CArray<Kst::CRect> rects;
    Kst::CArray<Kst::CRect> regionRects;
    for (const Kst::CPtr<IRegion>& region : regions) {
        if (region->Intersects(*baseRegion)) {
            region->GetRects(regionRects);
            rects.Append(regionRects);
        }
    }
    return CreateRegionFromRects(rects);
}

Kst::CPtr<IRegion> CRegionFormer::formOutline(
    const Kst::CRect& frame, const CRegions& nearObstacles, int margin) const {
    CSide left(CSide::D_Left, frame);
    CSide top(CSide::D_Top, frame);
    CSide right(CSide::D_Right, frame);
    CSide bottom(CSide::D_Bottom, frame);
    CSide* const sides[] = {&left, &top, &right, &bottom};
    const auto forEachRect = [&sides](const CRegions& regions, void (CSide::*action)(const Kst::CRect&)) {
        Kst::CArray<Kst::CRect> rects;
        for (const Kst::CPtr<IRegion>& region : regions) {
            region->GetRects(rects);
            for (const Kst::CRect& rect : rects) {
                for (CSide* side : sides)
                    (side->*action)(rect);
            }
        }
    };

    forEachRect(parts, &CSide::AddPart);
    if (lineHeight > 0) {
        const int maxLength = std::min(3 * lineHeight, ConvertPointsToPixels(MaxDentLength, resolution));
        for (CSide* side : sides)
            side->FillDents(maxLength, getMinDentDepth());
    }
    const Kst::CPtr<IRegion> transposedBaseRegion = baseRegion->Copy();
    transposedBaseRegion->Transpose();
    for (CSide* side : sides)
        side->LimitByBaseRegion(*baseRegion, *transposedBaseRegion);
    forEachRect(nearObstacles, &CSide::LimitByObstacle);

    Kst::CArray<int> leftBorder = left.ChooseBorder(margin);
    Kst::CArray<int> topBorder = top.ChooseBorder(margin);
    Kst::CArray<int> rightBorder = right.ChooseBorder(margin);
    Kst::CArray<int> bottomBorder = bottom.ChooseBorder(margin);
    resolveCrossings(leftBorder, rightBorder);
    resolveCrossings(topBorder, bottomBorder);
    Kst::CPtr<IRegion> result = createRegionBetween(topBorder, bottomBorder, frame.Left);
    result->Transpose();
    result->Intersect(*createRegionBetween(leftBorder, rightBorder, frame.Top));
    return result;
}

// Takes out what belongs to the obstacles alone, and pieces without content that they cut off.
Kst::CPtr<IRegion> CRegionFormer::finishRegion(
    IRegion& region, const IRegion& content, const IRegion& obstacleArea) const {
    const Kst::CPtr<IRegion> foreignArea = obstacleArea.Copy();
    foreignArea->SubtractRegion(content);
    region.SubtractRegion(*foreignArea);

    Kst::CPtr<IRegion> result = content.Copy();
    CRegions pieces;
    region.GetComponents(pieces, false);
    for (const Kst::CPtr<IRegion>& piece : pieces) {
        if (piece->Intersects(content))
            result->Unite(*piece);
    }
    result->Intersect(*baseRegion);
    return result;
}

}
