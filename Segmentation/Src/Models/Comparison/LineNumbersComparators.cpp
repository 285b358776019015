/*
 * Weighs two found layouts of a page by what they make of a column of line numbers. Each
 * comparator hands a rate function to CompareRates, and that function is given an instance and its
 * rival. The fault rates start from the instance's own column and look through the rival's blocks,
 * either for white rows that cut the column or for one block that takes it in with the text. The
 * table rate goes the other way round: it starts from the rival's column and looks for a table of
 * the instance around it. Without a numbering column a rate is 0.
 */
#include "Models/Comparison/LineNumbersComparators.h"

#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/NumberingColumnDocumentModelObject.h"
#include <algorithm>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CColumn = CNumberingColumnDocumentModelObject;

constexpr int MaxVotesOfColumn = 100;

// Finds the middles of the white rows between the blocks that lie over the column.
Kst::CArray<int> findHorzSplits(const CColumn& column, const CLeafBlocks& blocks) {
    // Regions are intersected, not rectangles, so a block whose bounding rectangle spans the
    // column but whose region leaves it out adds no interval.
    Kst::CArray<CShortInterval> intervals;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        const Kst::CRect rect = IntersectRegions(*block->GetRegion(), *column.GetRegion())->GetBoundingRect();
        if (!rect.IsEmpty())
            intervals.Add({rect.Top, rect.Bottom});
    }
    // Blocks that share rows become one interval first, so that only rows free of blocks remain
    // between neighbours. Intervals 100 to 200 and 220 to 300 give a split at 210; a single
    // interval gives none.
    MergeIntervals(intervals, 0);
    Kst::CArray<int> splits;
    for (int i = 1; i < intervals.Size(); i++)
        splits.Add((intervals[i - 1].End + intervals[i].Begin) / 2);
    return splits;
}

// Rates a split through the column of numbers: it is the worse, the more the lines above and below it belong together.
int rateHorzSplit(const CColumn& column, int y) {
    struct CPart {
        int LinesCount = 0;
        CSRect Rect;

        void Add(const CSRect& line) {
            LinesCount++;
            Rect.UnionRect(line);
        }
    };
    CPart upper, lower;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : column.GetLines()) {
        // A line that touches or crosses y counts on neither side.
        if (line->GetBottom() < y)
            upper.Add(line->GetRect());
        else if (line->GetTop() > y)
            lower.Add(line->GetRect());
    }
    if (upper.Rect.IsEmpty() || lower.Rect.IsEmpty())
        return 0;
    // The shared width is measured against the narrower part: for parts 40 and 60 wide, the
    // quality rises from 20 shared pixels to 40.
    const int width = std::min(upper.Rect.Width(), lower.Rect.Width());
    const int overlap = GetCommonLength({upper.Rect.Left, upper.Rect.Right}, {lower.Rect.Left, lower.Rect.Right});
    const int lineGap = column.GetMedianLineGap();
    const CQuality alignment = RisingQuality(overlap, {width / 2, width});
    // A cut near an end of the column weighs less: the shorter side needs five lines for full
    // quality.
    const CQuality length = RisingQuality(std::min(upper.LinesCount, lower.LinesCount), {0, 5});
    // With a median gap of 20 the parts count as near up to 20 apart and as unrelated from 60 on.
    const CQuality nearness = FallingQuality(CalculateVertGap(upper.Rect, lower.Rect), {lineGap, 3 * lineGap});
    return ToVotes(alignment * column.GetQuality() * length * nearness, MaxVotesOfColumn);
}

// Finds the highest block that covers the column over its whole width, or null.
const CFoundBlock* findMergingBlock(const CColumn& column, const CLeafBlocks& blocks) {
    const CFoundBlock* highest = nullptr;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        const CSRect& rect = block->GetRect();
        // The block has to span the column's width but only meet it in height; rateMergedText asks
        // later how much of the height is shared.
        if (rect.Left <= column.GetLeft() && column.GetRight() <= rect.Right && rect.Intersects(column.GetRect()) &&
            (highest == nullptr || rect.Height() > highest->GetRect().Height()))
            highest = block.Ptr();
    }
    return highest;
}

int rateMergedText(const CColumn& column, const CSRect& text) {
    const int linesCount = column.GetLines().Size();
    const int decoratedCount = column.GetRecognizedQuality().DecoratedNumberLines;
    // A count of -1 lowers nothing. Otherwise, of 12 lines, 3 decorated ones still give the best
    // quality and 10 the worst. The -1 and +1 keep the ends of the ramp apart in very short
    // columns, where both quotients are 0.
    const CQuality numbersQuality = decoratedCount == -1
        ? CQuality::BestQuality
        : FallingQuality(decoratedCount, {linesCount / 3 - 1, 3 * linesCount / 4 + 1});
    // Four fifths of the column's height are enough, so 400 of 500. The lower limit of 1 keeps the
    // ramp from shrinking to a point.
    const int neededOverlap = std::max(1, 4 * column.GetRect().Height() / 5);
    const CQuality overlapQuality = RisingQuality(GetCommonHeight(column.GetRect(), text), {0, neededOverlap});
    return ToVotes(overlapQuality * column.GetQuality() * numbersQuality, MaxVotesOfColumn);
}

