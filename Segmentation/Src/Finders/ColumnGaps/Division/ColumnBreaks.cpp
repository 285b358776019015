/*
 * Finds the places where an object interrupts a column and closes the column above and below them.
 * FindColumnBreaks pairs each jump of one boundary with a jump or a passing segment of the other;
 * CloseColumnAtBreaks then has CBreakCloser look for paths across the column. Such a path also
 * decides where the segments next to the jumps end or begin, so closing changes the boundaries.
 * The number and order of their parts stay, which keeps the indices in the breaks valid.
 */
#include "ColumnBreaks.h"

#include "DividedArea.h"
#include "FullIncutsPathFinder.h"
#include <algorithm>
#include <climits>

namespace Folian {

namespace {

using CPart = CColumnBoundary::CPart;

int getBeginY(const CPart& part) {
    return part.Begin == nullptr ? INT_MIN : part.Begin->GetPoint().Y;
}
int getEndY(const CPart& part) {
    return part.End == nullptr ? INT_MAX : part.End->GetPoint().Y;
}

bool doJumpsOverlap(const CPart& a, const CPart& b) {
    // A jump between two nodes need not lead downwards. Such a one overlaps no other closed jump:
    // 180 to 120 would otherwise seem to overlap 100 to 200. An open end counts as endless, and
    // jumps that only touch, as 100 to 200 and 200 to 300, do not overlap.
    const auto isClosed = [](const CPart& jump) { return jump.Begin != nullptr && jump.End != nullptr; };
    const auto hasRows = [](const CPart& jump) { return getBeginY(jump) < getEndY(jump); };
    if (isClosed(a) && isClosed(b) && (!hasRows(a) || !hasRows(b)))
        return false;
    return getBeginY(a) < getEndY(b) && getBeginY(b) < getEndY(a);
}

// Whether two jumps go around the same object: the segment at the end of the shorter one must reach over the end of the
// other one.
bool doJumpsAgree(const CColumnBoundary& a, int indexA, const CColumnBoundary& b, int indexB) {
    const CPart& jumpA = a.GetPart(indexA);
    const CPart& jumpB = b.GetPart(indexB);
    if ((jumpA.Begin == nullptr) != (jumpB.Begin == nullptr) || (jumpA.End == nullptr) != (jumpB.End == nullptr))
        return false;
    // With jumps from 120 to 200 and from 100 to 220 the first is the shorter one at both ends:
    // its segment before must begin at 100 or higher up, the one after must end at 220 or lower
    // down.
    if (jumpA.Begin != nullptr) {
        const bool isInnerA = getBeginY(jumpA) > getBeginY(jumpB);
        const CPart& segment = isInnerA ? a.GetPart(indexA - 1) : b.GetPart(indexB - 1);
        if (getBeginY(segment) > getBeginY(isInnerA ? jumpB : jumpA))
            return false;
    }
    if (jumpA.End != nullptr) {
        const bool isInnerA = getEndY(jumpA) < getEndY(jumpB);
        const CPart& segment = isInnerA ? a.GetPart(indexA + 1) : b.GetPart(indexB + 1);
        if (getEndY(segment) < getEndY(isInnerA ? jumpB : jumpA))
            return false;
    }
    return true;
}

bool doesSegmentSpan(const CColumnBoundary& boundary, int index, const CPart& jump) {
    // A first segment has no limit above and a last one none below, so a boundary made of one
    // segment spans any jump. A middle one from 100 to 500 spans a jump from 150 to 300, but none
    // with an open end.
    const CPart& segment = boundary.GetPart(index);
    return (boundary.IsFirst(index) || (jump.Begin != nullptr && getBeginY(jump) >= getBeginY(segment))) &&
        (boundary.IsLast(index) || (jump.End != nullptr && getEndY(jump) <= getEndY(segment)));
}

void collectParts(const CColumnBoundary& boundary, CColumnBoundary::TKind kind, Kst::CArray<int>& indices) {
    for (int i = 0; i < boundary.GetPartsCount(); i++) {
        if (boundary.GetPart(i).Kind == kind)
            indices.Add(i);
    }
}

// Finds for each jump of the first boundary a jump of the second one, which then is used up, or a segment that runs
// past it. False when there is none.
bool matchJumps(CColumnBoundary* first, const Kst::CArray<int>& firstJumps, CColumnBoundary* second,
    Kst::CArray<int>& secondJumps, Kst::CArray<CColumnBreak>& breaks) {
    Kst::CArray<int> segments;
    collectParts(*second, CColumnBoundary::K_Segment, segments);
    for (const int jumpIndex : firstJumps) {
        const CPart& jump = first->GetPart(jumpIndex);
        const auto* const partner =
            std::ranges::find_if(secondJumps, [&](int index) { return doJumpsOverlap(jump, second->GetPart(index)); });
        if (partner != secondJumps.end()) {
            // The first overlapping jump decides: when the two do not agree, no other partner is
            // tried.
            if (!doJumpsAgree(*first, jumpIndex, *second, *partner))
                return false;
            breaks.Add({first, second, jumpIndex, *partner});
            secondJumps.DeleteAt(static_cast<int>(partner - secondJumps.begin()));
            continue;
        }
        const auto* const segment =
            std::ranges::find_if(segments, [&](int index) { return doesSegmentSpan(*second, index, jump); });
        if (segment == segments.end())
            return false;
        // Unlike a jump, a segment is not used up, as it may run past several objects.
        breaks.Add({first, second, jumpIndex, *segment});
    }
    return true;
}

// The path across a column above or below one break.
class CBreakCloser {
public:
    CBreakCloser(const CDividedArea& area, const CColumnBreak& columnBreak, const CDivisionColumn& column, bool isAbove)
        : area(area), columnBreak(columnBreak), column(column), isAbove(isAbove) {}

