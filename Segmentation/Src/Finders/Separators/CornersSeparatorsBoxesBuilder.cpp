/*
 * Builds rectangular boxes from the corners that horizontal and vertical separators make. The
 * constructor indexes separators by place and corners by type; BuildBoxes then combines a corner
 * with partners in its row and its column, and with the opposite corner if there is one. Equal
 * candidates are reduced to one, and those with a side that no separator runs along are dropped.
 * The rest are rated by how well separators cover their sides, and a worse box gives way to a
 * better one that uses the same separator. Sides must be found before a candidate is rated or
 * compared, since both steps read their separators.
 */
#include "Finders/Separators/CornersSeparatorsBoxesBuilder.h"

#include <algorithm>
#include <BitSet.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr int MaxCandidatesCount = 100'000;

constexpr int CoverageWeight = 2; // beside separators that go on behind the box

bool isTop(TSeparatorsCornerType type) {
    return type == SCT_TopLeft || type == SCT_TopRight;
}
bool isLeft(TSeparatorsCornerType type) {
    return type == SCT_TopLeft || type == SCT_BottomLeft;
}
TSeparatorsCornerType getType(bool isTop, bool isLeft) {
    return isTop ? (isLeft ? SCT_TopLeft : SCT_TopRight) : (isLeft ? SCT_BottomLeft : SCT_BottomRight);
}

// Separators are the same if their rectangles are equal. The sides must overlap as well: a rule
// 300 long can serve two boxes that stand one above the other and take 140 of it each, and these
// do not conflict.
bool haveCommonSeparator(const CSeparatorsBoxSide& a, const CSeparatorsBoxSide& b) {
    return DoRectsOverlap(a.Rect, b.Rect) &&
        std::ranges::any_of(a.Separators, [&b](const CSeparatorVariant& separator) {
            return std::ranges::any_of(b.Separators,
                [&separator](const CSeparatorVariant& other) { return other.GetRect() == separator.GetRect(); });
        });
}

// Rates how much of the extent the separators cover, and how little they go on behind it or lie side by side.
CQuality calculateSideQuality(const CSeparatorsBoxSide& side, const CShortInterval& extent, bool isVertical) {
    const int length = extent.Length();
    Kst::CArray<CShortInterval> covered;
    int totalLength = 0;
    for (const CSeparatorVariant& separator : side.Separators) {
        const CShortInterval interval = GetExtentAlong(separator.GetRect(), isVertical);
        totalLength += interval.Length();
        const CShortInterval common(std::max(interval.Begin, extent.Begin), std::min(interval.End, extent.End));
        if (!common.IsEmpty())
            covered.Add(common);
    }
    MergeIntervals(covered, 0);
    // Counts full lengths, including what lies outside the extent or on top of another separator.
    // For an extent from 0 to 100 and separators from 0 to 60 and from 50 to 130 the total is 140
    // and the excess 40, though the extent is wholly covered. The clamp keeps the second quality
    // between 0 and 1.
    const int excess = std::clamp(totalLength - length, 0, length);
    return CQuality::CombineQualities(
        CQuality(CalculateIntervalsLength(covered), length), CoverageWeight, CQuality(length - excess, length), 1);
}

}

// At least three corners. The sides stand in the order left, top, right, bottom.
struct CCornersSeparatorsBoxesBuilder::CCandidate {
    CSRect Rect;
    const CSeparatorsCorner* Corners[4] = {}; // by type
    CSeparatorsBoxSide Sides[4];
    CQuality Quality;

    void AddCorner(const CSeparatorsCorner* corner) {
        Corners[corner->GetType()] = corner;
        Rect.UnionRect(corner->GetRect());
    }

    // The side leads from one corner to the other; where one is open, to the end of the box.
    CSRect GetSideRect(int side) const {
        const bool isVertical = side % 2 == 0;
        const CSeparatorsCorner* const first =
            Corners[isVertical ? getType(true, side == 0) : getType(side == 1, true)];
        const CSeparatorsCorner* const last =
            Corners[isVertical ? getType(false, side == 0) : getType(side == 1, false)];
        // At most one corner of a box is open, so each side has at least one and last is not null
        // here when first is. If the bottom right corner is open, the right side takes its columns
        // from the top right corner and runs down to the bottom of the box.
        CSRect rect = first == nullptr ? last->GetRect() : first->GetRect();
        if (first != nullptr && last != nullptr)
            rect.UnionRect(last->GetRect());
        if (isVertical)
            return {rect.Left, first != nullptr ? first->GetTop() : Rect.Top, rect.Right,
                last != nullptr ? last->GetBottom() : Rect.Bottom};
        return {first != nullptr ? first->GetLeft() : Rect.Left, rect.Top,
            last != nullptr ? last->GetRight() : Rect.Right, rect.Bottom};
    }

