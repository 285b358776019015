#pragma once

#include "Objects/Tables/SplitPoint.h"
#include "Objects/Tables/TableCell.h"

namespace Folian {

class CLineFragment;
class CLineFragments;
class CTableSplitPoint;
class CTableStructure;
class CWordFragment;

// Measures of the cuts and the text of tables.

// Whether a word, or a line, was surely read as text. Only lines of a single word are doubted.
bool PassesWordFragmentRecognitionCheck(const CWordFragment& word);
bool PassesLineFragmentRecognitionCheck(const CLineFragment& line);
// Whether a line may be text of this height, and passes the check.
bool IsLineFragmentOfCompatibleHeight(const CLineFragment& line, int lineHeight);

// The lines that overlap the rectangle, in their order. When these are all, the container itself.
Kst::CPtr<CLineFragments> SelectTableLinesInRect(CLineFragments& lines, const CSRect& rect);

// The length along the cut that parts of the kinds cover, overlaps counted once.
int GetSplitPointLengthByKindsInInterval(const CSplitPoint& splitPoint, unsigned kinds, const CShortInterval& interval);
int GetSplitPointLengthByKinds(const CSplitPoint& splitPoint, unsigned kinds);
// Sums of that length and of the extents along the cuts.
void SumSplitPointLengths(
    const Kst::CPointerArray<CTableSplitPoint>& splitPoints, unsigned kinds, int& kindsLength, int& length);
// The same within a rectangle, for the cuts of one orientation that lie in it. Tells also how many these are and how
// many have parts of the kinds over more than the threshold.
void GetSplitPointsLengthsInRect(const CTableStructure& structure, unsigned kinds, const CSRect& rect,
    bool isHorizontal, int threshold, bool withBorders, int& kindsLength, int& length, int& longCount, int& count);

constexpr bool IsTopOrBottomSide(int side) {
    return side == TCS_Top || side == TCS_Bottom;
}

}
