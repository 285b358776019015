/*
 * Looks for places beside a table to which its left or right side could move outwards. The strip
 * next to the table is cut at its white gaps, the band between each two neighbouring places is
 * scored, and the outermost of each run of well-scored bands becomes a candidate. Places are
 * handled from the table outwards, and both the bands and the final selection depend on that
 * order. The median cell size and the widening over open borders are also offered to other
 * callers.
 */
#include "Finders/Tables/Extraction/EdgeCandidates.h"

#include "Finders/Tables/Quality/TableComparisonTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <PageKind.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <Separators.h>
#include <utility>

namespace Folian::TablesExtractor {

namespace {

const CQuality MinSeparatorQuality = 896;
constexpr int MinGradientStrength = 50;
// Stands in when the structure reports -1 as its text height.
constexpr int UsualTextHeight = 8; // in points

// Searches one side of one table. It keeps references to what it is given, so it must not outlive
// the call that makes it.
class CSideSearch {
public:
    CSideSearch(
        const CFoundTablesAnalyzer& analyzer, const CTableSides& sides, const CTableStructure& structure, bool isLeft)
        : analyzer(analyzer),
          sides(sides),
          structure(structure),
          extractedObjects(analyzer.GetExtractedObjects()),
          areaRect(analyzer.GetArea().GetBoundingRect()),
          isLeft(isLeft),
          textHeight(structure.GetTextHeight() != -1
                  ? structure.GetTextHeight()
                  : ConvertPointsToPixels(UsualTextHeight, extractedObjects.GetResolution())) {}

    void Find(CEdgeCandidates& candidates) const {
        const CSRect strip = getStrip();
        // A strip narrower than a line of text is high has no room for a column. The 1 guards
        // against a text height of 0.
        if (strip.Width() < std::max(textHeight, 1) || strip.Height() <= 0)
            return;
        Kst::CArray<int> positions;
        findGaps(strip, positions);
        // Without filled cells the median is -1, which halves to 0, so the early stop below then
        // works at any distance.
        const int halfCell = CalculateMedianCellSize(structure, true) / 2;
        const int tableSide = isLeft ? structure.GetRect().Left : structure.GetRect().Right;
        int previous = tableSide;
        CEdgeCandidate pending;
        bool isPending = false;
        bool isLastPoor = false;
        for (const int position : positions) {
            CEdgeCandidate candidate;
            candidate.Band =
                CSRect(std::min(previous, position), strip.Top, std::max(previous, position), strip.Bottom);
            // The previous place moves on even when the band is skipped or scores badly, so the
            // bands adjoin and do not overlap.
            candidate.Position = previous = position;
            if (candidate.Band.IsEmpty())
                continue;
            estimate(candidate);
            // A good band waits until the run ends, and a better-placed one further out replaces
            // it. Scores of 2, 3, 0, 5 give the second and the fourth band, unless the search
            // stops at the third.
            if (candidate.Score >= 1) {
                pending = candidate;
                isPending = true;
                isLastPoor = candidate.IsPoor;
                continue;
            }
            if (std::exchange(isPending, false))
                candidates.Add(pending);
            // Once the latest good band was poor, a bad one more than half a usual cell away from
            // the table ends the search.
            if (isLastPoor && std::abs(position - tableSide) > halfCell)
                break;
        }
        if (isPending)
            candidates.Add(pending);
        // Works on the whole list, including anything the caller had in it.
        select(candidates);
    }

private:
    const CFoundTablesAnalyzer& analyzer;
    const CTableSides& sides;
    const CTableStructure& structure;
    const IExtractedObjects& extractedObjects;
    const CSRect areaRect;
    const bool isLeft;
    const int textHeight;

    // The strip beside the table reaches to the next sure rule that runs along the whole table.
    CSRect getStrip() const {
        const CSRect& rect = structure.GetRect();
        CSRect strip = isLeft ? CSRect(areaRect.Left, rect.Top, rect.Left, rect.Bottom)
                              : CSRect(rect.Right, rect.Top, areaRect.Right, rect.Bottom);
        // Each accepted rule narrows the strip for the next, so the nearest one wins in any order.
        // Left of a table at 400, rules at 50 and 200 leave the strip from 200 to 400. The rule
        // itself stays inside the strip.
        const auto clip = [&](const auto& separators, const auto& isSure) {
            for (const auto* separator : separators) {
                const CSRect& rule = separator->GetRect();
                if (separator->GetQuality() < MinSeparatorQuality || !isSure(*separator) || rule.Left < strip.Left ||
                    rule.Right > strip.Right || rule.Top > strip.Top || rule.Bottom < strip.Bottom)
                    continue;
                (isLeft ? strip.Left : strip.Right) = isLeft ? rule.Left : rule.Right;
            }
        };
        clip(extractedObjects.GetVertBlackSeparators(), [](const CBlackSeparator&) { return true; });
        // Gradients must be strong as well as of good quality to stop the strip.
        clip(extractedObjects.GetVertGradientSeparators(),
            [](const CGradientSeparator& separator) { return separator.GetStrength() >= MinGradientStrength; });
        return strip;
    }

