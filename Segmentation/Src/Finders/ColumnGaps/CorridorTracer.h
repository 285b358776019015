#pragma once

#include "PageTextMeasures.h"
#include <Array.h>
#include <Rect.h>

namespace Folian {

class CWhiteSeparator;
class CWordFragment;

// Follows the white between words from one row of the page to the next, as long as it stays near x. What it finds is a
// line that bends; between two bends the whole white is crossed.
//
// At each place the words within some lines above and below count together, by the share of the columns of pixels that
// they cover.
class CCorridorTracer {
public:
    // The words, of which there are at least two, are sorted by top.
    CCorridorTracer(const CSRect& rect, int x, const Kst::CArray<CWordFragment*>& words,
        const CPageTextMeasures& measures, bool hasWideSpacing);

    // One of these is to be called, once.
    void TraceFromWhiteSeparator(const CWhiteSeparator& separator);
    void TraceFromWidestGap();

    // The points of the way from top to bottom; none when there is no white to begin with.
    const Kst::CArray<CSPoint>& GetLine() const { return line; }
    // The rows between which the white is open; the rectangle's own where it does not close.
    int GetTop() const { return top; }
    int GetBottom() const { return bottom; }

    // How far the white between two columns may lie from the place where it is expected.
    static int GetCorridorWidth(int wordGap, bool hasWideSpacing) { return (hasWideSpacing ? 7 : 4) * wordGap; }

private:
    struct CWindow {
        int First;
        int Last;
    };
    struct CProbe {
        CWindow Window;
        CShortInterval Gap;
    };
    using CCoverage = Kst::CArray<int>; // by column of pixels

    const CSRect rect;
    const int x;
    const Kst::CArray<CWordFragment*>& words;
    const int wordGap;
    const bool hasWideSpacing;
    const int windowHeight;
    const int minGap;
    int top;
    int bottom;
    Kst::CArray<CSPoint> line;

    int getWordTop(int index) const;
    int findWord(int y) const;
    CWindow getWindow(int index) const;
    int getWeight(const CWordFragment& word) const;
    void calculateCoverage(const CWindow& window, const CShortInterval& bounds, CCoverage& coverage) const;
    CShortInterval findWidestGap(const CCoverage& coverage, int begin) const;
    CShortInterval findGapNear(const CCoverage& coverage, int begin, const CShortInterval& gap) const;
    CShortInterval fitGap(const CShortInterval& gap, const CShortInterval& bounds) const;

    CProbe probe(int index) const;
    CShortInterval getBounds(const CShortInterval& gap, const CShortInterval& otherGap) const;
    int getDistance(const CShortInterval& gap) const;
    const CProbe& chooseOuterProbe(const CProbe& topProbe, const CProbe& bottomProbe) const;
    void trace(int index, const CShortInterval& start, const CShortInterval& bounds, bool isDown);
};

}
