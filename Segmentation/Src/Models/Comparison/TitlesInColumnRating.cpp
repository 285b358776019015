/*
 * Weighs whether lines read as running titles stand apart from a text column of another reading or
 * belong to it. RateTitlesInColumn subtracts two sums: what the column itself holds in the rows of
 * the titles, and how well the title lines would pass as its text. The first sum depends on the
 * kind of objects found there, with separate ratings for paragraphs, tables and charts. The second
 * one compares letter heights and looks for a drawn table around the lines. The search by rows
 * relies on the column's objects being ordered from top to bottom.
 */
#include "Models/Comparison/TitlesInColumnRating.h"

#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableCellsStructure.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

using CTitles = CRunningTitles::CTitles;
using CColumn = CTextColumnDocumentModelObject;
using CObjects = Kst::CArray<const CDocumentModelObject*>;
using CLines = Kst::CArray<const CLineDocumentModelObject*>;

// Given once, however many rules part the titles from the column.
constexpr int VotesOfSeparator = 6;
// Holds for one title in one table.
constexpr int MaxVotesOfFrame = 6;

int roundFraction(long long numerator, long long denominator) {
    return Kst::rational(numerator, denominator).Round();
}

// Counts the lines of paragraphs alone; tables, charts and other objects of the column add
// nothing.
int countLines(const CColumn& column) {
    int count = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (const auto* const paragraph = Kst::TryCast<const CParagraphDocumentModelObject>(object))
            count += paragraph->GetLines().Size();
    }
    return count;
}

// Finds the objects of the column in the rows of the titles.
CObjects findObjectsAtTitles(const CColumn& column, const CSRect& titlesRect) {
    CObjects objects;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        // Later objects lie lower still, so the search can stop. An object that merely touches the
        // rows of the titles isn't taken.
        if (object->GetTop() >= titlesRect.Bottom)
            break;
        if (object->GetBottom() > titlesRect.Top)
            objects.Add(object.Ptr());
    }
    return objects;
}
// Also true for no objects at all, so callers have to cope with an empty list.
bool areAllOfType(const CObjects& objects, TDocumentModelObjectType type) {
    return std::ranges::all_of(
        objects, [type](const CDocumentModelObject* object) { return object->GetType() == type; });
}

// Rates lines in a drawn table, to which they belong.
int rateLinesInTables(const CColumn& column, const CSRect& linesRect) {
    int votes = 0;
    for (const CDocumentModelObject* const object : findObjectsAtTitles(column, linesRect)) {
        // Stops at the first object that is no table; votes of tables before it remain.
        if (object->GetType() != MOT_Table)
            break;
        const CTableStructure& table =
            *Kst::ClassCast<const CTableDocumentModelObject>(object).GetTableInfo().Structure;
        // The lines must lie wholly within the table, and black separators must frame it. A table
        // that fails this is skipped, and the next one is still tried.
        if (!table.GetRect().IncludesRect(linesRect) || !IsTableFramedBySplitPointKinds(table, SPK_BlackSeparator))
            continue;
        int drawnCount = 0;
        int count = 0;
        // Adds up the split points of both directions, so that a table ruled in one direction only
        // is measured against all its splits.
        for (const bool isHorizontal : {true, false}) {
            int drawnLength = 0, length = 0, longCount = 0, splitsCount = 0;
            if (table.GetTextHeight() == -1)
                continue;
            GetSplitPointsLengthsInRect(table, ExplicitKinds, table.GetRect(), isHorizontal, 2 * table.GetTextHeight(),
                false, drawnLength, length, longCount, splitsCount);
            drawnCount += longCount;
            count += splitsCount;
        }
        // Two ramps are joined: the share of long drawn splits, from a third to all, and their
        // plain number, from 2 to 5. With 8 of 12 splits drawn, the first ramp runs from 4 to 12
        // and is half way up, while the second is already passed.
        const CQuality quality = RisingQuality(drawnCount, {count / 3, count}) | RisingQuality(drawnCount, {2, 5});
        votes += static_cast<int>(quality.Scale(MaxVotesOfFrame));
    }
    return votes;
}

