/*
 * Builds a text block from rectangles: each becomes a word of the best quality, and each word a
 * line of its own.
 */
#pragma once

#include "Objects/Text/AdditionalTextBlock.h"
#include <initializer_list>
#include <LineFragment.h>

namespace Support {

// Text of lines with one word each.
inline Folian::CAdditionalTextBlock MakeBlock(const CSRect& rect, std::initializer_list<CSRect> lines,
    bool isVertical = false, bool isFromTextExtraction = false) {
    Folian::CAdditionalTextBlock block(rect, false, isVertical, isFromTextExtraction);
    for (const CSRect& lineRect : lines) {
        const Kst::CPtr<Folian::CWordFragment> word = new Folian::CWordFragment(lineRect);
        // Direction and quality are set before the line is made from the word.
        word->SetVertical(isVertical);
        word->SetQuality(Folian::CQuality::BestQuality);
        block.AddLine(new Folian::CLineFragment(word.Ptr()));
    }
    return block;
}

}
