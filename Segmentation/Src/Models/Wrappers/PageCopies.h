#pragma once

#include <Map.h>
#include <PageObjectsSource.h>

namespace Folian {

// Turned or mirrored copies of pages, for all who need the same one: each is made once.
class CPageCopies {
public:
    template <class TMakeCopy>
    Kst::CPtr<Scrivo::IPageObjects> GetOrMake(const Scrivo::IPageObjects& page, const TMakeCopy& makeCopy) {
        if (const CCopy* const known = copies.Find(&page))
            return known->Page;
        return copies.Add(&page, {&page, makeCopy()}).Page;
    }

private:
    struct CCopy {
        Kst::CPtr<const Scrivo::IPageObjects> Source; // no other page may take its address
        Kst::CPtr<Scrivo::IPageObjects> Page;
    };

    Kst::CMap<const Scrivo::IPageObjects*, CCopy> copies;
};

}
