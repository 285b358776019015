/*
 * Splits a pixel set into connected parts and finds its holes. The constructor of CRunsForest
 * joins the runs that meet in touching bands, so the part count is ready at once. GetComponents
 * then chains the runs of each root in one pass and builds a set from each chain. GetHoles applies
 * GetComponents to the background within the bounding rectangle and keeps the parts that stay off
 * its edges.
 */
#include "PixelSet.h"

#include <algorithm>

namespace Image {

namespace {

// The connected parts of successive bands, as a forest of their runs. The first run of a part is its root.
class CRunsForest {
public:
    CRunsForest(const CRowsView& rows, bool cornersSeparate) : reach(cornersSeparate ? 0 : 1) {
        // Needs at least one band. Run numbers are indices into rows.Runs, terminators included:
        // bands of 2 and 1 runs start at 0 and 3, which gives 3 + 1 + 1 = 5 entries and 5 - 2 = 3
        // parts before any joining.
        const CBand& lastBand = rows.Bands[rows.Count - 1];
        parents.SetSize(lastBand.FirstRun + lastBand.RunCount + 1);
        for (int run = 0; run < parents.Size(); run++)
            parents[run] = run;
        partCount = parents.Size() - rows.Count; // terminators are no runs
        for (int band = 1; band < rows.Count; band++) {
            if (rows.Bands[band - 1].Bottom == rows.Bands[band].Top)
                joinRows(rows.Runs, rows.Bands[band - 1].FirstRun, rows.Bands[band].FirstRun);
        }
    }

    int GetRunCount() const { return parents.Size(); } // terminators included
    int GetPartCount() const { return partCount; }
    int GetRoot(int run) {
        // Each step also hangs the run on its grandparent, which shortens later searches.
        while (parents[run] != run)
            run = parents[run] = parents[parents[run]];
        return run;
    }

private:
    const int reach;
    int partCount;
    CScratchArray<int, 256> parents;

    void joinRows(const CRleRun* runs, int upper, int lower) {
        while (!IsRowEnd(runs + upper) && !IsRowEnd(runs + lower)) {
            const CRleRun& run1 = runs[upper];
            const CRleRun& run2 = runs[lower];
            // Ends are exclusive. Runs 2..5 and 5..8 meet only at a corner: with reach 0 the test
            // 5 < 5 fails, with reach 1 the test 5 < 6 joins them.
            if (run1.Start < run2.End + reach && run2.Start < run1.End + reach)
                join(upper, lower);
            // The run that ends first can't meet later runs of the other row, but the other run
            // may still meet more.
            const bool isUpperDone = run1.End < run2.End;
            upper += isUpperDone;
            lower += !isUpperDone;
        }
    }

    void join(int run1, int run2) {
        const int root1 = GetRoot(run1);
        const int root2 = GetRoot(run2);
        if (root1 == root2)
            return;
        // The smaller number must stay the root: GetComponents counts on meeting a root before the
        // other runs of its part.
        parents[std::max(root1, root2)] = std::min(root1, root2);
        partCount--;
    }
};

}

// An empty set isn't connected. Parts that meet only at a corner count as joined.
bool CPixelSet::IsConnected() const {
    return IsPlain() ? !IsEmpty() : CRunsForest(GetRows(), false).GetPartCount() == 1;
}

void CPixelSet::GetComponents(Kst::CArray<CPixelSet>& parts, bool cornersSeparate) const {
    parts.DeleteAll();
    if (IsEmpty())
        return;
    const CRowsView view = GetRows();
    CRunsForest forest(view, cornersSeparate);
    const int partCount = forest.GetPartCount();
    if (partCount == 1) {
        parts.Add(*this);
        return;
    }

    // Every part's runs in their order, as chains.
    struct CChainedRun {
        int Band;
        int Next;
    };
    struct CChain {
        int First;
        int Last;
    };
    CScratchArray<CChainedRun, 256> chainedRuns;
    chainedRuns.SetSize(forest.GetRunCount());
    // Filled only at the numbers of roots; the other elements stay uninitialized and aren't read.
    CScratchArray<int, 256> partOfRoot;
    partOfRoot.SetSize(forest.GetRunCount());
    CScratchArray<CChain, 64> chains;
    for (int band = 0; band < view.Count; band++) {
        const int firstRun = view.Bands[band].FirstRun;
        for (int run = firstRun; run < firstRun + view.Bands[band].RunCount; run++) {
            chainedRuns[run] = {band, -1};
            const int root = forest.GetRoot(run);
            if (root == run) {
                partOfRoot[run] = chains.Size();
                chains.Add({run, run});
            } else {
                CChain& chain = chains[partOfRoot[root]];
                chainedRuns[chain.Last].Next = run;
                chain.Last = run;
            }
        }
    }

    parts.SetBufferSize(partCount);
    CRowsBuilder rows;
    for (const CChain& chain : chains) {
        rows.DeleteAll();
        for (int run = chain.First; run >= 0;) {
            const int band = chainedRuns[run].Band;
            // The run count of the whole band is the upper bound for one part's share of it.
            CRleRun* end = rows.GetRowBuffer(view.Bands[band].RunCount);
            for (; run >= 0 && chainedRuns[run].Band == band; run = chainedRuns[run].Next)
                *end++ = view.Runs[run];
            rows.AddRow(view.Bands[band].Top, view.Bands[band].Bottom, end);
        }
        CPixelSet part;
        part.SetRows(rows);
        parts.Add(std::move(part));
    }
}

void CPixelSet::GetHoles(Kst::CArray<CPixelSet>& holes, bool cornersJoin) const {
    holes.DeleteAll();
    if (IsPlain())
        return;
    CPixelSet background(bounds);
    background.Subtract(*this);
    Kst::CArray<CPixelSet> parts;
    background.GetComponents(parts, !cornersJoin);
    for (CPixelSet& part : parts) {
        const Kst::CRect& rect = part.bounds;
        // A background part that reaches an edge of the bounding rectangle is open to the outside.
        // All four comparisons are therefore strict.
        const bool isEnclosed = rect.Left > bounds.Left && rect.Top > bounds.Top && rect.Right < bounds.Right &&
            rect.Bottom < bounds.Bottom;
        if (isEnclosed)
            holes.Add(std::move(part));
    }
}

}
