/*
 * Cuts the regions found beside the columns into smaller ones, in two passes over the list. The
 * first splits a region at rows that are free between columns standing in its holes, and repeats
 * this on the results. The second takes the pieces of the first and tries the blocks of the page,
 * then the row where the columns begin or end. A piece that neither divides stays as it is. The
 * divider keeps references to the area and the columns, and all cuts depend on the text height or
 * on the rows of the columns and words.
 */
#include "Models/Columns/MultyColumn/OtherRegions.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycPage.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RegionTools.h>
#include <RleRows.h>
#include <WordFragment.h>

namespace Folian {

namespace {

bool intersectsAny(const Image::IRegion& region, const CRegions& regions) {
    return std::ranges::any_of(regions, [&region](const auto& other) { return region.Intersects(*other); });
}

// The connected parts of what the region has in the rectangle.
CRegions getPartsInRect(const Image::IRegion& region, const Kst::CRect& rect) {
    const Kst::CPtr<Image::IRegion> cut = region.Copy();
    cut->IntersectRect(rect);
    CRegions parts;
    cut->GetComponents(parts, false);
    return parts;
}

CShortInterval getRows(const Image::IRegion& region) {
    const Kst::CRect rect = region.GetBoundingRect();
    return {rect.Top, rect.Bottom};
}

// Removes regions that others contain; of equal ones the first stays.
void removeContainedRegions(CRegions& regions) {
    // Going down from the end, a deletion shifts only regions that were already checked.
    for (int i = regions.Size() - 1; i >= 0; i--) {
        for (int j = 0; j < regions.Size(); j++) {
            if (j != i && regions[j]->ContainsRegion(*regions[i])) {
                regions.DeleteAt(i);
                break;
            }
        }
    }
}

class CRegionsDivider {
public:
    CRegionsDivider(const CColumnsArea& area, const CRegions& columns)
        : area(area), columns(columns), textHeight(area.Measures.TextHeight) {
        for (const Kst::CPtr<Image::IRegion>& column : columns)
            columnsRows = UniteIntervals(columnsRows, getRows(*column));
    }

    // Rewrites the list in place: first the pieces that stay whole, then those cut in the second
    // pass. The latter are not divided again.
    void Divide(CRegions& others) const {
        CRegions pieces;
        for (const Kst::CPtr<Image::IRegion>& other : others)
            divideAtHoles(other, pieces);
        others.DeleteAll();
        CRegions newPieces;
        for (const Kst::CPtr<Image::IRegion>& piece : pieces) {
            // Blocks are tried just for a piece that is not a rectangle and overlaps a column; the
            // others go straight to the column ends. A failed attempt adds nothing to newPieces,
            // so the next one can follow.
            const bool isDividedByBlocks = !piece->IsRectangular() && intersectsAny(*piece, columns) &&
                divideByBlocks(*piece, area.Context.GetRxycPage()->GetRootBlock(), newPieces);
            if (!isDividedByBlocks && !divideAtColumnEnds(*piece, newPieces))
                others.Add(piece);
        }
        others.Append(newPieces);
    }

private:
    const CColumnsArea& area;
    const CRegions& columns;
    const int textHeight;
    // From the top of the highest column to the bottom of the lowest, even if no single column is
    // that long.
    CShortInterval columnsRows;

    // Holes

    void divideAtHoles(const Kst::CPtr<Image::IRegion>& region, CRegions& pieces) const {
        if (!HasWideRowGaps(*region, 0, 0)) {
            pieces.Add(region);
            return;
        }
        const Kst::CPtr<Image::IRegion> filledRegion = region->Copy();
        SimplifyRegion(*filledRegion);
        const Kst::CPtr<Image::IRegion> holes = filledRegion->Copy();
        holes->SubtractRegion(*region);
        const int y = findRowBetweenHoles(*region, *holes);
        if (y == -1) {
            // Without a row to cut at, the simplified copy takes the place of the original region.
            pieces.Add(filledRegion);
            return;
        }
        const Kst::CRect rect = region->GetBoundingRect();
        for (const Kst::CRect& half :
            {Kst::CRect(rect.Left, rect.Top, rect.Right, y), Kst::CRect(rect.Left, y, rect.Right, rect.Bottom)}) {
            // A cut can break the region into unconnected parts, and each of them may still have
            // holes with columns, hence the recursion.
            for (const Kst::CPtr<Image::IRegion>& part : getPartsInRect(*region, half))
                divideAtHoles(part, pieces);
        }
    }

