#pragma once

#include <Array.h>
#include <Object.h>

namespace Folian {

class CBlackSeparator;
class CDocumentModelContext;
class CDocumentModelInstance;
class CWordFragment;

// What black lines across a scanned page do to its text: words that could not be read, and rules that run through words.
class CBlackLinesDamage {
public:
    CBlackLinesDamage();
    ~CBlackLinesDamage();

    void Find(const CDocumentModelContext& context);
    bool IsEmpty() const { return words.IsEmpty() && separators.IsEmpty(); }

    // Whether the lines are as they should be: the page is plain text from top to bottom, or they all lie in pictures,
    // charts, ruled tables or whole blocks of text.
    bool IsExplainedBy(const CDocumentModelInstance& instance, const CDocumentModelContext& context) const;

private:
    Kst::CArray<Kst::CPtr<const CWordFragment>> words;
    Kst::CArray<Kst::CPtr<const CBlackSeparator>> separators;

    void findWords(const CDocumentModelContext& context);
    void findSeparators(const CDocumentModelContext& context);
};

}