// Rates the titles as lines of the column: letters of its size speak for that.
int rateLinesAsText(const CRunningTitleDocumentModelObject& title, const CColumn& column) {
    const CSRect linesRect = UniteRects(title.GetLines());
    int votes = rateLinesInTables(column, linesRect);
    const int columnHeight = column.GetKernelHeight();
    // The column must have more lines than the title, or there is no other text to compare with.
    // The votes from drawn tables are kept in any case, as they don't need the letter height.
    if (countLines(column) <= title.GetLines().Size() || !linesRect.Intersects(column.GetRect()) || columnHeight == -1)
        return votes;
    // Lines that together take more than half of the column's width look more like its text, and
    // their votes count double.
    const bool isWide = 2 * linesRect.Width() > column.GetRect().Width();
    for (const Kst::CPtr<CLineDocumentModelObject>& line : title.GetLines()) {
        const int height = line->GetUpperLine() == -1 ? -1 : line->GetKernelHeight();
        const int difference = std::abs(height - columnHeight);
        // A line without an upper line has no usable height. For a column height of 16, a
        // difference of 0 or 1 gives 2 votes, one of 2 or 3 gives 1, and from 4 on there are none;
        // wide lines get twice as much.
        if (height == -1 || difference >= columnHeight / 4)
            continue;
        votes += (isWide ? 2 : 1) * (difference < columnHeight / 8 ? 2 : 1);
    }
    return votes;
}

int rateTitlesAsText(const CTitles& titles, const CColumn& column) {
    CSRect rect = UniteRects(titles);
    // Grows the titles by half a letter on each side, so that small differences in the borders
    // don't matter in the next test.
    if (column.GetKernelHeight() > 0)
        rect.InflateRect(column.GetKernelHeight() / 2, column.GetKernelHeight() / 2);
    // Here the column is hardly more than the titles themselves, so likeness to its text would
    // prove nothing.
    if (rect.IncludesRect(column.GetRect()))
        return 0;
    int votes = 0;
    for (const Kst::CPtr<CRunningTitleDocumentModelObject>& title : titles)
        votes += rateLinesAsText(*title, column);
    return votes;
}

// The column's own lines in the rows of the titles, and the white above and below them; -1 at the end of the column.
struct CLinesAtTitles {
    CLines Lines;
    int GapAbove = -1;
    int GapBelow = -1;
};

// Expects paragraphs alone in objects, as they are cast without a test; rateColumnAroundTitles
// makes sure of that.
CLinesAtTitles findLinesAtTitles(const CColumn& column, const CObjects& objects, const CSRect& titlesRect) {
    const CRectangularArea* above = nullptr;
    const CRectangularArea* below = nullptr;
    // Finds the nearest whole objects first: the last one that ends above the titles and the first
    // one that begins below them.
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetBottom() <= titlesRect.Top)
            above = object.Ptr();
        if (object->GetTop() >= titlesRect.Bottom) {
            below = object.Ptr();
            break;
        }
    }
    CLinesAtTitles result;
    for (const CDocumentModelObject* const object : objects) {
        // A paragraph can reach beyond the rows of the titles. Its lines outside them are nearer
        // neighbours than the whole objects found before, so they take their place, and the lines
        // within become the result.
        for (const Kst::CPtr<CLineDocumentModelObject>& line :
            Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines()) {
            if (line->GetTop() >= titlesRect.Bottom) {
                if (below == nullptr || line->GetTop() < below->GetTop())
                    below = line.Ptr();
            } else if (line->GetBottom() <= titlesRect.Top) {
                above = line.Ptr();
            } else {
                result.Lines.Add(line.Ptr());
            }
        }
    }
    if (!result.Lines.IsEmpty()) {
        // White is measured from the letters and not from the line's rectangle: from the upper
        // line of the first line and the base line of the last one. Overlapping neighbours give 0,
        // while -1 remains where there is no neighbour.
        if (above != nullptr)
            result.GapAbove = std::max(result.Lines.First()->GetUpperLine() - above->GetBottom(), 0);
        if (below != nullptr)
            result.GapBelow = std::max(below->GetTop() - result.Lines.Last()->GetBaseLine(), 0);
    }
    return result;
}

