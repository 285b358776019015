#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Tells what looks like a picture but shows nothing: fields and menus, the head of a page, lines that were read in part,
// and text with signs among it that was taken for a chart. The words on them have blocks of their own. Pictures of the
// source document count, and so does text that nobody has read: it is nowhere else.
class CFalsePicturesExpert {
public:
    // The blocks are those of the layout, and must outlive the expert.
    CFalsePicturesExpert(Scrivo::IPageObjects* pageObjects, const CFoundBlocks& blocks);
    ~CFalsePicturesExpert();

    bool IsFalsePicture(const CFoundBlock& block) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const CFoundBlocks& blocks;

    bool isField(const CSRect& rect) const;
    bool isMenu(const CSRect& rect) const;
    bool isPageHead(const CSRect& rect) const;
    bool isText(const CSRect& rect) const;
    bool hasLineAt(const CSRect& stripe, bool isVertical) const;
    int findWidestGap(const CSRect& rect) const;
};

}
