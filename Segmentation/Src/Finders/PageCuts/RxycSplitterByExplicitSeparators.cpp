/*
 * Cuts a block along printed lines, solid or dotted, and along columns of many small marks. For
 * each direction candidates are collected, broken lines are joined, and those too short or running
 * through text are dropped. The rest are rated, and the better direction alone makes the cut; the
 * other has to wait until the new blocks are cut in turn. Lengths are mostly measured in text
 * heights, so that the limits follow the size of the print.
 */
#include "Finders/PageCuts/RxycSplitterByExplicitSeparators.h"

#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

const Kst::rational MinCoveredShare(3, 4); // of the block's length
const CQuality WordsTouchingQuality = 896;

constexpr int MaxMarksColumnWidth = 12; // points
constexpr int MinMarksCount = 100;

// Along is the direction in which the cut runs: top to bottom for a vertical cut. Across is its
// thickness.
CShortInterval getAlong(const CSplitPoint& splitPoint) {
    return CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), splitPoint.GetRect());
}
CShortInterval getAcross(const CSplitPoint& splitPoint) {
    return CSplitPoint::GetExtentAcross(splitPoint.IsVertical(), splitPoint.GetRect());
}

void sortByFarEdge(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) {
    splitPoints.QuickSort([](const Kst::CPtr<CSplitPoint>& a, const Kst::CPtr<CSplitPoint>& b) {
        return getAcross(*a).End < getAcross(*b).End;
    });
}

// Leaves one of several cuts in one place: the better one, or the first one of equals.
void removeOverlapping(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) {
    sortByFarEdge(splitPoints);
    Kst::CArray<Kst::CPtr<CSplitPoint>> kept;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        // After sorting, comparing with the last kept cut is enough to find neighbours in one
        // place. The qualities are still those of the separators themselves, as calculateQuality
        // runs only later.
        if (kept.IsEmpty() || !kept.Last()->GetRect().Intersects(splitPoint->GetRect()))
            kept.Add(splitPoint);
        else if (kept.Last()->GetQuality() < splitPoint->GetQuality())
            kept.Last() = splitPoint;
    }
    splitPoints = std::move(kept);
}

}

// A negative text height is taken as 0, which keeps lengths and margins from turning negative. For
// horizontal lines no gap is then small enough to be joined, and a line has to cover the full
// length of the block.
CRxycSplitterByExplicitSeparators::CRxycSplitterByExplicitSeparators(CRxycBlock& block)
    : block(block), textHeight(std::max(block.GetTextHeight(), 0)) {
}

bool CRxycSplitterByExplicitSeparators::Split(CRxycSplitResult& result) const {
    CSplitPoints splitPoints;
    return FindSplitPoints(splitPoints) && MakeCut({}, splitPoints, result);
}

bool CRxycSplitterByExplicitSeparators::FindSplitPoints(CSplitPoints& splitPoints) const {
    CSplitPoints candidates[2]; // horizontal, vertical
    for (const bool isVertical : {false, true}) {
        CSplitPoints& found = candidates[isVertical];
        findCandidates(isVertical, found);
        CSplitPoints crossing;
        MoveSeparatorsCrossingWords(block, found, crossing);
        // Cuts through words are a last resort, used when this direction has no others.
        if (found.IsEmpty())
            found = std::move(crossing);
        for (const Kst::CPtr<CSplitPoint>& splitPoint : found)
            splitPoint->SetQuality(calculateQuality(*splitPoint));
    }
    // Horizontal cuts win a tie. When neither direction has a cut, this is true, the empty
    // vertical list is taken and the answer is false.
    const bool isVertical = candidates[0].IsEmpty() ||
        (!candidates[1].IsEmpty() &&
            CalculateSplitQuality(block, true, candidates[1], {}) >
                CalculateSplitQuality(block, false, candidates[0], {}));
    splitPoints = std::move(candidates[isVertical]);
    return !splitPoints.IsEmpty();
}

