#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

class CBlackSeparators;
class CWordFragment;

// A short number set across the line.
struct CCjkNumeral {
    CSRect Rect;
    CSRect BoundingRect;
    Kst::CFastArray<CWordFragment*, 3> Fragments;

    bool IsInverted() const;
};

struct CCjkNumeralLine {
    CSRect Rect;
    CSRect BoundingRect;
    Kst::CFastArray<CCjkNumeral*, 4> Numerals;

    bool HasCloseNumerals() const;
};

class CCjkNumeralsFinder {
public:
    CCjkNumeralsFinder(const Kst::CArray<CWordFragment*>& words, bool isInverted,
        const CBlackSeparators& horzSeparators, const CBlackSeparators& vertSeparators, const CSRect& pageRect,
        int resolution, int characterSize, bool areNumeralsVertical);

    void FindNumerals(Kst::CPointerArray<CCjkNumeral>& numerals);
};

class CCjkNumeralLinesBuilder {
public:
    CCjkNumeralLinesBuilder(const Kst::CPointerArray<CCjkNumeral>& numerals, int resolution);

    void Build(Kst::CPointerArray<CCjkNumeralLine>& lines);
};

}
