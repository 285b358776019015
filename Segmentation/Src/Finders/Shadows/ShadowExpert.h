#pragma once

#include <Array.h>
#include <Map.h>
#include <Object.h>
#include <Rect.h>
#include <Region.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CShadowHypothesesComparator;
class CShadowHypothesesGenerator;
class IPageRecognizer;
struct CShadowContextObjects;
struct CShadowHypothesis;

struct CShadowOnDocument : public Kst::CFastObject {
    Kst::CPtr<Image::IRegion> Region; // the document without its shadows
    Kst::CPtr<const Image::IRegion> Sheet; // the part of the area that is paper
    CSRect FacingTextRect; // a strip of the facing page's text on the sheet; empty when none was found
    int KeptObjectsArea = 0; // pixels of words, separators and inverted zones in it
    bool IsConfirmedByFinder = false; // nothing of the whole page is missed in it
};

// Tells the document on a scanned page from the shadows and borders around it.
class CShadowExpert {
public:
    CShadowExpert(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, bool isDoublePagePart, int maxCount,
        bool findHandwriting, IPageRecognizer* recognizer); // maxCount -1: no limit
    ~CShadowExpert();

    Kst::CPtr<CShadowOnDocument> GetNextShadowOnDocument(); // best first; null after the last

private:
    Kst::CPtr<const Image::IRegion> area; // the sheet alone, once it is prepared
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const bool isDoublePagePart;
    const int maxCount;
    const bool findHandwriting;

    bool isPrepared = false;
    Kst::CPtrOwner<CShadowContextObjects> contextObjects; // the hypotheses point into them
    Kst::CPointerArray<CShadowHypothesis> hypotheses; // best first
    Kst::CMap<int, bool> confirmations; // by the id of the hypothesis
    int nextIndex = 0;

    void prepare();
    bool isPageOfInvertedText() const;
    void orderHypotheses(CShadowHypothesesComparator& comparator);
    void confirmHypotheses(const CShadowHypothesesGenerator& generator, const CShadowHypothesesComparator& comparator);
};

}
