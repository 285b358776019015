#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CBlackSeparator;

// A drawing with white rows in it, as a window of a program, is found in pieces. Those that stand closer to each other
// than two pictures do, with nothing between them, become one. It reaches as far as the marks around it that nobody has
// read, the lines that run into it, its axes and its frame. Writing that nobody has read reaches further, all the more in
// a row. Drawings of one size in a row are one figure. Photos end where they end and stay apart, and so do windows that
// are closed by their frames.
class CPicturePartsJoiner {
public:
    explicit CPicturePartsJoiner(Scrivo::IPageObjects* pageObjects);
    ~CPicturePartsJoiner();

    // Changes the pictures, and takes those out that have gone into another. Beside them stand the other blocks.
    void Join(CFoundPictures& pictures, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& others) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    struct CPageParts {
        Kst::CArray<CSRect> LooseMarks;
        Kst::CArray<CSRect> LooseLetters;
        Kst::CArray<CSRect> LooseWriting;
        bool AreLabelsFar = false;
    };

    Kst::CArray<CSRect> findLooseMarks(const CBlocksMap& others) const;
    bool isWritingBeside(const CSRect& picture, const CSRect& line) const;
    Kst::CArray<CSRect> findFrames() const;
    Kst::CArray<CSRect> findWindowButtons() const;
    Kst::CArray<CSRect> findAxes() const;
    CSRect findViewer(const CSRect& drawing, const CFoundPictures& pictures) const;
    template <class TIsFree> CSRect widen(CSRect picture, const CPageParts& parts, const TIsFree& isFree) const;
    bool isPhoto(const CSRect& rect) const;
    bool isShaded(const CSRect& rect) const;
    bool areParts(const CSRect& first, const CSRect& second, const CPageParts& parts) const;
    bool isSignAboveName(const CSRect& sign, const CSRect& name) const;
    bool isSignBesideName(const CSRect& sign, const CSRect& name) const;
    bool areInRow(const CSRect& first, const CSRect& second) const;
    int measureWhiteBetween(const CSRect& left, const CSRect& right) const;
    bool isClosedBelow(const CSRect& window) const;
    bool isWriting(const CSRect& part) const;
    bool isFramed(const CSRect& part) const;
    bool isLarge(const CSRect& part) const;
    bool isLabel(const CSRect& part, const CSRect& drawing) const;
    bool isEdgeOfGround(const CBlackSeparator& rule) const;
    bool isOnDarkGround(const CSRect& rect) const;
    bool isInWindow(const CSRect& window, const CSRect& part) const;
    bool hasLongStroke(const CSRect& rect) const;
    bool isRuleBetween(const CSRect& first, const CSRect& second) const;
};

}
