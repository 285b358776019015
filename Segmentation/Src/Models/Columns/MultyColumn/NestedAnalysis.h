#pragma once

#include "Models/Columns/MultyColumn/ColumnsArea.h"
#include "Models/Framework/DocumentModelInstance.h"

namespace Folian {

class CTextColumnIncut;

// Lets the document models read parts of the area.
class CNestedAnalysis {
public:
    explicit CNestedAnalysis(const CColumnsArea& area) : area(area) {}
    CNestedAnalysis(const CNestedAnalysis&) = delete;
    CNestedAnalysis& operator=(const CNestedAnalysis&) = delete;

    // What stands above or below the columns, as one column. Null when it makes no sense as such.
    Kst::CPtr<CDocumentModelInstance> ReadPart(const CSRect& rect);

    // The incut within its region, without the areas of the parts above and below, which may be null. Null when nothing is
    // left of it.
    Kst::CPtr<CDocumentModelInstance> ReadIncut(const CTextColumnIncut& incut, const Image::IRegion& region,
        const Image::IRegion* upperArea, const Image::IRegion* lowerArea) const;

private:
    struct CPart {
        CSRect Rect;
        Kst::CPtr<CDocumentModelInstance> Instance;
    };

    const CColumnsArea& area;
    Kst::CArray<CPart> parts; // each number of columns asks for much the same ones
};

// What to read of an incut: its exact shape, or on a digital page the object that it is, or its rectangle. A new region.
Kst::CPtr<Image::IRegion> CreateIncutRegion(const CTextColumnIncut& incut, bool isDigitalPage);

}
