#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundBlock;

// Tells what looks like a picture but shows nothing: fields and rows of buttons, the signs on a dark bar, the dark ground
// of text, black boxes and white paper, and a text with signs among it that was taken for a chart. The words on them have
// blocks of their own. Pictures of the source document count, and so does text that nobody has read: it is nowhere else.
class CFalsePicturesExpert {
public:
    explicit CFalsePicturesExpert(Scrivo::IPageObjects* pageObjects);
    ~CFalsePicturesExpert();

    bool IsFalsePicture(const CFoundBlock& block) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const int textHeight;

    bool isBlackBox(const CSRect& rect) const;
    bool isMenuSign(const CSRect& rect) const;
    bool isOnDarkGround(const CSRect& rect) const;
    bool isField(const CSRect& rect) const;
    bool isEmptyField(const CSRect& rect) const;
    bool isPairOfFields(const CSRect& rect) const;
    bool isMenu(const CSRect& rect) const;
    bool isPageHead(const CSRect& rect) const;
    bool isGroundOfText(const CSRect& rect) const;
    bool isPlainGround(const CSRect& rect) const;
    bool isBare(const CSRect& rect) const;
    bool isFrame(const CSRect& mark) const;
    bool isText(const CSRect& rect) const;
    bool hasLineAt(const CSRect& stripe, bool isVertical) const;
    int findWidestGap(const CSRect& rect) const;
};

}
