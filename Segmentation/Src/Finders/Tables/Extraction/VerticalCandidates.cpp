/*
 * Looks above or below a table for places to which its edge could move. Find steps from one row
 * split to the next, away from the table, and lets estimate score the band between them. A
 * candidate stays pending while the following bands are good as well, so that a run of good bands
 * normally yields its farthest end. At the end select turns the list round and thins it out,
 * farthest first.
 */
#include "Finders/Tables/Extraction/EdgeCandidates.h"

#include <algorithm>
#include <Region.h>
#include <utility>

namespace Folian::TablesExtractor {

namespace {

constexpr unsigned SureKinds = SPK_BlackSeparator | SPK_InvertedZoneEdge;

class CVerticalSearch {
public:
    CVerticalSearch(
        CFoundTablesAnalyzer& analyzer, const CTableSides& sides, const CTableStructure& structure, bool isUpward)
        : analyzer(analyzer),
          sides(sides),
          structure(structure),
          rect(structure.GetRect()),
          areaRect(analyzer.GetArea().GetBoundingRect()),
          isUpward(isUpward),
          isFilledLines(!isUpward && structure.GetModel() == TSM_FilledLinesTableModel),
          cellHeight(CalculateMedianCellSize(structure, false)),
          textHeight(structure.GetTextHeight()) {}

    void Find(CEdgeCandidates& candidates) {
        if (cellHeight <= 0 || textHeight <= 0)
            return;
        int current = isUpward ? rect.Top : rect.Bottom;
        int end = getWindowEnd(current);
        CEdgeCandidate last;
        bool isPending = false;
        bool isSecondChance = false;
        // Hands over the pending candidate at most once. It must run before last is overwritten,
        // or the end of a good run is lost.
        const auto addPending = [&] {
            if (std::exchange(isPending, false))
                candidates.Add(last);
        };
        for (;;) {
            // The window starts at the last split passed, but its end moves only after an accepted
            // band. Rejected bands therefore use up the window, which bounds the search.
            const CSRect window = makeBand(current, end);
            const Kst::CPtr<CSplitPoint> split =
                FindNextRowSplit(analyzer, sides, structure, window, cellHeight, isUpward);
            if (split == nullptr) {
                addPending();
                break;
            }
            const CSRect& splitRect = split->GetRect();
            CEdgeCandidate candidate;
            // The band ends at the edge of the split that faces the table, so the thickness of a
            // rule is not part of it.
            candidate.Position = isUpward ? splitRect.Bottom : splitRect.Top;
            candidate.Band = makeBand(current, candidate.Position);
            candidate.SplitKinds = split->GetPartKinds();
            candidate.SplitThickness = splitRect.Height();
            // A split at the current position brings no progress, so the search ends here instead
            // of going round in circles.
            if (candidate.Band.IsEmpty()) {
                addPending();
                break;
            }
            estimate(candidate, isSecondChance);

            // One poor band without score may be passed, since good rows can follow it. A second
            // one ends the search unless a band was accepted in between.
            if (candidate.Score <= 0 && candidate.IsPoor) {
                addPending();
                if (isSecondChance)
                    break;
                isSecondChance = true;
            }
            const int distance = isUpward ? current - splitRect.Bottom : splitRect.Top - current;
            // A good band normally replaces the pending one. After a sure split, however, a band
            // higher than one and a half cells may already belong to something else, so the place
            // at the sure split is kept as a candidate of its own. With cells 20 high this begins
            // at a distance of 31.
            if ((distance > 3 * cellHeight / 2 && (last.SplitKinds & SureKinds) != 0) ||
                (candidate.Score <= 0 && !candidate.IsPoor))
                addPending();

            last = candidate;
            // The next band starts behind a drawn split, so that the rule is not met again, but at
            // the position of one that is not drawn. The candidate's position moves there too,
            // while its band still ends at the near edge.
            const int next = !split->IsDrawn() ? split->GetPosition() : isUpward ? splitRect.Top : splitRect.Bottom;
            current = next;
            last.Position = current;
            // With filled lines, a split less than two text heights below the table is accepted
            // whatever its score.
            if (candidate.Score > 0 || (isFilledLines && splitRect.Top < rect.Bottom + 2 * textHeight)) {
                isSecondChance = false;
                isPending = true;
                end = getWindowEnd(current);
            }
        }
        select(candidates);
    }

private:
    CFoundTablesAnalyzer& analyzer;
    const CTableSides& sides;
    const CTableStructure& structure;
    const CSRect rect;
    const CSRect areaRect;
    const bool isUpward;
    const bool isFilledLines;
    const int cellHeight;
    const int textHeight;

