/*
 * Searches for larger tables by moving the sides of found ones to candidate places and having each
 * new rectangle analysed. Grow, Widen and ExtendVertically choose the directions, widenTable and
 * extendTable collect the candidates, and moveSide and extendTo try them through addGrown. Tables
 * grown in one direction are fed back to grow in the other by growInTurns. The analyzer is shared
 * state: its record of analysed rectangles stops repeated work, and its count of created tables
 * first shortens the search and then ends it. Results are appended to the caller's list, without
 * the tables that were passed in.
 */
#include "Finders/Tables/Extraction/TableGrower.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <utility>

namespace Folian::TablesExtractor {

namespace {

// Tables that were analysed before the search gets short, and before it ends.
constexpr int MaxUsualCount = 64;
constexpr int MaxCount = 256;
// Applied between the steps, so that a bad table is not grown any further.
const CQuality MinQuality = 512;
constexpr int AnalysedDistance = 5; // in points

}

CTableGrower::CTableGrower(
    CFoundTablesAnalyzer& analyzer, const COverlapsResolver& resolver, const CTableMargins& margins)
    : analyzer(analyzer),
      resolver(resolver),
      margins(margins),
      sides(analyzer),
      extender(analyzer),
      resolution(analyzer.GetExtractedObjects().GetResolution()),
      areaRect(analyzer.GetArea().GetBoundingRect()) {
}

// Once this is true, widenTable and extendTable return at once, while loops that are already
// running go on.
bool CTableGrower::isFull() const {
    return analyzer.GetCreatedCount() >= MaxCount;
}

// Once this is true, no new round of turns begins, and a list of candidates is left after its
// first success.
bool CTableGrower::isBusy() const {
    return analyzer.GetCreatedCount() >= MaxUsualCount;
}

// Grows tables in two directions by turns: what the last round found in one direction grows in the other one.
template <class TFirst, class TSecond>
void CTableGrower::growInTurns(
    CFoundTables& first, CFoundTables& second, const TFirst& growFirst, const TSecond& growSecond) {
    // Grown tables gather in a list of their own, and reach `to` after the weak ones are gone.
    const auto growAll = [](const CFoundTables& from, int begin, const auto& grow, CFoundTables& to) {
        CFoundTables found;
        for (int i = begin; i < from.Size(); i++)
            grow(from[i], found);
        RemoveTablesBelowQuality(found, MinQuality);
        to.Append(found);
    };
    int firstDone = 0;
    int secondDone = 0;
    while ((firstDone < first.Size() || secondDone < second.Size()) && !isBusy()) {
        // std::exchange hands over the old count and marks the present tables as done before new
        // ones arrive. If `first` holds 2 tables and the second call adds 1 to it, the next round
        // begins at index 2 and grows just that one.
        growAll(first, std::exchange(firstDone, first.Size()), growFirst, second);
        growAll(second, std::exchange(secondDone, second.Size()), growSecond, first);
    }
}

// Starts with both directions from the same table, then crosses them: wider tables get taller and
// taller ones wider. The text height of 0 has no effect with the usual thresholds, where addGrown
// does not look at the margins.
void CTableGrower::Grow(const CFoundTable& table, CFoundTables& newTables) {
    CFoundTables wider;
    widenTable(table, 0, wider);
    RemoveTablesBelowQuality(wider, MinQuality);
    CFoundTables taller;
    extendTable(table, {}, taller);
    RemoveTablesBelowQuality(taller, MinQuality);
    growInTurns(
        wider, taller, [this](const CFoundTable& found, CFoundTables& to) { extendTable(found, {}, to); },
        [this](const CFoundTable& found, CFoundTables& to) { widenTable(found, 0, to); });
    newTables.Append(wider);
    newTables.Append(taller);
}

// Extends the tables along their separators first, then widens both the given and the extended
// ones. When the analyzer is full, the extended ones are still handed on.
void CTableGrower::Widen(const CFoundTables& tables, CFoundTables& newTables) {
    CFoundTables extended;
    for (const CFoundTable& table : tables)
        extender.ExtendHorizontally(table, extended);
    KeepTablesInArea(analyzer.GetArea(), extended);
    RemoveTablesBelowQuality(extended, MinQuality);

    CFoundTables wider;
    if (!isFull()) {
        const CFoundTables* const lists[] = {&tables, &extended};
        for (const CFoundTables* list : lists) {
            if (list->IsEmpty())
                continue;
            // Taken for each list by itself, and later used to judge what lies in the margins of
            // its tables.
            const int textHeight = CalculateMedianTextHeight(*list, resolution);
            for (const CFoundTable& table : *list)
                widenTable(table, textHeight, wider);
        }
        RemoveTablesBelowQuality(wider, MinQuality);
    }
    newTables.Append(extended);
    newTables.Append(wider);
}

// Extends along separators and columns, then by candidates above and below, and at last widens
// what came out. The given tables are not widened here.
void CTableGrower::ExtendVertically(const CFoundTables& tables, CFoundTables& newTables) {
    CFoundTables extended;
    for (const CFoundTable& table : tables)
        extender.ExtendVertically(table, extended);
    for (const CFoundTable& table : tables)
        extender.ExtendAlongColumns(table, extended);
    KeepTablesInArea(analyzer.GetArea(), extended);
    RemoveTablesBelowQuality(extended, MinQuality);

    CFoundTables taller;
    if (!isFull()) {
        CFoundTables all = tables;
        all.Append(extended);
        // Passing all tables as the others drops candidates that lie within the height of a known
        // table, including the one being extended.
        for (const CFoundTable& table : all)
            extendTable(table, all, taller);
        RemoveTablesBelowQuality(taller, MinQuality);
        // The wider tables need their own list, as Widen reads `*list` by reference while it
        // appends to its result.
        for (CFoundTables* list : {&extended, &taller}) {
            CFoundTables wider;
            Widen(*list, wider);
            list->Append(wider);
        }
    }
    newTables.Append(extended);
    newTables.Append(taller);
}

// Tries one rectangle, unless one close to it was tried before. False means that nothing new came
// of it, which lets widenTable fall back to moving a single side.
bool CTableGrower::addGrown(
    const CSRect& rect, const CFoundTable& table, int textHeight, bool checkSides, CFoundTables& newTables) {
    // At 144 dots per inch 5 points are 10 pixels, and the distance is 6.
    const int distance = ConvertPointsToPixels(AnalysedDistance, resolution) / 2 + 1;
    if (analyzer.IsAnalysed(rect, distance, distance))
        return false;
    // Recorded before the sides settle and whatever comes of it, so that a rectangle that fails is
    // not tried again from another table.
    analyzer.AddAnalysedRect(rect);
    CSRect settled = rect;
    // The sides settle one after the other on the same rectangle, so the later ones see where the
    // earlier ones went.
    for (const TTableCellSide side : {TCS_Top, TCS_Bottom, TCS_Left, TCS_Right})
        sides.Settle(settled, side);
    if (settled.IsEmpty() || (checkSides && isSecondary() && !margins.AreFree(settled, textHeight)))
        return false;
    return analyzer.TryTable(settled, table.Kind, newTables);
}

// With the secondary thresholds it makes one attempt on both sides and then turns to one side.
// With the usual ones it moves both sides by themselves and then in turns.
void CTableGrower::widenTable(const CFoundTable& table, int textHeight, CFoundTables& newTables) {
    const CTableStructure& structure = *table.Structure;
    // With the usual thresholds, a table of more than 5 rows drawn with explicit separators is
    // taken to have its full width.
    if (isFull() || (!isSecondary() && structure.IsExplicitSeparatorsTable() && structure.GetRowsCount() > 5))
        return;
    CEdgeCandidates leftSides;
    FindSideCandidates(analyzer, sides, structure, true, leftSides);
    CEdgeCandidates rightSides;
    FindSideCandidates(analyzer, sides, structure, false, rightSides);
    if (isSecondary()) {
        if (!leftSides.IsEmpty() && !rightSides.IsEmpty()) {
            CSRect rect = table.GetRect();
            rect.Left = static_cast<short>(leftSides.First().Position);
            rect.Right = static_cast<short>(rightSides.First().Position);
            if (addGrown(rect, table, textHeight, true, newTables))
                return;
        }
        // Reached if a side has no candidates or the joint attempt gave no table. The right side
        // gets its turn only when there is nothing on the left.
        if (!leftSides.IsEmpty())
            moveSide(table, leftSides, TCS_Left, textHeight, newTables);
        else
            moveSide(table, rightSides, TCS_Right, textHeight, newTables);
        return;
    }

    CFoundTables left;
    moveSide(table, leftSides, TCS_Left, textHeight, left);
    resolver.Resolve(left);
    CFoundTables right;
    moveSide(table, rightSides, TCS_Right, textHeight, right);
    resolver.Resolve(right);
    // The candidates of the first table serve for the grown ones too: they are positions on the
    // page, and moving one side leaves the other where it was.
    growInTurns(
        left, right,
        [&](const CFoundTable& found, CFoundTables& to) { moveSide(found, rightSides, TCS_Right, textHeight, to); },
        [&](const CFoundTable& found, CFoundTables& to) { moveSide(found, leftSides, TCS_Left, textHeight, to); });
    newTables.Append(left);
    newTables.Append(right);
}

// Tries the candidates one by one, each from the original rectangle and not from the last success.
void CTableGrower::moveSide(const CFoundTable& table, const CEdgeCandidates& candidates, TTableCellSide side,
    int textHeight, CFoundTables& newTables) {
    const int oldCount = newTables.Size();
    for (const CEdgeCandidate& candidate : candidates) {
        CSRect rect = table.GetRect();
        GetRectSideForChange(rect, side) = static_cast<short>(candidate.Position);
        // A candidate beyond the opposite side would turn the rectangle inside out.
        if (!rect.IsEmpty())
            addGrown(rect, table, textHeight, true, newTables);
        if (newTables.Size() > oldCount && isBusy())
            break;
    }
}

// Moves the top and the bottom by themselves, resolves overlaps among the results, and then grows
// the higher tables downward and the lower ones upward.
void CTableGrower::extendTable(const CFoundTable& table, const CFoundTables& others, CFoundTables& newTables) {
    const CTableStructure& structure = *table.Structure;
    // A framed grid of explicit separators without merged cells, with at least 4 columns and 4
    // rows, is taken as finished.
    const bool isComplete = structure.IsExplicitSeparatorsTable() && !structure.HasMergedCells() &&
        IsTableFramedBySplitPointKinds(structure, ExplicitKinds) && structure.GetColumnsCount() > 3 &&
        structure.GetRowsCount() > 3;
    if (isFull() || isComplete)
        return;
    CEdgeCandidates tops;
    FindVerticalCandidates(analyzer, sides, structure, true, tops);
    removeInsideTables(others, tops);
    CEdgeCandidates bottoms;
    FindVerticalCandidates(analyzer, sides, structure, false, bottoms);
    removeInsideTables(others, bottoms);

    CFoundTables higher;
    extendTo(table, tops, true, higher);
    resolver.Resolve(higher);
    CFoundTables lower;
    extendTo(table, bottoms, false, lower);
    resolver.Resolve(lower);
    growInTurns(
        higher, lower, [&](const CFoundTable& found, CFoundTables& to) { extendTo(found, bottoms, false, to); },
        [&](const CFoundTable& found, CFoundTables& to) { extendTo(found, tops, true, to); });
    newTables.Append(higher);
    newTables.Append(lower);
}

// Works on the band that is added to the table. For a table from 200 to 500 and an upward
// candidate at 150, the band is 150 to 200 and the new rectangle 150 to 500.
void CTableGrower::extendTo(
    const CFoundTable& table, const CEdgeCandidates& candidates, bool isUpward, CFoundTables& newTables) {
    const int oldCount = newTables.Size();
    for (const CEdgeCandidate& candidate : candidates) {
        const auto position = static_cast<short>(candidate.Position);
        CSRect rect = table.GetRect();
        CSRect band = rect;
        band.Top = isUpward ? position : rect.Bottom;
        band.Bottom = isUpward ? rect.Top : position;
        (isUpward ? rect.Top : rect.Bottom) = position;
        if (isSecondary()) {
            // The whole table takes the width of the band, so that a wide row above or below is
            // not cut. The band starts at the table's own width and can but grow.
            widenToWords(band);
            rect.Left = band.Left;
            rect.Right = band.Right;
        }
        if (!rect.IsEmpty())
            addGrown(rect, table, 0, false, newTables);
        if (newTables.Size() > oldCount && isBusy())
            break;
    }
}

void CTableGrower::removeInsideTables(const CFoundTables& tables, CEdgeCandidates& candidates) const {
    // Candidates close to the edge of a table survive. At 144 dots per inch the margin is 3, so a
    // table from 200 to 500 removes the positions 204 to 496 and keeps 203 and 497.
    const int margin = ConvertPointsToPixels(1, resolution) + 1;
    RemoveIf(candidates, [&](const CEdgeCandidate& candidate) {
        return std::ranges::any_of(tables, [&](const CFoundTable& table) {
            return table.GetRect().Top + margin < candidate.Position &&
                candidate.Position < table.GetRect().Bottom - margin;
        });
    });
}

// Widens the band until no word sticks out of it.
void CTableGrower::widenToWords(CSRect& band) const {
    const CSRect oldBand = band;
    for (const bool isLeft : {true, false}) {
        // The right strip begins where the left pass may already have pushed the band, while top
        // and bottom stay those of the old band.
        const CSRect strip = isLeft ? CSRect(areaRect.Left, oldBand.Top, oldBand.Left, oldBand.Bottom)
                                    : CSRect(band.Right, oldBand.Top, areaRect.Right, oldBand.Bottom);
        auto words = analyzer.GetExtractedObjects().GetWordFragments().FindInRect(strip);
        // A word that joins can bring the band to the next one. A band from 100 to 300 takes a
        // word at 80 to 110, and now also meets one at 60 to 85 that it missed before. Each change
        // widens the band within the area, so the loop ends.
        for (bool isChanged = true; isChanged;) {
            isChanged = false;
            for (const CWordFragment* word : words) {
                const CSRect& rect = word->GetRect();
                // Words must fit between top and bottom, so the union changes the width and not
                // the height.
                if (rect.Top >= band.Top && rect.Bottom <= band.Bottom && OverlapHorizontally(rect, band) &&
                    (rect.Left < band.Left || rect.Right > band.Right) && areaRect.IncludesRect(rect)) {
                    band.UnionRect(rect);
                    isChanged = true;
                }
            }
        }
    }
}

}
