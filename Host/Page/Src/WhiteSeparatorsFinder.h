#pragma once

#include "RowSpaces.h"

#include <Array.h>
#include <Quality.h>
#include <Rational.h>
#include <Rect.h>

#include <map>
#include <span>
#include <utility>

namespace Folian {

class CSurroundings;

struct CWhiteBand {
    CSRect Rect;
    CQuality Quality;
};

// Finds vertical white bands, such as the gutters between text columns: gaps in single rows of text that continue from
// row to row. Neither text nor an obstacle stands in a band, but the columns of a table go on through the rules between
// its rows. Bands come by left, then top.
class CWhiteSeparatorsFinder {
public:
    // The length is in text heights. A scanned page needs wider bands than a digital one.
    CWhiteSeparatorsFinder(int textHeight, bool isScannedPage, const Kst::rational& minLength);

    // What the words say. It tells monospaced text, whose words stand one below the other by themselves.
    struct CText {
        int Length = 0; // in characters
        bool HasLetters = false;
        bool IsName = false; // of letters, which is never a mark at the edge of a line
    };
    void SetTexts(const Kst::CArray<CSRect>& rects, const Kst::CArray<CText>& values);

    void Find(const Kst::CArray<CSRect>& textRects, const Kst::CArray<CSRect>& obstacles,
        const Kst::CArray<CSRect>& rules, Kst::CArray<CWhiteBand>& bands) const;

private:
    const int textHeight;
    const int minWidth;
    const int minLength;
    std::map<std::pair<short, short>, CText> texts; // by left and top

    bool isName(const CSRect& word) const {
        const auto text = texts.find({word.Left, word.Top});
        return text != texts.end() && text->second.IsName;
    }

    // How far apart edges at one place may lie.
    int getTolerance() const { return textHeight >= 20 ? textHeight / 10 : 1; }

    struct CGap {
        CSRect Rect;
        short WordLeft; // of the word before it
        bool IsWide;
        bool IsApart; // wider than the spaces between words
        bool IsInListing;
        bool IsOfMark;
    };
    void findRowGaps(const Kst::CArray<CSRect>& texts, const CRowSpaces& spaces, const CSurroundings& surroundings,
        Kst::CArray<CGap>& gaps) const;
    bool isGapOfMark(const CSRect& left, const CSRect& right, const CSurroundings& surroundings) const;
    bool isBehindMark(const CSRect& left, const CSRect& right, const CSurroundings& surroundings) const;
    void joinGaps(const Kst::CArray<CGap>& gaps, bool withNarrowGaps, const CSurroundings& surroundings,
        Kst::CArray<CSRect>& bands) const;
    bool alignGap(const CSRect& gap, const CSurroundings& surroundings, CSRect& band) const;
    bool joinGap(const CSRect& gap, const CSurroundings& surroundings, CSRect& band) const;
    void addAlignedTexts(const Kst::CArray<CSRect>& texts, const CRowSpaces& spaces, const CSurroundings& surroundings,
        Kst::CArray<CWhiteBand>& bands) const;
    void addRowsBelowRules(const Kst::CArray<CSRect>& texts, const Kst::CArray<CSRect>& rules, const CRowSpaces& spaces,
        const CSurroundings& surroundings, Kst::CArray<CWhiteBand>& bands) const;
    static void dropCoveredBands(Kst::CArray<CSRect>& bands);
    bool areMonospace(const CSRect& left, const CSRect& right) const;
    bool isInMonospacedLine(
        const CRowSpaces::CSpace& place, const Kst::CArray<CSRect>& words, const CRowSpaces& spaces) const;
    void dropBandsInMonospacedText(
        const Kst::CArray<CSRect>& words, const CRowSpaces& spaces, Kst::CArray<CWhiteBand>& bands) const;
    bool isInMonospacedText(const CSRect& band, std::span<const CRowSpaces::CSpace* const> rowSpaces,
        const Kst::CArray<CSRect>& words, const CRowSpaces& spaces) const;
    CQuality calculateQuality(const CSRect& band) const;
};

}
