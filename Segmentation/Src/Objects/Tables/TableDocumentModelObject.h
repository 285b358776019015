#pragma once

#include "Objects/CaptionedDocumentModelObject.h"
#include "Objects/Tables/TableStructure.h"

namespace Image {
class IRegion;
}

namespace Folian {

// A table of the page, with the captions around it and the handwriting in it.
class CTableDocumentModelObject : public CCaptionedDocumentModelObject {
public:
    struct CTableInfo {
        CSRect Rect; // without the captions
        Kst::CPtr<CTableStructure> Structure;
        CQuality Quality;
        // Whether the table was looked for among other objects, not made because the whole area is one.
        bool IsExtracted = false;
    };

    explicit CTableDocumentModelObject(Scrivo::IPageObjects* pageObjects);
    ~CTableDocumentModelObject() override;

    // The info is not calculated yet.
    static Kst::CPtr<CTableDocumentModelObject> Create(
        CTableStructure* structure, CQuality quality, bool isExtracted, Scrivo::IPageObjects* pageObjects);

    // Needed before the info is read, and again after a caption is set. Also sets the rectangle of the object.
    void CalculateTableInfo();
    const CTableInfo& GetTableInfo() const;
    CQuality GetQuality() const { return quality; } // undefined before the info is calculated

    const Kst::CArray<Kst::CPtr<Image::IRegion>>& GetHandwrittenMarkRegions() const { return handwrittenMarkRegions; }
    void AddHandwrittenMarkRegion(Image::IRegion* region);

private:
    CQuality quality;
    CTableInfo info;
    bool isInfoCalculated = false;
    Kst::CArray<Kst::CPtr<Image::IRegion>> handwrittenMarkRegions;

    void onCaptionChanged() override { isInfoCalculated = false; }
};

}
