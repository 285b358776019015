/*
 * Keeps a black-and-white image as immutable row blocks plus a list of rows written since. A
 * writer hands out a buffer per row, brings the runs to normal form on commit and passes them to
 * `WriteRow`, which only collects them. The next call of `GetRows` merges them into a new block,
 * so readers and copies that hold the former block go on seeing the old rows. One critical section
 * guards the collected rows and the change of blocks.
 */
#include "RleImage.h"

#include <Errors.h>

#include <algorithm>
#include <utility>

namespace Image {

namespace {

constexpr int UsualRunsInRow = 32; // of a page of text

class CRleReader final : public IRLEImageReader, public CProcessHeapObject {
public:
    explicit CRleReader(Kst::CPtr<const CRleRows> rows) : rows(std::move(rows)) {}

    const CRleRun* GetRow(int y) override { return rows->GetRow(y); }
    void ReleaseRow(int) override {}

private:
    const Kst::CPtr<const CRleRows> rows;
};

class CRleWriter final : public IRLEImageWriter, public CProcessHeapObject {
public:
    explicit CRleWriter(CRleImage* image) : image(image) {}
    ~CRleWriter() override {
        for (const COpenRow& row : openRows)
            Kst::doFree(row.Buffer);
        Kst::doFree(spare.Buffer);
    }

    CRleRun* GetRowBuffer(int y, int runCount) override;
    void CommitRow(int y, const CRleRun* end) override;
    void ReleaseRow(int y) override;

private:
    struct COpenRow {
        int Y;
        int Capacity; // the terminator included
        CRleRun* Buffer;
    };

    // Holds a reference, so the image stays as long as its writer does.
    const Kst::CPtr<CRleImage> image;
    CScratchArray<COpenRow, 4> openRows;
    COpenRow spare{}; // was released last; its buffer serves the next row

    // How many runs from the first on lie in the image, each with white before the next one.
    int countOrderedRuns(const CRleRun* runs, const CRleRun* end) const {
        const int width = image->GetWidth();
        const CRleRun* run = runs;
        // Starting from -1 lets the first run begin at column 0. Touching runs end the count: {0,
        // 3}, {3, 5} gives 1.
        for (int previousEnd = -1; run != end && previousEnd < run->Start && run->Start < run->End && run->End <= width;
             run++)
            previousEnd = run->End;
        return static_cast<int>(run - runs);
    }

