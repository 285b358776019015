#pragma once

#include "FoundLayout/FoundTableBlock.h"

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayoutConverterCallback;

// Rebuilds a found table on another copy of its page. A quarter turn makes columns of the rows; turns and mirrors
// reverse the order.
class CFoundTableBlockConverter {
public:
    // The rotation is the turn that leads from the model page to the target page, as Scrivo::TRotationType.
    CFoundTableBlockConverter(const Scrivo::IPageObjects* modelPage, const Scrivo::IPageObjects* targetPage,
        unsigned rotation, bool isMirrored);

    // The pages are turned to each other by a few degrees: the rows of one run aslant over the straight splits of the other.
    bool IsAslant = false;

    // Adds the table to the container, with the given rectangle on the target page. False when the callback refuses it
    // or cannot do without it.
    bool Convert(const CFoundTableBlock& table, const CSRect& rect, CFoundContainerBlock& container,
        CFoundLayoutConverterCallback& callback) const;

private:
    const Scrivo::IPageObjects* const modelPage;
    const Scrivo::IPageObjects* const targetPage;
    // What happens to the table, in this order.
    const bool isTransposed;
    const bool isTopBottomFlipped;
    const bool isLeftRightFlipped;

    template <class T> void turnSides(T (&sides)[4]) const;
    CFoundTableBlock::CSplits convertSplits(const CFoundTableBlock& table, bool areVertical) const;
    Kst::CPtr<CSplitPoint> convertSplitPoint(const CSplitPoint* split) const;
    int convertPosition(const CSplitPoint& split, const CSplitPoint& result) const;
    CSRect convertPartRect(const CSRect& rect) const;
    bool convertCells(const CFoundTableBlock& table, CFoundTableBlock& result) const;
};

}
