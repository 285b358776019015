/*
 * Holds a set of pixels either as a plain rectangle, with no block, or as bands of equal rows in a
 * block that copies of the set share. Set operations first try to answer with rectangles alone;
 * otherwise they collect rows in a CRowsBuilder, and SetRows or replaceBands stores them, in place
 * if the block is unshared and has room. Rows are kept in one normal form, and a set that is a
 * single rectangle drops its block, so equal sets have equal bytes. Bounds and area are kept in
 * step with the rows and serve as early exits for the queries.
 */
#include "PixelSet.h"

#include "BitRows.h"
#include "ShapeRows.h"

#include <Errors.h>

#include <algorithm>
#include <atomic>
#include <climits>
#include <new>

namespace Image {

namespace {

// Right and bottom are exclusive, so the last pixel in either direction is 32766 and 32767 occurs
// only as an end.
const Kst::CRect AllPixels{MinCoordinate, MinCoordinate, MaxCoordinate, MaxCoordinate};

// A distance that leads from any pixel out of all pixels.
constexpr int MaxDistance = 1 << 16;

// Also keeps later arithmetic within int: an edge moves to 32767 + 65536 = 98303 at most, and a
// distance of INT_MIN could not be negated.
int limitDistance(int distance) {
    return std::clamp(distance, -MaxDistance, MaxDistance);
}

// Answers the first run that ends to the right of `x`, or the terminator if there is none, so the
// result can be read as a shorter row. For runs 2-5 and 8-12, `x` 5 gives 8-12 and `x` 12 gives
// the terminator.
const CRleRun* findRunBehind(const CRleRun* row, int runCount, int x) {
    return std::partition_point(row, row + runCount, [x](const CRleRun& run) { return run.End <= x; });
}

// Hands the bands that have rows in common to `visit(row1, row2, band2, height)`, from top to bottom, until it answers
// false. What ends before `left` is left out: the rows of one set may be far longer than those of the other.
template <class TVisit> bool forCommonRows(const CRowsView& first, const CRowsView& second, int left, TVisit visit) {
    if (first.Count == 0 || second.Count == 0)
        return true;
    // Each list skips by binary search what ends above the other's first band.
    int i = first.FindBandBelow(second.Bands[0].Top);
    int j = second.FindBandBelow(first.Bands[0].Top);
    while (i < first.Count && j < second.Count) {
        const CBand& band1 = first.Bands[i];
        const CBand& band2 = second.Bands[j];
        // Not positive if one band lies wholly above the other. Then nothing is visited and only
        // the upper one is passed.
        const int height = std::min(band1.Bottom, band2.Bottom) - std::max(band1.Top, band2.Top);
        if (height > 0 &&
            !visit(findRunBehind(first.GetRow(i), band1.RunCount, left),
                findRunBehind(second.GetRow(j), band2.RunCount, left), band2, height))
            return false;
        const bool isFirstDone = band1.Bottom <= band2.Bottom;
        const bool isSecondDone = band2.Bottom <= band1.Bottom;
        i += isFirstDone;
        j += isSecondDone;
    }
    return true;
}

// The columns and the pixels of successive bands.
struct CExtent {
    // With no bands these values stay, and replaceBands relies on it: an empty extent reaches no
    // edge in its comparisons.
    int Left = INT_MAX;
    int Right = INT_MIN;
    std::int64_t Area = 0;

    CExtent(const CBand* bands, int count, const CRleRun* runs) {
        for (const CBand* band = bands; band != bands + count; band++) {
            const CRleRun* const row = runs + band->FirstRun;
            Left = std::min<int>(Left, row->Start);
            // A stored band has at least one run and its runs ascend, so the first and the last of
            // them give its columns.
            Right = std::max<int>(Right, row[band->RunCount - 1].End);
            Area += band->Area();
        }
    }
};

}

// The bands and behind them the runs, in one allocation. A shared block is never changed.
struct CPixelSet::CRowsBlock {
    // The creator holds the first reference, so a new block needs no further count.
    std::atomic<int> RefCount = 1;
    int BandCount = 0;
    int RunCount = 0; // terminators included
    // The runs begin behind the capacity for bands and not behind their count, so the number of
    // bands can change without moving the runs.
    const int BandCapacity;
    const int RunCapacity;

    static CRowsBlock* Create(int bandCapacity, int runCapacity) {
        const std::size_t size = sizeof(CRowsBlock) + static_cast<std::size_t>(bandCapacity) * sizeof(CBand) +
            static_cast<std::size_t>(runCapacity) * sizeof(CRleRun);
        return new (AllocOnProcessHeap(size)) CRowsBlock(bandCapacity, runCapacity);
    }

    CBand* GetBands() { return reinterpret_cast<CBand*>(this + 1); }
    CRleRun* GetRuns() { return reinterpret_cast<CRleRun*>(GetBands() + BandCapacity); }

    // The acquire pairs with the release in Release: once another owner has let go, its reads are
    // over before this one writes in place.
    bool IsShared() const { return RefCount.load(std::memory_order_acquire) != 1; }
    bool HasRoom(int bandCount, int runCount) const { return bandCount <= BandCapacity && runCount <= RunCapacity; }

