#pragma once

#include <ExtractedObjects.h>
#include <LineFragment.h>

namespace Folian {

// The rectangles of the lines of usual height, by their tops and without bullets. A line is cut where a text of another
// column begins: after a wide space, or a usual one near others that begin at the same place. Directly below a heading a
// wide space is enough. With narrow spaces, it is also cut between names and texts that differ in their print or are
// aligned at both sides of a usual space.
void CutLinesIntoAlignedTexts(const CLineFragments& lines, const IExtractedObjects& extractedObjects, int lineHeight,
    const Kst::CArray<CSRect>& headings, bool withNarrowSpaces, Kst::CArray<CSRect>& texts);

// By its shape: as high as a line, and narrow.
bool IsBracket(const CSRect& mark, int lineHeight);
// Not with a dot, a comma or a bracket, unless it is all there is.
bool EndsWithLetter(const CSRect& text, const IExtractedObjects& extractedObjects, int lineHeight);

}
