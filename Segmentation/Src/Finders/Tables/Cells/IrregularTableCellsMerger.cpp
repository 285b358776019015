/*
 * Joins cells whose common border is hardly drawn, once to the right and once downwards, in the
 * order set by MergeDownFirst. A merge needs a crossable border between the two cells and outer
 * borders that continue alike along both. Whether a border is crossable depends on how much of it
 * is drawn beside the cell, measured in text heights.
 */
#include "Finders/Tables/Cells/IrregularTableCellsMerger.h"

#include <algorithm>
#include <IntervalTools.h>
#include <LineFragment.h>

namespace Folian {

namespace {

// Models that already make the cells of the body as they are to stay.
constexpr unsigned ModelsWithRegularBody =
    1u << TSM_SingleLineModel | 1u << TSM_DigitBodyModel | 1u << TSM_AccountingNumbersColumnsModel | 1u << TSM_SPLERGE;

// One of so many parts of a side may be drawn, by the length of the side in text heights.
constexpr int MinSidePartsCount = 2;
constexpr int MaxSidePartsCount = 6;

bool isWithin(const CSRect& rect, const CSRect& body, bool areRows) {
    return areRows ? body.Top <= rect.Top && rect.Bottom <= body.Bottom
                   : body.Left <= rect.Left && rect.Right <= body.Right;
}

}

void CIrregularTableCellsMerger::doMerge() {
    const auto mergeTo = [this](TTableCellSide side) {
        MergeWithNeighbours(side, [this, side](const CTableCell& cell, const CTableCell& neighbour) {
            return canMerge(cell, neighbour, side);
        });
    };
    // The order matters, because the second direction works on the cells that the first has
    // already joined.
    mergeTo(MergeDownFirst ? TCS_Bottom : TCS_Right);
    mergeTo(MergeDownFirst ? TCS_Right : TCS_Bottom);
}

bool CIrregularTableCellsMerger::canMerge(
    const CTableCell& cell, const CTableCell& neighbour, TTableCellSide side) const {
    if (!isCrossingAllowed(cell, side))
        return false;
    const bool isDown = side == TCS_Bottom;
    // The model number picks a bit of the mask. For these models a merge down is refused if either
    // cell lies within the rows of the body, and a merge to the right if either lies within its
    // columns.
    if ((ModelsWithRegularBody >> GetStructure().GetModel() & 1) != 0) {
        const CSRect& body = GetStructure().GetBodyRect();
        if (isWithin(cell.GetRect(), body, isDown) || isWithin(neighbour.GetRect(), body, isDown))
            return false;
    }
    // The borders that go on from one to the other must be of the same nature.
    const auto goesOn = [&](TTableCellSide border) {
        // Two cells with a drawn left side may be joined downwards, but not one with and one
        // without it, as the result would have a side drawn halfway.
        return isCrossingAllowed(cell, border) == isCrossingAllowed(neighbour, border);
    };
    return isDown ? goesOn(TCS_Left) && goesOn(TCS_Right) : goesOn(TCS_Top) && goesOn(TCS_Bottom);
}

bool CIrregularTableCellsMerger::isCrossingAllowed(const CTableCell& cell, TTableCellSide side) const {
    const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(cell, side);
    if (border == nullptr)
        return true;
    const CSplitPoint& splitPoint = border->GetSplitPoint();
    if ((splitPoint.GetPartKinds() & ExplicitKindsWithThinObjects) == 0)
        return true;
    // Next to a border with drawn parts, a single inverted line in the cell is enough to keep it.
    if (std::ranges::any_of(cell.GetLines(), [](const CLineFragment* line) { return line->IsInverted(); }))
        return false;
    // This holds for a border made of gradients alone; if other kinds are mixed in, the drawn
    // length decides.
    if (KeepGradientSplits && splitPoint.GetPartKinds() == SPK_GradientSeparator)
        return false;

    // Measured inside the separators, so that rules crossing at the corners don't add to the drawn
    // length.
    const CSRect rect = CTableCellsStructure::GetCellRectInsideSeparators(cell);
    if (rect.IsEmpty())
        return true;
    const CShortInterval extent = CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), rect);
    // Longer sides tolerate a smaller drawn share. With a text height of 20, a side of 100 has 5
    // parts and may have 20 drawn; one of 400 is held to 6 parts and may have 66; one of 10 is
    // raised to 2 and may have 5.
    const int partsCount =
        std::clamp(extent.Length() / std::max(1, GetStructure().GetTextHeight()), MinSidePartsCount, MaxSidePartsCount);
    int drawnLength = 0;
    for (const CSplitPointPart& part : splitPoint.GetParts()) {
        if ((part.Kind & ExplicitKindsWithThinObjects) != 0)
            drawnLength += GetCommonLength(CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), part.Rect), extent);
    }
    return drawnLength * partsCount <= extent.Length();
}

}
