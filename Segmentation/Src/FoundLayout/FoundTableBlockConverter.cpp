/*
 * Carries a found table from one page image to another that may be turned or mirrored against it.
 * The constructor reduces rotation and mirroring to a transposition followed by two flips, and the
 * other steps rely on that order. Convert first makes the borders and inner splits and checks that
 * they still stand in order inside the target rectangle. Only then does it build the new table and
 * convert the cells, whose split indices are renumbered to match the flipped splits. When splits
 * or cells do not fit, the answer is left to the callback.
 */
#include "FoundLayout/FoundTableBlockConverter.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

// The values index the arrays of four borders or sides, so their order must match those arrays and
// the loop in isNewlyCrossed.
enum TSide { S_Left, S_Top, S_Right, S_Bottom };

// How the split at a side of a cell lies to the content of the cell.
enum TSplitPlace { SP_Missing, SP_Outside, SP_Inside };

// Index and place move together in turnSides. A flip then renumbers the index, while the place
// stays true of the same split.
struct CCellSide {
    int SplitIndex;
    TSplitPlace SplitPlace;
};

const CSplitPoint* getSplitAtSide(const CFoundTableBlock& table, int side, int splitIndex) {
    const bool isVertical = side == S_Left || side == S_Right;
    if (splitIndex != -1)
        return isVertical ? table.GetVertSplit(splitIndex) : table.GetHorzSplit(splitIndex);
    const CSplitPoint* const borders[] = {
        table.GetLeftBorder(), table.GetTopBorder(), table.GetRightBorder(), table.GetBottomBorder()};
    return borders[side];
}

// Whether the split runs through the rectangle at this distance from its edges, or further inside.
bool isInside(const CSplitPoint& split, const CSRect& rect, int distance) {
    const CShortInterval extent = CSplitPoint::GetExtentAcross(split.IsVertical(), rect);
    // With an extent from 10 to 50 and a distance of 3, positions 13 to 46 count as inside, since
    // End is exclusive.
    return extent.Begin <= split.GetPosition() - distance && split.GetPosition() + distance < extent.End;
}

CCellSide getCellSide(
    const CFoundTableBlock& table, const CFoundTableCell& cell, int side, int splitIndex, int distance) {
    const CSplitPoint* const split = getSplitAtSide(table, side, splitIndex);
    if (split == nullptr)
        return {splitIndex, SP_Missing};
    return {splitIndex, isInside(*split, cell.GetRect(), distance) ? SP_Inside : SP_Outside};
}

// Whether a side that had no split in the cell has one now.
bool isNewlyCrossed(const CFoundTableBlock& table, const CSRect& cellRect, const CCellSide (&sides)[4], int distance) {
    for (int side = S_Left; side <= S_Bottom; side++) {
        const CSplitPoint* const split = getSplitAtSide(table, side, sides[side].SplitIndex);
        if (split == nullptr || sides[side].SplitPlace == SP_Inside || !isInside(*split, cellRect, distance))
            continue;
        // A missing border converts to null and turns along with its side, so a split found here
        // must have had a counterpart in the old table.
        Kst::Check(sides[side].SplitPlace != SP_Missing);
        return true;
    }
    return false;
}

// A border may stand at the very edge of its table or a little outside. A flip would take it further out, where it would
// pass for a border that the table has lost.
void keepBordersAtTable(const CSRect& tableRect, Kst::CPtr<CSplitPoint> (&borders)[4]) {
    for (const Kst::CPtr<CSplitPoint>& border : borders) {
        if (border == nullptr)
            continue;
        const CShortInterval extent = CSplitPoint::GetExtentAcross(border->IsVertical(), tableRect);
        // End itself is allowed: for a table from 100 to 400, a border at 403 moves to 400 and one
        // at 98 to 100.
        border->SetPosition(std::clamp<int>(border->GetPosition(), extent.Begin, extent.End));
    }
}

bool areSplitsBetweenBorders(int low, int high, const CSplitPoint* lowBorder, const CSplitPoint* highBorder,
    const CFoundTableBlock::CSplits& splits) {
    const int begin = lowBorder != nullptr ? lowBorder->GetPosition() : low;
    const int end = highBorder != nullptr ? highBorder->GetPosition() : high;
    if (low > high || begin < low || end > high)
        return false;
    // Positions must grow strictly from border to border. Between 0 and 100, splits at 30 and 60
    // pass, while 30 and 30, or a first split at 0, fail.
    int previous = begin;
    for (const Kst::CPtr<CSplitPoint>& split : splits) {
        if (split->GetPosition() <= previous || split->GetPosition() >= end)
            return false;
        previous = split->GetPosition();
    }
    return true;
}

}

