#pragma once

#include <Array.h>
#include <Rational.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CColumnsArea;

// The numbers of columns worth trying in the text rectangle of the area, as a set: those of whose even boundaries each
// lies near a tall white separator, or near a place where words are far apart for as long as the columns are full.
unsigned FindPossibleColumnCounts(const CColumnsArea& area, unsigned excludedCounts);

// The height of the tallest white gap in each column of pixels of the rectangle. The objects must lie inside.
void ComputeVerticalGapProfile(const CSRect& rect, const Kst::CArray<CSRect>& objectRects, Kst::CArray<int>& profile);

// Marks the places around which a share of the `tolerance` columns of pixels has gaps of the height.
void MarkGapColumns(const Kst::CArray<int>& profile, int minHeight, int tolerance, const Kst::rational& share,
    Kst::CArray<bool>& marks);

}
