#pragma once

#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CWordFragment;
class IExtractedObjects;

// Else it may be part of a drawing.
bool IsReadText(const CWordFragment& word);

long long GetTextArea(const CSRect& rect, const IExtractedObjects& objects);

// -1 without text.
int MeasureTextHeight(Scrivo::IPageObjects& pageObjects);

}
