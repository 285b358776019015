#pragma once

#include <Array.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CLineFragment;
class CLineFragments;
class CRasterComponent;
class CWordFragment;
class IExtractedObjects;

// Else it may be part of a drawing.
bool IsReadText(const CWordFragment& word);

long long GetTextArea(const CSRect& rect, const IExtractedObjects& objects);

// Whether words that were read stand on half of the line.
bool IsUnderline(const CSRect& line, const IExtractedObjects& objects);

// What hangs together there, large or small, and belongs to no word.
Kst::CArray<const CRasterComponent*> CollectComponents(const CSRect& rect, const IExtractedObjects& objects);

// Where its letters stand, as far as that is known.
int GetBase(const CLineFragment& line);
// The median; 0 without lines.
int GetKernelHeight(const Kst::CArray<const CLineFragment*>& lines);

// -1 without text.
int MeasureTextHeight(Scrivo::IPageObjects& pageObjects);

}
