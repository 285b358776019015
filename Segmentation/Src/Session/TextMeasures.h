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

// Else it may be part of a drawing.
bool IsReadText(const CWordFragment& word);

long long GetTextArea(const CSRect& rect, const IExtractedObjects& objects);

// What hangs together there, large or small, and belongs to no word.
Kst::CArray<const CRasterComponent*> CollectComponents(const CSRect& rect, const IExtractedObjects& objects);

// -1 without text.
int MeasureTextHeight(Scrivo::IPageObjects& pageObjects);

}
