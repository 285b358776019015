#pragma once

#include "Objects/DocumentModelObject.h"

namespace Folian {

// Appends the objects of one type among the given one and all that are nested in it, captions included. What stands
// inside an object of the type is not looked at, except its captions.
void CollectModelObjects(const CDocumentModelObject& object, TDocumentModelObjectType type,
    Kst::CArray<const CDocumentModelObject*>& result);

// The same for an array of references or plain pointers. T is the class of the objects of this type.
//
//     Kst::CArray<const CPictureDocumentModelObject*> pictures;
//     CollectModelObjects(objects, MOT_Picture, pictures);
template <class TObject, class T>
void CollectModelObjects(
    const Kst::CArray<TObject>& objects, TDocumentModelObjectType type, Kst::CArray<const T*>& result) {
    Kst::CArray<const CDocumentModelObject*> found;
    for (const TObject& object : objects)
        CollectModelObjects(*object, type, found);
    for (const CDocumentModelObject* object : found)
        result.Add(&Kst::ClassCast<const T>(object));
}

}
