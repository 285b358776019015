/*
 * Compares two readings of a page when at least one of them holds text columns, and answers with
 * signed votes: above 0 for the first instance, below 0 for the second. CompareByTextColumns has
 * ratePair look for a known combination of kinds, first in the given order and then swapped, where
 * the sign is turned. The rate functions work on white gaps, widths and kernel heights of the
 * columns that the instances hold. Votes about tables that one instance sees in the other one's
 * columns are then added. Pairs that fit no combination get 0 from ratePair.
 */
#include "Models/Comparison/TextColumnsComparator.h"

#include "Finders/Lines/BulletExpert.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ColumnsAgainstColumn.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/SpecialPages/TableOfContentsDocumentModelGenerator.h"
#include "Models/Wrappers/InvertedDocumentModelGenerator.h"
#include "Models/Wrappers/TwoPagesDocumentModelInstance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CColumn = CTextColumnDocumentModelObject;
using CLine = CLineDocumentModelObject;
using CColumnsPage = CMultyColumnDocumentModelInstance;
using CColumnPage = CSingleColumnDocumentModelInstance;

// The limit holds for one line at one incut, so an incut beside many lines can bring far more in
// sum.
constexpr int MaxVotesOfIncutEdge = 10;
// Given once for an instance, however many of its tables lie in the columns.
constexpr int VotesOfTableInColumn = 8;
constexpr int VotesOfPageGap = 20;
constexpr int VotesOfContents = 2;
// Cuts the sum at its upper end; the lowest rating of a column against areas is -1.
constexpr int MaxVotesOfAreas = 32;
constexpr int VotesOfSimilarColumn = 2; // for its width, and for the size of its text
constexpr int UsualKernelPoints = 6;

// Rates two pages against one of several columns. With no more white between them than between the columns they are one
// page.
int rateTwoPages(const CTwoPagesDocumentModelInstance& twoPages, const CColumnsPage& page) {
    const int columnsCount = page.GetColumns().Size();
    Kst::CArray<const CInstance*> pages;
    twoPages.CollectWrappedInstances(pages);
    // Three columns give at least two gaps for the sum, and pages[0] and pages[1] are read below,
    // so exactly two wrapped instances must have been collected.
    if (columnsCount < 3 || pages.Size() != 2)
        return 0;
    int gapsSum = 0;
    // Columns that overlap count as a gap of 0, so that a negative gap can't cancel white found
    // elsewhere.
    for (int i = 1; i < columnsCount; i++)
        gapsSum += std::max(page.GetColumns()[i]->GetLeft() - page.GetColumns()[i - 1]->GetRight(), 0);
    const int meanGap = gapsSum / columnsCount;
    const Kst::CRect first = pages[0]->GetRegion().GetBoundingRect();
    const Kst::CRect second = pages[1]->GetRegion().GetBoundingRect();
    const int pageGap = CalculateGap(first.Left, first.Right, second.Left, second.Right);
    // The test of meanGap also guards the division. Multiplying first keeps the ratio in whole
    // numbers: a mean gap of 40 and a page gap of 60 give -20 * 60 / 40 = -30, and a page gap
    // above 80 gives 0.
    return meanGap > 0 && pageGap > 0 && pageGap <= 2 * meanGap ? -VotesOfPageGap * pageGap / meanGap : 0;
}

// Speaks against a column that holds nothing but tables of contents, as it is one itself.
int rateContentsColumn(const CColumn& column) {
    // A single object of another kind is enough to keep the column free of these votes.
    const bool isContents = std::ranges::all_of(column.GetObjects(),
        [](const Kst::CPtr<CDocumentModelObject>& object) { return object->GetType() == MOT_TableOfContents; });
    return isContents ? -VotesOfContents : 0;
}

// Whether two measures differ by less than a part of the smaller one.
bool areSimilar(int a, int b, int part) {
    // The limit is a whole number and the comparison is strict: with part 4, the measures 10 and
    // 11 are similar, but 10 and 12 aren't, as 10 / 4 gives 2.
    return std::abs(a - b) < std::min(a, b) / part;
}

