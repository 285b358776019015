#pragma once

#include "Models/Text/TextOnlyArea.h"
#include <Array.h>
#include <Object.h>

namespace Image {
class IDetectedTextObject;
}

namespace Folian {

enum TTextDirection : unsigned { TD_Horizontal = 1, TD_Vertical = 2 };

// Makes words of the texts that were detected on the page image, where they are worth more than the words of the page.
class CImageObjectsExtractor {
public:
    using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;

    explicit CImageObjectsExtractor(const CDocumentModelContext& context); // must outlive the extractor
    ~CImageObjectsExtractor();

    // The words of the analysed area in a set of directions; none when the page's own words are the better ones. They
    // are cut at separators, and words of the page fill the gaps. Only vertical words become horizontal ones.
    CWordRefs ExtractWordFragments(unsigned directions) const;

private:
    const CDocumentModelContext& context;
    const CTextOnlyArea area;

    CWordRefs convertTexts(const Kst::CArray<Kst::CPtr<Image::IDetectedTextObject>>& texts) const;
    Kst::CPtr<CWordFragment> convertText(const Image::IDetectedTextObject& text) const;
    bool areUsable(const CWordRefs& words) const;

    void cutWords(const CWordRefs& words, CWordRefs& insideWords, CWordRefs& crossingWords) const;
    void detectInversion(const CWordRefs& words) const;
    void addWordsUnder(const CWordRefs& crossingWords, CWordRefs& words) const;
    void addUncoveredWords(bool withVertical, CWordRefs& words) const;
};

}
