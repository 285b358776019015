#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include <Array.h>
#include <ObjectsExtraction.h>

namespace Folian {

class CRxycBlock;

// The words of a Chinese, Japanese or Korean page as its division by the direction of text needs them: joined to lines of
// either direction and taken out of these again.
class CCjkPageWords {
public:
    explicit CCjkPageWords(const CDocumentModelContext& context); // must outlive this

    // The page as one block, not cut yet.
    Kst::CPtr<CRxycPage> CreateRxycPage(const Kst::CArray<CSRect>& protectedRects) const;
    Kst::CPtr<CWordFragments> BuildWords(const CRxycPage& rxycPage) const; // those that lie in its block

    // Whether there is enough vertical text for a division. What lies in the protected rectangles does not count.
    bool HasVerticalText(const CWordFragments& words, const Kst::CArray<CSRect>& protectedRects) const;

private:
    using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;

    const CDocumentModelContext& context;
    IExtractedObjects& extractedObjects;
    const bool areAllWordsShown; // see `CMixinOptionGuard`

    CWordRefs collectWords() const;
    void replaceBorderWords(const CRxycPage& rxycPage, CWordRefs& words) const;
    bool isInsideBlock(const CWordFragment& word, const CRxycBlock& block) const;
    CAreas collectSeparators(const CWordRefs& words) const;
};

}
