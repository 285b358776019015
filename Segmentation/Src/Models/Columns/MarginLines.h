#pragma once

#include <LineFragment.h>
#include <ObjectsExtraction.h>

namespace Folian {

class CDocumentModelContext;

// The words of the page as lines, in which margin text is looked for. No line crosses a vertical rule or a checkmark of the
// rectangle. Words that must be close are joined only over a normal space.
Kst::CPtr<CLineFragments> BuildMarginLines(
    const CDocumentModelContext& context, const CWords& words, const CSRect& rect, bool mustWordsBeClose);

// The typical height of the lines in the rectangle, by their lengths; -1 without any.
int CalculateTypicalLineHeight(const CLineFragments& lines, const CSRect& rect);

}
