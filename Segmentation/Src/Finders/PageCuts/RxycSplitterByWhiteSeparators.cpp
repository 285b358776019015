#include "Finders/PageCuts/RxycSplitterByWhiteSeparators.h"

#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <Rational.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality MinSeparatorQuality = 768;
const Kst::rational MinCoveredShare(3, 4); // of the block's height
// In line steps.
const Kst::rational MaxMissingLength = 5;
const Kst::rational MaxMissingLengthWithNarrowGaps(14, 5);

int getLineStep(const CRxycBlock& block) {
    return std::max(block.GetTextHeight(), 0) + std::max(block.GetLineGap(), 0);
}

}

CRxycSplitterByWhiteSeparators::CRxycSplitterByWhiteSeparators(CRxycBlock& block, bool hasNarrowGaps)
    : block(block),
      lineStep(getLineStep(block)),
      maxMissingLength(((hasNarrowGaps ? MaxMissingLengthWithNarrowGaps : MaxMissingLength) * lineStep).Round()) {
}

bool CRxycSplitterByWhiteSeparators::Split(CRxycSplitResult& result) const {
    findSplitPoints(result.SplitPoints);
    CreateChildBlocks(block, true, {}, result.SplitPoints, result.NewBlocks);
    DistributeWordFragments(block, result.NewBlocks);
    return !result.NewBlocks.IsEmpty();
}

void CRxycSplitterByWhiteSeparators::findSplitPoints(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) const {
    auto separators = block.GetPage().GetExtractedObjects().GetVertWhiteSeparators().FindInRect(block.GetRect());
    for (const CWhiteSeparator* separator : separators) {
        Kst::Check(separator->IsVertical());
        if (!isUsable(*separator))
            continue;
        const Kst::CPtr<CSplitPoint> splitPoint = new CSplitPoint(true, separator->GetRect(), SPK_WhiteGap);
        splitPoint->SetQuality(separator->GetQuality());
        if (isLongEnough(*splitPoint) && isStripFree(*splitPoint))
            splitPoints.Add(splitPoint);
    }
    Kst::CArray<Kst::CPtr<CSplitPoint>> crossing;
    MoveSeparatorsCrossingWords(block, splitPoints, crossing);
    if (splitPoints.IsEmpty())
        splitPoints = std::move(crossing);
}

bool CRxycSplitterByWhiteSeparators::isUsable(const CWhiteSeparator& separator) const {
    const int margin = Kst::rational(lineStep, 4).Round();
    return separator.GetQuality() >= MinSeparatorQuality && separator.GetRect().Left >= block.GetRect().Left + margin &&
        separator.GetRect().Right <= block.GetRect().Right - margin;
}

bool CRxycSplitterByWhiteSeparators::isLongEnough(const CSplitPoint& splitPoint) const {
    int blockHeight = GetRegionLengthAtColumn(block, splitPoint.GetPosition());
    int height = 0;
    if (blockHeight != 0) {
        height = GetVerticalLengthInBlock(block, splitPoint.GetRect());
    } else {
        blockHeight = block.GetRect().Height();
        height = IntersectRects(splitPoint.GetRect(), block.GetRect()).Height();
    }
    return height >= MinCoveredShare * blockHeight && height + maxMissingLength >= blockHeight;
}

// Looks at the whole height of the block.
bool CRxycSplitterByWhiteSeparators::isStripFree(const CSplitPoint& splitPoint) const {
    const CSRect& rect = splitPoint.GetRect();
    const CSRect strip(rect.Left, block.GetRect().Top, rect.Right, block.GetRect().Bottom);
    const IExtractedObjects& objects = block.GetPage().GetExtractedObjects();
    return !HasReliableTextInRect(strip, block, 0, 0) &&
        !HasObjectIntersectingRect(objects.GetHorzBlackSeparators().GetMap(), strip) &&
        !HasObjectIntersectingRect(objects.GetVertBlackSeparators().GetMap(), strip) &&
        !HasObjectIntersectingRect(objects.GetHorzDottedSeparators().GetMap(), strip) &&
        !HasObjectIntersectingRect(objects.GetVertDottedSeparators().GetMap(), strip) &&
        !HasObjectIntersectingRect(objects.GetInvertedZones().GetMap(), strip);
}

}