    // Needs the separators that findSides collects. Each side is measured against the full extent
    // of the box and has the same weight.
    void CalculateQuality() {
        Kst::CFastArray<CQualityPerPiece, 4> pieces;
        for (int side = 0; side < 4; side++) {
            const bool isVertical = side % 2 == 0;
            pieces.Add({calculateSideQuality(Sides[side], GetExtentAlong(Rect, isVertical), isVertical), 1});
        }
        Quality = CQuality::CombineQualities(pieces);
    }

    // Each side is held against both parallel sides of the other box, side 3 against 1 and 3, so
    // two neighbours with one rule between them conflict too.
    bool ConflictsWith(const CCandidate& other) const {
        for (int i = 0; i < 4; i++) {
            if (haveCommonSeparator(Sides[i], other.Sides[i % 2]) ||
                haveCommonSeparator(Sides[i], other.Sides[i % 2 + 2]))
                return true;
        }
        return false;
    }
};

CCornersSeparatorsBoxesBuilder::CSeparators::CSeparators(const Kst::CArray<CSeparatorVariant>& variants)
    : Variants(variants), Map(variants.Size()) {
    // The map keeps pointers to the places, so the array gets its full size beforehand; growing
    // later would move the elements. Places and Variants must stay in the same order, because
    // findSides turns a place into an index.
    Places.SetBufferSize(variants.Size());
    for (const CSeparatorVariant& variant : variants) {
        Places.Add(variant.GetRect());
        Map.AddObject(&Places.Last());
    }
}

CCornersSeparatorsBoxesBuilder::CCornersSeparatorsBoxesBuilder(const Kst::CArray<CSeparatorVariant>& horzSeparators,
    const Kst::CArray<CSeparatorVariant>& vertSeparators, int minCornersGap, int maxEndsDistance)
    : minCornersGap(minCornersGap), horzSeparators(horzSeparators), vertSeparators(vertSeparators) {
    CSeparatorsCornersBuilder(horzSeparators, vertSeparators, maxEndsDistance).BuildCorners(corners);
    for (const CSeparatorsCorner* corner : corners)
        cornersByType[corner->GetType()].AddObject(corner);
}

CCornersSeparatorsBoxesBuilder::~CCornersSeparatorsBoxesBuilder() = default;

void CCornersSeparatorsBoxesBuilder::BuildBoxes(Kst::CArray<CSeparatorsBox>& boxes) const {
    CCandidates candidates;
    // A box with an open corner is found only from the corner opposite to it, which alone has
    // partners both in its row and in its column. So every type has to serve as the start once.
    for (const TSeparatorsCornerType type : {SCT_TopLeft, SCT_TopRight, SCT_BottomLeft, SCT_BottomRight}) {
        if (!findCandidates(type, candidates))
            return;
    }
    // Most were found from each of their corners.
    candidates.QuickSort([](const CCandidate* a, const CCandidate* b) { return a->Rect < b->Rect; });
    CCandidates complete;
    for (int i = 0; i < candidates.Size(); i++) {
        // Sorting puts equal rectangles side by side, and only the last of them goes through the
        // search for sides. Slots emptied by detaching lie behind the index and are not read
        // again.
        const bool isLastOfEqual = i + 1 == candidates.Size() || candidates[i + 1]->Rect != candidates[i]->Rect;
        if (isLastOfEqual && findSides(*candidates[i]))
            complete.Add(candidates.DetachSlot(i));
    }
    for (CCandidate* candidate : complete)
        candidate->CalculateQuality();
    complete.QuickSort([](const CCandidate* a, const CCandidate* b) { return a->Quality < b->Quality; });
    // Runs from the second best box down, so each is compared only with better ones that were
    // kept. If B conflicts with the better C, and A only with B, then B goes and A stays. Deleting
    // at i shifts only boxes that have been dealt with. With fewer than two boxes the loop does
    // not start.
    for (int i = complete.Size() - 2; i >= 0; i--) {
        for (int j = i + 1; j < complete.Size(); j++) {
            if (complete[i]->ConflictsWith(*complete[j])) {
                complete.DeleteAt(i);
                break;
            }
        }
    }
    for (const CCandidate* candidate : complete) {
        const CSeparatorsBoxSide(&sides)[4] = candidate->Sides;
        CSeparatorsBox box;
        box.SetSides(sides[0], sides[1], sides[2], sides[3]);
        box.Rect = CSRect(sides[0].Rect.Left, sides[1].Rect.Top, sides[2].Rect.Right, sides[3].Rect.Bottom);
        boxes.Add(box);
    }
}

