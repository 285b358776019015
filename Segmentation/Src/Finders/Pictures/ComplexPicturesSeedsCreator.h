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

class CRasterComponent;
class CRxycCoverage;
class IExtractedObjects;

// Answers where an area has pictures that are made of many pieces, and where it can be cut between them. It is made for
// one area and keeps nothing between two questions.
class CComplexPicturesSeedsCreator {
public:
    using CRects = Kst::CArray<CSRect>;
    using CCuts = Kst::CArray<CShortInterval>;

    // Cuts usually avoid the pictures of the source document. One that covers the whole area is no obstacle when this is
    // allowed.
    CComplexPicturesSeedsCreator(
        const IExtractedObjects* extractedObjects, bool isCoveringPictureAllowed, const Image::IRegion* area);
    ~CComplexPicturesSeedsCreator();

    // What counts as large in the area, in pixels: a third of its smaller side, but 16 to 64 points.
    static int CalculateSeedSize(const IExtractedObjects& extractedObjects, const Image::IRegion& area);

    // Large components that are no text, and the connected regions that they form in the area.
    void FindSeeds(Kst::CArray<const CRasterComponent*>& seeds) const;
    void FindSeedRegions(Kst::CArray<Kst::CPtr<Image::IRegion>>& regions) const;

    // Pictures of the source document with text of its own on them.
    void FindTextPictureRects(CRects& rects) const;
    // Large curves in drawings of the source document.
    void FindCurveRects(const Scrivo::IPageObjects& pageObjects, Kst::CArray<Kst::CRect>& rects) const;

    // Free strips through the whole area between the pictures, nearest to them: rows for horizontal cuts, columns for
    // vertical ones. They cross no obstacle and, unless this is the first cut of a page, horizontal ones leave blocks of
    // text whole. `cuts` must be empty.
    void FindHorizontalCuts(const CRects& pictures, const CRects& obstacles, bool isFirstCut,
        const CRxycCoverage& coverage, CCuts& cuts) const;
    void FindVerticalCuts(const CRects& pictures, const CRects& obstacles, CCuts& cuts) const;

    // Whether a strip runs between two lines of one block of text.
    static bool IsStripInsideText(const CSRect& strip, const CRxycCoverage& coverage);

private:
    const Kst::CPtr<const IExtractedObjects> extractedObjects;
    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const int seedSize;
    const bool cutsMayCrossPictures;

    // A cut that had to cross a picture only counts when there is no better one.
    struct CCut {
        CShortInterval Interval;
        bool IsClean = true;
    };
    class CRowTest;

    bool canCutsCrossPictures(bool isCoveringPictureAllowed) const;
    bool isCrossedByTextLine(const CSRect& rect) const;
    bool isTextPicture(const CSRect& rect) const;
    Kst::CPtr<Image::IRegion> buildSeedsRegion(const Kst::CArray<const CRasterComponent*>& seeds) const;

    int getMinCutLength() const;
    CCut findHorizontalCut(int from, int to, const CRects& obstacles, bool isDownward, bool isFirstCut,
        const CRxycCoverage& coverage) const;
    void countOccupiedColumns(const CRects& pictures, const CRects& obstacles, Kst::CArray<int>& columns) const;
    CCut narrowByPictures(const CShortInterval& strip, bool isVertical) const;
    void takeCuts(const Kst::CArray<CCut>& found, CCuts& cuts) const;
};

}
