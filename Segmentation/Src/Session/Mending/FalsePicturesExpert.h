#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundBlock;

// Tells what looks like a picture but shows nothing: fields and menus, the head of a page, lines that were read in part,
// and text with signs among it that was taken for a chart. The words on them have blocks of their own. Pictures of the
// source document count, and so does text that nobody has read: it is nowhere else.
class CFalsePicturesExpert {
public:
    explicit CFalsePicturesExpert(Scrivo::IPageObjects* pageObjects);
    ~CFalsePicturesExpert();

    bool IsFalsePicture(const CFoundBlock& block) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    bool isField(const CSRect& rect) const;
    bool isMenu(const CSRect& rect) const;
    bool isPageHead(const CSRect& rect) const;
    bool isText(const CSRect& rect) const;
    bool hasLineAt(const CSRect& stripe, bool isVertical) const;
    int findWidestGap(const CSRect& rect) const;
};

}
