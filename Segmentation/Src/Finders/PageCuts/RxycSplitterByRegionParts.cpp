#include "Finders/PageCuts/RxycSplitterByRegionParts.h"

#include "Finders/PageCuts/RxycBlockDivision.h"
#include <RegionTools.h>

namespace Folian {

bool CRxycSplitterByRegionParts::Split(CRxycSplitResult& result) const {
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    block.GetRegion()->GetComponents(parts, false);
    if (parts.Size() == 1)
        return false;
    const CSRect& blockRect = block.GetRect();
    for (const Kst::CPtr<Image::IRegion>& part : parts) {
        const CSRect rect(part->GetBoundingRect());
        CRxycBlock* const child = new CRxycBlock(block.GetPage(), rect);
        result.NewBlocks.Add(child);
        const Kst::CPtr<Image::IRegion> outside = CreateRegion(rect);
        outside->SubtractRegion(*part);
        Kst::CArray<CSRect> outsideRects;
        GetRegionRects(*outside, outsideRects);
        child->SetRegionRects(outsideRects);
        if (rect.Left == blockRect.Left)
            child->SetBoundary(RBS_Left, block.GetBoundary(RBS_Left));
        if (rect.Top == blockRect.Top)
            child->SetBoundary(RBS_Top, block.GetBoundary(RBS_Top));
        if (rect.Right == blockRect.Right)
            child->SetBoundary(RBS_Right, block.GetBoundary(RBS_Right));
        if (rect.Bottom == blockRect.Bottom)
            child->SetBoundary(RBS_Bottom, block.GetBoundary(RBS_Bottom));
    }
    DistributeWordFragments(block, result.NewBlocks);
    return true;
}

}
