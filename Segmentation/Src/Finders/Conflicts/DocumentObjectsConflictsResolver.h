#pragma once

#include "Finders/Conflicts/ConflictRules.h"
#include "Objects/DocumentModelObject.h"
#include <Array.h>
#include <BitSet.h>

namespace Folian {

class CParagraphDocumentModelObject;
class CWordFragment;

// Tables, tables of contents, pictures, screenshots, charts, cell agglomerates and handwritten marks are found
// independently of each other, and several of them often claim the same part of the page. The resolver decides which of
// them stay, and adapts the paragraphs to them:
//
//     CDocumentObjectsConflictsResolver resolver(pageObjects, recognizer, distance);
//     resolver.RemoveDoubtfulObjects = true;
//     resolver.ResolveConflicts(paragraphs, fragments, objects);
class CDocumentObjectsConflictsResolver {
public:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;
    using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;
    using CObjects = Kst::CArray<Kst::CPtr<CDocumentModelObject>>;

    // The distance is in pixels, about the height of small text.
    CDocumentObjectsConflictsResolver(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, int distance);

    // Also drops tables that read like lists and flow charts that are text in boxes.
    bool RemoveDoubtfulObjects = false;

    // Leaves the objects that may stand together, from top to bottom. Paragraphs that run into them are broken up; those
    // beside a table, picture or chart become its caption. Fragments of drop capitals that lose their paragraph are
    // appended to `fragments`.
    void ResolveConflicts(CParagraphs& paragraphs, CFragments& fragments, CObjects& objects) const;

    // Whether a rule decides between overlapping objects of these types; those without one can never meet here.
    static bool HasPairRule(TDocumentModelObjectType first, TDocumentModelObjectType second);
    bool IsFirstPreferred(const CDocumentModelObject& first, const CDocumentModelObject& second) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const CConflictContext context;

    bool canCoexist(const CDocumentModelObject& first, const CDocumentModelObject& second) const;
    void removeConflictingObjects(CObjects& objects) const;
    void resolvePairwise(const CObjects& objects, Kst::CDynamicBitSet& alive) const;

    bool isDoubtfulObject(const CParagraphs& paragraphs, const CDocumentModelObject& object) const;
    bool isDoubtfulTable(const CParagraphs& paragraphs, const CTableDocumentModelObject& table) const;
    bool isDoubtfulChart(const CParagraphs& paragraphs, const CChartDocumentModelObject& chart) const;

    void splitParagraphsAtObjects(CObjects& objects, CParagraphs& paragraphs, CFragments& fragments) const;
    void removeParagraphsRunningIntoObjects(
        const CObjects& objects, CParagraphs& paragraphs, CParagraphs& removedParagraphs) const;
    void attachCaptions(CParagraphs& paragraphs, const CObjects& objects) const;
};

}
