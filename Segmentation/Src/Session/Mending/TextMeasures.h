#pragma once

#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CWordFragment;
class IExtractedObjects;

// Whether the word was read so well that it is no part of a drawing.
bool IsReadText(const CWordFragment& word);

// How much of the rectangle words cover that were read.
long long GetTextArea(const CSRect& rect, const IExtractedObjects& objects);

// The usual height of the lines; -1 without text.
int MeasureTextHeight(Scrivo::IPageObjects& pageObjects);

}
