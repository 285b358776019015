#pragma once

#include "Objects/DocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <Quality.h>

namespace Folian {

// A header or footer of the page, or a title at its side. The flags, the rectangle and the lines are given first; then
// the title is completed.
class CRunningTitleDocumentModelObject : public CDocumentModelObject {
public:
    static Kst::CPtr<CRunningTitleDocumentModelObject> Create(Scrivo::IPageObjects* pageObjects);
    ~CRunningTitleDocumentModelObject() override;

    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value) { isVertical = value; }

    // Both are undefined until they are set; the text quality also stays so when nothing was read.
    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }
    CQuality GetTextQuality() const { return textQuality; }
    void SetTextQuality(CQuality value) { textQuality = value; }

    void AddLine(CLineDocumentModelObject* line);
    // The lines must have the flags of the title. The rectangle grows over them.
    void Complete();
    const CLineObjects& GetLines() const; // by base line; needs a complete title

    void CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const override; // the lines

private:
    CQuality quality;
    CQuality textQuality;
    CLineObjects lines;
    bool isInverted = false;
    bool isVertical = false;
    bool isComplete = false;

    explicit CRunningTitleDocumentModelObject(Scrivo::IPageObjects* pageObjects);
};

}
