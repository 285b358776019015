/*
 * Rates how well running titles of one instance hold against the reading of the other, through
 * three rating functions that are each handed to CompareRates. The first adds the look of the
 * titles to votes for the place where they stand: it goes down recursively through columns, parts,
 * areas and margins of the other instance until it reaches single text columns. The second looks
 * for neighbouring titles that lie in one text of the other instance. The third looks for texts
 * that run over the key of a table with a single key and value. A rating is zero when the instance
 * has nothing of the kind to rate.
 */
#include "Models/Comparison/RunningTitlesComparators.h"

#include "FoundLayout/FoundTableBlock.h"
#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Comparison/TitlesInColumnRating.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/Text/CjkDocumentModelInstance.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CTitles = CRunningTitles::CTitles;
using CTitlesInstance = CRunningTitlesDocumentModelInstance;
using CColumns = Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>;

// Added once for a page, however many lines of its margins lie in titles.
constexpr int VotesOfTitleInMargin = 10;

// Rates the look of a title, from -6 to 6.
int rateTitle(const CRunningTitleDocumentModelObject& title) {
    // A defined text quality moves the rating between -2 and 6 only, so such a title can lose less
    // than one judged by its general quality, which goes down to -6.
    if (title.GetTextQuality().IsDefined())
        return ToVotes(title.GetTextQuality(), 8) - 2;
    return ToVotes(title.GetQuality(), 12) - 6;
}

// A table covers a title by its rectangle alone, while a text must also contain it in its region.
// A title in a notch of a text is therefore not covered.
bool isCovered(const CRunningTitleDocumentModelObject& title, const CLeafBlocks& blocks) {
    const CSRect& rect = title.GetRect();
    return std::ranges::any_of(blocks, [&rect](const Kst::CPtr<const CFoundBlock>& block) {
        return block->GetRect().IncludesRect(rect) &&
            (block->GetType() == FBT_Table || (block->GetType() == FBT_Text && block->GetRegion()->ContainsRect(rect)));
    });
}

// Rates the titles by the mean of those that the other instance does not have in its blocks.
int rateTitles(const CTitles& titles, const CLeafBlocks& otherBlocks) {
    // Covered titles add no votes but still count in the divisor, so they draw the mean towards
    // zero.
    const int count = titles.Size();
    int votes = 0;
    for (const Kst::CPtr<CRunningTitleDocumentModelObject>& title : titles) {
        if (!isCovered(*title, otherBlocks))
            votes += rateTitle(*title);
    }
    // Half the count is added away from zero before the division, which rounds to the nearest
    // whole number on both sides: with three titles, 5 votes give (5 + 1) / 3 = 2 and -5 votes
    // give (-5 - 1) / 3 = -2.
    return count == 0 ? 0 : (votes + (votes > 0 ? count / 2 : -count / 2)) / count;
}

// Titles above and below count as one mean for each group, but those at the sides are summed one
// by one and are not checked for covering. Three uncovered titles rated 4 give 4 votes at the top
// and 12 at the left.
int rateAllTitles(const CTitlesInstance& titles, const CInstance& other) {
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    int votes = rateTitles(titles.GetTopTitles(), otherBlocks) + rateTitles(titles.GetBottomTitles(), otherBlocks);
    for (const CTitles* const sideTitles : {&titles.GetLeftTitles(), &titles.GetRightTitles()}) {
        for (const Kst::CPtr<CRunningTitleDocumentModelObject>& title : *sideTitles)
            votes += rateTitle(*title);
    }
    return votes;
}

bool intersectsAnyTitle(const CSRect& rect, const CTitles& titles) {
    return std::ranges::any_of(titles, [&rect](const Kst::CPtr<CRunningTitleDocumentModelObject>& title) {
        return rect.Intersects(title->GetRect());
    });
}

// Rates the distance of a part: high when it is narrow and far from the rest of the page.
int rateDistance(const CSRect& part, const CSRect& rest, int distance) {
    // The check for an empty part also keeps both divisions below from a zero divisor. For a part
    // of 100 by 10 pixels, a rest 800 wide and a distance of 80, the votes are 4 * 2 + 8 * 2 = 24.
    if (distance < 0 || part.IsEmpty())
        return 0;
    return 4 * Kst::rational(rest.Width(), 4 * part.Width()).Round() +
        8 * Kst::rational(distance, 4 * part.Height()).Round();
}

