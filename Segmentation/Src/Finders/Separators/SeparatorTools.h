#pragma once

namespace Image {
struct CRleRun;
}

namespace Folian {

class CBlackSeparator;
class CWordFragment;

// Does a run of the row overlap the first run of the other one, which must have one? Touching is not enough.
bool HasIntersectingInterval(const Image::CRleRun* row, const Image::CRleRun* otherRow);

// Does the ink of the word run into an end of the separator? Then the separator is a stroke of the word and no rule.
bool IsSeparatorEndTouchingWord(const CBlackSeparator& separator, const CWordFragment& word);

// Whether a rule is a row of dashes: at least four pieces, most of them within the tolerance of the usual length, which is
// -1 when unknown, or all of nearly the same length.
bool IsDashedRule(const CBlackSeparator& rule, int dashLength, int tolerance, int maxDifference);

}