void CRxycSplitterByExplicitSeparators::findCandidates(bool isVertical, CSplitPoints& splitPoints) const {
    const IExtractedObjects& objects = block.GetPage().GetExtractedObjects();
    addSeparators(
        isVertical ? objects.GetVertBlackSeparators() : objects.GetHorzBlackSeparators(), isVertical, splitPoints);
    // Solid pieces are joined among themselves first. The second call also sees the dotted ones
    // and may join them to solid ones.
    joinPieces(isVertical, splitPoints);
    addSeparators(
        isVertical ? objects.GetVertDottedSeparators() : objects.GetHorzDottedSeparators(), isVertical, splitPoints);
    joinPieces(isVertical, splitPoints);
    if (isVertical && IsMarksColumnAllowed && textHeight > 0)
        addMarksColumns(splitPoints);
    // Must follow the joining, since a single piece may be too short. In a block of 1000, two
    // pieces of 450 fail alone, but joined over a gap of 20 they cover 920.
    RemoveIf(splitPoints, [&](const auto& splitPoint) { return !isCutting(*splitPoint); });
    removeOverlapping(splitPoints);
}

template <class TSeparators>
void CRxycSplitterByExplicitSeparators::addSeparators(
    const TSeparators& separators, bool isVertical, CSplitPoints& splitPoints) const {
    const CShortInterval blockAcross = CSplitPoint::GetExtentAcross(isVertical, block.GetRect());
    auto found = separators.FindInRect(block.GetRect());
    for (const CPageSeparator* separator : found) {
        Kst::Check(separator->IsVertical() == isVertical);
        const CShortInterval across = CSplitPoint::GetExtentAcross(isVertical, separator->GetRect());
        // A separator may be longer than the block, but must not stick out of it sideways.
        if (across.Begin < blockAcross.Begin || across.End > blockAcross.End)
            continue;
        constexpr unsigned kind =
            std::is_same_v<TSeparators, CBlackSeparators> ? SPK_BlackSeparator : SPK_DottedSeparator;
        const Kst::CPtr<CSplitPoint> splitPoint = new CSplitPoint(isVertical, separator->GetRect(), kind);
        splitPoint->SetQuality(separator->GetQuality());
        splitPoints.Add(splitPoint);
    }
}

int CRxycSplitterByExplicitSeparators::getLength(
    bool isVertical, int horizontalHeights, int verticalSteps, int verticalHeights) const {
    if (!isVertical)
        return horizontalHeights * textHeight;
    // Vertical lengths count in steps from one text line to the next, or in text heights when the
    // line gap is unknown, which is -1. With a text height of 20 and a line gap of 10, two steps
    // are 60.
    return block.GetLineGap() != -1 ? verticalSteps * (textHeight + block.GetLineGap()) : verticalHeights * textHeight;
}

// Joins cuts that are the pieces of one broken line.
void CRxycSplitterByExplicitSeparators::joinPieces(bool isVertical, CSplitPoints& splitPoints) const {
    const int maxGap = getLength(isVertical, 5, 2, 3);
    sortByFarEdge(splitPoints);
    for (int i = splitPoints.Size() - 1; i >= 0; i--) {
        // The cuts are sorted by their far edge, so the first one that ends before cut i begins
        // ends the search. Merging may move the beginning of cut i outwards, which is why it is
        // read anew each time; its far edge stays the last, so the order holds.
        for (int j = i - 1; j >= 0 && getAcross(*splitPoints[j]).End > getAcross(*splitPoints[i]).Begin; j--) {
            const CShortInterval a = getAlong(*splitPoints[i]);
            const CShortInterval b = getAlong(*splitPoints[j]);
            const bool areOverlapping = a.Begin < b.End && b.Begin < a.End;
            // Pieces side by side are parallel lines and not parts of one.
            if (areOverlapping || CalculateGap(a.Begin, a.End, b.Begin, b.End) >= maxGap)
                continue;
            splitPoints[i]->Merge(*splitPoints[j]);
            splitPoints.DeleteAt(j);
            // Deleting j moved the merged cut down by one place.
            i--;
        }
    }
}