    COpenRow* findRow(int y) {
        return std::ranges::find_if(openRows, [y](const COpenRow& row) { return row.Y == y; });
    }
};

// A run count of -1 means that it is not known yet; the buffer then suits any row in normal form:
// width 10 gives 5 + 2 runs and the terminator. A row that is still open is released first, so
// there is one buffer per row at most.
CRleRun* CRleWriter::GetRowBuffer(int y, int runCount) {
    Kst::Check(y >= 0 && y < image->GetHeight() && runCount >= -1);
    ReleaseRow(y);
    const int capacity = (runCount == -1 ? image->GetWidth() / 2 + 2 : runCount) + 1;
    // Comes before the buffer changes hands: if adding the row had to allocate and failed, the
    // buffer would belong to nobody.
    openRows.Reserve(1);
    if (spare.Capacity < capacity) {
        // `spare` is emptied before the allocation, so that the destructor does not free the old
        // buffer again if the allocation fails.
        Kst::doFree(std::exchange(spare, {}).Buffer);
        spare = {y, capacity, static_cast<CRleRun*>(AllocOnProcessHeap(capacity * sizeof(CRleRun)))};
    }
    spare.Y = y;
    openRows.Add(std::exchange(spare, {}));
    return openRows.Last().Buffer;
}

// Accepts runs up to `end` or up to a terminator before it. The row stays open afterwards and can
// be committed again, as `WriteRow` copies the runs.
void CRleWriter::CommitRow(int y, const CRleRun* end) {
    const COpenRow* const row = findRow(y);
    Kst::Check(row != openRows.end() && end >= row->Buffer && end <= row->Buffer + row->Capacity);
    const int runCount = countOrderedRuns(row->Buffer, end);
    if (row->Buffer + runCount == end || row->Buffer[runCount] == RleRowEnd) {
        image->WriteRow(y, row->Buffer, runCount);
        return;
    }
    // Brings the row to normal form in place. Each run read adds one at most, so `rowEnd` does not
    // overtake `run`. With width 10, {0, 3}, {3, 5}, {8, 12} becomes {0, 5}, {8, 10}.
    CRleRun* rowEnd = row->Buffer;
    int previousStart = RleRowEnd.End;
    for (const CRleRun* run = row->Buffer; run != end && !(*run == RleRowEnd); run++) {
        const CRleRun written = *run;
        // `AppendRun` joins a run with the last one only, so starts must not descend. Empty runs
        // have to keep this order too, though they are dropped.
        Kst::Check(run == row->Buffer || previousStart <= written.Start);
        previousStart = written.Start;
        if (written.Start < written.End)
            rowEnd = AppendRun(row->Buffer, rowEnd, written.Start, written.End, 0, image->GetWidth());
    }
    image->WriteRow(y, row->Buffer, static_cast<int>(rowEnd - row->Buffer));
}

// Does not commit anything. The buffer becomes the spare, the former spare is freed, and the last
// open row fills the gap, so `openRows` has no particular order. A row that is not open is
// ignored.
void CRleWriter::ReleaseRow(int y) {
    COpenRow* const row = findRow(y);
    if (row == openRows.end())
        return;
    Kst::doFree(std::exchange(spare, *row).Buffer);
    *row = openRows.Last();
    openRows.SetSize(openRows.Size() - 1);
}

}

// Finds the row starts by walking from terminator to terminator. The additional entry lets the
// last row be measured like the others: starts 0, 3, 4 mean two runs in the first row and none in
// the second.
CRleRows::CRleRows(Kst::CPtr<const CRLEImageData> rowsData)
    : data(std::move(rowsData)), starts(static_cast<int*>(AllocOnProcessHeap((data->Height + 1) * sizeof(int)))) {
    const CRleRun* run = data->GetData();
    for (int y = 0; y < data->Height; y++) {
        starts[y] = static_cast<int>(run - data->GetData());
        while (!IsRowEnd(run))
            run++;
        run++;
    }
    starts[data->Height] = static_cast<int>(run - data->GetData());
}

CRleImage::CRleImage(const Kst::CSize& size, int xResolution, int yResolution)
    : CImageBase(size, xResolution, yResolution),
      rows(new CRleRows(CRLEImageData::Create(size.Height, size.Height, size.Width))) {
}

// The bands must ascend and lie within the height. A band's runs are repeated for each of its
// rows: height 5 and a band from 1 to 3 with two runs take 5 terminators and 4 runs.
CRleImage::CRleImage(const CPixelSet& pixels, const Kst::CSize& size, int xResolution, int yResolution)
    : CImageBase(size, xResolution, yResolution) {
    const CRowsView view = pixels.GetRows();
    std::int64_t capacity = size.Height;
    for (int i = 0; i < view.Count; i++)
        capacity += std::int64_t{view.Bands[i].RunCount} * (view.Bands[i].Bottom - view.Bands[i].Top);
    const Kst::CPtr<CRLEImageData> data = CRLEImageData::Create(static_cast<int>(capacity), size.Height, size.Width);
    CRleRun* run = data->GetData();
    int y = 0;
    for (int i = 0; i < view.Count; i++) {
        const CBand& band = view.Bands[i];
        // Rows between the bands are white; `y` is still the bottom of the previous band here.
        run = std::fill_n(run, band.Top - y, RleRowEnd);
        for (y = band.Top; y < band.Bottom; y++)
            run = std::copy_n(view.GetRow(i), band.RunCount + 1, run);
    }
    std::fill_n(run, size.Height - y, RleRowEnd);
    rows = new CRleRows(data);
}

Kst::CPtr<CRleImage> CRleImage::Copy() const {
    const Kst::CPtr<IImageInfo> info = GetImageInfo();
    const Kst::CPtr<CRleImage> copy =
        new CRleImage({info->GetWidth(), info->GetHeight()}, info->GetXResolution(), info->GetYResolution());
    // Sharing the block is enough, because a write to either image leads to a new block for that
    // image alone.
    copy->rows = GetRows();
    copy->SetMetadata(GetMetadata().Ptr());
    return copy;
}

Kst::CPtr<IImageReader> CRleImage::GetReader() const {
    return new CRleReader(GetRows());
}

Kst::CPtr<IImageWriter> CRleImage::GetWriter() {
    return new CRleWriter(this);
}

Kst::CPtr<const CRleRows> CRleImage::GetRows() const {
    Kst::CCriticalSectionLock lock(section);
    if (writtenRows.Size() > 0)
        takeWrittenRows();
    return rows;
}

// The rectangle must lie within the image's rows, since `GetRunCount`, unlike `GetRow`, does not
// check `y`. Cutting with one span cannot add runs, so `runCount` is enough room.
CPixelSet CRleImage::GetBlackPixels(const Kst::CRect& rect) const {
    const Kst::CPtr<const CRleRows> present = GetRows();
    CRowsBuilder black;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        const int runCount = present->GetRunCount(y);
        CRleRun* const row = black.GetRowBuffer(runCount);
        const CRleRun span{static_cast<short>(rect.Left), static_cast<short>(rect.Right)};
        black.AddRow(y, y + 1, CombineRowWithRun<SR_Intersect>(present->GetRow(y), runCount, span, row));
    }
    CPixelSet pixels;
    pixels.SetRows(black);
    return pixels;
}