// Only texts and tables widen the rectangle, so a picture in the part changes neither its size nor
// its distance.
CSRect getTextRect(const CInstance& instance) {
    CSRect rect;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance)) {
        if (block->GetType() == FBT_Text || block->GetType() == FBT_Table)
            rect.UnionRect(block->GetRect());
    }
    return rect;
}

// Rates the columns without titles: when they begin, or end, on one line, this speaks for titles above, or below, the
// others.
int rateAlignment(const CTitles& titles, const CColumns& columns, bool isTop) {
    // Columns that meet no title are the free ones. Only they are compared, since a column with a
    // title already begins or ends with that title.
    Kst::CArray<const CTextColumnDocumentModelObject*> freeColumns;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        if (!intersectsAnyTitle(column->GetRect(), titles))
            freeColumns.Add(column.Ptr());
    }
    // Without a free column there is no edge to compare, and First() below needs at least one.
    if (freeColumns.IsEmpty())
        return 0;
    // Bottoms are negated so that the outermost edge is the smallest value in both directions. The
    // minimum and the comparison below then serve top and bottom alike.
    const auto getDepth = [isTop](const CTextColumnDocumentModelObject* column) {
        return isTop ? column->GetTop() : -column->GetBottom();
    };
    int edge = getDepth(freeColumns.First());
    for (const CTextColumnDocumentModelObject* const column : freeColumns)
        edge = std::min(edge, getDepth(column));
    int votes = 0;
    for (const CTextColumnDocumentModelObject* const column : freeColumns) {
        const int lineHeight = column->GetKernelHeight();
        // An interline distance of -1 stands for none known; the height of a line takes its place.
        const int lineGap = column->GetInterlineDistance() == -1 ? lineHeight : column->GetInterlineDistance();
        // A column is aligned when it begins less than one gap and one line from the edge: with
        // the edge at 100, a gap of 15 and lines of 20, a top of 134 counts and 135 does not. Each
        // aligned column brings two votes for each column that has a title, so two aligned columns
        // beside one with a title give 4. When all columns are free the factor is zero.
        if (getDepth(column) < edge + lineGap + lineHeight)
            votes += 2 * (columns.Size() - freeColumns.Size());
    }
    return votes;
}

// Declared early because the functions for columns, margins and areas call it for what they hold,
// and it calls them in turn.
int rateBesideInstance(
    const CInstancesComparisonContext& context, const CTitlesInstance& titles, const CInstance& other);

int rateBesideColumn(const CInstancesComparisonContext& context, const CTitlesInstance& titles,
    const CTextColumnDocumentModelObject& column) {
    const IExtractedObjects& extractedObjects = GetExtractedObjects(context);
    return RateTitlesInColumn(titles.GetTopTitles(), column, extractedObjects) +
        RateTitlesInColumn(titles.GetBottomTitles(), column, extractedObjects);
}

int rateBesideColumns(const CInstancesComparisonContext& context, const CTitlesInstance& titles,
    const CMultyColumnDocumentModelInstance& page) {
    // The rectangle has to take in all columns before the parts are rated, as they are measured
    // against it.
    CSRect columnsRect;
    int votes = 0;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : page.GetColumns()) {
        columnsRect.UnionRect(column->GetRect());
        votes += rateBesideColumn(context, titles, *column);
    }
    votes += rateAlignment(titles.GetTopTitles(), page.GetColumns(), true) +
        rateAlignment(titles.GetBottomTitles(), page.GetColumns(), false);
    if (const CInstance* const upperPart = page.GetUpperPart()) {
        votes += rateBesideInstance(context, titles, *upperPart);
        const CSRect rect = getTextRect(*upperPart);
        if (intersectsAnyTitle(rect, titles.GetTopTitles()))
            votes += rateDistance(rect, columnsRect, rect.Bottom - columnsRect.Top);
    }
    // The part is first rated by its own contents, like a page of its own. The distance is the
    // height between the columns and the part below them; when the two overlap it is negative and
    // brings no votes.
    if (const CInstance* const lowerPart = page.GetLowerPart()) {
        votes += rateBesideInstance(context, titles, *lowerPart);
        const CSRect rect = getTextRect(*lowerPart);
        if (intersectsAnyTitle(rect, titles.GetBottomTitles()))
            votes += rateDistance(rect, columnsRect, rect.Top - columnsRect.Bottom);
    }
    return votes;
}

