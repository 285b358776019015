#pragma once

#include "PageExtractedObjects.h"

#include <memory>
#include <unordered_map>

namespace Folian {

// Takes over what was found on another page to one that shows all of it, turned by quarters or mirrored.
//
//     CObjectsMapper(page, mapping, turnedPage).Map();
class CObjectsMapper {
public:
    // `turnedPage` has its words, its separators and what is known of it already, in the order of the other page.
    CObjectsMapper(
        const Kst::CPtr<const CPageExtractedObjects>& page, const CPageMapping& mapping, CFoundObjects& turnedPage);

    void Map();

private:
    using CComponents = std::unordered_map<const CRasterComponent*, Kst::CPtr<CRasterComponent>>;

    const Kst::CPtr<const CPageExtractedObjects> source;
    const CFoundObjects& page;
    const CPageMapping mapping;
    CFoundObjects& result;
    const std::shared_ptr<CComponents> components = std::make_shared<CComponents>();

    CSRect mapRect(const CSRect& rect) const;
    Kst::CPtr<Image::IRegion> mapRegion(const Image::IRegion& region) const;
    CRasterComponent* mapComponent(const CRasterComponent& component);
    void mapComponents(const CRasterComponents& from, CRasterComponents& to);
    template <class T> void mapRasterInfo(const T& from, T& to);
    void mapInk(const CWordFragment& from, CWordFragment& to);

    void mapWords();
    void mapSeparators();
    void mapAreas();
    void prepareImages();
};

}
