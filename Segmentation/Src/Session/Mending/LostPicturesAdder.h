#pragma once

#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;

// A column has no place for small pictures beside its text, as the signs of notes. Those of the analysed area that no
// block holds become blocks of their own.
class CLostPicturesAdder {
public:
    CLostPicturesAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area);
    ~CLostPicturesAdder();

    // The new blocks stand where they are to be read.
    void AddLostPictures(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;
};

}