// Answers null for an instance without a page of one single column; callers take that as text that
// can't be compared.
const CColumn* findColumn(const CInstance& instance) {
    const auto* const page = FindModelInstance<CColumnPage>(&instance);
    return page == nullptr ? nullptr : &page->GetTextColumn();
}

// Rates a column against areas one below the other. With text of one size and usual gaps these are one column.
int rateColumnAgainstAreas(const CInstancesComparisonContext& context, const CColumn& column,
    const CCompoundPageDocumentModelInstance::CInstances& areas) {
    if (areas.Size() < 2)
        return 0;
    const int height = GetKernelHeight(context, column.GetKernelHeight(), UsualKernelPoints);
    int votes = 0;
    // Gathers the result over all pairs of neighbours; one pair that fails loses the bonus at the
    // end for good.
    bool isConsistent = true;
    for (int i = 1; i < areas.Size(); i++) {
        // The areas have to follow each other downwards. One that begins above the end of its
        // predecessor throws away the votes collected so far, too.
        if (areas[i]->GetRegion().GetBoundingRect().Top < areas[i - 1]->GetRegion().GetBoundingRect().Bottom)
            return 0;
        const CColumn* const upper = findColumn(*areas[i - 1]);
        const CColumn* const lower = findColumn(*areas[i]);
        if (upper == nullptr || lower == nullptr) {
            isConsistent = false;
            continue;
        }
        // An area that begins below the column has no counterpart in it. The votes so far stand,
        // without the bonus or the deduction at the end.
        if (lower->GetTop() >= column.GetBottom())
            return std::min(votes, MaxVotesOfAreas);
        const int upperHeight = GetKernelHeight(context, upper->GetKernelHeight(), UsualKernelPoints);
        const int lowerHeight = GetKernelHeight(context, lower->GetKernelHeight(), UsualKernelPoints);
        const int gap = lower->GetTop() - upper->GetBottom();
        // With kernel heights of 10 and 11, a gap below 10 gives 2 votes, one below 21 gives 1,
        // and a wider one gives 0.
        const int gapVotes = gap < (upperHeight + lowerHeight) / 2 ? 2 : gap < upperHeight + lowerHeight ? 1 : 0;
        const bool isOneBelowOther = OverlapHorizontally(upper->GetRect(), lower->GetRect());
        const bool isSameText = areSimilar(upperHeight, lowerHeight, 4);
        // The two conditions add up as 0, 1 or 2, so a pair brings at most 4 votes, and none when
        // its gap is too wide.
        votes += gapVotes * (isOneBelowOther + isSameText);
        // Both heights are also measured against the whole column, as sizes can drift from area to
        // area: 16, 19 and 22 are similar as neighbours, but 16 and 22 aren't.
        isConsistent = isConsistent && gapVotes > 0 && isOneBelowOther && isSameText &&
            areSimilar(upperHeight, height, 4) && areSimilar(lowerHeight, height, 4);
    }
    // Two close areas with the same text get 4 + 2 = 6. Two areas of which one is no column get 0
    // - 1 = -1.
    return std::min(votes + (isConsistent ? 2 : -1), MaxVotesOfAreas);
}

// Adds up over the columns of the page, so three columns with the width and text size of the given
// one bring 3 * (2 + 2) = 12. Widths may differ by less than a fifth of the smaller one, as 500
// and 590 do, and text sizes by less than a quarter.
int rateSimilarity(const CInstancesComparisonContext& context, const CColumnsPage& page, const CColumn& column) {
    const int height = GetKernelHeight(context, column.GetKernelHeight(), UsualKernelPoints);
    int votes = 0;
    for (const Kst::CPtr<CColumn>& other : page.GetColumns()) {
        if (areSimilar(other->GetRect().Width(), column.GetRect().Width(), 5))
            votes += VotesOfSimilarColumn;
        if (areSimilar(GetKernelHeight(context, other->GetKernelHeight(), UsualKernelPoints), height, 4))
            votes += VotesOfSimilarColumn;
    }
    return votes;
}

