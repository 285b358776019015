#pragma once

#include "Objects/Text/LineDocumentModelObject.h"
#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <WordFragment.h>

namespace Folian {

// A text line while it is put together. `Line` has the flags, the kernel and the rectangle, but no fragments: when all
// are known, a finished line is made by `CLinesExtractionContext::CreateLineObject`.
struct CLineRecord {
    const Kst::CPtr<CLineDocumentModelObject> Line;
    Kst::CPreallocatedArray<Kst::CPtr<CWordFragment>, 1> Fragments; // as they were captured
    CQuality Quality = CQuality::BestQuality; // for the finished line
    bool IsCovered = false; // by zones of the page

    explicit CLineRecord(const Kst::CPtr<CLineDocumentModelObject>& line) : Line(line) {}

    const CSRect& GetRect() const { return Line->GetRect(); } // of the fragments
};

using CLineRecords = Kst::CPointerArray<CLineRecord>;

// While lines are extracted, `CWordFragment::Marks` tells what became of a fragment.
enum TFragmentMark : unsigned {
    FM_Crossing = 1, // reaches from one kernel into the next: no line captures it
    FM_Used = 2, // belongs to a line or a drop capital, or is no text
    FM_Separator = 4, // was made of an underline or a bullet and is no word
};

inline bool IsFragmentUsed(const CWordFragment& fragment) {
    return (fragment.Marks & FM_Used) != 0;
}
inline void SetFragmentUsed(const CWordFragment& fragment, bool isUsed) {
    fragment.Marks = isUsed ? fragment.Marks | FM_Used : fragment.Marks & ~FM_Used;
}
inline bool IsSeparatorFragment(const CWordFragment& fragment) {
    return (fragment.Marks & FM_Separator) != 0;
}
inline bool IsFragmentFree(const CWordFragment& fragment) {
    return (fragment.Marks & (FM_Crossing | FM_Used)) == 0;
}

using CFragmentsList = Kst::CArray<CWordFragment*>;

}
