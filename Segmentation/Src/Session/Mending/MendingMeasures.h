#pragma once

#include <Array.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRasterComponent;
class CWordFragment;
class IExtractedObjects;

// Whether the word was read so well that it is no part of a drawing.
bool IsReadText(const CWordFragment& word);

// How much of the rectangle words cover that were read.
long long GetTextArea(const CSRect& rect, const IExtractedObjects& objects);

// What hangs together in the rectangle, large or small, and belongs to no word.
Kst::CArray<const CRasterComponent*> CollectComponents(const CSRect& rect, const IExtractedObjects& objects);

// The usual height of the lines; -1 without text.
int MeasureTextHeight(Scrivo::IPageObjects& pageObjects);

}
