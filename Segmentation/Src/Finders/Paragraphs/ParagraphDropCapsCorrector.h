#pragma once

#include "Finders/Paragraphs/TextCluster.h"
#include "Objects/Text/TextColumnIncut.h"

namespace Image {
class IRegion;
}

namespace Folian {

class IPageRecognizer;

// Settles the drop capitals of a text column after its paragraphs are built. Those of the paragraphs are tested again,
// and letters among the things that cut into the column at its left edge are found. A good one joins the paragraphs
// beside it to the one that it begins. The others become incuts, or their fragments are free again.
class CParagraphDropCapsCorrector {
public:
    CParagraphDropCapsCorrector(const Image::IRegion* column, Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer, bool recognitionOption);
    ~CParagraphDropCapsCorrector();

    // No drop capital becomes an incut.
    void SetNoIncuts(bool value) { areIncutsProhibited = value; }

    // The paragraphs stand from top to bottom; `dropCaps` are those that they hold, `releasedDropCaps` those that
    // belong to none of them.
    void Correct(CParagraphObjects& paragraphs, CDropCaps& dropCaps, const CDropCaps& releasedDropCaps,
        Kst::CArray<CTextColumnIncut>& incuts, CFreeFragments& freeFragments);

private:
    // A letter and the paragraphs beside it.
    struct CCandidate {
        CSRect Rect;
        CFreeFragments Fragments;
        CQuality Quality;
        CParagraphObjects Paragraphs; // from top to bottom
    };
    using CCandidates = Kst::CArray<CCandidate>;
    struct CColumn;

    const CSRect columnRect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const bool recognitionOption;
    bool areIncutsProhibited = false;

    CCandidates findCandidates(const CColumn& column) const;
    bool findCandidateInIncut(
        const CColumn& column, const CTextColumnIncut& incut, int& index, CCandidate& candidate) const;
    void selectLetterFragments(const CSRect& incutRect, const CParagraphDocumentModelObject& paragraph,
        CFreeFragments& letterFragments, long long& insideArea) const;
    void rejectBadCandidates(CCandidates& candidates, CCandidates& rejected) const;
    void releaseDropCaps(const CCandidate& candidate, CColumn& column) const;
    bool canBecomeIncut(const CSRect& rect, const CColumn& column) const;
    void giveBack(const CSRect& rect, const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments, CColumn& column,
        Kst::CArray<CTextColumnIncut>& newIncuts) const;
    void apply(const CCandidate& candidate, CColumn& column) const;
    void recalculate(CParagraphDocumentModelObject& paragraph) const;
};

}