// Whether the rule parts the titles from all the rest of the column.
bool isRuleBetween(const CColumn& column, const CSRect& titlesRect, const CSRect& rule) {
    // Compares the centres, as sums of top and bottom, which needs no halving. A rectangle with
    // the same centre as the rule counts as below it.
    const auto isAbove = [&rule](const CSRect& rect) { return rect.Top + rect.Bottom < rule.Top + rule.Bottom; };
    const bool areTitlesAbove = isAbove(titlesRect);
    return std::ranges::none_of(column.GetObjects(), [&](const Kst::CPtr<CDocumentModelObject>& object) {
        const CSRect& rect = object->GetRect();
        const bool isTableAcross = object->GetType() == MOT_Table && OverlapVertically(rect, rule);
        // Objects within the titles are left out. Any other one spoils the result when it lies on
        // the same side of the rule as the titles, or when it is a table that the rule runs
        // through, as the rule then may belong to that table.
        return !titlesRect.IncludesRect(rect) && (isTableAcross || isAbove(rect) == areTitlesAbove);
    });
}

int rateSeparators(const CColumn& column, const CSRect& titlesRect, const IExtractedObjects& extractedObjects) {
    const CBlackSeparators& rules = extractedObjects.GetHorzBlackSeparators();
    const bool isParted = std::ranges::any_of(rules, [&](const CBlackSeparator* rule) {
        return OverlapVertically(rule->GetRect(), column.GetRect()) &&
            isRuleBetween(column, titlesRect, rule->GetRect());
    });
    return isParted ? VotesOfSeparator : 0;
}

// Rates the lines as titles: they differ from the column in size and gaps, have few words far apart and white around
// them.
int rateLinesAroundTitles(const CColumn& column, const CObjects& objects, const CSRect& titlesRect,
    const IExtractedObjects& extractedObjects) {
    const CLinesAtTitles found = findLinesAtTitles(column, objects, titlesRect);
    const CLines& lines = found.Lines;
    // This also ends the case without objects. Past it the column has at least one paragraph line,
    // so the divisions by count and columnLinesCount below are defined.
    if (lines.IsEmpty())
        return 0;
    const int count = lines.Size();
    // Narrow means less than an eighth of the column's width, such as below 100 in a column of
    // 800. It doubles the weight of the differences in size and gaps.
    const bool isNarrow = 8 * UniteRects(lines).Width() < column.GetRect().Width();
    const int factor = isNarrow ? 2 : 1;
    const int columnLinesCount = countLines(column);
    const int columnHeight = column.GetKernelHeight();
    const int columnWordGap = column.GetWordGap();
    const int columnLineGap = column.GetInterlineDistance();

    int wideGapsCount = 0;
    long long heightDifference = 0;
    long long wordGapDifference = 0;
    for (const CLineDocumentModelObject* const line : lines) {
        const int height = line->GetUpperLine() == -1 ? -1 : line->GetKernelHeight();
        if (height != -1)
            heightDifference += std::abs(height - columnHeight);
        if (line->GetMaxGap() != -1) {
            wordGapDifference += std::abs(line->GetMaxGap() - columnWordGap);
            wideGapsCount += line->GetMaxGap() > 8 * height;
        }
    }
    // Both shares are taken of all lines in the column, so they matter in short columns. Two
    // lines, one of them with a wide gap, in a column of 10 give 6 / 10 and 12 / 10, each rounded
    // to 1.
    int votes = roundFraction(3 * count, columnLinesCount) + roundFraction(12 * wideGapsCount, columnLinesCount) +
        (isNarrow && count == 1 ? 1 : 0);
    // The mean difference relative to the column's letters: one line of height 15 in a column of
    // height 10 gives 2 * 5 / 10 = 1 vote, or 2 when it is narrow. The guards here and below skip
    // measures that the column doesn't have.
    if (columnHeight > 0)
        votes += roundFraction(2 * factor * heightDifference, static_cast<long long>(columnHeight) * count);
    // A quarter of the relative difference counts: a gap of 90 against a usual one of 10 gives 80
    // / 40 = 2 votes.
    if (columnWordGap > 0)
        votes += roundFraction(factor * wordGapDifference, 4LL * columnWordGap * count);
    // A missing neighbour, marked by -1, counts as no white. With a line distance of 10, white of
    // 40 on one side alone gives 40 / 20 = 2 votes.
    if (columnLineGap > 0)
        votes +=
            roundFraction(factor * (std::max(found.GapAbove, 0) + std::max(found.GapBelow, 0)), 2LL * columnLineGap);
    return votes + rateSeparators(column, titlesRect, extractedObjects);
}

