#pragma once

#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundBlock;
class CFoundLayout;
class CFoundTableBlock;

// Decides what becomes of blocks that are hard to convert. Each refusal makes the whole conversion fail.
class CFoundLayoutConverterCallback {
public:
    virtual ~CFoundLayoutConverterCallback() = default;

    virtual bool CanConvertTable(const CFoundTableBlock&) { return false; }
    virtual bool CanSkipBlock(const CFoundBlock&) { return false; }
};

// Brings a layout that was found on a turned, mirrored or otherwise changed copy of a page back to the page itself.
class CFoundLayoutConverter {
public:
    // The copy and the page must be different objects.
    CFoundLayoutConverter(Scrivo::IPageObjects* modelPage, Scrivo::IPageObjects* targetPage);
    ~CFoundLayoutConverter();

    void SetRotation(unsigned value) { rotation = value; } // of the copy against the page, as Scrivo::TRotationType
    void SetMirrored(bool value) { isMirrored = value; }
    void SetReformRegions(bool value) { areRegionsReformed = value; }

    // A new layout of the blocks within the area of the copy. Null when some block cannot be converted.
    Kst::CPtr<CFoundLayout> Convert(
        const Image::IRegion& area, const CFoundLayout& layout, CFoundLayoutConverterCallback& callback) const;

private:
    Kst::CPtr<Scrivo::IPageObjects> modelPage;
    Kst::CPtr<Scrivo::IPageObjects> targetPage;
    unsigned rotation = 0;
    bool isMirrored = false;
    bool areRegionsReformed = false;
};

// The same pixels in the coordinates of another copy of the page. They are cut to both pages and must lie on both.
Kst::CPtr<const Image::IRegion> ConvertRegionBetweenPages(
    const Image::IRegion& region, const Scrivo::IPageObjects* from, const Scrivo::IPageObjects* to);

}
