#include <MergedSeparator.h>

#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

// Sorts the pieces in the order in which they are gone through, across the rules: horizontal ones from top to bottom.
void CMergedSeparatorBuilder::SortObjects(Kst::CList<CMergedSeparator>& list) {
    SortRectListByPosition(list, !isVertical);
}

bool CMergedSeparatorBuilder::TryMerge(CMergedSeparator& separator, CMergedSeparator* other) {
    const int horzGap = CalculateHorzGap(separator.GetRect(), other->GetRect());
    const int vertGap = CalculateVertGap(separator.GetRect(), other->GetRect());
    if (separator.IsVertical != other->IsVertical || (isVertical ? vertGap : horzGap) > maxGapAlong ||
        (isVertical ? horzGap : vertGap) > maxGapAcross)
        return false;

    separator.IsSeed |= other->IsSeed;
    separator.IsJoined |= other->IsJoined;
    separator.SetRect(UniteRects(separator.GetRect(), other->GetRect()));
    delete other;
    return true;
}

bool CMergedSeparatorBuilder::CanFollow(const CMergedSeparator& separator, const CMergedSeparator& next) const {
    return isVertical ? separator.GetRight() + maxGapAlong >= next.GetLeft()
                      : separator.GetBottom() + maxGapAlong >= next.GetTop();
}

bool CMergedSeparatorBuilder::CanPrecede(const CMergedSeparator& separator, const CMergedSeparator& previous) const {
    return CanFollow(previous, separator);
}

}
