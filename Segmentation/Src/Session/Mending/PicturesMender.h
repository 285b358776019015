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
// This puts them right: makes drawings whole, and cuts different ones from each other.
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
    Kst::CPtr<CFoundPictureBlock> findPicture(CFoundBlock& block) const;
};

}
