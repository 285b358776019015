#pragma once

#include "Finders/Lines/ExtractedLines.h"
#include <BitSet.h>
#include <Rect.h>

namespace Folian {

// The part of some rows of lines that lies on one side of a white channel, to have its lines extracted anew. The lines
// stay as they are until `ReplaceLinesByChannelSide`.
struct CChannelSide {
    CSRect Rect;

    // What goes when the side is taken: its lines and rows by their height alone.
    Kst::CDynamicBitSet Lines;
    Kst::CDynamicBitSet EmptyKernels;
    Kst::CDynamicBitSet DropCaps;
    Kst::CDynamicBitSet FreeFragments;

    Kst::CArray<Kst::CPtr<CWordFragment>> Fragments; // all words that lie in the rectangle
    CExtractedLines NewLines; // made of them

    CChannelSide(const CExtractedLines& lines, const CSRect& rect);

    // Do the fragments make good lines, with hardly anything left over? `lines` are those of the constructor.
    bool IsGood(const CExtractedLines& lines) const;
};

// Puts the new lines of one side in the place of the old ones of both. The fragments of the other side become free.
void ReplaceLinesByChannelSide(CExtractedLines& lines, const CChannelSide& side, const CChannelSide& otherSide);

}
