#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;

// A reading of the page looks at its text first, and leaves pictures lost, in pieces or joined with their surroundings.
// This puts them right: adds those that no block holds, joins the parts of a drawing, cuts different ones from each
// other, and takes out what only looks like a picture.
class CPicturesMender {
public:
    CPicturesMender(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area);
    ~CPicturesMender();

    void Mend(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;

    bool isTableOfPhotos(const CFoundBlock& block) const;
    bool isDrawnTable(const CFoundBlock& block) const;
    void joinParts(
        const CFoundBlocks& blocks, CFoundPictures& pictures, Kst::CArray<Kst::CPtr<const CFoundBlock>>& others) const;
};

}
