#pragma once

struct CSRect;

namespace Folian {

class CDocumentModelObject;
class CTableStructure;

// Parts that several kinds of objects have in common.

// What a picture, screenshot or chart covers without its captions. False, with `rect` as it was, for other objects.
bool GetObjectRectWithoutCaptions(const CDocumentModelObject& object, CSRect& rect);

// Of a table or an agglomerate of cells; null for other objects.
const CTableStructure* GetObjectTableStructure(const CDocumentModelObject& object);

}
