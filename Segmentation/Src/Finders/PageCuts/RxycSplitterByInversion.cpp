#include "Finders/PageCuts/RxycSplitterByInversion.h"

#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

bool CRxycSplitterByInversion::Split(CRxycSplitResult& result) const {
    Kst::CArray<const CInvertedZone*> zones;
    findZones(zones);
    return split(zones, result);
}

bool CRxycSplitterByInversion::SplitWithWords(const CWordFragments& words, CRxycSplitResult& result) const {
    Kst::CArray<const CInvertedZone*> zones;
    findZones(zones);
    RemoveIf(zones, [&](const auto& zone) { return !HasInvertedWordInZone(words, *zone); });
    return split(zones, result);
}

void CRxycSplitterByInversion::findZones(Kst::CArray<const CInvertedZone*>& zones) const {
    const Kst::CPtr<const Image::IRegion> region = block.GetRegion();
    block.GetPage().GetExtractedObjects().GetInvertedZones().GetObjectsIntersectingRect(block.GetRect(), zones);
    RemoveIf(zones, [&](const auto& zone) { return !DoesObjectIntersectRegion(*zone, *region); });
}

bool CRxycSplitterByInversion::split(const Kst::CArray<const CInvertedZone*>& zones, CRxycSplitResult& result) const {
    if (zones.IsEmpty())
        return false;
    Kst::CArray<CSRect> cutOutRects; // of all zones so far: zones may overlap
    for (const CInvertedZone* zone : zones) {
        const CSRect& zoneRect = zone->GetRect();
        if (zoneRect.IsEmpty())
            continue;
        CRxycBlock* const zoneBlock = new CRxycBlock(block.GetPage(), IntersectRects(zoneRect, block.GetRect()));
        result.NewBlocks.Add(zoneBlock);
        zoneBlock->SetFlag(RBF_Inverted);
        Kst::CArray<CSRect> foreignRects = cutOutRects;
        if (zone->HasFreeShape()) {
            Kst::CArray<CSRect> rects;
            const Kst::CPtr<Image::IRegion> outside = CreateRegion(zoneRect);
            outside->SubtractRegion(*zone->GetOwnRegion());
            GetRegionRects(*outside, rects);
            foreignRects.Append(rects);
            GetRegionRects(*zone->GetOwnRegion(), rects);
            cutOutRects.Append(rects);
        } else {
            cutOutRects.Add(zoneRect);
        }
        zoneBlock->SetRegionRects(foreignRects);
    }

    Kst::CPtrOwner<CRxycBlock> restBlock(new CRxycBlock(block.GetPage(), block.GetRect()));
    restBlock->SetRegionRects(cutOutRects);
    DistributeWordFragmentsWithRest(block, result.NewBlocks, *restBlock);
    result.NewBlocks.Add(restBlock.Detach());
    return true;
}

}