// Rates the texts of the instance itself that the other one reads together with its numbers.
int rateMergeWithText(const CInstance& instance, const CColumn& column, const CLeafBlocks& otherBlocks) {
    const CFoundBlock* const mergingBlock = findMergingBlock(column, otherBlocks);
    if (mergingBlock == nullptr)
        return 0;
    // The subtraction changes a region in place, so it works on a copy and leaves the rival's
    // block as it was. What remains is the area that the rival has read along with the numbers.
    const Kst::CPtr<Image::IRegion> mergedArea = mergingBlock->GetRegion()->Copy();
    mergedArea->SubtractRegion(*column.GetRegion());
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance, FBT_Text)) {
        // At least half of the text must lie in that remaining area, and the best text decides
        // alone: votes of several texts are not added up.
        const Image::IRegion& region = *block->GetRegion();
        if (Kst::ClassCast<const CFoundTextBlock>(block).GetKind() == FTK_Text &&
            region.GetCommonArea(*mergedArea) >= region.GetArea() / 2 &&
            OverlapVertically(block->GetRect(), column.GetRect()))
            votes = std::max(votes, rateMergedText(column, block->GetRect()));
    }
    return votes;
}

// The fault is a template argument because CompareRates takes the rate function itself as one, and
// its parameters leave no room for the fault.
template <TLineNumbersFault fault>
int rateLineNumbers(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const CColumn* const column = FindNumberingColumn(instance);
    if (column == nullptr)
        return 0;
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    if (fault == LNF_MergeWithText)
        return rateMergeWithText(instance, *column, otherBlocks);
    int votes = 0;
    for (const int y : findHorzSplits(*column, otherBlocks))
        votes = std::max(votes, rateHorzSplit(*column, y));
    return votes;
}

// Whether the column lies between two neighbouring borders of the table's columns.
bool isInColumnOfTable(const CColumn& column, const CFoundTableBlock& table) {
    // Walks over the table's columns from left to right, with the table's right edge closing the
    // last one. Two splits give three ranges and no split gives one, provided that the splits come
    // in order of position.
    int left = table.GetRect().Left;
    for (int i = 0; i <= table.GetVertSplitsCount(); i++) {
        const int right = i < table.GetVertSplitsCount() ? table.GetVertSplitPosition(i) : table.GetRect().Right;
        if (left <= column.GetLeft() && column.GetRight() <= right)
            return true;
        left = right;
    }
    return false;
}

// The roles are swapped here: the numbers are the rival's and the table is the instance's, so the
// votes speak for the table.
int rateTableAtNumbers(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const CColumn* const column = FindNumberingColumn(other);
    if (column == nullptr)
        return 0;
    const CFoundTableBlock* highest = nullptr;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance, FBT_Table)) {
        const auto& table = Kst::ClassCast<const CFoundTableBlock>(block);
        if (table.GetRect().Intersects(column->GetRect()) && isInColumnOfTable(*column, table) &&
            (highest == nullptr || table.GetRect().Height() > highest->GetRect().Height()))
            highest = &table;
    }
    if (highest == nullptr)
        return 0;
    // For a column 400 high, 300 shared pixels of height earn nothing and 400 the full quality. A
    // table of one column earns nothing either; five columns are enough for the full quality.
    const int height = column->GetRect().Height();
    const CQuality columnsQuality = RisingQuality(highest->GetVertSplitsCount() + 1, {1, 5});
    const CQuality overlapQuality =
        RisingQuality(GetCommonHeight(column->GetRect(), highest->GetRect()), {3 * height / 4, height});
    return ToVotes(overlapQuality * columnsQuality, MaxVotesOfColumn);
}

}

int CompareByLineNumbersColumn(const CInstancesComparison& comparison, TLineNumbersFault fault) {
    return fault == LNF_HorzSplit ? CompareRates<rateLineNumbers<LNF_HorzSplit>>(comparison)
                                  : CompareRates<rateLineNumbers<LNF_MergeWithText>>(comparison);
}
int CompareByFalseNumberingColumnOnTable(const CInstancesComparison& comparison) {
    return CompareRates<rateTableAtNumbers>(comparison);
}

}