    // The middle of the widest free rows between the columns in the holes and the words beside them. -1: none.
    int findRowBetweenHoles(const Image::IRegion& region, const Image::IRegion& holes) const {
        // Rows taken by columns in the holes and by words next to them. If the holes span rows 100
        // to 500 and columns take 100 to 220 and 300 to 500, the free rows are 220 to 300 and the
        // result is 260. A word at 220 to 240 moves it to 270.
        Kst::CArray<CShortInterval> rows;
        for (const Kst::CPtr<Image::IRegion>& column : columns) {
            if (holes.Intersects(*column))
                rows.Add(getRows(*IntersectRegions(holes, *column)));
        }
        if (rows.IsEmpty())
            return -1;
        const CShortInterval holesRows = getRows(holes);
        const Kst::CRect rect = region.GetBoundingRect();
        const Kst::CPtr<Image::IRegion> surroundings = region.Copy();
        surroundings->IntersectRect({rect.Left, holesRows.Begin, rect.Right, holesRows.End});
        auto words = area.ExtractedObjects.GetWordFragments().FindInRect(CSRect(surroundings->GetBoundingRect()));
        for (const CWordFragment* word : words) {
            if (DoesObjectIntersectRegion(*word, *surroundings))
                rows.Add({word->GetTop(), word->GetBottom()});
        }
        MergeIntervals(rows, 0);

        CShortInterval widest;
        for (int i = 1; i < rows.Size(); i++) {
            // Words can stick out of the rows of the holes, so the gap is limited to these. Space
            // before the first or after the last taken rows is not a gap.
            const CShortInterval free(
                std::max(rows[i - 1].End, holesRows.Begin), std::min(rows[i].Begin, holesRows.End));
            if (free.Length() > widest.Length())
                widest = free;
        }
        return widest.IsEmpty() ? -1 : (widest.Begin + widest.End) / 2;
    }

    // Blocks

    bool divideByBlocks(const Image::IRegion& region, const CRxycBlock& block, CRegions& pieces) const {
        const CSRect regionRect(region.GetBoundingRect());
        Kst::CArray<const CRxycBlock*> children;
        for (const CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling()) {
            // With a text height of 30 a block must reach more than 15 pixels into the rectangle
            // of the region, so that blocks that merely graze it do not count.
            CSRect innerRect = child->GetRect();
            innerRect.DeflateRect(textHeight / 2);
            if (!innerRect.Intersects(regionRect))
                continue;
            // One block holds the whole region, so the division is looked for among the children
            // of that block.
            if (child->GetRect().IncludesRect(regionRect) && child->GetRegion()->ContainsRegion(region))
                return divideByBlocks(region, *child, pieces);
            if (child->IntersectsRegion(region))
                children.Add(child);
        }
        // With one child or none there is nothing to divide between, and pieces is left untouched.
        if (children.Size() < 2)
            return false;
        CRegions parts;
        for (const CRxycBlock* child : children) {
            CRegions childParts;
            IntersectRegions(region, *child->GetRegion())->GetComponents(childParts, false);
            parts.Append(childParts);
        }
        // Where children overlap, the same part can come from more than one of them.
        removeContainedRegions(parts);
        pieces.Append(parts);
        return true;
    }

    // The first and last row of the columns

    bool divideAtColumnEnds(const Image::IRegion& region, CRegions& pieces) const {
        const CShortInterval rows = getRows(region);
        for (const int end : {columnsRows.Begin, columnsRows.End}) {
            // The region must go on by more than a text height on both sides of the row.
            if (rows.Begin >= end - textHeight || end + textHeight >= rows.End)
                continue;
            const int y = findCutRow(region, end);
            if (y == -1)
                return false;
            const Kst::CRect rect = region.GetBoundingRect();
            pieces.Append(getPartsInRect(region, {rect.Left, rect.Top, rect.Right, y}));
            pieces.Append(getPartsInRect(region, {rect.Left, y, rect.Right, rect.Bottom}));
            return true;
        }
        return false;
    }

    // Where the width of the region changes most near the row, or -1.
    int findCutRow(const Image::IRegion& region, int nearRow) const {
        const Kst::CRect rect = region.GetBoundingRect();
        const int reach = 2 * textHeight;
        // Keeps y - 1 and y within the region for the whole search. With a text height of 30 and
        // nearRow 500, rows 440 to 559 are read.
        if (rect.Top > nearRow - reach || nearRow + reach > rect.Bottom)
            return -1;
        Kst::CArray<Image::CRleRun> difference;
        difference.SetSize(GetLargestRleRowSize(rect.Width()) + 1);
        int cutRow = -1;
        int maxLength = 0;
        for (int y = nearRow - reach + 1; y < nearRow + reach; y++) {
            // The runs that differ between two neighbouring rows add up to the number of pixels by
            // which the shape changes there.
            XorRleRows(region.GetRowRuns(y - 1), region.GetRowRuns(y), difference.GetPtr());
            const int length = CalculateRunRowLength(difference.GetPtr());
            if (length > maxLength) {
                maxLength = length;
                cutRow = y;
            }
        }
        // In a region 1200 wide with a text height of 30, at least max(200, 120) = 200 pixels must
        // change, and 60 rows must remain above and below the cut.
        const bool isClear = maxLength >= std::max(rect.Width() / 6, 4 * textHeight) && rect.Top + reach <= cutRow &&
            cutRow <= rect.Bottom - reach;
        return isClear && !hasWordAt(CSRect(rect.Left, cutRow - 1, rect.Right, cutRow + 1)) ? cutRow : -1;
    }

    // Tests the exact shape of the words, since the search by rectangle can also return words that
    // do not touch it.
    bool hasWordAt(const CSRect& rect) const {
        auto words = area.ExtractedObjects.GetWordFragments().FindInRect(rect);
        const Kst::CPtr<const Image::IRegion> region = CreateRegion(rect);
        return std::ranges::any_of(
            words, [&region](const CWordFragment* word) { return DoesObjectIntersectRegion(*word, *region); });
    }
};

}

void DivideOtherRegions(const CColumnsArea& area, const CRegions& columns, CRegions& others) {
    CRegionsDivider(area, columns).Divide(others);
}

}
