#pragma once

#include <Rect.h>
#include <RleData.h>

#include <cstdint>

#include "ProcessHeap.h"
#include "RunBoundaries.h"

namespace Image {

constexpr int MinCoordinate = -32768;
constexpr int MaxCoordinate = 32767;

// Adds to a row whose runs come by ascending starts, within the limits of coordinates. The answer is the row's new end.
inline CRleRun* AppendRun(const CRleRun* row, CRleRun* rowEnd, std::int64_t start, std::int64_t end) {
    return AppendRun(row, rowEnd, start, end, MinCoordinate, MaxCoordinate);
}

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

// Adds the rows that the rule leaves of both.
template <TSetRule Rule> void CombineBands(const CRowsView& first, const CRowsView& second, CRowsBuilder& result);

}
