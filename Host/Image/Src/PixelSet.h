/*
 * Holds a set of pixels as one rectangle or as bands of runs, with set algebra, geometry and
 * measuring on it. `block` tells the two forms apart: while it is null, the set is empty or a
 * rectangle, and the object's own members describe it. Bounds and area are stored beside the rows,
 * so asking for them walks no runs. The two functions at the end lead from a region object to its
 * pixels and back.
 */
#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

#include <cstdint>

#include "PixelBands.h"

namespace Image {

class IRegion;

// The pixels of a region: a rectangle, or the bands of a rows block that copies share.
class CPixelSet {
public:
    CPixelSet() { setPlain({}); }
    explicit CPixelSet(const Kst::CRect& rect) { setPlain(ClipToLimits(rect)); }
    CPixelSet(const CPixelSet& other);
    CPixelSet(CPixelSet&& other) noexcept;
    CPixelSet& operator=(const CPixelSet& other);
    CPixelSet& operator=(CPixelSet&& other) noexcept;
    ~CPixelSet() { releaseRows(); }

    static Kst::CRect ClipToLimits(const Kst::CRect& rect);

    void SetRect(const Kst::CRect& rect);
    void SetRects(const Kst::CRect* rects, int count);
    void SetRuns(const CRleRun* runs, int rowCount, const Kst::CPoint& origin);
    void SetPolygon(const Kst::CPoint* points, int count);
    void SetRows(const CRowsBuilder& rows);

    void IntersectRect(const Kst::CRect& rect);
    void Intersect(const CPixelSet& other);
    void UniteRect(const Kst::CRect& rect);
    void Unite(const CPixelSet& other);
    void SubtractRect(const Kst::CRect& rect);
    void Subtract(const CPixelSet& other);
    void Xor(const CPixelSet& other);

    void Inflate(int dx, int dy);
    void Offset(int dx, int dy);
    void Transpose();

    bool IsEmpty() const { return area == 0; }
    bool IsPlain() const { return block == nullptr; } // empty or a rectangle
    bool Equals(const CPixelSet& other) const;
    bool IntersectsRect(const Kst::CRect& rect) const;
    bool Intersects(const CPixelSet& other) const;
    bool ContainsRect(const Kst::CRect& rect) const;
    bool Contains(const CPixelSet& other) const;

    const Kst::CRect& GetBoundingRect() const { return bounds; }
    std::int64_t GetArea() const { return area; }
    std::int64_t GetPixelCountInRect(const Kst::CRect& rect) const;
    std::int64_t GetCommonArea(const CPixelSet& other) const;

    CRowsView GetRows() const; // valid like a run row
    const CRleRun* GetRowRuns(int y) const;
    void GetRects(Kst::CArray<Kst::CRect>& rects) const;
    void GetSimplifiedRects(Kst::CArray<Kst::CRect>& rects) const;

    // Connected parts: see PixelSetParts.cpp.
    bool IsConnected() const;
    // The two flags have opposite senses: true here keeps parts that meet only at a corner apart,
    // while true in GetHoles joins them.
    void GetComponents(Kst::CArray<CPixelSet>& parts, bool cornersSeparate) const;
    void GetHoles(Kst::CArray<CPixelSet>& holes, bool cornersJoin) const;

private:
    struct CRowsBlock;

    Kst::CRect bounds;
    // 64 bits, because a rectangle of 50000 by 50000 already has 2500000000 pixels, more than an
    // int holds. There is no default value, so every constructor must set it before IsEmpty is
    // asked.
    std::int64_t area;
    CRleRun plainRow[2]; // of a rectangle
    // Rows reached through this pointer may belong to other sets too.
    CRowsBlock* block = nullptr; // null when plain

    void setPlain(const Kst::CRect& rect);
    void releaseRows();
    template <TSetRule Rule> void combine(const CRowsView& other, const Kst::CRect& otherBounds);
    void replaceBands(int first, int last, const CRowsBuilder& changed);
    void inflateRows(int dx);
    void inflateColumns(int dy);
};

// The pixels of a region object, and a new region object of pixels.
const CPixelSet& GetPixels(const IRegion& region);
// Taken by value, so a caller that is done with its set can move it in.
Kst::CPtr<IRegion> CreateRegion(CPixelSet pixels);

}