// Whether the line lies in a title, when all titles have one line.
bool isInTitle(const CSRect& line, const CTitles& titles) {
    // One title with two or more lines switches the test off for its whole group. An empty group
    // passes this check, but then no title includes the line and the answer is still false.
    const bool areSingleLines = std::ranges::all_of(
        titles, [](const Kst::CPtr<CRunningTitleDocumentModelObject>& title) { return title->GetLines().Size() <= 1; });
    return areSingleLines &&
        std::ranges::any_of(titles, [&line](const Kst::CPtr<CRunningTitleDocumentModelObject>& title) {
            return title->GetRect().IncludesRect(line);
        });
}

int rateBesideMargins(const CInstancesComparisonContext& context, const CTitlesInstance& titles,
    const CMarginTextDocumentModelInstance& page) {
    CLineObjects lines;
    // Either margin may be missing, so null is skipped.
    for (const CTextColumnDocumentModelObject* const margin : {page.GetLeftColumn(), page.GetRightColumn()}) {
        if (margin != nullptr)
            lines.Append(GetTextLines(*margin));
    }
    const bool isTitleInMargin = std::ranges::any_of(lines, [&](const Kst::CPtr<CLineDocumentModelObject>& line) {
        return isInTitle(line->GetRect(), titles.GetTopTitles()) ||
            isInTitle(line->GetRect(), titles.GetBottomTitles());
    });
    return rateBesideInstance(context, titles, page.GetMainInstance()) + (isTitleInMargin ? VotesOfTitleInMargin : 0);
}

// Rates the titles beside areas that were read one by one. Those of a turned page have no common places with the
// titles.
int rateBesideAreas(const CInstancesComparisonContext& context, const CTitlesInstance& titles, const CInstance& page) {
    // Each area is rated by its contents as a page of its own, then those that touch titles are
    // measured against the areas that touch none.
    Kst::CArray<const CInstance*> areas;
    page.CollectWrappedInstances(areas);
    Kst::CArray<CSRect> upperAreas, lowerAreas;
    CSRect restRect;
    int votes = 0;
    for (const CInstance* const area : areas) {
        // An area with page objects other than those of the page has coordinates that can't be
        // compared with the titles, so it counts neither for the votes nor for the rectangles.
        if (area->GetPageObjects() != page.GetPageObjects())
            continue;
        votes += rateBesideInstance(context, titles, *area);
        const CSRect rect = UniteRects(GetLeafBlocks(*area));
        // An area can touch titles at both ends and then goes into both lists. One that touches
        // either is kept out of the rest, or it would be measured against itself.
        const bool isUpper = intersectsAnyTitle(rect, titles.GetTopTitles());
        const bool isLower = intersectsAnyTitle(rect, titles.GetBottomTitles());
        if (isUpper)
            upperAreas.Add(rect);
        if (isLower)
            lowerAreas.Add(rect);
        if (!isUpper && !isLower)
            restRect.UnionRect(rect);
    }
    // When titles touch every area that counts, nothing is left to measure a distance from, and
    // only the votes for the contents remain. The rest must be complete here, so the distances
    // can't be rated within the loop above.
    if (restRect.IsEmpty())
        return votes;
    for (const CSRect& rect : upperAreas)
        votes += rateDistance(rect, restRect, rect.Bottom - restRect.Top);
    for (const CSRect& rect : lowerAreas)
        votes += rateDistance(rect, restRect, rect.Top - restRect.Bottom);
    return votes;
}