// The flips apply after the transposition, so they are meant in terms of the target page.
// Mirroring toggles the left-right flip: a clockwise turn is a transposition with that flip, and
// with mirroring only the transposition is left.
CFoundTableBlockConverter::CFoundTableBlockConverter(
    const Scrivo::IPageObjects* modelPage, const Scrivo::IPageObjects* targetPage, unsigned rotation, bool isMirrored)
    : modelPage(modelPage),
      targetPage(targetPage),
      isTransposed(rotation == Scrivo::RT_Clockwise || rotation == Scrivo::RT_Counterclockwise),
      isTopBottomFlipped(rotation == Scrivo::RT_Counterclockwise || rotation == Scrivo::RT_UpsideDown),
      isLeftRightFlipped((rotation == Scrivo::RT_Clockwise || rotation == Scrivo::RT_UpsideDown) != isMirrored) {
}

bool CFoundTableBlockConverter::Convert(const CFoundTableBlock& table, const CSRect& rect,
    CFoundContainerBlock& container, CFoundLayoutConverterCallback& callback) const {
    if (!callback.CanConvertTable(table))
        return false;

    Kst::CPtr<CSplitPoint> borders[] = {convertSplitPoint(table.GetLeftBorder()),
        convertSplitPoint(table.GetTopBorder()), convertSplitPoint(table.GetRightBorder()),
        convertSplitPoint(table.GetBottomBorder())};
    // Each border has its new geometry by now but sits in the slot of its old side until this
    // call.
    turnSides(borders);
    keepBordersAtTable(ConvertRectBetweenPages(table.GetRect(), modelPage, targetPage), borders);
    const CFoundTableBlock::CSplits horzSplits = convertSplits(table, false);
    const CFoundTableBlock::CSplits vertSplits = convertSplits(table, true);
    if (!areSplitsBetweenBorders(rect.Top, rect.Bottom, borders[S_Top].Ptr(), borders[S_Bottom].Ptr(), horzSplits) ||
        !areSplitsBetweenBorders(rect.Left, rect.Right, borders[S_Left].Ptr(), borders[S_Right].Ptr(), vertSplits))
        return callback.CanSkipBlock(table);

    const Kst::CPtr<CFoundTableBlock> result = new CFoundTableBlock(rect);
    container.AddBlock(result.Ptr());
    result->SetLeftBorder(borders[S_Left].Ptr());
    result->SetTopBorder(borders[S_Top].Ptr());
    result->SetRightBorder(borders[S_Right].Ptr());
    result->SetBottomBorder(borders[S_Bottom].Ptr());
    result->SetHorzSplits(horzSplits);
    result->SetVertSplits(vertSplits);
    result->IsAnalysisDeferred = table.IsAnalysisDeferred && !IsAslant; // its rows were level on the other page only
    const bool areCellsConverted = convertCells(table, *result);
    result->BuildCellIndex();
    if (!areCellsConverted)
        return callback.CanSkipBlock(table);
    for (const Kst::CPtr<const Image::IRegion>& region : table.GetHandwritingRegions())
        result->AddHandwritingRegion(ConvertRegionBetweenPages(*region, modelPage, targetPage).Ptr());
    return true;
}

// Puts what belongs to each side of a table or cell to the side that it becomes.
template <class T> void CFoundTableBlockConverter::turnSides(T (&sides)[4]) const {
    // The transposition must come first, since the flips speak of the new sides. For an unmirrored
    // clockwise turn the old left ends up at the top, the old top at the right, the old right at
    // the bottom and the old bottom at the left.
    if (isTransposed) {
        std::swap(sides[S_Left], sides[S_Top]);
        std::swap(sides[S_Right], sides[S_Bottom]);
    }
    if (isTopBottomFlipped)
        std::swap(sides[S_Top], sides[S_Bottom]);
    if (isLeftRightFlipped)
        std::swap(sides[S_Left], sides[S_Right]);
}

// Answers the inner splits that become vertical, or horizontal, in their new order.
CFoundTableBlock::CSplits CFoundTableBlockConverter::convertSplits(
    const CFoundTableBlock& table, bool areVertical) const {
    const bool wereVertical = areVertical != isTransposed;
    CFoundTableBlock::CSplits splits;
    for (int i = 0; i < (wereVertical ? table.GetVertSplitsCount() : table.GetHorzSplitsCount()); i++)
        splits.Add(convertSplitPoint(wereVertical ? table.GetVertSplit(i) : table.GetHorzSplit(i)));
    // A flip makes the positions run downwards, and reversing restores the growing order that
    // areSplitsBetweenBorders and the cell indices need.
    if (areVertical ? isLeftRightFlipped : isTopBottomFlipped)
        std::reverse(splits.begin(), splits.end());
    return splits;
}

Kst::CPtr<CSplitPoint> CFoundTableBlockConverter::convertSplitPoint(const CSplitPoint* split) const {
    if (split == nullptr)
        return nullptr;
    Kst::CArray<CSplitPointPart> parts;
    for (const CSplitPointPart& part : split->GetParts())
        parts.Add({convertPartRect(part.Rect), part.Kind});
    const Kst::CPtr<CSplitPoint> result = new CSplitPoint(split->IsVertical() != isTransposed, parts);
    result->SetQuality(split->GetQuality());
    result->SetPosition(convertPosition(*split, *result));
    return result;
}