// Looks for many small marks one below the other, in a strip that nothing else reaches.
void CRxycSplitterByExplicitSeparators::addMarksColumns(CSplitPoints& splitPoints) const {
    const IExtractedObjects& objects = block.GetPage().GetExtractedObjects();
    const CSRect& blockRect = block.GetRect();
    const Kst::CPtr<const Image::IRegion> region = block.GetRegion();
    const auto isInBlock = [&](const CRasterComponent& mark) {
        return blockRect.IncludesRect(mark.GetRect()) && region->ContainsRect(mark.GetRect());
    };

    const int width = blockRect.Width();
    Kst::CArray<int> profile;
    profile.SetSize(width + 1);
    auto marks = objects.GetRasterComponents().FindInRect(blockRect);
    for (const CRasterComponent* mark : marks) {
        if (isInBlock(*mark)) {
            // Only the edges of a mark are noted; the running sum then tells how many marks cover
            // each column. A mark from 3 to 7 adds 1 at 3 and takes it off at 7. The right edge
            // may equal the width, hence the one extra element.
            profile[mark->GetRect().Left - blockRect.Left]++;
            profile[mark->GetRect().Right - blockRect.Left]--;
        }
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    Kst::CArray<CShortInterval> strips;
    FindNonZeroRuns(profile.GetPtr(), 0, width, strips);

    const int maxWidth = std::min(ConvertPointsToPixels(MaxMarksColumnWidth, objects.GetResolution()), textHeight);
    for (const CShortInterval& strip : strips) {
        // A strip at the edge of the block has nothing to separate on that side. The width limit
        // is the smaller of 12 points, which are 50 pixels at 300 dpi, and the text height.
        if (strip.Begin == 0 || strip.End == width || strip.Length() > maxWidth)
            continue;
        const int left = blockRect.Left + strip.Begin;
        const int right = blockRect.Left + strip.End;
        CSRect rect;
        int count = 0;
        marks.DeleteAll();
        objects.GetRasterComponents().GetObjectsInVertStrip(left, right, marks);
        for (const CRasterComponent* mark : marks) {
            // The strip is limited only to the left and right, so marks above and below the block
            // have to be left out again.
            if (isInBlock(*mark)) {
                rect.UnionRect(mark->GetRect());
                count++;
            }
        }
        // The marks must be dense: on average each may take up at most two fifths of the width in
        // height. At a width of 10, 100 marks may spread over 400 pixels. The product is computed
        // in 64 bits so that it cannot overflow.
        if (count >= MinMarksCount && 5 * rect.Height() <= 2LL * rect.Width() * count)
            splitPoints.Add(new CSplitPoint(true, rect, SPK_ObjectsLine));
    }
}

bool CRxycSplitterByExplicitSeparators::isCutting(const CSplitPoint& splitPoint) const {
    const CShortInterval blockAcross = CSplitPoint::GetExtentAcross(splitPoint.IsVertical(), block.GetRect());
    // At least one pixel must remain on both sides: in a block from 0 to 100, positions 1 to 98
    // are allowed.
    return splitPoint.GetPosition() > blockAcross.Begin && splitPoint.GetPosition() < blockAcross.End - 1 &&
        isLongEnough(splitPoint) && !doesCutText(splitPoint);
}

bool CRxycSplitterByExplicitSeparators::isLongEnough(const CSplitPoint& splitPoint) const {
    const bool isVertical = splitPoint.IsVertical();
    const CSRect& rect = splitPoint.GetRect();
    const int position = splitPoint.GetPosition();
    int blockLength = isVertical ? GetRegionLengthAtColumn(block, position) : GetRegionLengthAtRow(block, position);
    int length = 0;
    if (blockLength != 0) {
        length = isVertical ? GetVerticalLengthInBlock(block, rect) : GetHorizontalLengthInBlock(block, rect);
    } else {
        // At this position everything was cut out of the block, so its plain rectangle serves as
        // the measure.
        const CShortInterval blockAlong = CSplitPoint::GetExtentAlong(isVertical, block.GetRect());
        blockLength = blockAlong.Length();
        length = GetCommonLength(getAlong(splitPoint), blockAlong);
    }
    // Long blocks are judged more strictly than by the share alone. With a text height of 20, a
    // horizontal line may miss 300 at most: in a block of 1000 the share decides and 750 is
    // enough, in one of 2000 it takes 1700 instead of 1500.
    return length >= MinCoveredShare * blockLength && length + getLength(isVertical, 15, 6, 9) >= blockLength;
}

// Looks at the whole row or column, also beyond the ends of the line.
bool CRxycSplitterByExplicitSeparators::doesCutText(const CSplitPoint& splitPoint) const {
    const int margin = (textHeight * textMarginCoefficient).Round();
    const CSRect& blockRect = block.GetRect();
    CSRect rect = splitPoint.GetRect();
    if (!splitPoint.IsVertical()) {
        // The cut will go through the whole block, so text in the gap beyond the end of a short
        // line would be cut as well.
        rect.Left = std::min(rect.Left, blockRect.Left);
        rect.Right = std::max(rect.Right, blockRect.Right);
        return HasReliableTextInRect(rect, block, 0, margin);
    }
    rect.Top = std::min(rect.Top, blockRect.Top);
    rect.Bottom = std::max(rect.Bottom, blockRect.Bottom);
    // Only a cut made of marks alone is spared the test for text.
    return splitPoint.GetPartKinds() != SPK_ObjectsLine && HasReliableTextInRect(rect, block, margin, 0);
}

CQuality CRxycSplitterByExplicitSeparators::calculateQuality(const CSplitPoint& splitPoint) const {
    const bool isVertical = splitPoint.IsVertical();
    const CShortInterval blockAlong = CSplitPoint::GetExtentAlong(isVertical, block.GetRect());
    const Kst::rational coverage(GetCommonLength(getAlong(splitPoint), blockAlong), blockAlong.Length());
    const bool isTouchingWords = GetWordsAreaInRect(splitPoint.GetRect(), block) >= 1;
    const int distance = GetDistanceToNearestReliableWord(splitPoint.GetRect(), block, isVertical);
    const Kst::rational relativeDistance(distance, std::max(getAcross(splitPoint).Length(), 1));
    return CQuality::CombineQualities({
        {splitPoint.GetQuality(), 1},
        {RisingQuality(coverage, {-1, 1}), 4},
        {WordsTouchingQuality, isTouchingWords ? 4 : 0},
        {RisingQuality(relativeDistance, {-4, 4}), distance != -1 ? 2 : 0},
    });
}

bool CRxycSplitterByExplicitSeparators::MakeCut(
    const Kst::CArray<CSRect>& protectedRects, const CSplitPoints& splitPoints, CRxycSplitResult& result) const {
    Kst::Check(!splitPoints.IsEmpty());
    const bool isVertical = splitPoints.First()->IsVertical();
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        Kst::Check(splitPoint->IsVertical() == isVertical);
    result.SplitPoints = splitPoints;
    CreateChildBlocks(block, isVertical, protectedRects, result.SplitPoints, result.NewBlocks);
    for (CRxycBlock* child : result.NewBlocks)
        child->SetRect(child->GetInnerRect(SPK_ObjectsLine)); // columns of marks belong to no child
    // Words are shared out only when the children have their final rectangles.
    DistributeWordFragments(block, result.NewBlocks);
    return !result.NewBlocks.IsEmpty();
}

}