    void Release() {
        // The last owner frees the memory. No destructor is run, as none of the members needs one.
        if (RefCount.fetch_sub(1, std::memory_order_acq_rel) == 1)
            Kst::doFree(this);
    }

private:
    CRowsBlock(int bandCapacity, int runCapacity) : BandCapacity(bandCapacity), RunCapacity(runCapacity) {}
};

CPixelSet::CPixelSet(const CPixelSet& other)
    : bounds(other.bounds), area(other.area), plainRow{other.plainRow[0], other.plainRow[1]}, block(other.block) {
    // Relaxed is enough, because `other` holds a reference meanwhile and the block cannot go away.
    if (block != nullptr)
        block->RefCount.fetch_add(1, std::memory_order_relaxed);
}

CPixelSet::CPixelSet(CPixelSet&& other) noexcept
    : bounds(other.bounds),
      area(other.area),
      plainRow{other.plainRow[0], other.plainRow[1]},
      block(std::exchange(other.block, nullptr)) {
    // The block has already been taken, so this only makes the source a valid empty set.
    other.setPlain({});
}

CPixelSet& CPixelSet::operator=(const CPixelSet& other) {
    // The copy takes its reference before the old block is released, so assigning a set to itself
    // or to one with the same block works.
    return *this = CPixelSet(other);
}

CPixelSet& CPixelSet::operator=(CPixelSet&& other) noexcept {
    // Without this test releaseRows would drop the very rows that are to be taken over.
    if (this == &other)
        return *this;
    releaseRows();
    bounds = other.bounds;
    area = other.area;
    std::copy_n(other.plainRow, 2, plainRow);
    block = std::exchange(other.block, nullptr);
    other.setPlain({});
    return *this;
}

// A rectangle beyond the limits comes out with crossed edges, such as Left 40000 and Right 32767,
// so the result has to be tested with IsEmpty, as setPlain does.
Kst::CRect CPixelSet::ClipToLimits(const Kst::CRect& rect) {
    return {std::max(rect.Left, MinCoordinate), std::max(rect.Top, MinCoordinate), std::min(rect.Right, MaxCoordinate),
        std::min(rect.Bottom, MaxCoordinate)};
}

// The rectangle must lie within the limits, because its edges are narrowed to short. Every empty
// rectangle is stored as the same one, so that Equals can compare the bounds of empty sets.
void CPixelSet::setPlain(const Kst::CRect& rect) {
    releaseRows();
    bounds = rect.IsEmpty() ? Kst::CRect{} : rect;
    // Computed in 64 bits: the full square has 65535 * 65535 = 4294836225 pixels.
    area = static_cast<std::int64_t>(bounds.Right - bounds.Left) * (bounds.Bottom - bounds.Top);
    plainRow[0] = {static_cast<short>(bounds.Left), static_cast<short>(bounds.Right)};
    plainRow[1] = RleRowEnd;
}

// Leaves bounds and area alone; the caller has to bring them into line with the new state.
void CPixelSet::releaseRows() {
    if (block != nullptr)
        std::exchange(block, nullptr)->Release();
}

// With a block the view points into it and must not be used after the block is released or
// rewritten. A plain set's view carries its own band and runs.
CRowsView CPixelSet::GetRows() const {
    if (block == nullptr)
        return CRowsView(bounds);
    return CRowsView(block->GetBands(), block->BandCount, block->GetRuns());
}

void CPixelSet::SetRect(const Kst::CRect& rect) {
    setPlain(ClipToLimits(rect));
}

void CPixelSet::SetRects(const Kst::CRect* rects, int count) {
    CScratchArray<Kst::CRect, 16> clipped;
    clipped.Reserve(count);
    for (int i = 0; i < count; i++) {
        const Kst::CRect rect = ClipToLimits(rects[i]);
        if (!rect.IsEmpty())
            clipped.Add(rect);
    }
    // One rectangle or none needs no rows.
    if (clipped.Size() <= 1) {
        setPlain(clipped.Size() == 1 ? clipped[0] : Kst::CRect{});
        return;
    }
    CRowsBuilder rows;
    AddRectsRows(clipped, rows);
    SetRows(rows);
}

void CPixelSet::SetPolygon(const Kst::CPoint* points, int count) {
    CRowsBuilder rows;
    AddPolygonRows(points, count, rows);
    SetRows(rows);
}

// Rows follow one another, each closed by the terminator. The runs of a row need ascending starts
// but may overlap. The set itself changes only at the end, in SetRows.
void CPixelSet::SetRuns(const CRleRun* runs, int rowCount, const Kst::CPoint& origin) {
    Kst::Check(rowCount >= 0 && (rowCount == 0 || runs != nullptr));
    CRowsBuilder rows;
    for (int i = 0; i < rowCount; i++) {
        int runCount = 0;
        // Counts up to the terminator, since the buffer has to be large enough before the first
        // run is written.
        while (!(runs[runCount] == RleRowEnd))
            runCount++;
        CRleRun* const row = rows.GetRowBuffer(runCount);
        CRleRun* end = row;
        for (int run = 0; run < runCount; run++) {
            Kst::Check(run == 0 || runs[run - 1].Start <= runs[run].Start);
            // Computed in 64 bits, because the origin may be any int. Empty runs are left out.
            if (runs[run].Start < runs[run].End)
                end = AppendRun(
                    row, end, std::int64_t{origin.X} + runs[run].Start, std::int64_t{origin.X} + runs[run].End);
        }
        // Advances even for rows outside the limits, or the next row would be read from the wrong
        // place. With origin.Y -32770 the first two rows are read and dropped, and the third
        // becomes row -32768.
        runs += runCount + 1;
        const std::int64_t y = std::int64_t{origin.Y} + i;
        if (y >= MinCoordinate && y < MaxCoordinate)
            rows.AddRow(static_cast<int>(y), static_cast<int>(y + 1), end);
    }
    SetRows(rows);
}

void CPixelSet::SetRows(const CRowsBuilder& rows) {
    const int bandCount = rows.GetBandCount();
    const int runCount = rows.GetRunCount();
    const CBand* const bands = rows.GetBands();
    const CRleRun* const runs = rows.GetRuns();
    if (bandCount == 0) {
        setPlain({});
        return;
    }
    // Two entries are one run and its terminator, hence one band and a rectangle. It has to become
    // plain, because Equals takes a set with a block and one without for different.
    if (runCount == 2) {
        setPlain({runs->Start, bands->Top, runs->End, bands->Bottom});
        return;
    }
    // If nothing changed, the block stays as it is, along with its sharing. Bytes can be compared
    // because the rows are in normal form and CBand has no padding.
    const bool isSame = block != nullptr && block->BandCount == bandCount && block->RunCount == runCount &&
        std::memcmp(block->GetBands(), bands, bandCount * sizeof(CBand)) == 0 &&
        std::memcmp(block->GetRuns(), runs, runCount * sizeof(CRleRun)) == 0;
    if (isSame)
        return;
    if (block == nullptr || block->IsShared() || !block->HasRoom(bandCount, runCount)) {
        // Created before the old block is released, so that the set is still whole if the
        // allocation throws.
        CRowsBlock* const newBlock = CRowsBlock::Create(bandCount, runCount);
        releaseRows();
        block = newBlock;
    }
    std::copy_n(bands, bandCount, block->GetBands());
    std::copy_n(runs, runCount, block->GetRuns());
    block->BandCount = bandCount;
    block->RunCount = runCount;
    const CExtent extent(bands, bandCount, runs);
    bounds = {extent.Left, bands[0].Top, extent.Right, bands[bandCount - 1].Bottom};
    area = extent.Area;
}

// Combines with something that lies within `otherBounds` and leaves all other rows as they are.
template <TSetRule Rule> void CPixelSet::combine(const CRowsView& other, const Kst::CRect& otherBounds) {
    // Bands away from the other operand are not visited at all, which is right only for rules that
    // keep what just the first operand has.
    static_assert(KeepsFirst(Rule));
    CRowsBuilder changed;
    if (block == nullptr) {
        CombineBands<Rule>(CRowsView(bounds), other, changed);
        SetRows(changed);
        return;
    }
    // Bands that only touch the other's rows are included, because the result may continue them.
    const CRowsView own = GetRows();
    // Finds bands with a bottom at or below otherBounds.Top. For rows [10, 20) the range begins
    // with a band [5, 10) and still takes in [20, 25), but not [21, 25).
    const int first = own.FindBandBelow(otherBounds.Top - 1);
    const CBand* const behind = std::partition_point(own.Bands + first, own.Bands + own.Count,
        [&otherBounds](const CBand& band) { return band.Top <= otherBounds.Bottom; });
    const int last = static_cast<int>(behind - own.Bands);
    // The part keeps the whole array of runs, since FirstRun counts from its start. If the other
    // lies in a gap between bands, the range is empty and the result is purely inserted.
    CombineBands<Rule>(CRowsView(own.Bands + first, last - first, own.Runs), other, changed);
    // The result is complete in its own arrays by now, so the block that both views may read can
    // be overwritten.
    replaceBands(first, last, changed);
}

// Puts `changed` in place of the bands [first, last) and of their runs. This needs a block whose
// runs stand in the order of the bands without gaps.
void CPixelSet::replaceBands(int first, int last, const CRowsBuilder& changed) {
    const CBand* const bands = block->GetBands();
    const CRleRun* const runs = block->GetRuns();
    // An index behind the last band has no FirstRun to read; its runs would begin at the end.
    const int firstRun = first < block->BandCount ? bands[first].FirstRun : block->RunCount;
    const int lastRun = last < block->BandCount ? bands[last].FirstRun : block->RunCount;
    const int addedBands = changed.GetBandCount() - (last - first);
    const int addedRuns = changed.GetRunCount() - (lastRun - firstRun);
    // FirstRun is left out of the comparison, because in `changed` it counts from 0. Differing run
    // counts still show, as the terminators are compared with the runs.
    const auto isSameBand = [](const CBand& a, const CBand& b) { return a.Top == b.Top && a.Bottom == b.Bottom; };
    if (addedBands == 0 && addedRuns == 0 && std::equal(bands + first, bands + last, changed.GetBands(), isSameBand) &&
        std::equal(runs + firstRun, runs + lastRun, changed.GetRuns())) {
        return;
    }
    const int bandCount = block->BandCount + addedBands;
    const int runCount = block->RunCount + addedRuns;
    if (bandCount == 0) {
        setPlain({});
        return;
    }
    // Both extents are taken before anything is written, since the replaced bands may be
    // overwritten in place.
    const CExtent oldExtent(bands + first, last - first, runs);
    const CExtent newExtent(changed.GetBands(), changed.GetBandCount(), changed.GetRuns());

    CRowsBlock* target = block;
    if (block->IsShared() || !block->HasRoom(bandCount, runCount)) {
        // Leaves half as much room again, so that a series of small changes need not allocate each
        // time: 40 bands get room for 60.
        target = CRowsBlock::Create(bandCount + bandCount / 2, runCount + runCount / 2);
        std::copy_n(bands, first, target->GetBands());
        std::copy_n(runs, firstRun, target->GetRuns());
    }
    CBand* const newBands = target->GetBands();
    CRleRun* const newRuns = target->GetRuns();
    // The tail moves first, or the new bands could overwrite it. In place the two ranges may
    // overlap, hence memmove.
    std::memmove(newBands + last + addedBands, bands + last, (block->BandCount - last) * sizeof(CBand));
    std::memmove(newRuns + lastRun + addedRuns, runs + lastRun, (block->RunCount - lastRun) * sizeof(CRleRun));
    std::copy_n(changed.GetBands(), changed.GetBandCount(), newBands + first);
    std::copy_n(changed.GetRuns(), changed.GetRunCount(), newRuns + firstRun);
    // The new bands counted their runs from 0 and now begin at `firstRun`.
    for (int band = first; band < last + addedBands; band++)
        newBands[band].FirstRun += firstRun;
    if (addedRuns != 0) {
        // The bands behind follow their runs. If runs 10 to 15 give way to nine others,
        // `addedRuns` is 3 and a band that began at run 16 begins at 19.
        for (int band = last + addedBands; band < bandCount; band++)
            newBands[band].FirstRun += addedRuns;
    }
    target->BandCount = bandCount;
    target->RunCount = runCount;
    if (target != block) {
        releaseRows();
        block = target;
    }
    // The rectangle is read out of the block before setPlain releases it.
    if (runCount == 2) {
        setPlain({newRuns->Start, newBands->Top, newRuns->End, newBands->Bottom});
        return;
    }

    area += newExtent.Area - oldExtent.Area;
    // The old edge can be trusted if the new bands reach it or if the replaced ones did not. If
    // the replaced bands touched Left 0 and the new ones begin at 3, only a pass over all bands
    // tells whether another still starts at 0.
    const bool isLeftKnown = newExtent.Left <= bounds.Left || oldExtent.Left > bounds.Left;
    const bool isRightKnown = newExtent.Right >= bounds.Right || oldExtent.Right < bounds.Right;
    if (isLeftKnown && isRightKnown) {
        bounds.Left = std::min(bounds.Left, newExtent.Left);
        bounds.Right = std::max(bounds.Right, newExtent.Right);
    } else {
        const CExtent extent(newBands, bandCount, newRuns);
        bounds.Left = extent.Left;
        bounds.Right = extent.Right;
    }
    // Bands are ordered, so top and bottom can be read off without a search.
    bounds.Top = newBands[0].Top;
    bounds.Bottom = newBands[bandCount - 1].Bottom;
}

void CPixelSet::IntersectRect(const Kst::CRect& rect) {
    if (rect.IncludesRect(bounds))
        return;
    Kst::CRect common = bounds;
    common.IntersectRect(rect);
    // A rectangle cut by a rectangle stays one, so no rows are needed.
    if (block == nullptr || common.IsEmpty()) {
        setPlain(common);
        return;
    }
    CRowsBuilder rows;
    // Uses `common` and not `rect`, because the view narrows the edges to short and `common` lies
    // within the bounds.
    CombineBands<SR_Intersect>(GetRows(), CRowsView(common), rows);
    SetRows(rows);
}

void CPixelSet::Intersect(const CPixelSet& other) {
    if (other.block == nullptr) {
        if (other.IsEmpty())
            setPlain({});
        else
            IntersectRect(other.bounds);
        return;
    }
    // The other way round: a copy of the other set is cut to this rectangle. It shares the block
    // at first, and `other` keeps its rows.
    if (block == nullptr) {
        CPixelSet common(other);
        common.IntersectRect(bounds);
        *this = std::move(common);
        return;
    }
    if (!bounds.Intersects(other.bounds)) {
        setPlain({});
        return;
    }
    if (block == other.block)
        return;
    CRowsBuilder rows;
    CombineBands<SR_Intersect>(GetRows(), other.GetRows(), rows);
    SetRows(rows);
}

void CPixelSet::UniteRect(const Kst::CRect& rect) {
    const Kst::CRect added = ClipToLimits(rect);
    if (added.IsEmpty() || ContainsRect(added))
        return;
    if (IsEmpty() || added.IncludesRect(bounds)) {
        setPlain(added);
        return;
    }
    if (block == nullptr) {
        // Two rectangles with the same rows form one if their columns overlap or just touch: 0-5
        // and 5-9 give 0-9. The same holds for rows when the columns agree.
        const bool isBeside = added.Top == bounds.Top && added.Bottom == bounds.Bottom && added.Left <= bounds.Right &&
            bounds.Left <= added.Right;
        const bool isBelow = added.Left == bounds.Left && added.Right == bounds.Right && added.Top <= bounds.Bottom &&
            bounds.Top <= added.Bottom;
        if (isBeside || isBelow) {
            setPlain({std::min(added.Left, bounds.Left), std::min(added.Top, bounds.Top),
                std::max(added.Right, bounds.Right), std::max(added.Bottom, bounds.Bottom)});
            return;
        }
    }
    combine<SR_Unite>(CRowsView(added), added);
}

void CPixelSet::Unite(const CPixelSet& other) {
    if (other.block == nullptr)
        UniteRect(other.bounds);
    else if (IsEmpty() || (block == nullptr && other.bounds.IncludesRect(bounds) && other.ContainsRect(bounds)))
        *this = other;
    else if (block != other.block && !(block == nullptr && bounds.IncludesRect(other.bounds)))
        combine<SR_Unite>(other.GetRows(), other.bounds);
}

void CPixelSet::SubtractRect(const Kst::CRect& rect) {
    if (!bounds.Intersects(rect))
        return;
    if (rect.IncludesRect(bounds)) {
        setPlain({});
        return;
    }
    Kst::CRect removed = bounds;
    removed.IntersectRect(rect);
    if (block == nullptr) {
        Kst::CRect rest = bounds;
        // A rectangle remains only if a strip along a whole side goes. From a square 0-10,
        // removing rows 0-3 over the full width leaves rows 3-10; removing rows 3-5 leaves two
        // parts.
        const bool isWide = removed.Left == bounds.Left && removed.Right == bounds.Right;
        const bool isHigh = removed.Top == bounds.Top && removed.Bottom == bounds.Bottom;
        if (isWide && removed.Top == bounds.Top)
            rest.Top = removed.Bottom;
        else if (isWide && removed.Bottom == bounds.Bottom)
            rest.Bottom = removed.Top;
        else if (isHigh && removed.Left == bounds.Left)
            rest.Left = removed.Right;
        else if (isHigh && removed.Right == bounds.Right)
            rest.Right = removed.Left;
        // If no strip was found, `rest` still equals the bounds and the rows have to be combined.
        if (!rest.IncludesRect(bounds)) {
            setPlain(rest);
            return;
        }
    }
    combine<SR_Subtract>(CRowsView(removed), removed);
}

void CPixelSet::Subtract(const CPixelSet& other) {
    if (!bounds.Intersects(other.bounds))
        return;
    if (other.block == nullptr)
        SubtractRect(other.bounds);
    else if (block == other.block)
        setPlain({});
    else
        combine<SR_Subtract>(other.GetRows(), other.bounds);
}

void CPixelSet::Xor(const CPixelSet& other) {
    if (other.IsEmpty())
        return;
    if (IsEmpty())
        *this = other;
    else if (Equals(other))
        setPlain({});
    else
        combine<SR_Xor>(other.GetRows(), other.bounds);
}

void CPixelSet::Inflate(int dx, int dy) {
    dx = limitDistance(dx);
    dy = limitDistance(dy);
    if (block == nullptr) {
        // Both axes are independent in a rectangle, but it must not vanish and come back.
        Kst::CRect rect{bounds.Left - std::min(dx, 0), bounds.Top - std::min(dy, 0), bounds.Right + std::min(dx, 0),
            bounds.Bottom + std::min(dy, 0)};
        // Shrinking comes first on both axes. Four columns with `dx` -3 are gone, so a positive
        // `dy` must not bring anything back.
        if (!rect.IsEmpty()) {
            rect = {rect.Left - std::max(dx, 0), rect.Top - std::max(dy, 0), rect.Right + std::max(dx, 0),
                rect.Bottom + std::max(dy, 0)};
        }
        SetRect(rect);
        return;
    }
    // Works on a copy, which shares the block until it changes. Shrinking precedes growing here
    // too; calls whose distance is 0 do nothing. An equal result is dropped, so the set keeps its
    // present block.
    CPixelSet result(*this);
    result.inflateRows(std::min(dx, 0));
    result.inflateColumns(std::min(dy, 0));
    result.inflateRows(std::max(dx, 0));
    result.inflateColumns(std::max(dy, 0));
    if (!Equals(result))
        *this = std::move(result);
}

void CPixelSet::inflateRows(int dx) {
    if (dx == 0 || IsEmpty())
        return;
    const CRowsView view = GetRows();
    CRowsBuilder rows;
    for (int band = 0; band < view.Count; band++) {
        // Moving the ends splits no run, so the old count is room enough.
        CRleRun* const row = rows.GetRowBuffer(view.Bands[band].RunCount);
        CRleRun* end = row;
        for (const CRleRun* run = view.GetRow(band); !IsRowEnd(run); run++)
            end = AppendRun(row, end, run->Start - dx, run->End + dx);
        rows.AddRow(view.Bands[band].Top, view.Bands[band].Bottom, end);
    }
    SetRows(rows);
}

// Grows or shrinks the set upwards and downwards. A pixel of the result looks at 2 |dy| + 1 rows: at any of them to
// grow, at all of them to shrink. The number of rows seen doubles with every step.
void CPixelSet::inflateColumns(int dy) {
    if (dy == 0 || IsEmpty())
        return;
    const CRowsView view = GetRows();
    CRowsBuilder builders[2];
    CRowsBuilder* current = &builders[0];
    CRowsBuilder* next = &builders[1];
    const int rowCount = 2 * std::abs(dy) + 1;
    // A call of inflateRows may have made the set plain, so the block is tested before its count
    // is read.
    if (block != nullptr && CBitRows::IsFaster(block->RunCount, bounds.Width(), bounds.Height() + rowCount)) {
        CBitRows bits(view, bounds, rowCount - 1);
        for (int seen = 1; seen < rowCount;) {
            // After each step a row stands for `seen` successive rows, itself and those above it.
            // The step is at most `seen`, so the two windows leave no gap. For `dy` 3 there are 7
            // rows, and `seen` goes 1, 2, 4, 7.
            const int step = std::min(seen, rowCount - seen);
            if (dy > 0)
                bits.UniteWithRowsAbove(step);
            else
                bits.IntersectWithRowsAbove(step);
            seen += step;
        }
        // The windows reach upwards only, so moving the result up by |dy| centres them: rows y - 6
        // to y become y - 3 to y + 3.
        bits.AddTo(*current, bounds.Top - std::abs(dy), AllPixels.Top, AllPixels.Bottom);
        SetRows(*current);
        return;
    }
    current->AddBands(view, 0, view.Count);
    CScratchArray<CBand, 32> movedBands;
    for (int seen = 1; seen < rowCount;) {
        const int step = std::min(seen, rowCount - seen);
        // Only the bands are copied and moved. Moving down leaves the runs alone, so both views
        // read the same ones.
        movedBands.SetSize(current->GetBandCount());
        for (int i = 0; i < movedBands.Size(); i++) {
            movedBands[i] = current->GetBands()[i];
            movedBands[i].Top += step;
            movedBands[i].Bottom += step;
        }
        const CRowsView rows(current->GetBands(), current->GetBandCount(), current->GetRuns());
        const CRowsView movedRows(movedBands.GetPtr(), movedBands.Size(), current->GetRuns());
        // Still holds the rows of an earlier round, and CombineBands only adds.
        next->DeleteAll();
        if (dy > 0)
            CombineBands<SR_Unite>(rows, movedRows, *next);
        else
            CombineBands<SR_Intersect>(rows, movedRows, *next);
        std::swap(current, next);
        seen += step;
    }
    current->MoveRows(-std::abs(dy));
    next->DeleteAll();
    // Rows may have passed the limits on the way, as a band's top and bottom are int. They are cut
    // only after the move, when they stand in their final place.
    CombineBands<SR_Intersect>(
        CRowsView(current->GetBands(), current->GetBandCount(), current->GetRuns()), CRowsView(AllPixels), *next);
    SetRows(*next);
}

void CPixelSet::Offset(int dx, int dy) {
    dx = limitDistance(dx);
    dy = limitDistance(dy);
    if (IsEmpty() || (dx == 0 && dy == 0))
        return;
    const Kst::CRect moved{bounds.Left + dx, bounds.Top + dy, bounds.Right + dx, bounds.Bottom + dy};
    // What would leave the limits is cut off before the move, because runs could not hold it. With
    // `dx` 100 the columns up to 32667 remain. The remainder then fits, so the inner call does not
    // come here again.
    if (block != nullptr && !AllPixels.IncludesRect(moved)) {
        CPixelSet rest(*this);
        rest.IntersectRect({MinCoordinate - dx, MinCoordinate - dy, MaxCoordinate - dx, MaxCoordinate - dy});
        rest.Offset(dx, dy);
        *this = std::move(rest);
        return;
    }
    if (block == nullptr) {
        SetRect(moved);
        return;
    }
    CRowsBlock* target = block;
    // A shared block is left to its other owners and the moved rows go into a new one. Otherwise
    // source and target are the same memory, and each entry is read before it is written.
    if (block->IsShared())
        target = CRowsBlock::Create(block->BandCount, block->RunCount);
    const CBand* source = block->GetBands();
    CBand* band = target->GetBands();
    for (int i = 0; i < block->BandCount; i++, source++, band++) {
        *band = *source;
        band->Top += dy;
        band->Bottom += dy;
        const CRleRun* run = block->GetRuns() + source->FirstRun;
        CRleRun* movedRun = target->GetRuns() + source->FirstRun;
        for (int left = source->RunCount; left > 0; left--, run++, movedRun++)
            *movedRun = {static_cast<short>(run->Start + dx), static_cast<short>(run->End + dx)};
        *movedRun = RleRowEnd;
    }
    // Moving keeps the normal form, the positions of the runs and the area, so SetRows is not
    // needed and only the bounds change.
    target->BandCount = block->BandCount;
    target->RunCount = block->RunCount;
    if (target != block) {
        releaseRows();
        block = target;
    }
    bounds = moved;
}

// Exchanges rows and columns. The columns change only where runs begin or end. There the spans of rows that do so are
// listed, and each column is the exclusive or of the one before it and these spans.
void CPixelSet::Transpose() {
    if (block == nullptr) {
        // Left and Top change places, as do Right and Bottom.
        setPlain({bounds.Top, bounds.Left, bounds.Bottom, bounds.Right});
        return;
    }
    const CRowsView view = GetRows();
    const int width = bounds.Right - bounds.Left;
    if (CBitRows::IsFaster(block->RunCount, width, bounds.Height())) {
        CRowsBuilder columns;
        CBitRows(view, bounds, 0).AddColumnsTo(columns, bounds.Top);
        SetRows(columns);
        return;
    }
    // Reads the runs as one row of shorts in which starts and ends alternate, so band data begins
    // at twice FirstRun. Terminators are not visited.
    const short* const boundaries = &view.Runs->Start;
    const auto forAllBoundaries = [&](auto visit) {
        for (const CBand* band = view.Bands; band != view.Bands + view.Count; band++) {
            const short* const row = boundaries + 2 * band->FirstRun;
            for (const short* x = row; x != row + 2 * band->RunCount; x++)
                visit(*x - bounds.Left, *band);
        }
    };

    // The spans of column x stand from `starts[x]` on, closed by a terminator.
    CScratchArray<int, 256> starts;
    // Boundaries lie at 0 to `width` inclusive, and each is counted one place further on, which
    // needs `width` + 2 entries.
    starts.SetSize(width + 2);
    std::fill(starts.begin(), starts.end(), 0);
    forAllBoundaries([&](int x, const CBand&) { starts[x + 1]++; });
    // Turns counts into positions, with one more place per column for the terminator. Counts 2, 0,
    // 1 give the starts 0, 3, 4, 6.
    for (int x = 0; x <= width; x++)
        starts[x + 1] += starts[x] + 1;
    CScratchArray<int, 256> ends;
    ends.SetSize(width + 1);
    std::copy_n(starts.begin(), width + 1, ends.begin());
    CScratchArray<CRleRun, 512> spans;
    spans.SetSize(starts[width + 1]);
    forAllBoundaries([&](int x, const CBand& band) {
        const CRleRun span{static_cast<short>(band.Top), static_cast<short>(band.Bottom)};
        // Bands come from top to bottom, so a span can only continue the last one of its column.
        // Joining them uses fewer places than were counted.
        if (ends[x] > starts[x] && spans[ends[x] - 1].End == span.Start)
            spans[ends[x] - 1].End = span.End;
        else
            spans[ends[x]++] = span;
    });

    CRowsBuilder columns;
    // The previous column is kept as an index and not as a pointer, because asking for a row
    // buffer may move the runs.
    int previousRow = -1;
    int previousCount = 0;
    for (int x = 0, next; x < width; x = next) {
        // Columns without boundaries equal the one before and are taken together. The search ends
        // at `width` at the latest, since some run ends at bounds.Right.
        for (next = x + 1; ends[next] == starts[next]; next++) {}
        spans[ends[x]] = RleRowEnd;
        CRleRun* const column = columns.GetRowBuffer(previousCount + ends[x] - starts[x]);
        const CRleRun* const previous = previousRow < 0 ? &RleRowEnd : columns.GetRuns() + previousRow;
        // Say rows 0-4 have columns 0-2 and rows 4-6 have columns 0-5. Column 0 lists the span
        // 0-6, column 2 lists 0-4 and column 5 lists 4-6. Columns 0-2 thus get rows 0-6, and
        // columns 2-5 get 0-6 xor 0-4, which is 4-6.
        const CRleRun* const end = CombineRows<SR_Xor>(previous, spans.GetPtr() + starts[x], column);
        previousCount = static_cast<int>(end - column);
        // AddRow will store the column at the present end of the runs. It cannot merge it into the
        // last band, because a column with spans differs from the one before. An empty column is
        // not stored, hence -1.
        previousRow = previousCount == 0 ? -1 : columns.GetRunCount();
        columns.AddRow(bounds.Left + x, bounds.Left + next, end);
    }
    SetRows(columns);
}

bool CPixelSet::Equals(const CPixelSet& other) const {
    // Either both are plain and the bounds decide, or both share one block. If just one has a
    // block they differ, because a rectangle is not kept in a block.
    if (block == other.block)
        return bounds == other.bounds;
    return block != nullptr && other.block != nullptr && area == other.area && bounds == other.bounds &&
        block->BandCount == other.block->BandCount && block->RunCount == other.block->RunCount &&
        std::memcmp(block->GetBands(), other.block->GetBands(), block->BandCount * sizeof(CBand)) == 0 &&
        std::memcmp(block->GetRuns(), other.block->GetRuns(), block->RunCount * sizeof(CRleRun)) == 0;
}

bool CPixelSet::IntersectsRect(const Kst::CRect& rect) const {
    if (!bounds.Intersects(rect))
        return false;
    if (block == nullptr)
        return true;
    const CRowsView view = GetRows();
    for (int i = view.FindBandBelow(rect.Top); i < view.Count && view.Bands[i].Top < rect.Bottom; i++) {
        const CRleRun* const row = view.GetRow(i);
        // The first run that ends right of rect.Left decides: if it does not begin before
        // rect.Right, no later one does.
        const CRleRun* const run = findRunBehind(row, view.Bands[i].RunCount, rect.Left);
        if (!IsRowEnd(run) && run->Start < rect.Right)
            return true;
    }
    return false;
}

bool CPixelSet::Intersects(const CPixelSet& other) const {
    if (other.block == nullptr)
        return IntersectsRect(other.bounds);
    if (block == nullptr)
        return other.IntersectsRect(bounds);
    // The visitor answers false at the first common pixel, which ends the sweep, so the result is
    // negated.
    return bounds.Intersects(other.bounds) &&
        !forCommonRows(GetRows(), other.GetRows(), std::max(bounds.Left, other.bounds.Left),
            [](const CRleRun* row1, const CRleRun* row2, const CBand&, int) { return !HaveCommonPixel(row1, row2); });
}

bool CPixelSet::ContainsRect(const Kst::CRect& rect) const {
    if (rect.IsEmpty())
        return true;
    if (!bounds.IncludesRect(rect))
        return false;
    if (block == nullptr)
        return true;
    const CRowsView view = GetRows();
    int y = rect.Top;
    // Needs no test against the count: the bounds include the rectangle, so the last band reaches
    // its bottom. A band that begins below `y` shows a gap in the rows.
    for (int i = view.FindBandBelow(y); y < rect.Bottom; i++) {
        if (view.Bands[i].Top > y)
            return false;
        const CRleRun* const run = findRunBehind(view.GetRow(i), view.Bands[i].RunCount, rect.Left);
        // One run has to span all columns of the rectangle: 2-5 and 7-12 do not contain 4-8.
        if (IsRowEnd(run) || run->Start > rect.Left || run->End < rect.Right)
            return false;
        y = view.Bands[i].Bottom;
    }
    return true;
}

bool CPixelSet::Contains(const CPixelSet& other) const {
    if (other.block == nullptr)
        return ContainsRect(other.bounds);
    if (!bounds.IncludesRect(other.bounds) || area < other.area)
        return false;
    if (block == nullptr || block == other.block)
        return true;
    // Rows of the other that this set lacks are not visited. They show at the end, when the pixels
    // visited fall short of the other's area.
    std::int64_t covered = 0;
    const bool areRowsCovered = forCommonRows(GetRows(), other.GetRows(), other.bounds.Left,
        [&covered](const CRleRun* row1, const CRleRun* row2, const CBand& band2, int height) {
            covered += static_cast<std::int64_t>(band2.Width) * height;
            return CalculateCommonLength(row1, row2) == band2.Width;
        });
    return areRowsCovered && covered == other.area;
}

std::int64_t CPixelSet::GetPixelCountInRect(const Kst::CRect& rect) const {
    if (!bounds.Intersects(rect))
        return 0;
    if (rect.IncludesRect(bounds))
        return area;
    if (block == nullptr) {
        Kst::CRect common = bounds;
        common.IntersectRect(rect);
        return common.Area();
    }
    const CRowsView view = GetRows();
    std::int64_t count = 0;
    for (int i = view.FindBandBelow(rect.Top); i < view.Count && view.Bands[i].Top < rect.Bottom; i++) {
        const CBand& band = view.Bands[i];
        const CRleRun* const row = view.GetRow(i);
        const CRleRun* const end = row + band.RunCount;
        int width = 0;
        // If the rectangle covers the whole row, the stored width saves going through the runs.
        // Otherwise they are cut: 2-9 within columns 5-20 counts 4.
        if (rect.Left <= row->Start && end[-1].End <= rect.Right) {
            width = band.Width;
        } else {
            for (const CRleRun* run = findRunBehind(row, band.RunCount, rect.Left);
                 run != end && run->Start < rect.Right; run++) {
                width += std::min<int>(run->End, rect.Right) - std::max<int>(run->Start, rect.Left);
            }
        }
        const int height = std::min(band.Bottom, rect.Bottom) - std::max(band.Top, rect.Top);
        count += static_cast<std::int64_t>(width) * height;
    }
    return count;
}

std::int64_t CPixelSet::GetCommonArea(const CPixelSet& other) const {
    if (other.block == nullptr)
        return GetPixelCountInRect(other.bounds);
    if (block == nullptr)
        return other.GetPixelCountInRect(bounds);
    if (!bounds.Intersects(other.bounds))
        return 0;
    std::int64_t common = 0;
    forCommonRows(GetRows(), other.GetRows(), std::max(bounds.Left, other.bounds.Left),
        [&common](const CRleRun* row1, const CRleRun* row2, const CBand&, int height) {
            common += static_cast<std::int64_t>(CalculateCommonLength(row1, row2)) * height;
            return true;
        });
    return common;
}

// The pointer leads into the set's own memory, or to the common terminator for a row without
// pixels, so it must not be kept beyond a change of the set.
const CRleRun* CPixelSet::GetRowRuns(int y) const {
    if (y < bounds.Top || y >= bounds.Bottom)
        return &RleRowEnd;
    if (block == nullptr)
        return plainRow;
    const CRowsView view = GetRows();
    // A band is found in any case, as `y` lies above bounds.Bottom, but it may begin below `y` if
    // the row falls into a gap.
    const int band = view.FindBandBelow(y);
    return view.Bands[band].Top <= y ? view.GetRow(band) : &RleRowEnd;
}

void CPixelSet::GetRects(Kst::CArray<Kst::CRect>& rects) const {
    rects.DeleteAll();
    if (IsEmpty())
        return;
    const CRowsView view = GetRows();
    // RunCount includes one terminator per band, so the difference is the number of real runs.
    rects.SetSize(block == nullptr ? 1 : block->RunCount - block->BandCount);
    Kst::CRect* rect = rects.GetPtr();
    for (int band = 0; band < view.Count; band++) {
        for (const CRleRun* run = view.GetRow(band); !IsRowEnd(run); run++)
            *rect++ = {run->Start, view.Bands[band].Top, run->End, view.Bands[band].Bottom};
    }
}

// Gives one rectangle per band, from its first start to its last end, so gaps between runs are
// covered as well. Touching bands with the same span are joined: runs 0-3 and 7-9 above a run 0-9
// give a single rectangle 0-9.
void CPixelSet::GetSimplifiedRects(Kst::CArray<Kst::CRect>& rects) const {
    rects.DeleteAll();
    const CRowsView view = GetRows();
    for (int i = 0; i < view.Count; i++) {
        const CBand& band = view.Bands[i];
        const CRleRun* const row = view.GetRow(i);
        const Kst::CRect span{row->Start, band.Top, row[band.RunCount - 1].End, band.Bottom};
        if (!rects.IsEmpty() && rects.Last().Bottom == span.Top && rects.Last().Left == span.Left &&
            rects.Last().Right == span.Right) {
            rects.Last().Bottom = span.Bottom;
        } else {
            rects.Add(span);
        }
    }
}

}