// Rates text that stands closely above or below the columns, and so belongs to them.
int rateClosePart(
    const CInstancesComparisonContext& context, const CColumnsPage& page, const CInstance& part, int gap) {
    const CColumn* const column = findColumn(part);
    if (column == nullptr)
        return 0;
    const int unit = GetKernelHeight(context, page.GetKernelHeight(), UsualKernelPoints) +
        GetKernelHeight(context, column->GetKernelHeight(), UsualKernelPoints);
    // With kernel heights of 10 each the unit is 20: a gap below 80 gives 8 votes, below 160 gives
    // 4 and below 320 gives 2. A negative gap, where the part reaches into the columns, counts as
    // close.
    return gap < 4 * unit ? 8 : gap < 8 * unit ? 4 : gap < 16 * unit ? 2 : 0;
}

// Rates columns against areas. One at the side that looks like the columns is one of them.
int rateColumnsAgainstAreas(const CInstancesComparisonContext& context, const CColumnsPage& page,
    const CCompoundPageDocumentModelInstance::CInstances& areas) {
    if (areas.Size() < 2)
        return 0;
    // The other areas must lie wholly on the given side; touching is allowed. The area itself is
    // left out by its address.
    const auto areOthersBeside = [&areas](const CInstance& area, bool areRight) {
        const Kst::CRect rect = area.GetRegion().GetBoundingRect();
        return std::ranges::all_of(areas, [&](const Kst::CPtr<CDocumentModelInstance>& other) {
            const Kst::CRect otherRect = other->GetRegion().GetBoundingRect();
            return other.Ptr() == &area || (areRight ? otherRect.Left >= rect.Right : otherRect.Right <= rect.Left);
        });
    };
    int votes = 0;
    // The first area needs the others to its right and the last one needs them to its left, so
    // areas in another order bring nothing here. With two areas side by side both may be rated.
    for (const bool isFirst : {true, false}) {
        const CInstance& area = isFirst ? *areas.First() : *areas.Last();
        const CColumn* const column = findColumn(area);
        if (column != nullptr && areOthersBeside(area, isFirst))
            votes += rateSimilarity(context, page, *column);
    }
    const CSRect columnsRect = UniteRects(page.GetColumns());
    // The parts above and below are rated when one area takes in all columns together; otherwise
    // the votes for the side areas stand alone.
    const bool isInArea = std::ranges::any_of(
        areas, [&columnsRect](const auto& area) { return area->GetRegion().ContainsRect(columnsRect); });
    if (!isInArea)
        return votes;
    if (const CInstance* const part = page.GetUpperPart())
        votes += rateClosePart(context, page, *part, columnsRect.Top - part->GetRegion().GetBoundingRect().Bottom);
    if (const CInstance* const part = page.GetLowerPart())
        votes += rateClosePart(context, page, *part, part->GetRegion().GetBoundingRect().Top - columnsRect.Bottom);
    return votes;
}

// Finds where the text beside an incut begins or ends in the rows of a line; -1 when the incut has no pixels there.
int getIncutEdge(const CTextColumnIncut& incut, const CSRect& line) {
    // Without a region of its own the incut is a plain rectangle, whose inner side is the edge for
    // all rows.
    if (!incut.HasOwnRegion())
        return incut.IsLeft() ? incut.GetRect().Right : incut.GetRect().Left;
    const Kst::CPtr<Image::IRegion> region = incut.GetRegion();
    Kst::CArray<int> edges;
    for (int y = line.Top; y < line.Bottom; y++) {
        const Image::CRleRun* run = region->GetRowRuns(y);
        if (*run == Image::RleRowEnd)
            continue;
        // Goes on to the last run of the row for a left incut, whose edge is that run's end. A
        // right incut keeps the first run and its start.
        while (incut.IsLeft() && run[1] != Image::RleRowEnd)
            run++;
        edges.Add(incut.IsLeft() ? run->End : run->Start);
    }
    // The median keeps a few ragged rows from moving the edge.
    return edges.IsEmpty() ? -1 : CalculateMedian(edges);
}

