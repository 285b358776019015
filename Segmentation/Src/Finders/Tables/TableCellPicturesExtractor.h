#pragma once

#include <Map.h>
#include <PageObjectsSource.h>

namespace Folian {

// Finds the pictures inside a cell among those that were detected on the page image. Close ones are one picture. Answers
// are remembered.
class CTableCellPicturesExtractor {
public:
    explicit CTableCellPicturesExtractor(Scrivo::IPageObjects* pageObjects);

    const Kst::CArray<CSRect>& GetCellPictures(const CSRect& rect); // valid until the next call

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    Kst::CMap<CSRect, Kst::CArray<CSRect>> cache;

    Kst::CArray<CSRect> findPictures(const CSRect& rect) const;
};

}
