#pragma once

#include <Object.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;

// A reading of the page looks at its text first, and leaves pictures in pieces or joined with their neighbours. This puts
// them right: makes drawings whole, and cuts different pictures from each other.
class CPicturesMender {
public:
    explicit CPicturesMender(Scrivo::IPageObjects* pageObjects);
    ~CPicturesMender();

    void Mend(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
};

}
