/*
 * Carries out a cut once its split points are known: makes the child blocks, hands out the words,
 * passes on flags, puts the children into the tree and rates the cut. Words are handed out by the
 * children's regions, so rectangles and cut-outs must be set before. `MoveToParent` empties the
 * array of children, so the steps that take this array come before it. Until then the array holds
 * the new blocks, afterwards the tree does.
 */
#include "Finders/PageCuts/RxycBlockDivision.h"

#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include "Objects/Tables/SplitPoint.h"
#include <algorithm>
#include <HashTable.h>
#include <LineFragment.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Answers the position of the split point, moved out of the protected rectangles as far as the gap allows.
int getCutPosition(const CSplitPoint& splitPoint, const CSRect& blockRect, const Kst::CArray<CSRect>& protectedRects) {
    // The cut may move within the gap and one pixel beyond. For a gap from 40 to 50 the range is
    // 39 to 51; a protected rectangle from 30 to 45 narrows it to 45 to 51, so a cut at 42 moves
    // to 45.
    const bool isVertical = splitPoint.IsVertical();
    const CShortInterval gap = CSplitPoint::GetExtentAcross(isVertical, splitPoint.GetRect());
    const CShortInterval blockExtent = CSplitPoint::GetExtentAcross(isVertical, blockRect);
    int from = std::max<int>(blockExtent.Begin, gap.Begin - 1);
    int to = std::min<int>(gap.End + 1, blockExtent.End);
    for (const CSRect& protectedRect : protectedRects) {
        const CSRect rect = IntersectRects(protectedRect, blockRect);
        if (rect.IsEmpty())
            continue;
        const CShortInterval extent = CSplitPoint::GetExtentAcross(isVertical, rect);
        if (from > extent.End || to < extent.Begin)
            continue;
        // The protected rectangle covers the whole range, so there is no way out and the cut stays
        // where it was, even if others had narrowed the range.
        if (from > extent.Begin && to < extent.End)
            return splitPoint.GetPosition();
        if (from > extent.Begin)
            from = extent.End;
        else
            to = std::min<int>(extent.Begin, to);
    }
    return std::min(std::max(splitPoint.GetPosition(), from), to);
}

// A word across a border goes to both children, since touching the region is enough. `wholeWords`,
// if given, collects those that lie completely in the child, cut-outs considered.
void addWordsOfRegion(const CRxycBlock& block, CRxycBlock& child, Kst::CHashTable<const CWordFragment*>* wholeWords) {
    const Kst::CPtr<const Image::IRegion> region = child.GetRegion();
    auto words = block.GetWordFragments().FindInRect<CWordFragment>(child.GetRect());
    for (CWordFragment* word : words) {
        if (!DoesObjectIntersectRegion(*word, *region))
            continue;
        child.GetWordFragments().AddObject(word);
        if (wholeWords != nullptr && child.GetRect().IncludesRect(word->GetRect()) &&
            IsObjectInsideRegion(*word, *region))
            wholeWords->Set(word);
    }
}

// Whether the cut runs through a word of the line, and not only between two.
bool doesCutCrossWord(const CLineFragment& line, const CSplitPoint& splitPoint) {
    const auto isCrossed = [&splitPoint](const CSRect& rect) {
        const CShortInterval extent = CSplitPoint::GetExtentAcross(splitPoint.IsVertical(), rect);
        // The end is exclusive: a word from 10 to 20 is crossed by cuts at 10 to 19, but not at
        // 20.
        return !rect.IsEmpty() && extent.Begin <= splitPoint.GetPosition() && splitPoint.GetPosition() < extent.End;
    };
    return isCrossed(line.GetRect()) &&
        std::ranges::any_of(line.GetWordFragments(),
            [&isCrossed](const Kst::CPtr<CWordFragment>& word) { return isCrossed(word->GetRect()); });
}