// Picks the rating by the kind of page found in the instance. The first kind that is found decides
// and later ones are not tried, so the order of the checks matters. A kind that is not listed
// gives no votes.
int rateBesideInstance(
    const CInstancesComparisonContext& context, const CTitlesInstance& titles, const CInstance& other) {
    if (const auto* const page = FindModelInstance<CSingleColumnDocumentModelInstance>(&other))
        return rateBesideColumn(context, titles, page->GetTextColumn());
    if (const auto* const page = FindModelInstance<CMultyColumnDocumentModelInstance>(&other))
        return rateBesideColumns(context, titles, *page);
    if (const auto* const page = FindModelInstance<CCompoundPageDocumentModelInstance>(&other))
        return rateBesideAreas(context, titles, *page);
    if (const auto* const page = FindModelInstance<CCjkDocumentModelInstance>(&other))
        return rateBesideAreas(context, titles, *page);
    if (const auto* const page = FindModelInstance<CMarginTextDocumentModelInstance>(&other))
        return rateBesideMargins(context, titles, *page);
    int votes = 0;
    // The columns of a letter are rated one by one, without votes for alignment or distance.
    if (const auto* const page = FindModelInstance<CBusinessLetterDocumentModelInstance>(&other)) {
        for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : page->GetLetter().Columns)
            votes += rateBesideColumn(context, titles, *column);
    }
    return votes;
}

// Rates the titles against the other instance. Titles of that one are no text: then only what they stand around counts.
int rateRunningTitles(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const auto* const titles = FindModelInstance<CTitlesInstance>(&instance);
    if (titles == nullptr)
        return 0;
    // When both instances have titles, the place of ours is rated beside the inner instance of the
    // other one, but the covering is checked with the leaf blocks of its whole titles instance.
    // Swapping the two would rate titles beside titles.
    const auto* const otherTitles = FindModelInstance<CTitlesInstance>(&other);
    const CInstance& otherText = otherTitles != nullptr ? *otherTitles->GetInnerInstance() : other;
    const CInstance& otherPage = otherTitles != nullptr ? *otherTitles : other;
    return rateBesideInstance(context, *titles, otherText) + rateAllTitles(*titles, otherPage);
}

// A pair counts only when the region of a single text contains both titles; two texts that hold
// one title each do not merge them.
int rateMergedPair(const CRunningTitleDocumentModelObject& a, const CRunningTitleDocumentModelObject& b,
    const CLeafBlocks& otherTexts) {
    const bool isMerged = std::ranges::any_of(otherTexts, [&](const Kst::CPtr<const CFoundBlock>& text) {
        return text->GetRegion()->ContainsRect(a.GetRect()) && text->GetRegion()->ContainsRect(b.GetRect());
    });
    if (!isMerged)
        return 0;
    const int linesCountA = a.GetLines().Size();
    const int linesCountB = b.GetLines().Size();
    // Titles of one direction count by the shorter of them, as that is how many rows they can
    // share. With mixed directions the lines of the vertical title count: one horizontal line
    // beside a vertical title of three lines gives 3.
    const int linesCount = a.IsVertical() == b.IsVertical() ? std::min(linesCountA, linesCountB)
        : a.IsVertical()                                    ? linesCountA
                                                            : linesCountB;
    // The weaker title decides. Its quality has to rise above 512 before the pair brings votes,
    // and the most they can reach is two for each line counted above.
    const int quality = std::min(a.GetQuality(), b.GetQuality()).GetValue();
    return ToVotes(RisingQuality(quality, {512, 1024}), 2 * linesCount);
}

// Rates the titles that the other instance merges, over all pairs of neighbours, also around the corners of the
// page.
int rateMergedTitles(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const auto* const titles = FindModelInstance<CTitlesInstance>(&instance);
    if (titles == nullptr)
        return 0;
    // Takes the list by value, so that sorting leaves the titles of the instance in their order.
    const auto sort = [](CTitles sideTitles, bool isByTop) {
        SortRectObjectsByPosition(sideTitles, isByTop);
        return sideTitles;
    };
    const CTitles top = sort(titles->GetTopTitles(), false);
    const CTitles bottom = sort(titles->GetBottomTitles(), false);
    const CTitles left = sort(titles->GetLeftTitles(), true);
    const CTitles right = sort(titles->GetRightTitles(), true);

    // Only texts are asked for, so titles that the other instance puts into one table are not
    // rated here.
    const CLeafBlocks otherTexts = GetLeafBlocks(other, FBT_Text);
    int votes = 0;
    for (const CTitles* const sideTitles : {&top, &bottom, &left, &right}) {
        // Neighbours are paired along the sorted side, so three titles merged into one text count
        // as two pairs.
        for (int i = 1; i < sideTitles->Size(); i++)
            votes += rateMergedPair(*(*sideTitles)[i - 1], *(*sideTitles)[i], otherTexts);
    }
    // The corners rely on the sorting above: the first title at the top and the first at the left
    // meet in the upper left corner, the first at the bottom and the last at the left in the lower
    // left one.
    if (!top.IsEmpty() && !left.IsEmpty())
        votes += rateMergedPair(*top.First(), *left.First(), otherTexts);
    if (!top.IsEmpty() && !right.IsEmpty())
        votes += rateMergedPair(*top.Last(), *right.First(), otherTexts);
    if (!bottom.IsEmpty() && !left.IsEmpty())
        votes += rateMergedPair(*bottom.First(), *left.Last(), otherTexts);
    if (!bottom.IsEmpty() && !right.IsEmpty())
        votes += rateMergedPair(*bottom.Last(), *right.Last(), otherTexts);
    return votes;
}

