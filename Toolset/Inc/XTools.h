#pragma once

#include <TextLayer.h>

namespace Kst {
class CUnicodeSet;
}

namespace Folian {

class CWordFragments;
class CXTextRunObjectInfo;
class IExtractedObjects;

// Questions to the text layer of a page, that is the text and the pictures of the source document.

// The more exact rectangle, if there is one.
const Kst::CRect& GetLetterRect(const CXCharacter& character);

// The first character of the set among those that are not to be passed over. `character` changes only when there is one.
bool FindFirstLetterInSet(const CXTextRunObjectInfo& info, const Kst::CUnicodeSet& set, char16_t& character);

// Has any character an exact rectangle? Not without a text layer.
bool HasLetterRects(const IXTextLayer* textLayer);

// The place in the drawing order of the text drawn last; -1 without text. All words must come from the text layer.
int GetMaxTextRunOrder(const CWordFragments& words);

// Is the page in fact one picture that is drawn over all of its text and covers more than eight tenths of it?
bool IsCoveredByTopXPicture(const IExtractedObjects& extractedObjects);

}
