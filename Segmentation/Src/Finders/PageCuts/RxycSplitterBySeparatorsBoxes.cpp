#include "Finders/PageCuts/RxycSplitterBySeparatorsBoxes.h"

#include "Finders/PageCuts/CutoutExpander.h"
#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Shares of the box.
constexpr double MaxWordAreaInside = 0.4;
constexpr double MaxWordAreaOutside = 0.05;

Kst::CPtr<CSplitPoint> createSplitPoint(const CSeparatorsBoxSide& side, bool isVertical) {
    Kst::CFastArray<CSplitPointPart, 4> parts;
    for (const CSeparatorVariant& separator : side.Separators)
        parts.Add(MakeSplitPointPart(separator));
    return new CSplitPoint(isVertical, parts);
}

}

bool CRxycSplitterBySeparatorsBoxes::Split(CRxycSplitResult& result) const {
    Kst::CArray<CSeparatorsBox> boxes;
    findBoxes(boxes);
    if (boxes.IsEmpty())
        return false;
    Kst::CArray<CSRect> childRects;
    getChildRects(boxes, childRects);
    for (int i = 0; i < boxes.Size(); i++) {
        if (childRects[i].IsEmpty())
            continue;
        const CSeparatorsBox& box = boxes[i];
        CRxycBlock* const child = new CRxycBlock(block.GetPage(), childRects[i]);
        result.NewBlocks.Add(child);
        child->SeparatorsBox = box;
        const Kst::CPtr<CSplitPoint> sides[] = {createSplitPoint(box.GetLeftSide(), true),
            createSplitPoint(box.GetTopSide(), false), createSplitPoint(box.GetRightSide(), true),
            createSplitPoint(box.GetBottomSide(), false)};
        for (const TRxycBlockSide side : {RBS_Left, RBS_Top, RBS_Right, RBS_Bottom}) {
            result.SplitPoints.Add(sides[side]);
            child->SetBoundary(side, sides[side].Ptr());
        }
    }
    Kst::CPtrOwner<CRxycBlock> restBlock(new CRxycBlock(block.GetPage(), block.GetRect()));
    restBlock->CopyBoundaries(block);
    restBlock->SetRegionRects(childRects);
    DistributeWordFragmentsWithRest(block, result.NewBlocks, *restBlock);
    result.NewBlocks.Add(restBlock.Detach());
    return true;
}

void CRxycSplitterBySeparatorsBoxes::findBoxes(Kst::CArray<CSeparatorsBox>& boxes) const {
    Kst::CPtr<const Image::IRegion> region = block.GetRegion();
    const CSRect innerRect = block.GetInnerRect();
    if (!block.SeparatorsBox.Rect.IsEmpty() && !innerRect.IsEmpty())
        region = IntersectRegions(*region, *CreateRegion(innerRect));
    block.GetPage().GetSeparatorsBoxes(*region, boxKind, true, boxes);
    RemoveIf(boxes, [&](const auto& box) { return doesBoxCutWord(box.Rect); });
}

bool CRxycSplitterBySeparatorsBoxes::doesBoxCutWord(const CSRect& boxRect) const {
    auto words = block.GetWordFragments().FindInRect(boxRect);
    const double boxArea = static_cast<double>(boxRect.Area());
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        const long long areaInside = IntersectRects(word->GetRect(), boxRect).Area();
        const long long areaOutside = word->GetRect().Area() - areaInside;
        return static_cast<double>(areaInside) > MaxWordAreaInside * boxArea &&
            static_cast<double>(areaOutside) > MaxWordAreaOutside * boxArea;
    });
}

// Answers the rectangle that each box cuts out of the block, grown to the nearest side of the block if that is wanted
// and free.
void CRxycSplitterBySeparatorsBoxes::getChildRects(
    const Kst::CArray<CSeparatorsBox>& boxes, Kst::CArray<CSRect>& rects) const {
    for (const CSeparatorsBox& box : boxes) {
        rects.Add(IntersectRects(box.Rect, block.GetRect()));
        Kst::Check(!rects.Last().IsEmpty());
    }
    if (!areCutOutsExpanded)
        return;
    for (int i = 0; i < rects.Size(); i++) {
        const CSRect expandedRect = CCutoutExpander(block).ExpandRect(rects[i]);
        const bool isMeetingOtherChild = std::ranges::any_of(
            rects, [&](const CSRect& other) { return &other != &rects[i] && other.Intersects(expandedRect); });
        if (!isMeetingOtherChild)
            rects[i] = expandedRect;
    }
}

}
