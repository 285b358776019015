/*
 * Gives a document object a fixed number of caption places, each null while it has no caption.
 * SetCaption fills a place and reports the change; the protected-style helpers combine the
 * captions' rectangles and qualities, skipping empty places.
 */
#include "Objects/CaptionedDocumentModelObject.h"

#include "Objects/Text/Caption.h"
#include <Errors.h>

namespace Folian {

CCaptionedDocumentModelObject::CCaptionedDocumentModelObject(
    TDocumentModelObjectType type, Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(type, pageObjects) {
    // Makes every place at once, so that HasCaption can index any valid position.
    captions.SetSize(CaptionPositionsCount);
}

CCaptionedDocumentModelObject::~CCaptionedDocumentModelObject() = default;

bool CCaptionedDocumentModelObject::HasCaption(int position) const {
    Kst::Check(position >= 0 && position < CaptionPositionsCount);
    return captions[position] != nullptr;
}

const CCaption& CCaptionedDocumentModelObject::GetCaption(int position) const {
    // HasCaption also checks the range, so a bad position and an empty place both fail here.
    Kst::Check(HasCaption(position));
    return *captions[position];
}

void CCaptionedDocumentModelObject::SetCaption(CCaption* caption, int position) {
    captions.ReplaceAt(position, caption);
    // Called after the replacement, so that it finds the new caption in place.
    onCaptionChanged();
}

CSRect CCaptionedDocumentModelObject::uniteWithCaptions(CSRect rect) const {
    for (const CCaption* caption : captions) {
        if (caption != nullptr)
            rect.UnionRect(caption->GetRect());
    }
    return rect;
}

CQuality CCaptionedDocumentModelObject::getCaptionsQuality() const {
    // The starting value is also the result when there are no captions.
    CQuality quality = CQuality::BestQuality;
    for (const CCaption* caption : captions) {
        if (caption != nullptr)
            quality = quality * caption->GetQuality();
    }
    return quality;
}

}
