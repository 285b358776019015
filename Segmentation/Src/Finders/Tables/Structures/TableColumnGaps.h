#pragma once

#include "Finders/Tables/Structures/TableColumnsSearch.h"
#include <climits>

namespace Folian {

// Finds the white gaps between the columns of a table: the valleys of a profile that tells for each column of pixels how
// much text stands there.
class CTableColumnGapsFinder {
public:
    // The dots of these separators count as text.
    CTableColumnGapsFinder(const CTableColumnsSearch& search, const Kst::CArray<const CDottedSeparator*>& leaders);

    // Begins at the left edge of the table.
    const Kst::CArray<int>& GetProfile() const { return profile; }

    void Find(Kst::CArray<CShortInterval>& gaps) const; // in page coordinates

private:
    // A run of equal values where the profile turns. Maxima and minima alternate; the first and the last are maxima.
    struct CPlateau {
        int Left;
        int Right;
        int Value;

        int GetWidth() const { return Right - Left; }
        int GetCenter() const { return (Left + Right) / 2; }
    };
    using CPlateaus = Kst::CArray<CPlateau>;

    const CTableColumnsSearch& search;
    const int valleyWidth;
    Kst::CArray<int> profile;
    int rowsHeight = 0; // of the table; without the white above and below a single row

    bool isLoneNoise(const CLineFragment& line) const;
    void add(const CSRect& rect);
    int getSmoothingRadius() const { return (search.MinGap + 9) / 10; }

    void findPlateaus(CPlateaus& plateaus) const;
    bool isInColumns(const CPlateau& peak) const;
    bool isNarrow(const CPlateau& valley) const;
    int measureWhiteSeparators(const CPlateau& valley) const;
    bool isLowPeak(const CPlateau& peak, const CPlateau& valley) const;
    void removeLowPeaks(CPlateaus& plateaus) const;
    bool isFlatValley(const CPlateau& valley, const CPlateau& peak, int meanPeak) const;
    static int calculateMeanPeak(const CPlateaus& plateaus);
    void removeFlatValleys(int meanPeak, CPlateaus& plateaus) const;
    void convertToGaps(const CPlateaus& plateaus, Kst::CArray<CShortInterval>& gaps) const;
    void fitToColumns(CShortInterval& gap) const;
};

}
