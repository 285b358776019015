/*
 * Searches a tree of objects depth first, going from an object to its parts and then to the
 * paragraphs of its captions. A match ends the descent into the parts but not into the captions.
 * Results are appended in the order of the visit.
 */
#include "Objects/CollectModelObjects.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"

namespace Folian {

void CollectModelObjects(const CDocumentModelObject& object, TDocumentModelObjectType type,
    Kst::CArray<const CDocumentModelObject*>& result) {
    if (object.GetType() == type) {
        result.Add(&object);
    } else {
        Kst::CArray<const CDocumentModelObject*> parts;
        object.CollectParts(parts);
        for (const CDocumentModelObject* part : parts)
            CollectModelObjects(*part, type, result);
    }

    // CollectParts does not deliver captions, so they need this pass of their own.
    const auto* const captionedObject = Kst::TryCast<const ICaptionedDocumentModelObject>(&object);
    if (captionedObject == nullptr)
        return;
    for (int i = 0; i < ICaptionedDocumentModelObject::CaptionPositionsCount; i++) {
        if (!captionedObject->HasCaption(i))
            continue;
        for (const auto& paragraph : captionedObject->GetCaption(i).GetParagraphs())
            CollectModelObjects(*paragraph, type, result);
    }
}

}
