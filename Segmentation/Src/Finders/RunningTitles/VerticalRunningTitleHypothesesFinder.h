#pragma once

#include "Finders/RunningTitles/RunningTitleHypothesis.h"
#include "Finders/RunningTitles/VerticalTextPieces.h"

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

using CVertRunningTitleHypotheses = Kst::CArray<Kst::CPtr<CVertRunningTitleHypothesis>>;

// Finds titles that run up or down the sides of an area, and words that belong to them. The text of the source document
// tells such words at once; otherwise they are looked for on the image.
class CVerticalRunningTitleHypothesesFinder {
public:
    CVerticalRunningTitleHypothesesFinder(
        const Image::IRegion* area, bool hasOnlyHorizontalCjkText, Scrivo::IPageObjects* pageObjects);
    ~CVerticalRunningTitleHypothesesFinder();

    // The lines are those of the area. Appends to the lists.
    void Find(const CLineFragments& lines, CVertRunningTitleHypotheses& leftTitles,
        CVertRunningTitleHypotheses& rightTitles) const;

    // All words of the area that may belong to vertical text.
    void CollectPossibleVerticalTextObjects(Kst::CArray<CWordFragment*>& words) const;

    // The area without the titles and what lies between them and its sides.
    Kst::CPtr<Image::IRegion> CreateRegionWithoutTitles(
        const CVertRunningTitleHypotheses& leftTitles, const CVertRunningTitleHypotheses& rightTitles) const;

private:
    using CWords = Kst::CArray<CWordFragment*>;
    using CLines = Kst::CArray<CLineFragment*>;

    CVertTitlesSearchData data;
    const bool hasOnlyHorizontalCjkText;

    void findRuledBands();
    CSRect getStrip(bool isLeft) const;

    void findByXWords(bool isLeft, CVertRunningTitleHypotheses& titles) const;
    CWords collectSidewaysXWords(bool isLeft) const;
    void widenByComponents(CSRect& rect) const;
    void findCompanion(const CSRect& title, int wordWidth, bool isLeft, CVertRunningTitleHypotheses& titles) const;
    CWords collectCompanionWords(const CSRect& title, int wordWidth) const;

    void findByImage(const CLineFragments& lines, bool isLeft, CVertRunningTitleHypotheses& titles) const;
    Kst::CPtr<CLineFragments> buildVerticalLines(const CWords& pieces, const CSRect& strip) const;
    int chooseSeedLine(const CLines& lines) const;
    bool isCrossedByHorizontalText(const CLineFragment& title, const CLineFragments& lines) const;

    CSRect getTitleWithZone(const CVertRunningTitleHypothesis& title) const;
};

}