    // Collects the white places of the strip, the one next to the table first.
    void findGaps(const CSRect& strip, Kst::CArray<int>& positions) const {
        Kst::CArray<int> coverage;
        sides.CalculateCoverage(strip, true, coverage);
        const int* const values = coverage.GetPtr();
        const int size = coverage.Size();
        // A gap starts at this coverage or less and ends only at two more, so slight noise does
        // not split it. A text height of 20 gives 5: a gap starts at 5, runs on through 6 and ends
        // at 7.
        const int maxWhite = textHeight / 4;
        const bool isSecondary = analyzer.GetModes().SecondaryThresholds;
        const int minWidth = isSecondary ? textHeight : textHeight / 2 + 1;
        const auto findEnd = [&](int from) { return FindFirstNotLess(values, from, size, maxWhite + 2); };

        int begin = FindFirstNotGreater(values, 0, size, maxWhite);
        if (begin == size)
            return;
        int end = findEnd(begin);
        // The leftmost gap is the outermost one on the left and counts at any width. On the right
        // it is the one next to the table, and counts only if enough content comes before it.
        if (isLeft || begin > minWidth)
            positions.Add(strip.Left + FindLastMinIndex(values, begin, end));
        while (end < size - 1) {
            begin = FindFirstNotGreater(values, end, size, maxWhite);
            if (begin == size)
                break;
            end = findEnd(begin);
            // Narrow gaps are passed over, except one at the strip's end under secondary
            // thresholds. On the left, a gap that reaches the right end merely touches the table.
            if ((end - begin <= minWidth && !(isSecondary && end == size)) || (isLeft && end >= size - 1))
                continue;
            const int first = strip.Left + FindMinIndex(values, begin, end);
            const int last = strip.Left + FindLastMinIndex(values, begin, end);
            const int step = textHeight / 8 + 1;
            // The place lies in the gap near the content on the table's side, with a little white
            // between. For a text height of 20 the step is 3, so a stretch from 100 to 140 gives
            // 137 on the left and 103 on the right; one from 100 to 104 gives 103 and 101.
            positions.Add(first == last ? first
                    : isLeft            ? std::max(last - step, (first + 3 * last) / 4)
                                        : std::min(first + step, (3 * first + last) / 4));
        }
        // Find builds its bands outwards from the table, so the nearest place must come first.
        positions.QuickSort([this](int a, int b) { return isLeft ? a > b : a < b; });
    }

    void estimate(CEdgeCandidate& candidate) const {
        auto words = extractedObjects.GetWordFragments().FindInRect(candidate.Band);
        const Scrivo::IPageObjects& page = analyzer.GetPageObjects();
        // Only for a scan with a text layer are picture words without raster info left out of the
        // estimate.
        if (page.GetTextLayer() != nullptr && page.GetPageInfo()->GetPageKind() == PIK_Scan)
            RemoveIf(words,
                [](const CWordFragment* word) { return word->IsXPicture() && word->GetRasterInfo() == nullptr; });
        // The widened band serves the estimate only; the candidate keeps its own.
        EstimateBand(extractedObjects, structure,
            WidenAtOpenBorders(structure, candidate.Band, areaRect, 2 * sides.GetMargin(), false), words, false, false,
            candidate);
    }

    // Goes from the outermost candidate inwards and leaves them in that order. The outermost
    // stays; a nearer one is added only if it scores higher than the last one kept, or is not poor
    // while that one is. Equally sound scores of 5, 3, 4 from the table outwards leave 4 and 5.
    // Under secondary thresholds only the outermost remains.
    void select(CEdgeCandidates& candidates) const {
        if (candidates.Size() < 2)
            return;
        CEdgeCandidates selected;
        for (int i = candidates.Size() - 1; i >= 0; i--) {
            const CEdgeCandidate& candidate = candidates[i];
            if (selected.IsEmpty() ||
                (!analyzer.GetModes().SecondaryThresholds &&
                    (candidate.Score > selected.Last().Score || (!candidate.IsPoor && selected.Last().IsPoor))))
                selected.Add(candidate);
        }
        candidates = selected;
    }
};

}

void FindSideCandidates(const CFoundTablesAnalyzer& analyzer, const CTableSides& sides,
    const CTableStructure& structure, bool isLeft, CEdgeCandidates& candidates) {
    CSideSearch(analyzer, sides, structure, isLeft).Find(candidates);
}

// Cells without content are left out; -1 means there were no others.
int CalculateMedianCellSize(const CTableStructure& structure, bool isWidth) {
    Kst::CArray<int> sizes;
    ForEachCell(structure, [&](const CTableCell& cell) {
        if (!cell.GetContentRect().IsEmpty())
            sizes.Add(isWidth ? cell.GetRect().Width() : cell.GetRect().Height());
    });
    return sizes.IsEmpty() ? -1 : CalculateMedian(sizes);
}

// Moves only the borders that are not drawn, and no further than the area. A top of 50 with a
// margin of 10 stops at 45 if the area begins there.
CSRect WidenAtOpenBorders(
    const CTableStructure& structure, const CSRect& band, const CSRect& areaRect, int margin, bool areBordersVertical) {
    const CTableGridStructure& grid = structure.GetGrid();
    CSRect result = band;
    if (areBordersVertical) {
        if (!grid.IsBorderExplicit(TCS_Left))
            result.Left = static_cast<short>(std::max(band.Left - margin, int(areaRect.Left)));
        if (!grid.IsBorderExplicit(TCS_Right))
            result.Right = static_cast<short>(std::min(band.Right + margin, int(areaRect.Right)));
    } else {
        if (!grid.IsBorderExplicit(TCS_Top))
            result.Top = static_cast<short>(std::max(band.Top - margin, int(areaRect.Top)));
        if (!grid.IsBorderExplicit(TCS_Bottom))
            result.Bottom = static_cast<short>(std::min(band.Bottom + margin, int(areaRect.Bottom)));
    }
    return result;
}

}
