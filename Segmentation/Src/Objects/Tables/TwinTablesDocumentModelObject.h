#pragma once

#include "Objects/CaptionedDocumentModelObject.h"

namespace Folian {

class CTableStructure;

// Two tables side by side in one frame that are read as one, with their captions.
class CTwinTablesDocumentModelObject : public CCaptionedDocumentModelObject {
public:
    ~CTwinTablesDocumentModelObject() override;

    static Kst::CPtr<CTwinTablesDocumentModelObject> Create(
        CTableStructure* first, CTableStructure* second, Scrivo::IPageObjects* pageObjects);

    // Sets the rectangle and the quality. Needed before the tables are read, and again after a caption is set.
    void Calculate();
    const CTableStructure& GetFirstTable() const; // the left one
    const CTableStructure& GetSecondTable() const;
    CQuality GetQuality() const { return quality; }

private:
    Kst::CPtr<CTableStructure> firstTable;
    Kst::CPtr<CTableStructure> secondTable;
    CQuality quality;
    bool isCalculated = false;

    CTwinTablesDocumentModelObject(CTableStructure* first, CTableStructure* second, Scrivo::IPageObjects* pageObjects);

    void onCaptionChanged() override { isCalculated = false; }
    CQuality calculateTwinQuality() const;
    int calculateRowHeight() const;
};

}
