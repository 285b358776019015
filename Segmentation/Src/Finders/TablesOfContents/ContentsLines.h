#pragma once

#include "Objects/Text/LineMeasures.h"
#include <Array.h>
#include <Rect.h>

namespace Folian {

class CWordFragment;

// The text lines of an area, by base line, and the white between their words. Page numbers stand behind white space that
// many lines share, so the profiles count, for each column of the area, the lines that are white or black there. Lines
// are known by their index and taken in ranges [first, last).
class CContentsLines {
public:
    using CProfile = Kst::CArray<int>; // one value for each x of the area

    // The area must not be empty. The lines must outlive this object.
    CContentsLines(const CSRect& areaRect, const CLineObjects& lines);

    int Size() const { return lines.Size(); }
    CLineDocumentModelObject& operator[](int index) const { return *lines[index]; }
    const CSRect& GetAreaRect() const { return areaRect; }

    int CalculateMedianKernelHeight(int first, int last) const; // wide lines weigh more

    // Counts the lines with a gap that is as wide as `minGap` and as so many typical gaps of the line.
    CProfile BuildGapProfile(int first, int last, int minGap, int typicalGaps) const;
    CProfile BuildTextProfile(int first, int last) const;

    // These tell whether the line has a gap of so many typical gaps that reaches into the column, or one that holds all
    // of the interval.
    bool HasGapAtColumn(int line, const CShortInterval& column, int typicalGaps) const;
    bool HasGapAround(int line, const CShortInterval& interval) const;

    int GetInterlineDistance(int upper, int lower) const;
    bool AreTooFarApart(int upper, int lower) const;

private:
    const CSRect areaRect;
    const CLineObjects& lines;
    Kst::CArray<Kst::CArray<CShortInterval>> gaps; // of each line, from left to right
};

}
