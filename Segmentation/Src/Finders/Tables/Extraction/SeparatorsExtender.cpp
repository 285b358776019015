/*
 * Grows a table along separators that run on beyond it. The separators that share enough length
 * with the table are gathered for one direction, a common place where several of them end gives
 * the new side, and the analyzer is handed the resulting rectangle to add a table for it. An empty
 * rectangle stands for no extension throughout. Extend alternates widening and heightening until
 * neither yields anything new, while the other public entry points take a single step.
 */
#include "Finders/Tables/Extraction/SeparatorsExtender.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <TextExtents.h>

namespace Folian::TablesExtractor {

namespace {

// Serves twice once converted to pixels: as the length a separator must share with the table, and
// as the widest spread of ends that still count as one place.
constexpr int MinOverlap = 4; // in points
// In pixels, unlike its neighbours: how far a separator may stick out over the table sideways.
constexpr int MaxShrink = 3;
constexpr int MaxColumnGap = 8; // in points
// Applied by Extend alone; the single steps hand over whatever the analyzer adds.
const CQuality MinQuality = 512;

}

CSeparatorsExtender::CSeparatorsExtender(CFoundTablesAnalyzer& analyzer)
    : analyzer(analyzer),
      sides(analyzer),
      minOverlap(ConvertPointsToPixels(MinOverlap, analyzer.GetPageObjects().GetExtractedObjects()->GetResolution())) {
}

// Tables got by widening and by heightening are kept apart, because each kind is next extended in
// the other direction. The table passed in is not itself appended.
void CSeparatorsExtender::Extend(const CFoundTable& table, CFoundTables& newTables) {
    CFoundTables wider;
    CFoundTables taller;
    // The new tables gather in a list of their own, so the quality filter cannot touch those
    // already accepted.
    const auto extendAll = [this](const CFoundTables& from, int first, bool isVertical, CFoundTables& to) {
        CFoundTables found;
        for (int i = first; i < from.Size(); i++)
            isVertical ? ExtendVertically(from[i], found) : ExtendHorizontally(from[i], found);
        // Poor tables go before they are appended; otherwise they would be extended in turn.
        RemoveTablesBelowQuality(found, MinQuality);
        to.Append(found);
    };
    const CFoundTables source = {table};
    extendAll(source, 0, false, wider);
    extendAll(source, 0, true, taller);
    int widerDone = 0;
    int tallerDone = 0;
    while (widerDone < wider.Size() || tallerDone < taller.Size()) {
        // The exchange passes on the old count as the start and marks the present size as done.
        // With one table in each list, the first call may add two to the taller ones; the second
        // then handles all three, and whatever it adds to the wider ones brings on another round.
        extendAll(wider, std::exchange(widerDone, wider.Size()), true, taller);
        extendAll(taller, std::exchange(tallerDone, taller.Size()), false, wider);
    }
    newTables.Append(wider);
    newTables.Append(taller);
}

// Horizontal separators guide the widening, since their ends show how far the table may reach left
// and right.
void CSeparatorsExtender::ExtendHorizontally(const CFoundTable& table, CFoundTables& newTables) {
    Kst::CArray<CSeparatorVariant> separators;
    CollectCrossingSeparators(table.GetRect(), false, separators);
    extend(table, false, separators, newTables);
}

void CSeparatorsExtender::ExtendVertically(const CFoundTable& table, CFoundTables& newTables) {
    Kst::CArray<CSeparatorVariant> separators;
    CollectCrossingSeparators(table.GetRect(), true, separators);
    extend(table, true, separators, newTables);
}

// White separators are not among those CollectCrossingSeparators gathers, so they guide an
// extension only when this is called.
void CSeparatorsExtender::ExtendVerticallyToWhiteSeparators(const CFoundTable& table, CFoundTables& newTables) {
    Kst::CArray<CSeparatorVariant> separators;
    collectCrossing(
        analyzer.GetPageObjects().GetExtractedObjects()->GetVertWhiteSeparators(), table.GetRect(), true, separators);
    extend(table, true, separators, newTables);
}

// Only a border that is not drawn may move. With both open, moving both is tried first, and single
// sides only if that gives no rectangle.
void CSeparatorsExtender::ExtendAlongColumns(const CFoundTable& table, CFoundTables& newTables) {
    const bool isTopOpen = !table.Structure->GetGrid().IsBorderExplicit(TCS_Top);
    const bool isBottomOpen = !table.Structure->GetGrid().IsBorderExplicit(TCS_Bottom);
    Kst::CArray<CSeparatorVariant> separators;
    if (isTopOpen || isBottomOpen)
        collectColumnSeparators(table, separators);
    if (separators.IsEmpty())
        return;
    // Tells whether a rectangle was found, whatever the analyzer then makes of it.
    const auto tryExtension = [&](bool extendTop, bool extendBottom) {
        const CSRect rect = findExtension(table.GetRect(), true, separators, extendTop, extendBottom);
        if (!rect.IsEmpty())
            analyzer.AddNearbyTable(rect, table, false, newTables);
        return !rect.IsEmpty();
    };
    if (isTopOpen && isBottomOpen && tryExtension(true, true))
        return;
    if (isTopOpen)
        tryExtension(true, false);
    if (isBottomOpen)
        tryExtension(false, true);
}

// Collects the rules that leave the table, or begin near it, at the place of one of its cuts.
void CSeparatorsExtender::collectColumnSeparators(
    const CFoundTable& table, Kst::CArray<CSeparatorVariant>& separators) const {
    const CSRect& rect = table.GetRect();
    const IExtractedObjects& objects = analyzer.GetExtractedObjects();
    const int maxGap = ConvertPointsToPixels(MaxColumnGap, objects.GetResolution());
    const CTableGridStructure& grid = table.Structure->GetGrid();
    // The rule is turned into a temporary split point of its own kind, to be compared with the
    // grid's cuts and its left and right borders. A null split or border matches nothing.
    const auto isColumnCut = [&](const CSRect& rule, unsigned kind) {
        const Kst::CPtr<CSplitPoint> cut = new CSplitPoint(true, rule, kind);
        const auto isSame = [&cut](const CTableSplitPoint* split) {
            return split != nullptr && DoSplitPointsCoincide(*cut, split->GetSplitPoint());
        };
        return std::ranges::any_of(grid.GetVertSplits(), isSame) || isSame(grid.GetLeftBorder()) ||
            isSame(grid.GetRightBorder());
    };
    const auto collect = [&](const auto& container, unsigned kind) {
        for (const auto* separator : container) {
            const CSRect& rule = separator->GetRect();
            // At most half the width, so that the shrunken rule cannot turn inside out: a rule 4
            // wide gives 2, one 10 wide gives 3.
            const int shrink = std::min(rule.Width() / 2, MaxShrink);
            // The difference is negative when rule and table overlap and is the gap between them
            // otherwise. For a table from 100 to 200, a rule from 150 to 400 gives -50, and one
            // from 210 to 400 gives 10, which must be below the limit.
            if (std::max(rule.Top, rect.Top) - std::min(rule.Bottom, rect.Bottom) < maxGap &&
                rect.Left <= rule.Left + shrink && rule.Right - shrink <= rect.Right &&
                (rule.Top < rect.Top || rule.Bottom > rect.Bottom) && analyzer.GetArea().ContainsRect(rule) &&
                isColumnCut(rule, kind))
                separators.Add(separator);
        }
    };
    // Gradient separators take no part here.
    collect(objects.GetVertBlackSeparators(), SPK_BlackSeparator);
    collect(objects.GetVertDottedSeparators(), SPK_DottedSeparator);
}

// Appends without clearing the array. Separators that end inside the rectangle are gathered too;
// findEnd passes over them later.
void CSeparatorsExtender::CollectCrossingSeparators(
    const CSRect& rect, bool areVertical, Kst::CArray<CSeparatorVariant>& separators) const {
    const IExtractedObjects& objects = *analyzer.GetPageObjects().GetExtractedObjects();
    collectCrossing(areVertical ? objects.GetVertBlackSeparators() : objects.GetHorzBlackSeparators(), rect,
        areVertical, separators);
    collectCrossing(areVertical ? objects.GetVertDottedSeparators() : objects.GetHorzDottedSeparators(), rect,
        areVertical, separators);
    collectCrossing(areVertical ? objects.GetVertGradientSeparators() : objects.GetHorzGradientSeparators(), rect,
        areVertical, separators);
}

// Extents along and across the separator stand in for the coordinates, so one test serves both
// directions.
template <class T>
void CSeparatorsExtender::collectCrossing(const CRectangularObjectsContainer<T>& container, const CSRect& rect,
    bool areVertical, Kst::CArray<CSeparatorVariant>& separators) const {
    const CShortInterval rectAlong = GetExtentAlong(rect, areVertical);
    const CShortInterval rectAcross = GetExtentAcross(rect, areVertical);
    for (const T* separator : container) {
        const CSRect& separatorRect = separator->GetRect();
        const CShortInterval along = GetExtentAlong(separatorRect, areVertical);
        const CShortInterval across = GetExtentAcross(separatorRect, areVertical);
        const int shrink = std::min(across.Length() / 2, MaxShrink);
        // With a minimum of 17 and a table from 100 to 500, a separator that starts at 480 shares
        // 20 and is taken, while one that starts at 490 shares 10 and is not.
        if (std::min(along.End, rectAlong.End) - std::max(along.Begin, rectAlong.Begin) > minOverlap &&
            rectAcross.Begin <= across.Begin + shrink && across.End - shrink <= rectAcross.End &&
            analyzer.GetArea().ContainsRect(separatorRect))
            separators.Add(separator);
    }
}

// Extends the table to both sides at once, or else to each one to which the rules lead.
void CSeparatorsExtender::extend(const CFoundTable& table, bool isVertical,
    const Kst::CArray<CSeparatorVariant>& separators, CFoundTables& newTables) {
    const CSRect extension = findExtension(table.GetRect(), isVertical, separators, true, true);
    if (!extension.IsEmpty()) {
        analyzer.AddNearbyTable(extension, table, !isVertical, newTables);
        return;
    }
    // The ends are always sought from the original rectangle, so if the two sides fail together,
    // normally at most one of them succeeds alone.
    for (const bool extendBegin : {true, false}) {
        const CSRect part = findExtension(table.GetRect(), isVertical, separators, extendBegin, !extendBegin);
        if (!part.IsEmpty())
            analyzer.AddNearbyTable(part, table, !isVertical, newTables);
    }
}

// Moves the requested sides to the ends found, and settles each before the next one is moved.
CSRect CSeparatorsExtender::findExtension(const CSRect& rect, bool isVertical,
    const Kst::CArray<CSeparatorVariant>& separators, bool extendBegin, bool extendEnd) const {
    CSRect result = rect;
    for (const bool isBegin : {true, false}) {
        if (!(isBegin ? extendBegin : extendEnd))
            continue;
        const TTableCellSide side = isVertical ? (isBegin ? TCS_Top : TCS_Bottom) : (isBegin ? TCS_Left : TCS_Right);
        const int end = findEnd(rect, separators, side);
        // One requested side without an end voids the whole extension, which is what lets the
        // callers try the sides singly.
        if (end == -1)
            return CSRect();
        GetRectSideForChange(result, side) = static_cast<short>(end);
        sides.Settle(result, side);
    }
    // The two remaining sides come last, because they have grown longer and must be settled over
    // the full new length.
    sides.Settle(result, isVertical ? TCS_Left : TCS_Top);
    sides.Settle(result, isVertical ? TCS_Right : TCS_Bottom);
    return result;
}

// Finds where most rules end beyond the side, and of equally good places the outermost one; -1 when too few reach
// beyond it.
int CSeparatorsExtender::findEnd(
    const CSRect& rect, const Kst::CArray<CSeparatorVariant>& separators, TTableCellSide side) const {
    const bool isBegin = side == TCS_Left || side == TCS_Top;
    const int border = GetRectSide(rect, side);
    // An end this close to the side counts as stopping at the table, not as running beyond it.
    const int minDistance = 2 * sides.GetMargin();
    Kst::CArray<int> ends;
    for (const CSeparatorVariant& separator : separators) {
        const int end = GetRectSide(separator.GetRect(), side);
        if (isBegin ? end < border - minDistance : end > border + minDistance)
            ends.Add(end);
    }
    // A lone rule is enough only for the top or bottom under secondary thresholds. Two ends far
    // apart still give -1 there.
    const bool isOneEnough = analyzer.GetModes().SecondaryThresholds && (side == TCS_Top || side == TCS_Bottom);
    if (isOneEnough && ends.Size() == 1)
        return ends.First();
    if (ends.Size() < 2)
        return -1;
    // The window below needs the ends in ascending order.
    ends.QuickSort(std::less<>());

    int bestFirst = 0;
    int bestSize = 0;
    // Slides a window over the ends, never wider than minOverlap, and keeps the fullest. On a tie
    // the left and top keep the first window and the right and bottom take the last, which is the
    // outermost in both cases.
    for (int first = 0, last = 0; last < ends.Size(); last++) {
        while (ends[last] - ends[first] > minOverlap)
            first++;
        const int size = last - first + 1;
        if (isBegin ? size > bestSize : size >= bestSize) {
            bestFirst = first;
            bestSize = size;
        }
    }
    // Takes the middle end of the window, and the outer of the two middle ones for an even count.
    // Window indices 1 to 4 give (2 + 4 - 1) / 2 = 2 for the left or top, and (2 + 4 - 1 + 1) / 2
    // = 3 for the right or bottom.
    return bestSize < 2 ? -1 : ends[(2 * bestFirst + bestSize - 1 + (isBegin ? 0 : 1)) / 2];
}

// A table that sticks out of the area is dropped, not clipped.
void KeepTablesInArea(const Image::IRegion& area, CFoundTables& tables) {
    RemoveIf(tables, [&area](const CFoundTable& table) { return !area.ContainsRect(table.GetRect()); });
}

}
