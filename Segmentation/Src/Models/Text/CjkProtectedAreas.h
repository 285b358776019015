#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CDocumentModelContext;
class CWordFragments;

// What must stay whole while a page of Chinese, Japanese or Korean text is divided by the direction of its text.

// Tables, and cells that stand together. What looks like a table but cuts vertical words is vertical text.
Kst::CArray<CSRect> FindCjkTables(const CDocumentModelContext& context);
Kst::CArray<CSRect> FindCjkSeparatorsBoxes(const CDocumentModelContext& context);
Kst::CArray<Kst::CPtr<Image::IRegion>> FindCjkPictures(
    const CDocumentModelContext& context, const CWordFragments& words);

}
