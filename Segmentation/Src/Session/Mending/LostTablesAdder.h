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

class CFoundLayout;

// The reading of the page that won may have made text of a good table that another one found. It takes its place again.
class CLostTablesAdder {
public:
    CLostTablesAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area);
    ~CLostTablesAdder();

    void AddLostTables(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;
};

}
