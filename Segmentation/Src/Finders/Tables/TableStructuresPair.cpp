/*
 * Finds where two structures of one table differ, and keeps what the criteria that compare them
 * need more than once. A pair works out on first request which cells of each structure are cut by
 * the other, and matches the splits of both to divide the table into strips. The context holds the
 * extractors and a record for each structure rated so far, which outlasts the single pair.
 */
#include "Finders/Tables/TableStructuresPair.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>

namespace Folian {

namespace {

using CCutCell = CTableStructuresPair::CCutCell;
using CSplits = Kst::CPointerArray<CTableSplitPoint>;

const CSplits& getSplits(const CTableStructure& structure, bool areVertical) {
    return areVertical ? structure.GetGrid().GetVertSplits() : structure.GetGrid().GetHorzSplits();
}

// The splits must be in ascending order of position, as the search is binary. Only splits strictly
// inside the cell count: for a cell from 100 to 200 and splits at 100, 150 and 200, just the one
// at 150 is looked at.
void addCuttingSplits(
    const CTableCell& cell, const CSplits& splits, bool areVertical, Kst::CArray<const CTableSplitPoint*>& cutting) {
    const CShortInterval across = CSplitPoint::GetExtentAcross(areVertical, cell.GetRect());
    const CShortInterval along = CSplitPoint::GetExtentAlong(areVertical, cell.GetRect());
    const auto isBefore = [](int position, const CTableSplitPoint* split) { return position < split->GetPosition(); };
    const CTableSplitPoint* const* split =
        std::upper_bound(splits.begin(), splits.end(), static_cast<int>(across.Begin), isBefore);
    for (; split != splits.end() && (*split)->GetPosition() < across.End; split++) {
        // More than half of the cell's extent must be uncovered: of 80 pixels, 41 are enough and
        // 40 are not.
        if (2 * (*split)->GetUncoveredLength(along) > along.Length())
            cutting.Add(*split);
    }
}

// The cells that the other structure does not have and that its cuts run through.
void findCutCells(const CTableStructure& structure, const CTableStructure& other, Kst::CArray<CCutCell>& cutCells) {
    Kst::CArray<CSRect> otherRects;
    for (auto cell = other.GetCells().GetConstIterator(); cell.GetCurrent() != nullptr; cell.Advance()) {
        if (other.GetRect().IncludesRect(cell.GetCurrent()->GetRect()))
            otherRects.Add(cell.GetCurrent()->GetRect());
    }
    for (auto iterator = structure.GetCells().GetConstIterator(); iterator.GetCurrent() != nullptr;
         iterator.Advance()) {
        const CTableCell* const cell = iterator.GetCurrent();
        if (!structure.GetRect().IncludesRect(cell->GetRect()) || cell->GetRect().IsEmpty())
            continue;
        const int twin = otherRects.Find(cell->GetRect());
        if (twin != -1) {
            // A twin is used up once matched, so equal rectangles are paired one to one.
            otherRects.DeleteAt(twin);
            continue;
        }
        CCutCell cutCell = {cell, {}, {}};
        addCuttingSplits(*cell, getSplits(other, false), false, cutCell.HorzSplits);
        addCuttingSplits(*cell, getSplits(other, true), true, cutCell.VertSplits);
        // A cell without a twin is still left out if no split cuts it, as when it lies within a
        // larger cell of the other structure.
        if (!cutCell.HorzSplits.IsEmpty() || !cutCell.VertSplits.IsEmpty())
            cutCells.Add(std::move(cutCell));
    }
}

}

CTableStructuresComparisonContext::CTableStructuresComparisonContext(
    const CTableStructuresGeneratorsCommonParams& params)
    : params(params),
      isDigitalPage(params.IsDigitalPage()),
      horzLinesExtractor(
          params.PageObjects->GetExtractedObjects(), params.PageObjects->GetPageInfo(), params.LineHeight, false),
      linesExtractor(
          params.PageObjects->GetExtractedObjects(), params.PageObjects->GetPageInfo(), params.LineHeight, true),
      picturesExtractor(params.PageObjects.Ptr()) {
    // PageObjects has been used by the initializers above, so it must be set as well.
    Kst::Check(params.Lines != nullptr);
}

const CTableCellLinesInfo& CTableStructuresComparisonContext::GetLinesInfo(const CTableCell& cell) const {
    return isDigitalPage ? cell.GetKernelLinesInfo() : cell.GetLinesInfo();
}

// Structures are told apart by address, not by content. One that is asked for the first time gets
// an empty record, so the call does not fail for an unknown structure.
CTableStructuresComparisonContext::CRatedStructure& CTableStructuresComparisonContext::getRatedStructure(
    const CTableStructure& structure) const {
    for (CRatedStructure& rated : ratedStructures) {
        if (rated.Structure.Ptr() == &structure)
            return rated;
    }
    ratedStructures.Add({&structure, {}, {}});
    return ratedStructures.Last();
}

CTableStructuresPair::CTableStructuresPair(const CTableStructure* first, const CTableStructure* second)
    : first(first), second(second), cutCells(new CCutCells) {
    Kst::Check(first != nullptr && second != nullptr);
}

CTableStructuresPair CTableStructuresPair::GetSwapped() const {
    CTableStructuresPair swapped(*this);
    std::swap(swapped.first, swapped.second);
    swapped.isSwapped = !isSwapped;
    return swapped;
}

const Kst::CArray<CTableStructuresPair::CCutCell>& CTableStructuresPair::GetCutCellsOfFirst() const {
    return getCutCells(true);
}

const Kst::CArray<CTableStructuresPair::CCutCell>& CTableStructuresPair::GetCutCellsOfSecond() const {
    return getCutCells(false);
}

// The slots follow the order of the original pair: 0 for its first structure, 1 for its second. A
// swapped pair therefore fills and reads them crosswise, and results taken over from the other
// order stay right. Both sides are computed together, as one flag stands for both.
const Kst::CArray<CTableStructuresPair::CCutCell>& CTableStructuresPair::getCutCells(bool ofFirst) const {
    if (!cutCells->AreComputed) {
        findCutCells(*first, *second, cutCells->Cells[isSwapped ? 1 : 0]);
        findCutCells(*second, *first, cutCells->Cells[isSwapped ? 0 : 1]);
        cutCells->AreComputed = true;
    }
    return cutCells->Cells[ofFirst == isSwapped ? 1 : 0];
}

bool CTableStructuresPair::HaveSameSplitPoints(bool areVertical) const {
    Kst::CFastArray<CAlignedSplitPoints, 64> aligned;
    AlignSplitPoints(getSplits(*first, areVertical), getSplits(*second, areVertical), aligned);
    // An index of -1 marks a split without a partner. If neither structure has splits, the answer
    // is true.
    return std::ranges::all_of(
        aligned, [](const CAlignedSplitPoints& pair) { return pair.First != -1 && pair.Second != -1; });
}

// A strip ends only at a split that both structures have, so n such splits give n + 1 strips. If
// the first has splits at 100, 200 and 300 and the second only one, matched with 200, the first
// strip has top, 100, 200 against top, 200, and the next has 200, 300, bottom against 200, bottom.
// Strips are appended to what the array holds.
void CTableStructuresPair::GetStrips(bool areHorizontal, Kst::CArray<CStrip>& strips) const {
    const CSplits& firstSplits = getSplits(*first, !areHorizontal);
    const CSplits& secondSplits = getSplits(*second, !areHorizontal);
    Kst::CFastArray<CAlignedSplitPoints, 64> aligned;
    AlignSplitPoints(firstSplits, secondSplits, aligned);

    const auto getBorder = [](const CTableStructure& structure, TTableCellSide side) {
        return static_cast<const CTableSplitPoint*>(structure.GetGrid().GetBorder(side));
    };
    const TTableCellSide firstSide = areHorizontal ? TCS_Top : TCS_Left;
    const TTableCellSide lastSide = GetOppositeSide(firstSide);
    CStrip strip = {{getBorder(*first, firstSide)}, {getBorder(*second, firstSide)}};
    for (const CAlignedSplitPoints& pair : aligned) {
        if (pair.First != -1)
            strip.FirstSplits.Add(firstSplits[pair.First]);
        if (pair.Second != -1)
            strip.SecondSplits.Add(secondSplits[pair.Second]);
        if (pair.First != -1 && pair.Second != -1) {
            strips.Add(std::move(strip));
            // The shared split closes one strip and opens the next, so it is in both.
            strip = {{firstSplits[pair.First]}, {secondSplits[pair.Second]}};
        }
    }
    strip.FirstSplits.Add(getBorder(*first, lastSide));
    strip.SecondSplits.Add(getBorder(*second, lastSide));
    strips.Add(std::move(strip));
}

}
