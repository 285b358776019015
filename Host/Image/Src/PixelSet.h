#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>
#include <RleData.h>

#include <cstdint>

#include "ProcessHeap.h"
#include "RunBoundaries.h"

namespace Image {

class IRegion;

// Successive rows with equal runs. The runs stand in the array of the band's owner, closed by the terminator.
struct CBand {
    int Top;
    int Bottom;
    int FirstRun;
    unsigned short RunCount;
    unsigned short Width; // pixels in each row

    std::int64_t Area() const { return static_cast<std::int64_t>(Bottom - Top) * Width; }
};
static_assert(sizeof(CBand) == 16);

// Bands that somebody else owns, from top to bottom, or the one band of a rectangle.
class CRowsView {
public:
    CRowsView(const CBand* bands, int count, const CRleRun* runs) : Bands(bands), Count(count), Runs(runs) {}
    explicit CRowsView(const Kst::CRect& rect);
    CRowsView(const CRowsView&) = delete;
    CRowsView& operator=(const CRowsView&) = delete;

    const CBand* Bands;
    int Count;
    const CRleRun* Runs;

    const CRleRun* GetRow(int band) const { return Runs + Bands[band].FirstRun; }
    // The first band that reaches below `y`, from `first` on.
    int FindBandBelow(int y, int first = 0) const;

private:
    CBand ownBand;
    CRleRun ownRow[2];
};

// Collects rows from top to bottom and keeps them in normal form.
class CRowsBuilder {
public:
    // Begins another list of bands behind the present ones.
    void BeginList() { listStart = bands.Size(); }
    void DeleteAll();

    // Room for the runs of the next row and its terminator; `AddRow` takes what was written there.
    CRleRun* GetRowBuffer(int maxRunCount) { return runs.Reserve(maxRunCount + 2); }
    void AddRow(int top, int bottom, const CRleRun* end);
    void AddBands(const CRowsView& view, int first, int last);
    // Rows [top, bottom) of one band.
    void AddBandPart(const CRowsView& view, int band, int top, int bottom);
    void MoveRows(int dy);

    int GetBandCount() const { return bands.Size(); }
    int GetRunCount() const { return runs.Size(); }
    const CBand* GetBands() const { return bands.GetPtr(); }
    const CRleRun* GetRuns() const { return runs.GetPtr(); }

private:
    CScratchArray<CBand, 32> bands;
    CScratchArray<CRleRun, 128> runs; // terminators included
    int listStart = 0;
};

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
    bool IsConnected() const;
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
    void GetComponents(Kst::CArray<CPixelSet>& parts, bool cornersSeparate) const;
    void GetHoles(Kst::CArray<CPixelSet>& holes, bool cornersJoin) const;

private:
    struct CRowsBlock;

    Kst::CRect bounds;
    std::int64_t area;
    CRleRun plainRow[2]; // of a rectangle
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
Kst::CPtr<IRegion> CreateRegion(CPixelSet pixels);

}