// Whether a cut that made a side of the block covers it.
bool isInsideBoundary(const CRxycBlock& block) {
    for (const TRxycBlockSide side : {RBS_Left, RBS_Top, RBS_Right, RBS_Bottom}) {
        const CSplitPoint* boundary = block.GetBoundary(side);
        // Such a block consists of nothing but the band of a cut and holds no content of its own;
        // `MoveToParent` drops it.
        if (boundary != nullptr && boundary->GetCommonBand().IncludesRect(block.GetRect()))
            return true;
    }
    return false;
}

}

// Makes up to one child more than there are split points: cuts at 30 and 60 part a block from 0 to
// 100 into 0 to 30, 30 to 60 and 60 to 100. The caller's split points are left sorted by position.
// Without split points there are no children, not even one equal to the block.
void CreateChildBlocks(CRxycBlock& block, bool isVertical, const Kst::CArray<CSRect>& protectedRects,
    Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints, Kst::CPointerArray<CRxycBlock>& children) {
    if (splitPoints.IsEmpty())
        return;
    SortSplitPointsByPosition(splitPoints);
    const CSRect& blockRect = block.GetRect();
    const CShortInterval blockExtent = CSplitPoint::GetExtentAcross(isVertical, blockRect);
    const TRxycBlockSide startSide = isVertical ? RBS_Left : RBS_Top;
    const TRxycBlockSide endSide = isVertical ? RBS_Right : RBS_Bottom;
    int from = blockExtent.Begin;
    for (int i = 0; i <= splitPoints.Size(); i++) {
        const bool isLast = i == splitPoints.Size();
        // A cut that was moved may have passed the next one.
        const int to =
            isLast ? blockExtent.End : std::max(from, getCutPosition(*splitPoints[i], blockRect, protectedRects));
        const CSRect rect = isVertical ? CSRect(from, blockRect.Top, to, blockRect.Bottom)
                                       : CSRect(blockRect.Left, from, blockRect.Right, to);
        // Cuts that coincide after being moved leave an empty strip. If one moves to 50 and the
        // next stays at 45, the second strip is 50 to 50 and gets no block.
        if (!rect.IsEmpty() && blockRect.IncludesRect(rect)) {
            CRxycBlock* const child = new CRxycBlock(block.GetPage(), rect);
            children.Add(child);
            // The sides are copied first and then replaced where a new cut lies, so the outer
            // sides keep the cuts of the parent.
            child->CopyBoundaries(block);
            if (i > 0)
                child->SetBoundary(startSide, splitPoints[i - 1].Ptr());
            if (!isLast)
                child->SetBoundary(endSide, splitPoints[i].Ptr());
        }
        from = to;
    }
}

void DistributeWordFragments(const CRxycBlock& block, const Kst::CPointerArray<CRxycBlock>& children) {
    for (CRxycBlock* child : children)
        addWordsOfRegion(block, *child, nullptr);
}

void DistributeWordFragmentsWithRest(
    const CRxycBlock& block, const Kst::CPointerArray<CRxycBlock>& children, CRxycBlock& restBlock) {
    Kst::CHashTable<const CWordFragment*> wholeWords;
    for (CRxycBlock* child : children)
        addWordsOfRegion(block, *child, &wholeWords);
    // The rest gets the words that no child holds completely. A word that is only partly in a
    // child is thus in both, and none is lost.
    for (CWordFragment* word : block.GetWordFragments()) {
        if (!wholeWords.Has(word))
            restBlock.GetWordFragments().AddObject(word);
    }
}