void CRleImage::WriteRow(int y, const CRleRun* runs, int runCount) {
    Kst::CCriticalSectionLock lock(section);
    if (writtenRuns.Size() == 0)
        writtenRuns.Reserve(UsualRunsInRow * GetHeight());
    // Copied behind the used part, which grows in the last line; until then the array's size is
    // the start of this row. A position is recorded rather than a pointer, because the array may
    // move as it grows. When a row is written twice, the later record wins.
    std::copy_n(runs, runCount, writtenRuns.Reserve(runCount + 1))[0] = RleRowEnd;
    if (writtenRows.Size() == 0) {
        writtenRows.SetSize(GetHeight());
        std::fill(writtenRows.begin(), writtenRows.end(), CWrittenRow{-1, 0});
    }
    writtenRows[y] = {writtenRuns.Size(), runCount};
    writtenRuns.SetSize(writtenRuns.Size() + runCount + 1);
}

// The caller holds the lock and has checked that rows are waiting.
void CRleImage::takeWrittenRows() const {
    std::int64_t capacity = 0;
    for (int y = 0; y < GetHeight(); y++)
        capacity += (writtenRows[y].Start < 0 ? rows->GetRunCount(y) : writtenRows[y].RunCount) + 1;
    const Kst::CPtr<CRLEImageData> data = CRLEImageData::Create(static_cast<int>(capacity), GetHeight(), GetWidth());
    CRleRun* run = data->GetData();
    for (int y = 0; y < GetHeight(); y++) {
        if (writtenRows[y].Start < 0)
            run = std::copy_n(rows->GetRow(y), rows->GetRunCount(y) + 1, run);
        else
            run = std::copy_n(writtenRuns.GetPtr() + writtenRows[y].Start, writtenRows[y].RunCount + 1, run);
    }
    // The collected rows are dropped after the new block is complete, so a failed allocation loses
    // none of them. The emptied `writtenRows` tells `GetRows` that nothing is waiting.
    rows = new CRleRows(data);
    writtenRows.FreeBuffer();
    writtenRuns.FreeBuffer();
}

const CRleImage& GetRleImage(const IImage& image) {
    return Kst::ClassCast<const CRleImage>(&image);
}

}
