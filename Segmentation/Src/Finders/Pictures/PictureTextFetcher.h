#pragma once

#include "Objects/Text/UnconstrainedText.h"
#include <LineFragment.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class IExtractedObjects;

// Makes texts of the lines that lie on a picture:
//
//     CPictureTextFetcher fetcher(pictureRegion, pageObjects);
//     fetcher.CollectLines(pageLines);
//     fetcher.FetchText(true, texts);
class CPictureTextFetcher {
public:
    CPictureTextFetcher(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects);
    ~CPictureTextFetcher();

    // The lines must outlive the fetcher.
    void SetLines(const Kst::CArray<CLineFragment*>& lines);
    void CollectLines(const CLineFragments& lines);

    // The flag is that of the texts. Empties the array first.
    void FetchText(bool modeFlag, Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts);

private:
    using CObstacles = Kst::CArray<const CRectangularArea*>;

    const Kst::CPtr<const Image::IRegion> region;
    const CSRect regionRect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const IExtractedObjects& extractedObjects;
    Kst::CArray<CLineFragment*> lines;
    Kst::CArray<CLineFragment*> vertLines;

    void sortOutLines();
    void collectBigUnreadWords(Kst::CArray<const CWordFragment*>& words) const;
    bool isVertLineText(const CLineFragment& line, const Kst::CArray<const CWordFragment*>& bigUnreadWords) const;
    template <class T> bool crossesLine(const T& separator) const;
    void collectObstacles(CObstacles& obstacles) const;
};

}
