#include "RegionTools.h"
#include "RectTools.h"
#include "RleRows.h"

#include <algorithm>
#include <ObjectFactory.h>
#include <RegionObject.h>

namespace Folian {

using Image::CRleRun;
using Image::IRegion;

namespace {

// From the first to the last pixel of a row, or of a column.
struct CLineExtent {
    int Start;
    int End;
};

CLineExtent getRowExtent(const IRegion& region, int y) {
    const CRleRun* run = region.GetRowRuns(y);
    const int start = run->Start;
    while (!IsRleRowEnd(run[1]))
        run++;
    return {start, run->End};
}

// The rows where the common range of rows of two regions begins and ends; when they have none, the rows that face each
// other. Each row is one of the region that begins or ends there.
struct CFacingRows {
    int Top;
    int Bottom;
    CLineExtent TopRow;
    CLineExtent BottomRow;

    CFacingRows(const IRegion& a, const IRegion& b) {
        const Kst::CRect rectA = a.GetBoundingRect();
        const Kst::CRect rectB = b.GetBoundingRect();
        Top = std::max(rectA.Top, rectB.Top);
        Bottom = std::min(rectA.Bottom, rectB.Bottom);
        TopRow = getRowExtent(rectA.Top == Top ? a : b, Top);
        BottomRow = getRowExtent(rectA.Bottom == Bottom ? a : b, Bottom - 1);
    }
};

// The columns of the rectangle that joins two regions.
CLineExtent getBridgeExtent(const CFacingRows& rows, const CFacingRows& columns) {
    const int start = std::max(rows.TopRow.Start, rows.BottomRow.Start);
    const int end = std::min(rows.TopRow.End, rows.BottomRow.End);
    const auto [first, last] = std::minmax({start, end, columns.Top, columns.Bottom});
    return {first - 1, last + 1};
}

Kst::CPtr<IRegion> createTransposed(const IRegion& region) {
    Kst::CPtr<IRegion> result = region.Copy();
    result->Transpose();
    return result;
}

// One run for each row of the region, made by `getSpan` from the extent of the row. Empty spans are left out.
template <class TGetSpan> Kst::CPtr<IRegion> createRowSpans(const IRegion& region, const TGetSpan& getSpan) {
    const Kst::CRect rect = region.GetBoundingRect();
    Kst::CArray<CRleRun> rows;
    rows.SetBufferSize(2 * rect.Height());
    for (int y = rect.Top; y < rect.Bottom; y++) {
        if (!IsRleRowEnd(*region.GetRowRuns(y))) {
            const CLineExtent span = getSpan(getRowExtent(region, y));
            if (span.Start < span.End)
                rows.Add({static_cast<short>(span.Start), static_cast<short>(span.End)});
        }
        rows.Add(Image::RleRowEnd);
    }
    Kst::CPtr<IRegion> result = CreateRegion();
    result->SetRuns(rows.GetPtr(), rect.Height(), {0, rect.Top});
    return result;
}

bool hasWiderGap(const CRleRun* run, int maxGap) {
    for (; !IsRleRowEnd(*run) && !IsRleRowEnd(run[1]); run++) {
        if (run[1].Start - run->End > maxGap)
            return true;
    }
    return false;
}

}

Kst::CPtr<IRegion> CreateRegion() {
    static const Kst::CObjectMaker<IRegion> maker(u"Image.Region");
    return maker.Create();
}

Kst::CPtr<IRegion> CreateRegion(const Kst::CRect& rect) {
    Kst::CPtr<IRegion> region = CreateRegion();
    region->SetRect(rect);
    return region;
}

Kst::CPtr<IRegion> CreateRegionFromRects(const Kst::CArray<Kst::CRect>& rects) {
    Kst::CPtr<IRegion> region = CreateRegion();
    region->SetRects(rects);
    return region;
}

Kst::CPtr<IRegion> CreateRegionFromRects(const Kst::CArray<CSRect>& rects) {
    Kst::CArray<Kst::CRect> wideRects;
    wideRects.SetBufferSize(rects.Size());
    for (const CSRect& rect : rects)
        wideRects.Add(rect);
    return CreateRegionFromRects(wideRects);
}

Kst::CPtr<IRegion> IntersectRegions(const IRegion& a, const IRegion& b) {
    Kst::CPtr<IRegion> result = a.Copy();
    result->Intersect(b);
    return result;
}

Kst::CPtr<IRegion> UniteRegions(const IRegion& a, const IRegion& b) {
    Kst::CPtr<IRegion> result = a.Copy();
    result->Unite(b);
    return result;
}

Kst::CPtr<IRegion> ConnectRegions(const IRegion& a, const IRegion& b) {
    if (a.IsEmpty() || b.IsEmpty() || a.Intersects(b))
        return UniteRegions(a, b);

    const CFacingRows rows(a, b);
    const CFacingRows columns(*createTransposed(a), *createTransposed(b));
    const CLineExtent width = getBridgeExtent(rows, columns);
    const CLineExtent height = getBridgeExtent(columns, rows);
    Kst::CPtr<IRegion> result = a.Copy();
    result->UniteRect({width.Start, height.Start, width.End, height.End});
    result->Unite(b);

    Kst::CRect bounds = a.GetBoundingRect();
    bounds.UnionRect(b.GetBoundingRect());
    result->IntersectRect(bounds);
    return result;
}

Kst::CPtr<IRegion> CreateLeftFillRegion(short x, const IRegion& region) {
    return createRowSpans(region, [x](const CLineExtent& row) { return CLineExtent{x, row.Start}; });
}

Kst::CPtr<IRegion> CreateRightFillRegion(const IRegion& region, short x) {
    return createRowSpans(region, [x](const CLineExtent& row) { return CLineExtent{row.End, x}; });
}

bool IsObjectInsideRegion(const CRegionObject& object, const IRegion& region) {
    return object.HasFreeShape() ? region.ContainsRegion(*object.GetOwnRegion())
                                 : region.ContainsRect(object.GetRect());
}

bool DoesObjectIntersectRegion(const CRegionObject& object, const IRegion& region) {
    return object.HasFreeShape() ? region.Intersects(*object.GetOwnRegion()) : region.IntersectsRect(object.GetRect());
}

long long GetObjectAreaInRegion(const CRegionObject& object, const IRegion& region) {
    return object.HasFreeShape() ? region.GetCommonArea(*object.GetOwnRegion())
                                 : region.GetPixelCountInRect(object.GetRect());
}

long long GetObjectAreaInRect(const CRegionObject& object, const CSRect& rect) {
    return object.HasFreeShape() ? object.GetOwnRegion()->GetPixelCountInRect(rect)
                                 : IntersectRects(object.GetRect(), rect).Area();
}

void GetRegionRects(const IRegion& region, Kst::CArray<CSRect>& rects) {
    Kst::CArray<Kst::CRect> wideRects;
    region.GetRects(wideRects);
    rects.DeleteAll();
    rects.SetBufferSize(wideRects.Size());
    for (const Kst::CRect& rect : wideRects)
        rects.Add(CSRect(rect));
}

void NormalizeRegion(IRegion& region) {
    Kst::CArray<Kst::CRect> rects;
    region.GetNormalizedRects(rects);
    region.SetRects(rects);
}

void SimplifyRegion(IRegion& region) {
    Kst::CArray<Kst::CRect> rects;
    region.GetSimplifiedRects(rects);
    region.SetRects(rects);
}

void FillRegionHoles(IRegion& region) {
    Kst::CArray<Kst::CPtr<IRegion>> holes;
    region.GetHoles(holes, false);
    for (const Kst::CPtr<IRegion>& hole : holes)
        region.Unite(*hole);
}

int CountRegionComponents(const IRegion& region) {
    Kst::CArray<Kst::CPtr<IRegion>> parts;
    region.GetComponents(parts, false);
    return parts.Size();
}

bool HasWideRowGaps(const IRegion& region, int maxGap, int maxRows) {
    Kst::Check(maxGap >= 0 && maxRows >= 0);
    if (region.IsRectangular())
        return false;
    const Kst::CRect rect = region.GetBoundingRect();
    int rowCount = 0;
    for (int y = std::max(rect.Top, 0); y < rect.Bottom; y++) {
        rowCount = hasWiderGap(region.GetRowRuns(y), maxGap) ? rowCount + 1 : 0;
        if (rowCount > maxRows)
            return true;
    }
    return false;
}

}
