#pragma once

#include "Objects/Tables/TableSplitPoint.h"

namespace Folian {

class CLineFragments;
class CTableStructure;
class IExtractedObjects;

// Measures and comparisons of the cuts of tables, and the sorting of their lists.

using CSplitPoints = Kst::CArray<Kst::CPtr<CSplitPoint>>;

// Through white that was found between lines or columns of text.
Kst::CPtr<CSplitPoint> MakeWhiteSplitPoint(bool isVertical, const CSRect& gap);

// Whether each of two cuts of one orientation lies where the other is.
bool DoSplitPointsCoincide(const CSplitPoint& a, const CSplitPoint& b);
// Whether two cuts of different orientations meet, or miss each other by less than the tolerance.
bool DoSplitPointsCross(const CSplitPoint& a, const CSplitPoint& b, int tolerance);
int CountCrossingSplitPoints(const CSplitPoint& splitPoint, const CSplitPoints& splitPoints, int tolerance);

// The elements of two lists of one orientation, sorted by position, one beside the other: those that coincide as a pair,
// each of the others alone, with -1 for the missing one.
struct CAlignedSplitPoints {
    int First;
    int Second;

    bool operator==(const CAlignedSplitPoints&) const = default;
};
void AlignSplitPoints(const Kst::CPointerArray<CTableSplitPoint>& first,
    const Kst::CPointerArray<CTableSplitPoint>& second, Kst::CArray<CAlignedSplitPoints>& aligned);

// The length along the cut that parts of the kinds cover, overlaps counted once.
int GetSplitPointLengthByKindsInInterval(const CSplitPoint& splitPoint, unsigned kinds, const CShortInterval& interval);
int GetSplitPointLengthByKinds(const CSplitPoint& splitPoint, unsigned kinds);
// Sums of that length and of the extents along the cuts.
void SumSplitPointLengths(
    const Kst::CPointerArray<CTableSplitPoint>& splitPoints, unsigned kinds, int& kindsLength, int& length);
// The same within a rectangle, for the cuts of one orientation that lie in it. Tells also how many these are and how
// many have parts of the kinds over more than the threshold.
void GetSplitPointsLengthsInRect(const CTableStructure& structure, unsigned kinds, const CSRect& rect,
    bool isHorizontal, int threshold, bool withBorders, int& kindsLength, int& length, int& longCount, int& count);

bool IsTableFramedBySplitPointKinds(const CTableStructure& structure, unsigned kinds); // on all four sides
int GetPartsHorzUnionLength(const Kst::CArray<CSplitPointPart>& parts);
// A horizontal cut through less than half of the rectangle's width, or drawn over less than a quarter of it.
bool IsShortHorzSplitPoint(const CSplitPoint& splitPoint, const CSRect& rect);

// Whether black and dotted separators reach over the interval. Each of its ends is looked for in one part after the other.
bool DoSplitPointPartsCoverInterval(const CSplitPoint& splitPoint, int from, int to);
// Whether no separator stands between the columns of the row, less a margin above and below, and hardly a cell of it has
// words below the limit. A table without horizontal cuts has no such row.
bool IsRowFreeOfVertSplits(const CTableStructure& structure, int row, int margin, int bottomLimit);

// The space between the words at both sides of a cut, at least its own thickness; -1 when a side has no words.
int GetTableSplitPointWhiteGap(const CTableSplitPoint& splitPoint);
int GetMedianSplitPointWhiteGap(const CTableStructure& structure, bool isVertical); // -1 without any

// Whether a drawn part of a horizontal cut runs through several pieces of text, as a strike-out does.
bool IsExplicitHorzSplitPointCrossedByText(
    const CLineFragments& lines, const IExtractedObjects& extractedObjects, const CSplitPoint& splitPoint);

// These append and keep the order.
void SeparateExplicitSplitPoints(
    const CSplitPoints& splitPoints, CSplitPoints& explicitSplitPoints, CSplitPoints& whiteSplitPoints);
void SeparateSplitPointsByOrientation(
    const CSplitPoints& splitPoints, CSplitPoints& horzSplitPoints, CSplitPoints& vertSplitPoints);
void ExtractExplicitSplitPoints(CSplitPoints& splitPoints, CSplitPoints& explicitSplitPoints); // moves them

// Take the cuts at the edges of the table, or just inside, out of a list sorted by position. Null: none is there.
void ExtractHorzBorderSplitPoints(const CSRect& tableRect, int lineHeight, CSplitPoints& horzSplitPoints,
    Kst::CPtr<CSplitPoint>& top, Kst::CPtr<CSplitPoint>& bottom);
void ExtractVertBorderSplitPoints(const CSRect& tableRect, int lineHeight, CSplitPoints& vertSplitPoints,
    Kst::CPtr<CSplitPoint>& left, Kst::CPtr<CSplitPoint>& right);

void GetSplitPointPositions(const CSplitPoints& splitPoints, Kst::CArray<int>& positions);
void GetSplitPointsOfTableSplitPoints(
    const Kst::CPointerArray<CTableSplitPoint>& tableSplitPoints, CSplitPoints& splitPoints);

// Both are sorted by position and stay so; of equal ones those of `target` come last.
void MergeSortedSplitPointArrays(CSplitPoints& target, const CSplitPoints& source);
// Puts new cuts between those of a sorted list, unless they overlap a neighbour. What lies behind the last one is left out.
void MergeSplitPointsIntoSortedArray(const CSplitPoints& newSplitPoints, CSplitPoints& sorted);

}
