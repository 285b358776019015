#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CDocumentModelContext;
class CTableStructure;
class CWordFragments;

// What must stay whole while a page of Chinese, Japanese or Korean text is divided by the direction of its text.

// Tables, and cells that stand together.
Kst::CArray<CSRect> FindCjkTables(const CDocumentModelContext& context);
// What looks like a table but has many cells that cut vertical words.
bool IsTableOfVerticalText(const CTableStructure& structure, const CDocumentModelContext& context);

Kst::CArray<CSRect> FindCjkSeparatorsBoxes(const CDocumentModelContext& context);
Kst::CArray<Kst::CPtr<Image::IRegion>> FindCjkPictures(
    const CDocumentModelContext& context, const CWordFragments& words);

}