// Rates titles that were taken for the first or the last row of a table: cells with nothing behind them speak for
// titles.
int rateCellsAtTitles(const CTableDocumentModelObject& object, const CSRect& titlesRect) {
    const CTableCellsStructure& cells = object.GetTableInfo().Structure->GetCells();
    const CSRect& tableRect = cells.GetTableRect();
    const auto isFilledBehind = [&cells](const CTableCell& cell, TTableCellSide side) {
        Kst::CArray<CTableCell*> neighbours;
        cells.GetNeighbourCells(cell, side, neighbours);
        return std::ranges::any_of(
            neighbours, [](const CTableCell* neighbour) { return !neighbour->GetLines().IsEmpty(); });
    };
    int votes = 0;
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (!OverlapVertically(cell->GetRect(), titlesRect))
            continue;
        // Only cells at the table's upper or lower border count. One that reaches both is rated
        // for each of them.
        for (const TTableCellSide side : {TCS_Top, TCS_Bottom}) {
            if (!IsSameRectSide(cell->GetRect(), tableRect, side))
                continue;
            const bool isFilled = !cell->GetLines().IsEmpty();
            // One vote when just one of the two is filled, the cell or its neighbours further
            // inside the table: text with nothing behind it, or an empty cell before text. Rows
            // filled alike, as in a real table, bring none.
            votes += isFilledBehind(*cell, GetOppositeSide(side)) != isFilled;
            const bool isWholeRow = IsSameRectSide(cell->GetRect(), tableRect, TCS_Left) &&
                IsSameRectSide(cell->GetRect(), tableRect, TCS_Right);
            // A filled cell over the whole width looks like a title and not like a row. With
            // nothing behind it and neither side border explicit it brings 1 + 3 + 2 = 6 votes.
            if (isFilled && isWholeRow)
                votes += 3 + !cells.IsBorderExplicit(*cell, TCS_Right, Kst::rational(1, 3)) +
                    !cells.IsBorderExplicit(*cell, TCS_Left, Kst::rational(1, 3));
        }
    }
    return votes;
}

// Rates titles that are labels of a chart; votes speak against them.
int rateChartAtTitles(const CChart& chart, const CSRect& chartRect, const CTitles& titles) {
    int votes = 0;
    for (const Kst::CPtr<CRunningTitleDocumentModelObject>& title : titles) {
        if (!title->GetRect().Intersects(chartRect))
            continue;
        votes -= static_cast<int>((chart.GetQuality() * chart.GetQuality()).Scale(1));
        // The other kinds of charts end here; the cast below needs a bar chart.
        if (chart.GetType() != CT_Bar)
            continue;
        // Each axis present takes off 2 votes when the title meets its labels and 1 when it meets
        // its own title, so 3 at most.
        for (const CChartAxis& axis : Kst::ClassCast<const CBarChart>(&chart).GetAxes().Axes) {
            if (axis.IsPresent())
                votes -=
                    2 * title->GetRect().Intersects(axis.Labels.Rect) + title->GetRect().Intersects(axis.Title.Rect);
        }
    }
    return votes;
}

int rateColumnAroundTitles(const CTitles& titles, const CColumn& column, const IExtractedObjects& extractedObjects) {
    const CSRect titlesRect = UniteRects(titles);
    if (!titlesRect.Intersects(column.GetRect()))
        return 0;
    // The objects must be of one kind for a rating; a mixture gives 0. An empty list passes as
    // paragraphs and gets 0 there, as no lines are found.
    const CObjects objects = findObjectsAtTitles(column, titlesRect);
    int votes = 0;
    if (areAllOfType(objects, MOT_Paragraph)) {
        votes = rateLinesAroundTitles(column, objects, titlesRect, extractedObjects);
    } else if (areAllOfType(objects, MOT_Table)) {
        for (const CDocumentModelObject* const object : objects)
            votes += rateCellsAtTitles(Kst::ClassCast<const CTableDocumentModelObject>(object), titlesRect);
    } else if (areAllOfType(objects, MOT_Chart)) {
        for (const CDocumentModelObject* const object : objects)
            votes += rateChartAtTitles(
                Kst::ClassCast<const CChartDocumentModelObject>(object).GetChart(), object->GetRect(), titles);
    }
    return votes;
}

}

int RateTitlesInColumn(const CTitles& titles, const CColumn& column, const IExtractedObjects& extractedObjects) {
    if (titles.IsEmpty())
        return 0;
    // Both parts count in votes, so a strong likeness to the column's text can outweigh white and
    // rules around the titles.
    return rateColumnAroundTitles(titles, column, extractedObjects) - rateTitlesAsText(titles, column);
}

}
