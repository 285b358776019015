#pragma once

#include "RowSpaces.h"
#include "Surroundings.h"
#include "WhiteSeparatorsFinder.h"

#include <functional>
#include <vector>

namespace Folian {

// Finds columns of text that stand as close to the text before them as the words of a line to each other. What tells
// them from words that only happen to stand one below the other: the texts before them differ in width and still leave
// the column at one place, where some rows have wider white than their other words, or begin.
class CAlignedTextsFinder {
public:
    using CIsMark =
        std::function<bool(const CRowSpaces::CSpace&)>; // does a bullet or number of a line stand before it?

    // The texts are those of the spaces: by left, then top.
    CAlignedTextsFinder(const Kst::CArray<CSRect>& texts, const CRowSpaces& spaces, const CSurroundings& surroundings,
        int textHeight, CIsMark isMark);

    // Appends the white before each column, the better the longer it is.
    void Find(Kst::CArray<CWhiteBand>& bands) const;

private:
    // A text that begins at the place of the column.
    struct CRow {
        int Text;
        const CRowSpaces::CSpace* Gap; // from the text before it, or null
        int WhiteLeft; // of the white before it and above, up to the last row
        int Distance; // from the last row
    };
    using CRows = std::vector<CRow>;
    struct CEvidence;

    const Kst::CArray<CSRect>& texts;
    const CRowSpaces& spaces;
    const CSurroundings& surroundings;
    const int textHeight;
    const int minWidth;
    const int tolerance; // of texts that begin at one place
    const CIsMark isMark;

    const CRowSpaces::CSpace* findGap(int text) const;
    bool isNear(const CSRect& text, const CSRect& band) const;
    bool isAlignedBelow(const CSRect& text, const CSRect& first) const;
    bool addRow(int text, CSRect& band, CRows& rows) const;

    CRows selectColumn(const CRows& rows) const;
    bool isColumn(const CRows& rows) const;
    CEvidence collectEvidence(const CRows& rows) const;
    bool isIsolated(const CRows& rows) const;
    bool isInSentence(const CRow& row, const CRows& others) const;
    int getExcess(const CRow& row) const;
    bool isApart(const CRow& row) const { return 5 * getExcess(row) >= textHeight; }
    int findLine(const CRow& row, int& wordsCount) const;
    CWhiteBand makeBand(const CRows& rows) const;
};

}
