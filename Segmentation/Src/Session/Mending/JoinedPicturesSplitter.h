#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Small signs in a row or column are found as one picture. This cuts them from each other.
class CJoinedPicturesSplitter {
public:
    explicit CJoinedPicturesSplitter(Scrivo::IPageObjects* pageObjects);
    ~CJoinedPicturesSplitter();

    // Appends the new ones.
    void Split(CFoundPictures& pictures) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    int toPixels(int points) const;
    Kst::CArray<CSRect> findSigns(const CSRect& picture) const;
    Kst::CArray<CSRect> collectInk(const CSRect& picture) const;
};

}
