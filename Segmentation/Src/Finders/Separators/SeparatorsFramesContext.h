#pragma once

#include <Array.h>
#include <SeparatorVariant.h>

namespace Folian {

class CWordFragments;

// What the searches for frames know of an area: its separators, where its words are, and what is near.
class CSeparatorsFramesContext {
public:
    // A text height of -1 is unknown: everything must fit exactly then.
    CSeparatorsFramesContext(const CSRect& areaRect, const CWordFragments& words, int textHeight);

    const CSRect AreaRect;
    Kst::CArray<CSeparatorVariant> HorzSeparators;
    Kst::CArray<CSeparatorVariant> VertSeparators;

    const int TextHeight; // 0 when unknown
    const int FarDistance; // ends the strips in which text beside a row is looked for

    // Any rectangle; one that is empty has no words.
    bool HasWords(int left, int top, int right, int bottom) const;
    // Are there words just above the row as well as just below it?
    bool DoesTextRunAcrossRow(int left, int right, int row) const;

    // Is the way from the separator to this side of the area free of words?
    bool DoesReachTop(const CSeparatorVariant& separator) const;
    bool DoesReachBottom(const CSeparatorVariant& separator) const;
    bool DoesReachLeft(const CSeparatorVariant& separator) const;
    bool DoesReachRight(const CSeparatorVariant& separator) const;

    // How far the ends of two vertical separators may be off.
    static int GetEndTolerance(const CSeparatorVariant& a, const CSeparatorVariant& b, int maxTolerance);

private:
    const CWordFragments& words;
    const int nearDistance; // begins these strips
};

}
