#pragma once

#include "Models/Text/TextOnlyArea.h"

namespace Folian {

// What a model asks of the words of its page when it may take its time.
struct CTextWordsRules {
    CQuality SureWordQuality; // of less sure words the page may have smaller pieces
    CQuality FreeWordQuality; // for the rows of text on a turned page
    bool AreCloseRowsOneText; // when rows and columns of text are told apart
};

// Chooses the words of an area for the models that read a page without looking for its layout.
class CTextWordsCollector {
public:
    using CWordRefs = CTextOnlyArea::CWordRefs;

    // The context and the area, which has the same context, must outlive the collector.
    CTextWordsCollector(const CDocumentModelContext& context, const CTextOnlyArea& area);

    // `areDetected`: the words come from the texts that were detected on the page image.
    CWordRefs Collect(const CTextWordsRules& rules, bool& areDetected) const;
    // All words of the page but specks.
    CWordRefs CollectAll() const;

private:
    const CDocumentModelContext& context;
    const CTextOnlyArea& area;
    IExtractedObjects& extractedObjects;

    CWordRefs collectPageWords() const;
    void addVerticalText(CWordRefs& words) const;

    CWordRefs collectThoroughly(const CTextWordsRules& rules) const;
    void addSmallerWords(const CWordRefs& doubtfulWords, CWordRefs& words) const;
    void addFreeHorizontalWords(CQuality minQuality, CWordRefs& words) const;
    void addMarks(CWordRefs& words) const;

    CWordRefs collectOfBothDirections(bool areCloseRowsOneText) const;
    bool isVertWordPreferred(const CWordFragment& vertWord, const CWordRefs& words, bool areCloseRowsOneText) const;
};

}
