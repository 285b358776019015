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

class CFoundBlock;
class CFoundContainerBlock;
class CFoundLayout;
class CFoundTableBlock;
class CFoundTextBlock;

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

    void SetRotation(unsigned value); // the turn that leads from the copy to the page, as Scrivo::TRotationType
    void SetMirrored(bool value) { isMirrored = value; }
    // Blocks that stood side by side may overlap once they are turned by a few degrees: with this they are given
    // outlines that keep out of each other.
    void SetReformRegions(bool value) { areRegionsReformed = value; }

    // Makes a new layout of the blocks within the area of the copy. It has no containers, and a block whose region falls
    // apart becomes several. Null when some block cannot be converted.
    Kst::CPtr<CFoundLayout> Convert(
        const Image::IRegion& area, const CFoundLayout& layout, CFoundLayoutConverterCallback& callback) const;

private:
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    Kst::CPtr<Scrivo::IPageObjects> modelPage;
    Kst::CPtr<Scrivo::IPageObjects> targetPage;
    unsigned rotation = 0;
    bool isMirrored = false;
    bool areRegionsReformed = false;

    bool convertBlocks(const Image::IRegion& area, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks,
        CFoundContainerBlock& root, CFoundLayoutConverterCallback& callback) const;
    Kst::CPtr<Image::IRegion> getConvertedBlockRegion(const CFoundBlock& block) const;
    bool convertBlock(const CFoundBlock& block, const Image::IRegion& region, CFoundContainerBlock& root,
        CFoundLayoutConverterCallback& callback) const;
    void convertTextBlock(const CFoundTextBlock& block, const Image::IRegion& region, CFoundContainerBlock& root) const;
    CRegions divideTextRegion(const CFoundTextBlock& block, const Image::IRegion& region) const;
};

// Answers the same pixels in the coordinates of another copy of the page. They are cut to both pages and must lie on both.
Kst::CPtr<const Image::IRegion> ConvertRegionBetweenPages(
    const Image::IRegion& region, const Scrivo::IPageObjects* from, const Scrivo::IPageObjects* to);
CSRect ConvertRectBetweenPages(const CSRect& rect, const Scrivo::IPageObjects* from, const Scrivo::IPageObjects* to);

}
