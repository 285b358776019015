#pragma once

#include <AbstractObjectBuilder.h>
#include <RectangularArea.h>

namespace Folian {

// A separator put together from pieces, or such a piece.
class CMergedSeparator : public Kst::CListNode<CMergedSeparator>, public CRectangularArea {
public:
    CMergedSeparator(const CSRect& rect, bool isVertical, bool isSeed, bool isJoined = false)
        : CRectangularArea(rect), IsVertical(isVertical), IsSeed(isSeed), IsJoined(isJoined) {}

    bool IsVertical;
    bool IsSeed; // a separator, to which other pieces may be joined
    bool IsJoined; // has, or is, a piece that is no separator itself
};

// Joins the pieces of broken rules, which lie one behind the other. Pieces of different orientation stay apart.
//
//     CMergedSeparatorBuilder(lineHeight, 0, false).Build(horzSeparators);
class CMergedSeparatorBuilder : public CAbstractObjectBuilder<CMergedSeparator> {
public:
    // How wide the gaps between two pieces may be along and across the rules; 0 across: they must touch or overlap.
    CMergedSeparatorBuilder(int maxGapAlong, int maxGapAcross, bool isVertical)
        : maxGapAlong(maxGapAlong), maxGapAcross(maxGapAcross), isVertical(isVertical) {}

protected:
    void SortObjects(Kst::CList<CMergedSeparator>& list) override;
    bool CanStartMerging(const CMergedSeparator& separator) const override { return separator.IsSeed; }
    bool TryMerge(CMergedSeparator& separator, CMergedSeparator* other) override;
    bool CanFollow(const CMergedSeparator& separator, const CMergedSeparator& next) const override;
    bool CanPrecede(const CMergedSeparator& separator, const CMergedSeparator& previous) const override;

private:
    const int maxGapAlong;
    const int maxGapAcross;
    const bool isVertical;
};

}