void MoveToParent(
    CRxycBlock& block, Kst::CPointerArray<CRxycBlock>& parts, const std::function<void(CRxycBlock&)>& fit) {
    const Kst::CPtr<Image::IRegion> unitedRegion = CreateRegion();
    long long area = 0;
    while (!parts.IsEmpty()) {
        CRxycBlock* const part = parts.DetachAt(0);
        // The part joins the tree before `fit` runs, so `fit` can reach the parent. The region is
        // taken afterwards because `fit` may change the part.
        block.AppendChild(part);
        fit(*part);
        const Kst::CPtr<const Image::IRegion> region = part->GetRegion();
        if (region->IsEmpty() || isInsideBoundary(*part)) {
            delete part;
            continue;
        }
        area += region->GetArea();
        unitedRegion->Unite(*region);
    }
    // Parts must not overlap: two of 600 pixels with 100 in common would sum up to 1200 but unite
    // to 1100.
    Kst::Check(area == unitedRegion->GetArea());
}

void InheritFlags(const CRxycBlock& block, CRxycBlock& child) {
    if (block.HasFlag(RBF_Inverted))
        child.SetFlag(RBF_Inverted);
    // A way to cut that failed may work on a smaller rectangle, so these flags pass on only with
    // an unchanged one. `RBF_Final` is not passed on in either case.
    if (child.GetRect() != block.GetRect())
        return;
    for (const TRxycBlockFlag flag : {RBF_NoInversionCut, RBF_NoSeparatorsBoxCut, RBF_NoSeparatorsFrameCut}) {
        if (block.HasFlag(flag))
            child.SetFlag(flag);
    }
}

void MarkUnchangedBlocks(const CRxycBlock& block, const Kst::CPointerArray<CRxycBlock>& children, TRxycBlockFlag flag) {
    for (CRxycBlock* child : children) {
        // The cut left this child as large as the block, so trying it again would lead to the same
        // child over and over.
        if (child->GetRect() == block.GetRect())
            child->SetFlag(flag);
    }
}

void PrepareSeparatorsBoxBlocks(const Kst::CPointerArray<CRxycBlock>& children) {
    for (CRxycBlock* child : children) {
        // The space inside the cuts is put on the page's list of pending areas; where the cuts
        // leave no space, nothing is added.
        const CSRect innerRect = child->GetInnerRect();
        if (child->SeparatorsBox.Rect.IsEmpty())
            child->SetFlag(RBF_NoSeparatorsBoxCut);
        else if (!innerRect.IsEmpty())
            child->GetPage().AddPendingArea(CreateRegion(innerRect).Ptr());
    }
}

// The three ratings are multiplied, so one bad rating spoils the split. Thickness is summed over
// the cuts and is best from an eighth of the block's size: 100 pixels for a block 800 wide. Words
// under the cuts are worst from a sixteenth of the block's area.
CQuality CalculateSplitQuality(const CRxycBlock& block, bool isVertical,
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints, const Kst::CArray<CLineFragment*>& lines) {
    const CSRect& blockRect = block.GetRect();
    const Kst::CPtr<const Image::IRegion> region = block.GetRegion();
    int thickness = 0;
    long long wordsArea = 0;
    long long crossedLines = 0; // each counts by its quality
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        const CSRect& rect = splitPoint->GetRect();
        thickness += GetSizeAcross(rect, isVertical);
        wordsArea += GetWordsAreaInRect(rect, block);
        for (const CLineFragment* line : lines) {
            // Lines that leave the block or its region do not count. A line crossed by two cuts
            // counts twice.
            if (doesCutCrossWord(*line, *splitPoint) && blockRect.IncludesRect(line->GetRect()) &&
                region->ContainsRect(line->GetRect()))
                crossedLines += line->GetTextQuality().ToInt();
        }
    }
    const int bestThickness = GetSizeAcross(blockRect, isVertical) / 8;
    const int worstArea = blockRect.Width() * blockRect.Height() / 16;
    // One crossed line of the best quality is enough for the worst rating, as are two of half that
    // quality.
    const int worstLines = CQuality::BestQuality.ToInt();
    return FallingQuality(static_cast<int>(std::min<long long>(wordsArea, worstArea + 1)), {0, worstArea}) *
        RisingQuality(thickness, {0, bestThickness}) *
        FallingQuality(static_cast<int>(std::min<long long>(crossedLines, worstLines)), {0, worstLines});
}

}
