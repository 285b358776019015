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

}