    bool Close(CDivisionPath& path) const {
        const CPart& jump = columnBreak.First->GetPart(columnBreak.FirstIndex);
        const bool reachesBorder = (isAbove ? jump.End : jump.Begin) == nullptr;
        CFullIncutsPathFinder finder(area.GetGraph(), area.GetMeasures(), isAbove, reachesBorder, column.Interval);
        if (const CColumnBoundary* const left = column.LeftBoundary.Ptr())
            finder.SetLeftBound(left->GetPart(getSegment(*left)).Path, isAtBorder(*left));
        if (const CColumnBoundary* const right = column.RightBoundary.Ptr())
            finder.SetRightBound(right->GetPart(getSegment(*right)).Path, isAtBorder(*right));
        // The path runs from left to right, so its first node cuts the left boundary and its last
        // node the right one.
        return finder.FindPath(path) && cut(column.LeftBoundary.Ptr(), path.First()->GetFirstNode()) &&
            cut(column.RightBoundary.Ptr(), path.Last()->GetSecondNode());
    }

private:
    const CDividedArea& area;
    const CColumnBreak& columnBreak;
    const CDivisionColumn& column;
    const bool isAbove;

    bool isJump(const CColumnBoundary& boundary) const {
        return boundary.GetPart(columnBreak.GetIndex(&boundary)).Kind == CColumnBoundary::K_Jump;
    }
    // The one that runs past the object, or the one before it.
    int getSegment(const CColumnBoundary& boundary) const {
        const int index = columnBreak.GetIndex(&boundary);
        return isJump(boundary) ? index + (isAbove ? -1 : 1) : index;
    }
    bool isAtBorder(const CColumnBoundary& boundary) const {
        const int segment = getSegment(boundary);
        return isAbove ? boundary.IsLast(segment) : boundary.IsFirst(segment);
    }
    bool cut(CColumnBoundary* boundary, CDivisionGraphNode* node) const {
        // A boundary whose segment runs past the object goes on there and must stay whole.
        if (boundary == nullptr || !isJump(*boundary))
            return true;
        const int segment = getSegment(*boundary);
        return isAbove ? boundary->EndSegmentAt(segment, node) : boundary->BeginSegmentAt(segment, node);
    }
};

}

bool FindColumnBreaks(CColumnBoundary* left, CColumnBoundary* right, Kst::CArray<CColumnBreak>& breaks) {
    Kst::Check(breaks.IsEmpty() && (left != nullptr || right != nullptr));
    if (left == nullptr || right == nullptr) {
        CColumnBoundary* const boundary = left != nullptr ? left : right;
        Kst::CArray<int> jumps;
        collectParts(*boundary, CColumnBoundary::K_Jump, jumps);
        for (const int index : jumps)
            breaks.Add({boundary, nullptr, index, -1});
        return true;
    }
    Kst::CArray<int> leftJumps, rightJumps;
    collectParts(*left, CColumnBoundary::K_Jump, leftJumps);
    collectParts(*right, CColumnBoundary::K_Jump, rightJumps);
    Kst::CArray<int> usedJumps;
    // The first call takes the jumps that found a partner out of rightJumps. For the rest no jump
    // on the left is free, so the list passed is empty and only segments can match. The breaks of
    // the left jumps therefore come first, whatever their rows.
    return matchJumps(left, leftJumps, right, rightJumps, breaks) &&
        matchJumps(right, rightJumps, left, usedJumps, breaks);
}

bool CloseColumnAtBreaks(const CDividedArea& area, const Kst::CArray<CColumnBreak>& breaks, CDivisionColumn& column) {
    for (const CColumnBreak& columnBreak : breaks) {
        const CPart& jump = columnBreak.First->GetPart(columnBreak.FirstIndex);
        // A jump from the top of the area has no column above it and gives a lower path only; one
        // to the bottom gives an upper path only.
        const bool isColumnAbove = jump.Begin != nullptr;
        const bool isColumnBelow = jump.End != nullptr;
        CDivisionPath upperPath, lowerPath;
        if (isColumnAbove && !CBreakCloser(area, columnBreak, column, true).Close(upperPath))
            return false;
        if (isColumnBelow && !CBreakCloser(area, columnBreak, column, false).Close(lowerPath))
            return false;
        // Both paths are found before either is stored, so a break that fails adds none; cuts
        // already made in the boundaries remain.
        if (isColumnAbove)
            column.UpperPathes.Add(std::move(upperPath));
        if (isColumnBelow)
            column.LowerPathes.Add(std::move(lowerPath));
    }
    return true;
}

}
