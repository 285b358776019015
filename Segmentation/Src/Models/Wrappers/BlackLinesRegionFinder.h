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
class CWordFragment;
class IExtractedObjects;

// Finds the pixels of black lines that a printer, copier or fax has left across the text, without the letters that they
// cross.
class CPrinterBlackLinesRegionFinder {
public:
    // Accurately, words are read in the way of the accurate mode where the page offers that.
    CPrinterBlackLinesRegionFinder(Scrivo::IPageObjects* pageObjects, bool isAccurate);
    ~CPrinterBlackLinesRegionFinder();

    Kst::CPtr<Image::IRegion> Find() const; // never null

private:
    using CWords = Kst::CArray<Kst::CPtr<CWordFragment>>;
    using CSeparators = Kst::CArray<Kst::CPtr<const CBlackSeparator>>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const bool isAccurate;

    CWords findWords(const CSRect& rect, int mixinOption) const;
    int toPixels(int points) const;
    CWords findDamagedWords(const Image::IRegion& lines) const;
    void addSeparatorsInWords(const CWords& words, CSeparators& separators) const;
    void addSeparatorsInText(const Image::IRegion& lines, CSeparators& separators) const;
    Kst::CArray<Kst::CRect> findLinePixels(const CSeparators& separators) const;
};

}
