#pragma once

#include "Finders/Lines/ExtractedLines.h"
#include "Objects/Text/TextColumnIncut.h"
#include <Array.h>
#include <Rational.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class IExtractedObjects;

// One search for the incuts of a column: where it looks, and what it asks of an incut.
struct CIncutsSearch {
    const Image::IRegion& Column;
    const CSRect ColumnRect;
    const IExtractedObjects& ExtractedObjects;
    const CExtractedLines* const Lines; // or null: then there is no telling on which side an incut lies
    const int LineHeight;

    int MinWidth;
    int MaxWidth;
    Kst::rational SizeFactor;
    Kst::rational WidthRatio;
    unsigned Passes;

    bool HasPass(TIncutSource source) const { return (Passes >> source & 1) != 0; }

    // The part of the column's rectangle beside the given one, in the same rows.
    CSRect GetLeftBand(const CSRect& rect) const { return {ColumnRect.Left, rect.Top, rect.Left, rect.Bottom}; }
    CSRect GetRightBand(const CSRect& rect) const { return {rect.Right, rect.Top, ColumnRect.Right, rect.Bottom}; }
};

enum TIncutSide { IS_None, IS_Left, IS_Right };

// Something by which an incut may be found.
struct CIncutCandidate {
    CSRect Rect;
    TIncutSide Side = IS_None;
    // Where an incut made of it begins and ends; -1: as the candidate does.
    int TopLimit = -1;
    int BottomLimit = -1;
    bool IsBar = false; // a drawn separator, or a box: belongs to the incut
    bool IsBox = false;
};
using CIncutCandidates = Kst::CArray<CIncutCandidate>;

}
