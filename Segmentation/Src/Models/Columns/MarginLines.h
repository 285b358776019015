#pragma once

#include <LineFragment.h>
#include <ObjectsExtraction.h>

namespace Folian {

class CDocumentModelContext;

// The words of the page as lines, in which margin text is looked for. No line crosses a vertical rule of the rectangle.
// The largest gap between the words of a line is in text heights.
Kst::CPtr<CLineFragments> BuildMarginLines(
    const CDocumentModelContext& context, const CWords& words, const CSRect& rect, const Kst::rational& maxWordGap);

// Of the lines in the rectangle, by their lengths; -1 without any.
int CalculateTypicalLineHeight(const CLineFragments& lines, const CSRect& rect);

}