// Answers the only table when it is a single key with its value; else null.
const CFoundTableBlock* findSingleKeyValue(const CLeafBlocks& tables) {
    // The answer is a plain pointer that does not own the table, so the instance from which the
    // list was taken has to keep the block.
    if (tables.Size() != 1)
        return nullptr;
    const auto& table = Kst::ClassCast<const CFoundTableBlock>(tables.First());
    // A cell with no split on either side spans the full width, and then the table has no key
    // apart from its value.
    const bool hasMergedCell = std::ranges::any_of(table.GetCells(), [](const Kst::CPtr<CFoundTableCell>& cell) {
        return cell->GetLeftSplitIndex() == -1 && cell->GetRightSplitIndex() == -1;
    });
    return table.GetVertSplitsCount() == 1 && table.GetHorzSplitsCount() == 0 && !hasMergedCell ? &table : nullptr;
}

// The votes are the number of text lines in the key and the value, given as soon as one text of
// this instance crosses the key.
int rateTextOverKeyValue(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const CFoundTableBlock* const table = findSingleKeyValue(GetLeafBlocks(other, FBT_Table));
    const int textHeight = GetCommonTextHeight(instance, other);
    if (table == nullptr || textHeight == -1)
        return 0;
    CSRect valueRect;
    int linesCount = 0;
    for (const Kst::CPtr<CFoundTableCell>& cell : table->GetCells()) {
        const CSRect& rect = cell->GetRect(); // of its text
        // With one vertical split, the cell that has none to its right is the value.
        if (cell->GetRightSplitIndex() == -1)
            valueRect.UnionRect(rect);
        // Rounds up, so a begun line counts in full: a height of 45 with lines of 20 gives (45 +
        // 19) / 20 = 3.
        linesCount += (rect.Height() + textHeight - 1) / textHeight;
    }
    const int tolerance = ToPixels(context, Kst::rational(3, 2));
    const CLeafBlocks texts = GetLeafBlocks(instance, FBT_Text);
    const bool isCrossed = std::ranges::any_of(texts, [&](const Kst::CPtr<const CFoundBlock>& text) {
        // The copy is shrunk so that a text which merely grazes the table, or sticks out of it by
        // a little, does not count as crossing.
        CSRect rect = text->GetRect();
        rect.DeflateRect(tolerance);
        // The text has to enter the table, reach beyond it and stay clear of the value, which
        // leaves a text that goes over the key. Texts of irregular shape are passed over, as their
        // rectangle may cover ground that is not theirs.
        return text->GetRegion()->IsRectangular() && rect.Intersects(table->GetRect()) &&
            !table->GetRect().IncludesRect(rect) && !rect.Intersects(valueRect);
    });
    return isCrossed ? linesCount : 0;
}

}

int CompareByRunningTitles(const CInstancesComparison& comparison) {
    return CompareRates<rateRunningTitles>(comparison);
}
int CompareByMergedRunningTitles(const CInstancesComparison& comparison) {
    return CompareRates<rateMergedTitles>(comparison);
}
int CompareByRTSplittedByKeyValue(const CInstancesComparison& comparison) {
    return CompareRates<rateTextOverKeyValue>(comparison);
}

}
