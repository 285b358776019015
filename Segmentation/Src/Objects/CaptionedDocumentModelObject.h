#pragma once

#include "Objects/DocumentModelObject.h"
#include <Array.h>
#include <Quality.h>

namespace Folian {

// The base of objects that may have a caption at each of the four places. It owns the captions. A new caption changes
// what the object computed before, so the object is told.
class CCaptionedDocumentModelObject : public CDocumentModelObject, public ICaptionedDocumentModelObject {
public:
    CCaptionedDocumentModelObject(TDocumentModelObjectType type, Scrivo::IPageObjects* pageObjects);
    ~CCaptionedDocumentModelObject() override;

    bool HasCaption(int position) const override;
    const CCaption& GetCaption(int position) const override;
    void SetCaption(CCaption* caption, int position) override;

protected:
    virtual void onCaptionChanged() = 0;

    // The rectangle grown over all captions.
    CSRect uniteWithCaptions(CSRect rect) const;
    // The product of the qualities of the captions, the best without any.
    CQuality getCaptionsQuality() const;

private:
    Kst::CPointerArray<CCaption> captions; // null where there is none
};

}
