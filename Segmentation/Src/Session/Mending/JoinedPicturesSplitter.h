#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Cuts pictures at the lines of text that run between their drawings and are part of neither, and from each other small
// signs in a row or column, signs that stand beside their lines of text, and the photos of a sheet or table. A field with
// its text goes out of the picture. The text has blocks of its own.
class CJoinedPicturesSplitter {
public:
    explicit CJoinedPicturesSplitter(Scrivo::IPageObjects* pageObjects);
    ~CJoinedPicturesSplitter();

    // Appends the new ones.
    void Split(CFoundPictures& pictures) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    int toPixels(int points) const;
    // All answer the picture itself when it stays whole.
    Kst::CArray<CSRect> cutAtText(const CSRect& picture) const;
    Kst::CArray<CSRect> cutBetweenCells(const CSRect& picture) const;
    Kst::CArray<CSRect> cutBetweenColumns(const CSRect& picture) const;
    bool isOnOneDarkGround(const CSRect& picture) const;
    Kst::CArray<CSRect> cutBetweenSigns(const CSRect& picture) const;
    bool isLogoWithName(const Kst::CArray<CSRect>& parts) const;
    Kst::CArray<CSRect> findSignsInFrame(const CSRect& picture) const;
    Kst::CArray<CSRect> cutBetweenRows(const CSRect& picture, const Kst::CArray<CSRect>& components) const;
    Kst::CArray<CShortInterval> findTextRows(const CSRect& rect) const;
    Kst::CArray<CSRect> findGrid(const CSRect& picture) const;
    Kst::CArray<CSRect> collectInk(const CSRect& picture) const;
    Kst::CArray<CSRect> collectComponents(const CSRect& picture) const;
    Kst::CArray<CSRect> collectDrawnRects(const CSRect& picture) const;
    void addSmallMarks(const CSRect& picture, Kst::CArray<CSRect>& rects) const;
    bool endsLineOfText(const CSRect& sign) const;
    bool isDrawing(const CSRect& part) const;
    bool isFramed(const CSRect& part) const;
    int findFrameTop(const CSRect& picture) const;
    bool isTextBetween(const CSRect& above, const CSRect& below, const CSRect& picture) const;
    int measureText(const CSRect& rect) const;
    template <class TTest> int measureText(const CSRect& rect, const TTest& test) const;
};

}