// Finds boxes from each corner of one type to the next ones in its row and in its column. False: there are too many.
bool CCornersSeparatorsBoxesBuilder::findCandidates(TSeparatorsCornerType startType, CCandidates& candidates) const {
    const CRectangularAreasMapBody& rowPartners = cornersByType[getType(isTop(startType), !isLeft(startType))];
    const CRectangularAreasMapBody& columnPartners = cornersByType[getType(!isTop(startType), isLeft(startType))];
    const CRectangularAreasMapBody& diagonalPartners = cornersByType[getType(!isTop(startType), !isLeft(startType))];
    const auto removeOthers = [this](const CSeparatorsCorner& start, CAreasList& partners) {
        int count = 0;
        for (const CRectangularArea* partner : partners) {
            if (areCornersOfBox(start, static_cast<const CSeparatorsCorner&>(*partner)))
                partners[count++] = partner;
        }
        partners.SetSize(count);
    };
    for (const CRectangularArea* area : cornersByType[startType].GetObjects()) {
        const auto& start = static_cast<const CSeparatorsCorner&>(*area);
        CAreasList inRow;
        rowPartners.FindAreasInHorzStrip(start.GetTop(), start.GetBottom(), inRow);
        removeOthers(start, inRow);
        if (inRow.IsEmpty())
            continue;
        CAreasList inColumn;
        columnPartners.FindAreasInVertStrip(start.GetLeft(), start.GetRight(), inColumn);
        removeOthers(start, inColumn);
        for (const CRectangularArea* rowPartner : inRow) {
            // Each row partner is paired with each column partner: three in the row and two in the
            // column give six candidates.
            for (const CRectangularArea* columnPartner : inColumn) {
                Kst::CPtrOwner<CCandidate> candidate(new CCandidate);
                candidate->AddCorner(&start);
                candidate->AddCorner(static_cast<const CSeparatorsCorner*>(rowPartner));
                candidate->AddCorner(static_cast<const CSeparatorsCorner*>(columnPartner));
                // The fourth corner must lie in the columns of the row partner and in the rows of
                // the column partner. Without one the box keeps three corners.
                CAreasList opposite;
                diagonalPartners.FindAreasInRect(CSRect(rowPartner->GetLeft(), columnPartner->GetTop(),
                                                     rowPartner->GetRight(), columnPartner->GetBottom()),
                    opposite);
                removeOthers(start, opposite);
                if (!opposite.IsEmpty())
                    candidate->AddCorner(static_cast<const CSeparatorsCorner*>(opposite.First()));
                candidates.Add(candidate.Detach());
                // The list is shared by the calls for all four types, so the limit holds for their
                // sum. BuildBoxes then returns before it has appended anything.
                if (candidates.Size() > MaxCandidatesCount)
                    return false;
            }
        }
    }
    return true;
}

// Whether two corners may belong to one box: they are of different types, on the sides that these tell, and far enough
// apart.
bool CCornersSeparatorsBoxesBuilder::areCornersOfBox(const CSeparatorsCorner& a, const CSeparatorsCorner& b) const {
    const TSeparatorsCornerType typeA = a.GetType();
    const TSeparatorsCornerType typeB = b.GetType();
    const auto isApart = [this](
                             int endOfFirst, int beginOfSecond) { return beginOfSecond > endOfFirst + minCornersGap; };
    // Only the directions in which the types differ are tested, so two corners of one type would
    // pass unchecked; callers look for partners among the other types. With a gap of 50 and an
    // upper corner that ends at 100, the lower one must begin at 151 or later.
    if (isTop(typeA) != isTop(typeB)) {
        const CSeparatorsCorner& upper = isTop(typeA) ? a : b;
        const CSeparatorsCorner& lower = isTop(typeA) ? b : a;
        if (!isApart(upper.GetBottom(), lower.GetTop()))
            return false;
    }
    if (isLeft(typeA) != isLeft(typeB)) {
        const CSeparatorsCorner& left = isLeft(typeA) ? a : b;
        const CSeparatorsCorner& right = isLeft(typeA) ? b : a;
        if (!isApart(left.GetRight(), right.GetLeft()))
            return false;
    }
    return true;
}

// Finds the separators that run inside each side, with more than a third of their length. False: a side has none.
bool CCornersSeparatorsBoxesBuilder::findSides(CCandidate& candidate) const {
    for (int i = 0; i < 4; i++) {
        const bool isVertical = i % 2 == 0;
        const CSeparators& separators = isVertical ? vertSeparators : horzSeparators;
        CSeparatorsBoxSide& side = candidate.Sides[i];
        side.Rect = candidate.GetSideRect(i);
        CAreasList near;
        separators.Map.FindAreasInRect(side.Rect, near);
        for (const CRectangularArea* place : near) {
            const CSRect& rect = place->GetRect();
            const CShortInterval across = GetExtentAcross(rect, isVertical);
            const CShortInterval sideAcross = GetExtentAcross(side.Rect, isVertical);
            const CShortInterval along = GetExtentAlong(rect, isVertical);
            // Across the side the separator must lie wholly within the strip that the corners
            // span. Along it, a separator 300 long needs 101 pixels in common with the side, as
            // 100 are not yet more than a third.
            if (across.Begin >= sideAcross.Begin && across.End <= sideAcross.End &&
                3 * GetCommonLength(along, GetExtentAlong(side.Rect, isVertical)) > along.Length())
                side.Separators.Add(separators.Variants[static_cast<int>(place - separators.Places.begin())]);
        }
        if (side.Separators.IsEmpty())
            return false;
    }
    return true;
}

}
