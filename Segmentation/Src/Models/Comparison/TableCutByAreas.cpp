/*
 * Rates how the borders of page areas cut through a table block. RateTableCutByAreas gives 0
 * unless the table lies wholly in the page area and in none of the areas alone. Otherwise it adds
 * up the rates of the pieces that the areas cut from the table and clamps the sum. CTableCut rates
 * a piece by its four sides: a side that runs through lines or text adds votes for the table,
 * while one that passes cleanly takes votes away. Lines and gaps come from the table's splits and
 * borders, text from the extracted word fragments.
 */
#include "FoundLayout/FoundTableBlock.h"
#include "Models/Comparison/BrokenTablesComparator.h"
#include "Models/Comparison/ComparisonTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const Kst::rational CutTolerance(3, 2); // points
constexpr int MaxVotesOfCuts = 9;
constexpr int MaxVotesAgainstTable = 96;
constexpr int VotesOfCleanCut = 50;
const CQualityRange<long long> RowsOfCleanVertCut = {3, 7};
const CQualityRange<long long> RowsBesideCleanHorzCut = {2, 8};

// The position runs along the split: a y for a vertical split, an x for a horizontal one. Ranges
// are half-open, so parts that touch do not both hold the same position.
bool holds(const CSplitPoint& split, const CSRect& rect, int position) {
    return split.IsVertical() ? rect.Top <= position && position < rect.Bottom
                              : rect.Left <= position && position < rect.Right;
}

// Tells how the border of an area cuts a table.
class CTableCut {
public:
    // The extra pixel keeps the tolerance above zero at low resolutions, since rateSide divides by
    // it.
    CTableCut(const CInstancesComparisonContext& context, const CFoundTableBlock& table)
        : table(table),
          objects(GetExtractedObjects(context)),
          minWordQuality(
              HasIntricateLetters(context.Context.GetPageObjects()->GetPageInfo()->GetLanguageKind()) ? 512 : 298),
          tolerance(ConvertPointsToPixels(CutTolerance, objects.GetResolution()) + 1) {}

    // The piece is what lies in the area.
    int Rate(const CSRect& piece) const {
        const CSRect& rect = table.GetRect();
        // The larger leftover counts, because an area may span the full width of the table and cut
        // its height alone. With a tolerance of 7, a piece that leaves 4 pixels of width and 5 of
        // height is rated 0: the area holds nearly the whole table.
        const int rest = std::max(rect.Width() - piece.Width(), rect.Height() - piece.Height());
        if (std::min({piece.Width(), piece.Height(), rest}) < tolerance)
            return 0;
        return rateSide(piece, true, piece.Left, rect.Left) + rateSide(piece, true, piece.Right, rect.Right) +
            rateSide(piece, false, piece.Top, rect.Top) + rateSide(piece, false, piece.Bottom, rect.Bottom);
    }

private:
    // Held by reference, so the table and the extracted objects must outlive this object.
    const CFoundTableBlock& table;
    const IExtractedObjects& objects;
    const CQuality minWordQuality;
    const int tolerance;

    int rateSide(const CSRect& piece, bool isVertical, int position, int edge) const {
        const int distance = std::abs(position - edge);
        if (distance <= tolerance)
            return 0; // the table ends there as well
        // A cut deep in the table weighs more than one near its edge. With a tolerance of 7, a
        // piece 100 wide whose left side is 30 from the table's edge gives min(100, 30) / 7 = 4
        // votes.
        const int votes = std::min(isVertical ? piece.Width() : piece.Height(), distance) / tolerance;
        if (votes < 1 || !isClean(position, isVertical))
            return votes;
        // A clean cut is weaker evidence the more rows it has to pass, so the quality falls with
        // the number of row splits. For a horizontal cut the rows outside the piece are what
        // counts.
        const CQuality quality = isVertical ? FallingQuality(table.GetHorzSplitsCount(), RowsOfCleanVertCut)
                                            : FallingQuality(countFewerRowsBeside(piece), RowsBesideCleanHorzCut);
        return -ToVotes(quality, VotesOfCleanCut);
    }