// Rates how much the gap at x is like all others of the line.
CQuality calculateGapRegularity(const CLine& line, int x) {
    Kst::CArray<CShortInterval> words, gaps;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
        words.Add({word->GetLeft(), word->GetRight()});
    // Joins fragments that stand close together, so that breaks within a word don't pass for gaps
    // between words.
    MergeIntervals(words, line.GetKernelHeight() / 2);
    GetIntervalGaps(words, gaps);
    int gap = 0;
    Kst::CArray<int> otherGaps;
    for (int i = 0; i < gaps.Size(); i++) {
        // Gap i lies between words i and i + 1. It is chosen by the centres of the words, so x may
        // also fall on a word's edge: for words at 0-40 and 60-100 and x = 55, 40 < 110 and 160 >=
        // 110 hold, and the gap is 20. Sums of both ends are compared with 2 * x to avoid halving.
        const bool isAtX = words[i].Begin + words[i].End < 2 * x && words[i + 1].Begin + words[i + 1].End >= 2 * x;
        if (isAtX)
            gap = gaps[i].Length();
        else
            otherGaps.Add(gaps[i].Length());
    }
    const int usualGap = otherGaps.IsEmpty() ? 0 : CalculateMedian(otherGaps);
    // The quality falls between the usual gap and twice its width, so a much wider gap at x speaks
    // for a real edge there and brings fewer votes for the running line.
    return FallingQuality(gap, {usualGap, 2 * usualGap});
}

// Rates a column whose lines run on where the other one has incuts.
int rateLinesAtIncuts(const CColumnPage& page, const CColumnPage& other) {
    const CLineObjects lines = GetTextLines(page.GetTextColumn());
    int votes = 0;
    for (const CIncutEntry& entry : other.GetIncuts()) {
        const CTextColumnIncut& incut = entry.Incut;
        // Other incuts have no text edge at the side that a line could cross.
        if (!incut.IsLeft() && !incut.IsRight())
            continue;
        for (const Kst::CPtr<CLine>& line : lines) {
            if (!DoRectsOverlap(line->GetRect(), incut.GetRect()))
                continue;
            const int x = getIncutEdge(incut, line->GetRect());
            // The line has to run across x. The answer -1 of getIncutEdge fails here for a line
            // that starts at 0 or further right.
            if (line->GetLeft() <= x && x < line->GetRight())
                votes += ToVotes(calculateGapRegularity(*line, x), MaxVotesOfIncutEdge);
        }
    }
    return votes;
}

// Rates the pair by the first kinds of instances that both fit. Answers false when there are none.
bool ratePair(const CInstancesComparisonContext& context, const CInstance& first, const CInstance& second, int& votes) {
    const auto* const column = FindModelInstance<CColumnPage>(&first);
    const auto* const columns = FindModelInstance<CColumnsPage>(&first);
    const auto* const twoPages = FindModelInstance<CTwoPagesDocumentModelInstance>(&first);
    const auto* const otherColumns = FindModelInstance<CColumnsPage>(&second);
    const auto* const otherColumn = FindModelInstance<CColumnPage>(&second);
    const auto* const otherAreas = FindModelInstance<CCompoundPageDocumentModelInstance>(&second);
    // The order of the branches counts, as the first that fits gives the votes. A rating of 0
    // still answers true, so the caller doesn't try the swapped pair. Two single columns are rated
    // in both directions and subtracted; swapping them would merely turn the sign.
    if (column != nullptr && otherColumns != nullptr)
        votes = RateColumnAgainstColumns(column->GetTextColumn(), *otherColumns, GetExtractedObjects(context));
    else if (column != nullptr && FindModelInstance<CTableOfContentsDocumentModelInstance>(&second) != nullptr)
        votes = rateContentsColumn(column->GetTextColumn());
    else if (column != nullptr && otherAreas != nullptr)
        votes = rateColumnAgainstAreas(context, column->GetTextColumn(), otherAreas->GetAreas());
    else if (columns != nullptr && otherAreas != nullptr)
        votes = rateColumnsAgainstAreas(context, *columns, otherAreas->GetAreas());
    else if (twoPages != nullptr && otherColumns != nullptr)
        votes = rateTwoPages(*twoPages, *otherColumns);
    else if (column != nullptr && otherColumn != nullptr)
        votes = rateLinesAtIncuts(*column, *otherColumn) - rateLinesAtIncuts(*otherColumn, *column);
    else
        return false;
    return true;
}

