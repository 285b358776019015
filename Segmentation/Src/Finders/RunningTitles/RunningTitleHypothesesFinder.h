#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"
#include <SeparatorsBox.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Finds the headers and footers of an area: short texts that stand apart from the body of the page.
//
//     CRunningTitleHypothesesFinder finder(area, lines, separatorsBoxes, pageObjects);
//     finder.Find(topTitles, bottomTitles);
//     ... // those that really are titles get their objects
//     const Kst::CPtr<Image::IRegion> body = finder.CreateRegionWithoutTitles(topTitles, bottomTitles);
class CRunningTitleHypothesesFinder {
public:
    // The lines are those of the area.
    CRunningTitleHypothesesFinder(const Image::IRegion* area, const CLineFragments* lines,
        const Kst::CArray<CSeparatorsBox>& separatorsBoxes, Scrivo::IPageObjects* pageObjects);
    ~CRunningTitleHypothesesFinder();

    void Find(CHorzRunningTitleHypotheses& topTitles, CHorzRunningTitleHypotheses& bottomTitles);

    Kst::CPtr<Image::IRegion> CreateRegionWithoutTitles(
        const CHorzRunningTitleHypotheses& topTitles, const CHorzRunningTitleHypotheses& bottomTitles);

private:
    CTitlesSearchData data;

    void collectWhiteSeparators();
    void findFrames(const Kst::CArray<CSeparatorsBox>& separatorsBoxes, Scrivo::IPageObjects* pageObjects);
    bool framesSingleLine(const CSRect& rect) const;
    void penalizeNeighbourLines(const CHorzRunningTitleHypotheses& titles) const;
};

// How a title, or a word of it, loses by its size: not at all up to the good one, a quarter from the bad one on.
CQuality CalculateTitleSizeQuality(const CSRect& rect, int good, int bad);

}
