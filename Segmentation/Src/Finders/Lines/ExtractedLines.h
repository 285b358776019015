#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CDropCapDocumentModelObject;
class CLineDocumentModelObject;
class CWordFragment;

// The text lines of an area, and what was found on the way.
struct CExtractedLines {
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>> Lines; // by base line
    Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>> DropCaps; // by top
    Kst::CArray<CShortInterval> EmptyKernels; // rows where lines were expected and no text stands
    Kst::CPreallocatedArray<Kst::CPtr<CWordFragment>, 1> Fragments; // that no line and no drop capital holds
};

// Sorts the lines by base line, drop capitals and fragments by top and left, empty kernels by begin.
void SortExtractedLines(CExtractedLines& lines);

// Removes lines that lie within taller ones. The lines are sorted by base line. Fragments of removed lines become free
// and are appended to `freedFragments`, except those that were made of separators.
void RemoveNestedLines(
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& lines, Kst::CArray<Kst::CPtr<CWordFragment>>& freedFragments);

// Removes the drop capital; its fragments become free.
void RemoveDropCap(Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>& dropCaps, int index);

void RemoveUsedFragments(Kst::CArray<Kst::CPtr<CWordFragment>>& fragments);

}