const CColumnsPage* findColumnsPage(const CInstance& instance) {
    if (const auto* const page = FindModelInstance<CColumnsPage>(&instance))
        return page;
    // An inverted page is looked into as well, so that its columns take part in the check for
    // tables.
    const auto* const inverted = FindModelInstance<CInvertedDocumentModelInstance>(&instance);
    return inverted == nullptr ? nullptr : FindModelInstance<CColumnsPage>(inverted->GetWrappedInstance());
}

bool hasTable(const CColumn& column) {
    return std::ranges::any_of(column.GetObjects(),
        [](const Kst::CPtr<CDocumentModelObject>& object) { return object->GetType() == MOT_Table; });
}

bool hasList(const CColumnsPage& page) {
    IExtractedObjects* const extractedObjects = page.GetPageObjects()->GetExtractedObjects();
    const int defaultHeight = ConvertPointsToPixels(4, extractedObjects->GetResolution());
    return std::ranges::any_of(page.GetColumns(), [&](const Kst::CPtr<CColumn>& column) {
        // A column without a measured kernel height gets one of 4 points, which is about 17 pixels
        // at 300 dpi.
        const int height = column->GetKernelHeight() < 1 ? defaultHeight : column->GetKernelHeight();
        // A column with a table of its own is passed over, since there the page itself agrees that
        // a table exists.
        return !hasTable(*column) && CBulletExpert(extractedObjects, height).HasBulletColumn(column->GetRect(), 3);
    });
}

// Rates tables in columns with lists, which are easily taken for tables.
int rateTablesInColumns(const CInstance& instance, const CColumnsPage& page) {
    const CLeafBlocks tables = GetLeafBlocks(instance, FBT_Table);
    // Without tables the search for bullets is spared.
    if (tables.IsEmpty() || !hasList(page))
        return 0;
    const Kst::CPtr<Image::IRegion> columnsRegion = CreateRegion();
    for (const Kst::CPtr<CColumn>& column : page.GetColumns())
        columnsRegion->Unite(column->GetRegion() != nullptr ? *column->GetRegion() : *CreateRegion(column->GetRect()));
    // Each instance has its own page objects, so columns and tables are both brought to image
    // coordinates before they are intersected; their own coordinates need not match.
    const Kst::CPtr<const Image::IRegion> columnsOnImage = ConvertRegionToImage(*columnsRegion, *page.GetPageObjects());
    const bool isInColumn = std::ranges::any_of(tables, [&](const Kst::CPtr<const CFoundBlock>& table) {
        return columnsOnImage->Intersects(
            *ConvertRegionToImage(*CreateRegion(table->GetRect()), *instance.GetPageObjects()));
    });
    return isInColumn ? -VotesOfTableInColumn : 0;
}

}

int CompareByTextColumns(const CInstancesComparison& comparison) {
    const CInstance& first = comparison.Pair.GetFirst();
    const CInstance& second = comparison.Pair.GetSecond();
    int votes = 0;
    // The votes of ratePair count for its first argument. The swapped call runs when the given
    // order fits no combination, and its result is negated to count for the first instance again.
    if (!ratePair(comparison.Context, first, second, votes) && ratePair(comparison.Context, second, first, votes))
        votes = -votes;
    // The rating is 0 or -8 and speaks against the second instance, so subtracting it favours the
    // first. When both instances have columns, those of the first decide.
    if (const CColumnsPage* const page = findColumnsPage(first))
        return votes - rateTablesInColumns(second, *page);
    if (const CColumnsPage* const page = findColumnsPage(second))
        return votes + rateTablesInColumns(first, *page);
    return votes;
}

}
