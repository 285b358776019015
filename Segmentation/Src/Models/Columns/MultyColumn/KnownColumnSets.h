#pragma once

#include "Models/Columns/MultyColumn/ColumnsArea.h"

namespace Folian {

using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

// Remembers which columns were tried, so that another way to find columns does not try them again.
class CKnownColumnSets {
public:
    explicit CKnownColumnSets(const CColumnsArea& area) : area(area) {}

    void Add(const CRegions& columns) { columnSets.Add(columns); }
    // Whether as many columns with much the same shape and the same words were tried.
    bool Has(const CRegions& columns) const;

private:
    const CColumnsArea& area;
    Kst::CArray<CRegions> columnSets;

    bool areColumnsAlike(const Image::IRegion& a, const Image::IRegion& b) const;
    bool arePartsAlike(const Image::IRegion& a, const Image::IRegion& b) const;
    Kst::CPtr<Image::IRegion> cutToContent(const Image::IRegion& region) const;
};

}