    // Counts the row splits above and below the piece and returns the smaller number; splits must
    // be sorted from top to bottom. For splits at 100, 200, 300 and 400 and a piece from 350 to
    // 400, three lie above and one below, which gives 1. A piece that starts at the top of the
    // table gives 0.
    int countFewerRowsBeside(const CSRect& piece) const {
        const int count = table.GetHorzSplitsCount();
        int above = 0;
        while (above < count && table.GetHorzSplitPosition(above) <= piece.Top)
            above++;
        int last = count - 1;
        while (last >= 0 && table.GetHorzSplitPosition(last) >= piece.Bottom)
            last--;
        return std::min(above, last < 0 ? count : count - 1 - last);
    }

    // Whether the cut runs through no drawn line, and along a white gap or through one cell with text at most.
    bool isClean(int position, bool isVertical) const {
        if (crossesDrawnLine(position, isVertical))
            return false;
        const int count = isVertical ? table.GetVertSplitsCount() : table.GetHorzSplitsCount();
        for (int i = 0; i < count; i++) {
            const CSplitPoint& split = *(isVertical ? table.GetVertSplit(i) : table.GetHorzSplit(i));
            const CSRect& rect = split.GetRect();
            if (isVertical ? position < rect.Left || position >= rect.Right
                           : position < rect.Top || position >= rect.Bottom)
                continue;
            // The text test is made one pixel to either side of the split, because countTextCells
            // leaves out cells that merely end at the position. One side with little text is
            // enough.
            return !split.IsDrawn() &&
                (countTextCells(split.GetPosition() - 1, isVertical) < 2 ||
                    countTextCells(split.GetPosition() + 1, isVertical) < 2);
        }
        return countTextCells(position, isVertical) < 2;
    }

    // Whether the cut crosses a drawn line of the other direction.
    bool crossesDrawnLine(int position, bool isVertical) const {
        // A null border counts as no line. Parts are tested one by one, so a cut may pass through
        // a break in a line.
        const auto isDrawnAt = [position](const CSplitPoint* split) {
            return split != nullptr && std::ranges::any_of(split->GetParts(), [&](const CSplitPointPart& part) {
                return (part.Kind & ExplicitKinds) != 0 && holds(*split, part.Rect, position);
            });
        };
        const int count = isVertical ? table.GetHorzSplitsCount() : table.GetVertSplitsCount();
        for (int i = 0; i < count; i++) {
            if (isDrawnAt(isVertical ? table.GetHorzSplit(i) : table.GetVertSplit(i)))
                return true;
        }
        return isDrawnAt(isVertical ? table.GetTopBorder() : table.GetLeftBorder()) ||
            isDrawnAt(isVertical ? table.GetBottomBorder() : table.GetRightBorder());
    }

    int countTextCells(int position, bool isVertical) const {
        const auto& cells = table.GetCells();
        // The table's rectangle of the cell decides whether the cut goes through it, but the text
        // is looked up in the cell's own rectangle.
        return static_cast<int>(std::ranges::count_if(cells, [&](const auto& cell) {
            const CSRect rect = table.GetCellRect(*cell);
            return (isVertical ? rect.Left < position && position < rect.Right
                               : rect.Top < position && position < rect.Bottom) &&
                hasText(cell->GetRect());
        }));
    }

    bool hasText(const CSRect& rect) const {
        Kst::CFastArray<const CWordFragment*, 16> words;
        if (!rect.IsEmpty())
            objects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
        return std::ranges::any_of(words, [&](const CWordFragment* word) {
            // Words that stick out of the cell or are recognized too poorly do not make it a text
            // cell.
            return word->GetQuality() >= minWordQuality && rect.IncludesRect(word->GetRect());
        });
    }
};

}

int RateTableCutByAreas(const CInstancesComparisonContext& context, const CFoundTableBlock& table,
    const Image::IRegion& pageArea, const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& areas) {
    const CSRect& rect = table.GetRect();
    if (!pageArea.ContainsRect(rect))
        return 0;
    const CTableCut cut(context, table);
    int votes = 0;
    for (const Kst::CPtr<CDocumentModelInstance>& area : areas) {
        const Image::IRegion& region = *area->GetAnalysedArea();
        // One area that holds the whole table settles the matter, even if areas before it have
        // already given votes.
        if (region.ContainsRect(rect))
            return 0;
        // The piece is taken from the bounding rectangle, which may be larger than the region
        // itself. If that rectangle covers the table, nothing is left over and Rate gives 0.
        if (region.IntersectsRect(rect))
            votes += cut.Rate(IntersectRects(rect, CSRect(region.GetBoundingRect())));
    }
    return std::clamp(votes, -MaxVotesAgainstTable, MaxVotesOfCuts);
}

}
