#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Cuts pictures at the lines of text that run between their drawings and are part of neither, and from each other those
// that stand side by side with texts of their own. The text has blocks of its own.
class CJoinedPicturesSplitter {
public:
    explicit CJoinedPicturesSplitter(Scrivo::IPageObjects* pageObjects);
    ~CJoinedPicturesSplitter();

    // Appends the new pictures. What comes from the source document stays as it is.
    void Split(CFoundBlocks& blocks) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    int toPixels(int points) const;
    Kst::CArray<CSRect> cut(const CSRect& picture, bool isRow) const;
    bool areApart(const CSRect& left, const CSRect& right, const CSRect& picture) const;
    bool haveOwnTexts(const CSRect& left, const CSRect& right, int top, int bottom) const;
    Kst::CArray<CSRect> collectInk(const CSRect& picture) const;
    int measureText(const CSRect& rect) const;
};

}