// Answers the position of the converted split, as far into its width as before.
int CFoundTableBlockConverter::convertPosition(const CSplitPoint& split, const CSplitPoint& result) const {
    const CShortInterval from = CSplitPoint::GetExtentAcross(split.IsVertical(), split.GetRect());
    const CShortInterval to = CSplitPoint::GetExtentAcross(result.IsVertical(), result.GetRect());
    // Without a width there is no proportion to keep. A line at the old position is converted
    // instead, as long as the first part if there is one.
    if (from.IsEmpty()) {
        CSRect line = split.GetParts().IsEmpty() ? CSRect() : split.GetParts().First().Rect;
        (split.IsVertical() ? line.Left : line.Top) = static_cast<short>(split.GetPosition());
        (split.IsVertical() ? line.Right : line.Bottom) = static_cast<short>(split.GetPosition());
        return CSplitPoint::GetExtentAcross(result.IsVertical(), convertPartRect(line)).Begin;
    }
    // From an extent of 100 to 104 into one of 200 to 208, position 101 has the offset 2 and
    // becomes 202, or 205 when flipped. The 1 is taken off because End is exclusive.
    const int offset = (to.Length() * Kst::rational(split.GetPosition() - from.Begin, from.Length())).Floor();
    const bool isFlipped = result.IsVertical() ? isLeftRightFlipped : isTopBottomFlipped;
    return isFlipped ? to.End - offset - 1 : to.Begin + offset;
}

// Converts a part of a split. One without width or height has no pixels of its own, so it becomes the middle of those
// at both sides.
CSRect CFoundTableBlockConverter::convertPartRect(const CSRect& rect) const {
    const bool hasNoWidth = rect.Left == rect.Right;
    const bool hasNoHeight = rect.Top == rect.Bottom;
    // The flags serve as the amounts to inflate by: a vertical line at 50 becomes 49 to 51, and at
    // double scale 98 to 102, whose middle is 100.
    const CSRect surroundings = InflatedRect(rect, hasNoWidth, hasNoHeight);
    CSRect result = ConvertRectBetweenPages(surroundings, modelPage, targetPage);
    if (isTransposed ? hasNoHeight : hasNoWidth)
        result.Left = result.Right = static_cast<short>((result.Left + result.Right) / 2);
    if (isTransposed ? hasNoWidth : hasNoHeight)
        result.Top = result.Bottom = static_cast<short>((result.Top + result.Bottom) / 2);
    return result;
}

// Converts the cells. False when a split runs through a cell that it did not touch before.
bool CFoundTableBlockConverter::convertCells(const CFoundTableBlock& table, CFoundTableBlock& result) const {
    // The tolerance is one point, 1/72 inch, which is about 4 pixels at 300 dpi.
    const int point = ConvertPointsToPixels(1, modelPage->GetExtractedObjects()->GetResolution());
    const auto reverseIndex = [](CCellSide& side, int splitsCount) {
        // With 3 splits, index 0 becomes 2 and 1 stays. The border's -1 stays too, as turnSides
        // has already moved it to the other side.
        if (side.SplitIndex != -1)
            side.SplitIndex = splitsCount - 1 - side.SplitIndex;
    };
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        CCellSide sides[] = {getCellSide(table, *cell, S_Left, cell->GetLeftSplitIndex(), point),
            getCellSide(table, *cell, S_Top, cell->GetTopSplitIndex(), point),
            getCellSide(table, *cell, S_Right, cell->GetRightSplitIndex(), point),
            getCellSide(table, *cell, S_Bottom, cell->GetBottomSplitIndex(), point)};
        turnSides(sides);
        if (isTopBottomFlipped) {
            // The counts come from the result, so its splits must be set before the cells are
            // converted.
            reverseIndex(sides[S_Top], result.GetHorzSplitsCount());
            reverseIndex(sides[S_Bottom], result.GetHorzSplitsCount());
        }
        if (isLeftRightFlipped) {
            reverseIndex(sides[S_Left], result.GetVertSplitsCount());
            reverseIndex(sides[S_Right], result.GetVertSplitsCount());
        }

        const Kst::CPtr<Image::IRegion> region = CreateRegion(cell->GetRect());
        const CSRect rect(ConvertRegionBetweenPages(*region, modelPage, targetPage)->GetBoundingRect());
        // The extra pixel keeps rounding from turning a near miss into a crossing. On an aslant
        // page the bounding rectangle can outgrow the content, and an empty rectangle has nothing
        // to cross, so neither is tested.
        if (!IsAslant && !rect.IsEmpty() && isNewlyCrossed(result, rect, sides, point + 1))
            return false;
        result.AddCell(new CFoundTableCell(rect, sides[S_Left].SplitIndex, sides[S_Top].SplitIndex,
            sides[S_Right].SplitIndex, sides[S_Bottom].SplitIndex));
    }
    return true;
}

}
