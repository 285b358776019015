#pragma once

#include "Finders/Tables/Hypotheses/AlignedTexts.h"
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"
#include <RectTools.h>

namespace Folian {

using CLineRects = Kst::CArray<CSRect>;

struct CKeyRowsTable {
    CSRect Rect;
    int TextsLeft; // of the first column behind the names
};

// The texts among which rows of names and what is said of them are looked for, and how they lie to each other. Each part
// of that search derives from it.
class CKeyRowsArea {
public:
    CKeyRowsArea(const CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
        const CLineRects& headings, const CLineRects& lines)
        : search(search),
          whiteSeparators(whiteSeparators),
          headings(headings),
          lines(lines),
          lineHeight(search.LineHeight) {}

protected:
    static constexpr int MinNamesCount = 2;
    static constexpr int MinListLines = 3;
    // In line heights
    static constexpr int MaxColumnsDistance = 24; // between the widest name and the texts
    static constexpr int MaxIndent = 4;
    static constexpr int MaxTitledDistance = 3; // of rows below a title without a rule

    const CTableHypothesesSearch& search;
    const Kst::CArray<CSeparatorVariant>& whiteSeparators;
    const CLineRects& headings; // with the rules below them
    const CLineRects& lines; // by top
    const int lineHeight;

    // Hands over the lines that meet the rows.
    template <class TFunction> void forEachLine(int top, int bottom, const TFunction& function) const {
        ForEachTextBetween(lines, top, bottom, lineHeight, function);
    }

    // The heading between two rows that covers the position; empty: none.
    CSRect findHeading(int position, int top, int bottom) const {
        for (const CSRect& heading : headings) {
            if (heading.Left <= position && position < heading.Right && heading.Top >= top && heading.Bottom <= bottom)
                return heading;
        }
        return {};
    }

    bool isIndented(const CSRect& line, int position) const {
        return line.Left > position && line.Left < position + MaxIndent * lineHeight;
    }

    // Whether both stand on one row. A line of short letters lies inside the rows of one with long ones.
    bool areLevel(const CSRect& a, const CSRect& b) const {
        return std::min(std::abs(a.Top - b.Top), std::abs(a.Bottom - b.Bottom)) <= lineHeight / 6 ||
            GetCommonHeight(a, b) == std::min(a.Height(), b.Height());
    }
};

}
