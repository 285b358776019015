#pragma once

#include "Finders/Shadows/ShadowContextObjects.h"
#include <PageObjectsSource.h>

namespace Folian {

class IPageRecognizer;

// Two answers to where the document ends, in their order.
struct CShadowHypothesesPair {
    const CShadowHypothesis& First;
    const CShadowHypothesis& Second;
};

// What all comparisons of a page look at. It is gathered once.
struct CComparatorsCommonData {
    Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    const CShadowContextObjects* ContextObjects = nullptr;
    IPageRecognizer* Recognizer = nullptr; // null: doubtful text cannot be read again
    Kst::CPtr<CLineFragments> DisputedLines; // vertical ones in the strips at the sides that the hypotheses disagree on
    Kst::CPtr<Image::IRegion> AnalyzedArea;
    int Resolution = 0; // dots per inch
    CSRect PageRect;
    bool IsDoublePagePart = false;

    // The frame of the document: the page, or its part that is analysed.
    CSRect GetFrame() const { return IsDoublePagePart ? CSRect(AnalyzedArea->GetBoundingRect()) : PageRect; }
};

}
