/*
 * Cuts the rows into kernel lines at the minima between humps of the runs profile and keeps the
 * lines linked. A line points to the interlines above and below it, and an interline to its two
 * lines, so there is one interline fewer than lines. Adding, removing and merging keep these links
 * in step, whatever order the interlines are sorted in.
 */
#include "Finders/Lines/Extraction/KernelLines.h"
#include <algorithm>
#include <Histogram.h>
#include <LanguageKind.h>
#include <Rational.h>

namespace Folian {

namespace {

// Shares of the peak. A line ends at a minimum below the first, and its kernel begins and ends where the number of runs
// passes the others.
const Kst::rational EndShare = Kst::rational::FromDouble(0.5754285045825832);
const Kst::rational UpperShare = Kst::rational::FromDouble(0.6407805395343161);
const Kst::rational DropShare = Kst::rational::FromDouble(0.25522444993744087);
const Kst::rational BaseShare = Kst::rational::FromDouble(0.5455776693959993);

// Whether the hump of ink ends at the minimum in this row.
bool isEndOfHump(const CKernelSeeds& seeds, int row) {
    const Kst::CArray<int>& runs = seeds.RunsProfile;
    const int last = runs.Size() - 1;
    // Still falling or level, so the minimum is the last row before a rise. Arabic also wants the
    // second row after it to be higher: in 5, 6, 4 the 5 does not end the hump.
    if (row < last && runs[row] >= runs[row + 1])
        return false;
    return seeds.LanguageKind != LGK_Arabic || row + 1 >= last || runs[row + 2] > runs[row];
}

}

CKernelLine CreateKernelLine(const CKernelSeeds& seeds, int from, int to, int peak, int peakRow) {
    const int* const runs = seeds.RunsProfile.GetPtr();
    const int* const black = seeds.BlackProfile.GetPtr();
    // For a peak of 20 the kernel begins after the last row before the peak with at most 8 runs.
    // The drop is the first row from the peak on with at most 4, and the kernel ends after the
    // last row before the drop with at least 10. For a peak of 1 `half` is negative; the clamps
    // then make both limits 0, so only empty rows bound the line.
    const int half = (peak - 3) / 2;

    const int upperLimit = std::max(0, std::min((UpperShare * peak).Floor(), half));
    const int upper = peakRow == from ? from : FindLastNotGreater(runs, from, peakRow, upperLimit) + 1;
    const int dropLimit = std::max(std::min((DropShare * peak).Floor(), half), 1) - 1;
    const int drop = FindFirstNotGreater(runs, peakRow, to, dropLimit);
    const int base = drop == from ? drop : FindLastNotLess(runs, from, drop, (BaseShare * peak).Floor()) + 1;

    return {
        upper, base, black[FindMaxIndex(black, upper, base)], peak, static_cast<int>(CalculateSum(black, upper, base))};
}

CKernelLines::CKernelLines(const CKernelSeeds& seeds) : Seeds(seeds) {
    const Kst::CArray<int>& runs = seeds.RunsProfile;
    int from = 0;
    int peak = 0;
    int peakRow = 0;
    int endLimit = 0;
    for (int row = 0; row < runs.Size(); row++) {
        if (runs[row] > peak) {
            peak = runs[row];
            peakRow = row;
            endLimit = (EndShare * peak).Round();
        } else if (peak > 0 && runs[row] < endLimit && isEndOfHump(seeds, row)) {
            add(CreateKernelLine(seeds, from, row, peak, peakRow));
            // The row of the minimum goes to neither hump. With a peak of 20 the limit is 12, so
            // this row has at most 11 runs.
            from = row + 1;
            peak = 0;
        }
    }
    if (peak > 0)
        add(CreateKernelLine(seeds, from, runs.Size(), peak, peakRow));
}

void CKernelLines::add(const CKernelLine& line) {
    CKernelLine* const previous = lines.IsEmpty() ? nullptr : lines.Last();
    lines.Add(new CKernelLine(line));
    if (previous == nullptr)
        return;
    Kst::Check(previous->Base <= line.Upper);
    interlines.Add(new CKernelInterline{previous, lines.Last()});
    previous->Below = lines.Last()->Above = interlines.Last();
}

void CKernelLines::SortInterlinesByGap() {
    interlines.QuickSort(
        [](const CKernelInterline* a, const CKernelInterline* b) { return a->GetGap() < b->GetGap(); });
}

void CKernelLines::Remove(CKernelLine* line) {
    CKernelInterline* const above = line->Above;
    CKernelInterline* const below = line->Below;
    if (below != nullptr)
        below->Lower->Above = above;
    // The interline above takes over the lower neighbour, and the one below goes. For the last
    // line there is nothing to take over, so the one above goes.
    if (above != nullptr) {
        if (below != nullptr) {
            above->Lower = below->Lower;
        } else {
            above->Upper->Below = nullptr;
            removeInterline(above);
        }
    }
    removeInterline(below);
    lines.DeleteAt(lines.Find(line));
}

void CKernelLines::Remove(const Kst::CArray<CKernelLine*>& removed) {
    for (CKernelLine* line : removed)
        Remove(line);
}

void CKernelLines::Merge(CKernelInterline& interline) {
    CKernelLine& upper = *interline.Upper;
    CKernelLine* const lower = interline.Lower;
    // Read before `upper.Base` moves. The rows in between were in neither line; their ink is added
    // so that the sum covers all rows from `Upper` to the new `Base`.
    const int from = upper.Base;
    const int to = lower->Upper;
    upper.Base = lower->Base;
    upper.MaxBlack = std::max(upper.MaxBlack, lower->MaxBlack);
    upper.Peak = std::max(upper.Peak, lower->Peak);
    upper.BlackSum += lower->BlackSum;
    if (from < to) {
        const int* const black = Seeds.BlackProfile.GetPtr();
        const int* const runs = Seeds.RunsProfile.GetPtr();
        upper.MaxBlack = std::max(upper.MaxBlack, black[FindMaxIndex(black, from, to)]);
        upper.Peak = std::max(upper.Peak, runs[FindMaxIndex(runs, from, to)]);
        upper.BlackSum += static_cast<int>(CalculateSum(black, from, to));
    }
    // Changes `interline` too: it now leads to the line after the lower one. If there was none, it
    // is removed, and the reference must not be used any more.
    Remove(lower);
}

void CKernelLines::removeInterline(const CKernelInterline* interline) {
    if (interline != nullptr)
        interlines.DeleteAt(interlines.Find(interline));
}

}
