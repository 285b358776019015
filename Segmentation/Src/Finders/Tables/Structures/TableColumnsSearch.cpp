/*
 * Joins neighbouring vertical cuts of a table in place, so that one boundary seen both as a
 * separator and as a white gap ends up as one cut.
 */
#include "Finders/Tables/Structures/TableColumnsSearch.h"

#include <RectTools.h>

namespace Folian {

namespace {

constexpr unsigned SeparatorKinds = SPK_BlackSeparator | SPK_DottedSeparator | SPK_GradientSeparator;

bool hasKind(const CSplitPoint& splitPoint, unsigned kinds) {
    return (splitPoint.GetPartKinds() & kinds) != 0;
}

// Joins two cuts. Where a separator and a white gap meet, the separator tells the position.
void merge(CSplitPoint& splitPoint, const CSplitPoint& other) {
    const bool isOtherExact = hasKind(splitPoint, SPK_WhiteGap) && hasKind(other, SeparatorKinds);
    const bool isExact = hasKind(splitPoint, SeparatorKinds) && hasKind(other, SPK_WhiteGap);
    // Read before Merge, so that the position of the separator can be set again afterwards.
    const int position = isOtherExact ? other.GetPosition() : splitPoint.GetPosition();
    splitPoint.Merge(other);
    if (isOtherExact || isExact)
        splitPoint.SetPosition(position);
}

}

void MergeTableColumnCuts(CSplitPoints& splitPoints, int distance, bool mustShareRows, CQuality maxQuality) {
    for (int i = splitPoints.Size() - 1; i >= 0; i--) {
        CSplitPoint& splitPoint = *splitPoints[i];
        if (splitPoint.GetQuality() > maxQuality)
            continue;
        // The order by left edge lets the loop stop at the first cut out of reach. A merge may
        // move the right edge, so the reach is worked out anew each time.
        for (int j = i + 1; j < splitPoints.Size() && splitPoint.GetRight() + distance >= splitPoints[j]->GetLeft();) {
            const CSplitPoint& other = *splitPoints[j];
            // Cuts that overlap join whatever their positions. With a distance of 10, cuts at 100
            // to 104 and 110 to 114 with positions 102 and 112 stay separate, as their positions
            // are a full 10 apart.
            const bool areApart = other.GetRight() < splitPoint.GetLeft() || splitPoint.GetRight() < other.GetLeft();
            if (other.GetQuality() > maxQuality ||
                (mustShareRows && !OverlapVertically(splitPoint.GetRect(), other.GetRect())) ||
                (areApart && std::abs(splitPoint.GetPosition() - other.GetPosition()) >= distance)) {
                j++;
                continue;
            }
            merge(splitPoint, other);
            splitPoints.DeleteAt(j);
        }
    }
}

}
