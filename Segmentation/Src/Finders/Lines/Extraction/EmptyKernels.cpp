/*
 * Keeps account of rows where a line was expected but no text fits. Lines that are given up leave
 * their rows here, whether they fail the kernel check or are rejected elsewhere. At the end the
 * rows are merged and widened against the lines that remain, so merging belongs after the last
 * line was given up.
 */
#include "Finders/Lines/Extraction/EmptyKernels.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <Histogram.h>

namespace Folian {

namespace {

// Tells in which rows of a region lines lie.
class CCoveredRows {
public:
    // Marks where lines begin and end, then sums up. With the region at 100, a line from 110 to
    // 130 adds 1 at index 10 and takes it back at 30, so rows 110 to 129 are covered. A line
    // outside the region is clamped to a single index and cancels itself out.
    CCoveredRows(const CSRect& rect, const CLineRecords& records) : top(rect.Top) {
        counts.SetSize(rect.Height() + 1);
        for (const CLineRecord* record : records) {
            counts[std::clamp(record->GetRect().Top, rect.Top, rect.Bottom) - top]++;
            counts[std::clamp(record->GetRect().Bottom, rect.Top, rect.Bottom) - top]--;
        }
        AccumulateInPlace(counts.GetPtr(), 0, counts.Size());
    }

    bool IsCovered(int row) const { return row >= top && row - top < counts.Size() && counts[row - top] > 0; }
    bool HasCovered(int from, int to) const {
        for (int row = from; row < to; row++) {
            if (IsCovered(row))
                return true;
        }
        return false;
    }

private:
    const int top;
    Kst::CArray<int> counts;
};

}

void ReleaseLine(const CLineDocumentModelObject& line, const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments,
    CEmptyKernels& emptyKernels) {
    int upper = line.GetUpperLine();
    int base = line.GetBaseLine();
    // The rows grow to take in the fragments: a kernel of 50-80 with fragments from 45 to 78
    // becomes 45-80. Removing the record is left to the caller.
    for (const Kst::CPtr<CWordFragment>& fragment : fragments) {
        upper = std::min(upper, fragment->GetTop());
        base = std::max(base, fragment->GetBottom());
        SetFragmentUsed(*fragment, false);
    }
    emptyKernels.Add({upper, base});
}

void CheckRecordKernels(const CLinesExtractionContext& context, CLineRecords& records, CLineRecords& released,
    CEmptyKernels& emptyKernels) {
    const int tolerance = context.Resolution / 100;
    for (int i = records.Size() - 1; i >= 0; i--) {
        CLineDocumentModelObject& line = *records[i]->Line;
        const int upper = std::max(line.GetUpperLine(), line.GetTop());
        const int base = std::min(line.GetBaseLine(), line.GetBottom());
        // With a tolerance of 3 and an upper line at 100, fragments that begin at 103 narrow the
        // kernel, while those that begin at 104 cost the line its place.
        if (line.GetUpperLine() + tolerance < line.GetTop() || line.GetBottom() < line.GetBaseLine() - tolerance ||
            base <= upper) {
            ReleaseLine(line, records[i]->Fragments, emptyKernels);
            // Detached rather than deleted, so the record lives on in `released` with its list of
            // fragments.
            released.Add(records.DetachAt(i));
        } else {
            line.SetBaseLines(upper, base);
        }
    }
}

void MergeEmptyKernels(
    const CLinesExtractionContext& context, const CLineRecords& records, CEmptyKernels& emptyKernels) {
    if (emptyKernels.IsEmpty())
        return;
    const CSRect& rect = context.RegionRect;
    const CCoveredRows lines(rect, records);
    emptyKernels.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    int last = 0;
    for (int i = 1; i < emptyKernels.Size(); i++) {
        CShortInterval& current = emptyKernels[last];
        const CShortInterval next = emptyKernels[i];
        // Overlapping kernels leave an empty range here and are joined. Merged kernels are written
        // over the front of the same array, which works because `last` stays behind `i`.
        if (lines.HasCovered(current.End, next.Begin))
            emptyKernels[++last] = next;
        else
            current.End = std::max(current.End, next.End);
    }
    emptyKernels.SetSize(last + 1);

    for (CShortInterval& kernel : emptyKernels) {
        // Stops on touching a line. If the line above ends at 20, a begin of 25 moves up to 20, as
        // row 19 is covered. A begin that already lies in a line stays put.
        while (kernel.Begin > rect.Top + 1 && !lines.IsCovered(kernel.Begin) && !lines.IsCovered(kernel.Begin - 1))
            kernel.Begin--;
        while (kernel.End < rect.Bottom && !lines.IsCovered(kernel.End))
            kernel.End++;
    }
}

}