    int getWindowEnd(int current) const {
        // With cells 20 and text 10 high, the window reaches 90 beyond the current position, or up
        // to the border of the area.
        const int step = 3 * (cellHeight + textHeight);
        return isUpward ? std::max<int>(current - step, areaRect.Top) : std::min<int>(current + step, areaRect.Bottom);
    }
    CSRect makeBand(int from, int to) const {
        return isUpward ? CSRect(rect.Left, to, rect.Right, from) : CSRect(rect.Left, from, rect.Right, to);
    }

    void estimate(CEdgeCandidate& candidate, bool stopAtPoor) {
        const CSRect& band = candidate.Band;
        auto lines = analyzer.GetLines().FindInRect(band);
        Kst::CArray<const CWordFragment*> words;
        for (const CLineFragment* line : lines) {
            for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
                const CSRect& wordRect = word->GetRect();
                // A word must lie within the table's width and may stick out of the band by 1 at
                // the top and bottom. Lines that merely touch the band thus do not bring in words
                // of their neighbours.
                if (wordRect.Left >= band.Left && wordRect.Right <= band.Right && wordRect.Top >= band.Top - 1 &&
                    wordRect.Bottom <= band.Bottom + 1)
                    words.Add(word.Ptr());
            }
        }
        EstimateBand(analyzer.GetExtractedObjects(), structure,
            WidenAtOpenBorders(structure, band, areaRect, sides.GetMargin(), true), words, true, stopAtPoor, candidate);
    }

    void select(CEdgeCandidates& candidates) const {
        CEdgeCandidates selected;
        // The search added the candidates from near to far, so going backwards meets the farthest
        // first. Each nearer one is compared with the last one selected, not with those that were
        // dropped.
        for (int i = candidates.Size() - 1; i >= 0; i--) {
            if (candidates[i].Score < 1 && !isFilledLines)
                continue;
            if (selected.IsEmpty() || isWorthTrying(candidates[i], selected.Last()))
                selected.Add(candidates[i]);
        }
        candidates = selected;
    }

    // Whether to try the candidate too, though one that is farther from the table is tried.
    static bool isWorthTrying(const CEdgeCandidate& candidate, const CEdgeCandidate& farther) {
        if (candidate.Score >= 2 * farther.Score ||
            (!candidate.IsPoor && (farther.Score < candidate.Score || farther.IsPoor)))
            return true;
        if (candidate.SplitKinds == 0 || farther.SplitKinds == 0)
            return false;
        const bool isDrawn = (candidate.SplitKinds & ExplicitKinds) != 0;
        const bool isFartherDrawn = (farther.SplitKinds & ExplicitKinds) != 0;
        if (isDrawn && !isFartherDrawn)
            return true;
        // Between two white splits the nearer must be clearly thicker: against a farther one of 2,
        // a thickness of 5 is not enough and 6 is.
        if (!isDrawn && !isFartherDrawn)
            return candidate.SplitThickness != -1 && farther.SplitThickness != -1 &&
                candidate.SplitThickness > 2 * farther.SplitThickness + 1;
        return (candidate.SplitKinds & SureKinds) != 0 && (farther.SplitKinds & SureKinds) == 0;
    }
};

}

void FindVerticalCandidates(CFoundTablesAnalyzer& analyzer, const CTableSides& sides, const CTableStructure& structure,
    bool isUpward, CEdgeCandidates& candidates) {
    CVerticalSearch(analyzer, sides, structure, isUpward).Find(candidates);
}

}
