#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// A drawing with white rows in it, as a window of a program, is found in pieces. Those that stand closer to each other
// than two pictures do, with nothing between them, become one. It reaches as far as the marks around it that nobody has
// read, the lines that run into it and its axes. Writing that nobody has read reaches further, all the more in a row.
// Photos end where they end and stay apart.
class CPicturePartsJoiner {
public:
    explicit CPicturePartsJoiner(Scrivo::IPageObjects* pageObjects);
    ~CPicturePartsJoiner();

    // Changes the pictures, and takes those out that have gone into another. Beside them stand the other blocks.
    void Join(CFoundPictures& pictures, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& others) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    int toPixels(int points) const;
    Kst::CArray<CSRect> findLooseMarks(const CBlocksMap& others) const;
    Kst::CArray<CSRect> findAxes() const;
    CSRect findViewer(const CSRect& drawing, const CFoundPictures& pictures) const;
    template <class TIsFree>
    CSRect widen(CSRect picture, const Kst::CArray<CSRect>& looseMarks, const TIsFree& isFree) const;
    bool areParts(const CSRect& first, const CSRect& second) const;
    bool isPhoto(const CSRect& rect) const;
    bool isWriting(const CSRect& part) const;
    bool isWritingBeside(const CSRect& picture, const CSRect& line) const;
};

}
