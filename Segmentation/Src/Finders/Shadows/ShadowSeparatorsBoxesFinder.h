#pragma once

#include <Array.h>
#include <PageObjectsSource.h>
#include <SeparatorsBox.h>

namespace Folian {

// Finds the boxes of separators that surely belong to the document: those that rules form, and those that rules form
// around large marks.
class CShadowSeparatorsBoxesFinder {
public:
    // The separators are those of the area. Everything must outlive the finder.
    CShadowSeparatorsBoxesFinder(const Image::IRegion& area, Scrivo::IPageObjects& pageObjects,
        const Kst::CArray<CBlackSeparator*>& blackSeparators, const Kst::CArray<CDottedSeparator*>& dottedSeparators,
        int textHeight);

    void Find(Kst::CArray<CSeparatorsBox>& boxes) const; // appends

private:
    using CBoxes = Kst::CArray<CSeparatorsBox>;

    const Image::IRegion& area;
    const CSRect areaRect;
    Scrivo::IPageObjects& pageObjects;
    const IExtractedObjects& extractedObjects;
    const Kst::CArray<CBlackSeparator*>& blackSeparators;
    const Kst::CArray<CDottedSeparator*>& dottedSeparators;
    const int textHeight;

    void buildBoxesOfSeparators(CBoxes& boxes) const;
    void buildBoxesAroundLargeComponents(CBoxes& boxes) const;
    static void removeOverlappingBoxes(CBoxes& boxes);
};

}
