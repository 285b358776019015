#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

class CBlackSeparators;
class CWordFragment;

// A short number set across the line. All that it is made of is inverted, or nothing is.
struct CCjkNumeral {
    CSRect Rect;
    CSRect BoundingRect;
    Kst::CFastArray<CWordFragment*, 3> Fragments;

    void Add(CWordFragment* fragment);
    bool IsInverted() const;
};

// Numbers beside each other.
struct CCjkNumeralLine {
    CSRect Rect;
    CSRect BoundingRect;
    Kst::CFastArray<CCjkNumeral*, 4> Numerals;

    void Add(CCjkNumeral* numeral);
    // Whether some of them are nearer to each other than the smallest one is large. So is a number that stands alone.
    bool HasCloseNumerals() const;
};

// Finds the numbers among words: at most three small ones in a row, each of them thin along the line and as thick across
// it as its characters.
class CCjkNumeralsFinder {
public:
    // All that is given must outlive the finder.
    CCjkNumeralsFinder(const Kst::CArray<CWordFragment*>& words, bool isInverted,
        const CBlackSeparators& horzSeparators, const CBlackSeparators& vertSeparators, int characterSize,
        bool areNumeralsVertical);

    void FindNumerals(Kst::CPointerArray<CCjkNumeral>& numerals) const;

private:
    const Kst::CArray<CWordFragment*>& words;
    const bool isInverted;
    const CBlackSeparators& horzSeparators;
    const CBlackSeparators& vertSeparators;
    const int characterSize;
    const bool isLineVertical;

    bool isNumeralPart(const CWordFragment& word) const;
    bool isFreeOfSeparators(const CSRect& rect) const;
    // The last word with those before it that belong to the same number.
    void takeLastChain(Kst::CArray<CWordFragment*>& parts, Kst::CArray<CWordFragment*>& chain) const;
    bool areAligned(const CSRect& a, const CSRect& b) const;
};

class CCjkNumeralLinesBuilder {
public:
    explicit CCjkNumeralLinesBuilder(const Kst::CPointerArray<CCjkNumeral>& numerals) : numerals(numerals) {}

    // The lines refer to the numerals. Of lines that overlap only the tallest stays.
    void Build(Kst::CPointerArray<CCjkNumeralLine>& lines) const;

private:
    const Kst::CPointerArray<CCjkNumeral>& numerals;
};

}
