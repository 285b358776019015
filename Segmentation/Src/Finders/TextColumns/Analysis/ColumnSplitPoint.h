#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian {

class CLineDocumentModelObject;
class CParagraphDocumentModelObject;

namespace TextColumnAnalysis {

// Rows in which a column may be cut, with what lies around them. Anything that is cut by them speaks against the cut.
struct CSplitPoint {
    CSplitPoint();
    ~CSplitPoint();

    CShortInterval Interval;
    CSRect Rect; // the rows as far as the area reaches
    bool IsAreaBound = false; // at the upper or lower edge of a part of the area: always a cut
    CQuality Quality;

    Kst::CPtr<CLineDocumentModelObject> TopLine; // the nearest lines, or null
    Kst::CPtr<CLineDocumentModelObject> BottomLine;
    Kst::CArray<CSeparatorVariant> PinkingSeparators; // vertical, from one line to the other
    Kst::CArray<CSeparatorVariant> AdjacentSeparators; // vertical, ending between the lines
    Kst::CArray<CSeparatorVariant> AlongSeparators; // horizontal
    Kst::CArray<CSRect> AdjacentBoxes; // framed boxes with an edge between the lines
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> PinkingParagraphs;
    Kst::CArray<Kst::CPtr<CWordFragment>> PinkingFragments; // that belong to no line

    int GetMiddle() const { return (Interval.Begin + Interval.End) / 2; }
};

}

}
