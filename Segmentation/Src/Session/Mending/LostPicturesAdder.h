#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CBlackSeparator;
class CFoundBlock;
class CFoundLayout;
class CRectangularAreasMapBody;
class IExtractedObjects;

// Whether something that nobody has read stands there on dark ground.
bool HasLightDrawing(const CSRect& rect, const IExtractedObjects& objects);

// A column has no place for small pictures beside its text, as logos and the signs of notes, nor has a table. Those of the
// analysed area that no block holds become blocks of their own.
class CLostPicturesAdder {
public:
    CLostPicturesAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area);
    ~CLostPicturesAdder();

    // The new blocks stand where they are to be read.
    void AddLostPictures(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;

    void removeGrounds(CFoundLayout& foundLayout) const;
    bool isCovered(const CSRect& rect, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks) const;
    bool isPageHead(const CSRect& rect) const;
    bool isAroundPage(const CSRect& rect) const;
    bool isPageBorder(const CSRect& rect) const;
    void findDrawings(const CFoundLayout& foundLayout, int textHeight, Kst::CArray<CSRect>& drawings) const;
    int getTextHeightFor(const CSRect& drawing, int textHeight) const;
    bool isCorner(const CBlackSeparator& rule) const;
    bool isBetweenLines(const CFoundBlock& block, const CSRect& rect, int textHeight) const;
    bool isDrawn(const CBlackSeparator& rule, const CRectangularAreasMapBody& marks, int textHeight) const;
    Kst::CPtr<Image::IRegion> createFreeSurroundings(
        const Kst::CArray<CSRect>& parts, Kst::CArray<CSRect>& obstacles, int distance) const;
    template <class TTest> bool hasText(const CSRect& rect, const TTest& test) const;
    bool isFreeOfText(const CSRect& rect) const;
};

}
