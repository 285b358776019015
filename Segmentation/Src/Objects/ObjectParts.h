#pragma once

struct CSRect;

namespace Image {
class IRegion;
}

namespace Folian {

class CDocumentModelObject;
class CTableStructure;

// Parts that several kinds of objects have in common.

// What a picture, screenshot or chart covers without its captions. False, with `rect` as it was, for other objects.
bool GetObjectRectWithoutCaptions(const CDocumentModelObject& object, CSRect& rect);

// The structure of a table or an agglomerate of cells; null for other objects.
const CTableStructure* GetObjectTableStructure(const CDocumentModelObject& object);

// Makes new captions part of a table, picture, screenshot or chart.
void UpdateCaptionedObject(CDocumentModelObject& object);

// The region of handwriting, or of a seal or signature. Other objects are no marks: internal error.
const Image::IRegion& GetMarkRegion(const CDocumentModelObject& mark);

}
