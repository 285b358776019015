#pragma once

#include "Objects/Tables/TableStructure.h"
#include <Array.h>
#include <Object.h>
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Folian {

struct CConflictContext;
class CChartDocumentModelObject;
class CScreenshotDocumentModelObject;
class CTableDocumentModelObject;

// Measures that the rules about conflicting objects share, and that other comparisons of objects use as well.

// These tell how large or how small a count, length or area is, between two bounds.
CQuality RateLarge(long long value, long long low, long long high);
CQuality RateSmall(long long value, long long good, long long bad);

constexpr bool IsAreaMuchLarger(long long area, long long other) {
    return area > other * 5 / 2;
}
// Whether the second quality is below seven eighths of the first.
constexpr bool IsQualityClearlyLower(CQuality quality, CQuality other) {
    return other.GetValue() < CQuality::Multiply(quality.GetValue(), 896);
}

constexpr bool IsInsideMuchLarger(const CSRect& rect, const CSRect& outer) {
    return outer.IncludesRect(rect) && IsAreaMuchLarger(outer.Area(), rect.Area());
}
// Grows the rectangle to all sides, but never beyond the range of page coordinates.
CSRect InflateWithinPage(const CSRect& rect, int dx, int dy);

const CTableStructure& GetTableStructure(const CTableDocumentModelObject& table);

using CTableSplits = Kst::CPointerArray<CTableSplitPoint>;
// The cuts between the rows, or those between the columns.
const CTableSplits& GetSplits(const CTableStructure& table, bool areRows);
// Whether more than a third of their length has parts of the kinds.
bool AreSplitsDrawn(const CTableSplits& splits, unsigned kinds);
// Whether cells that hold nothing, and cells without text lines, make up most of the list.
bool AreMostlyEmptyCells(const Kst::CArray<const CTableCell*>& cells);
bool HasManyEmptyCells(const CTableStructure& table, int distance);

// Whether the brightness of the window differs from that of the page.
bool IsScreenshotToned(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot);

// Everything in the rectangle that is not surely text.
Kst::CPtr<Image::IRegion> CreateGraphicsRegion(const CConflictContext& context, const CSRect& rect);

}
