#pragma once

#include "Objects/DocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/RecognizedColumnQuality.h"

namespace Image {
class IRegion;
}

namespace Folian {

// The column of line numbers at the side of a legal page or between two text columns.
class CNumberingColumnDocumentModelObject : public CDocumentModelObject {
public:
    // The region gives the rectangle. There must be two lines, none of them vertical.
    CNumberingColumnDocumentModelObject(Image::IRegion* region, const CLineObjects& lines,
        const CRecognizedColumnQuality& recognizedQuality, CQuality quality, Scrivo::IPageObjects* pageObjects);
    ~CNumberingColumnDocumentModelObject() override;

    Image::IRegion* GetRegion() const;
    const CLineObjects& GetLines() const { return lines; } // by base line
    CQuality GetQuality() const { return quality; }
    const CRecognizedColumnQuality& GetRecognizedQuality() const { return recognizedQuality; }

    int GetMedianLineGap() const; // white between the rectangles of two lines, at least 0

    void CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const override; // the lines

private:
    Kst::CPtr<Image::IRegion> region;
    CLineObjects lines;
    CQuality quality;
    CRecognizedColumnQuality recognizedQuality;
    mutable int medianLineGap = -1; // until it is asked for
};

}
