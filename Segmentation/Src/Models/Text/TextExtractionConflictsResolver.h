#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CDocumentModelContext;
class CLineFragment;
class CProbabilityImage;
class CWordFragment;
struct CTextExtractionObjects;

// Takes out the text lines that lie on pictures, tables and other objects. The object types that count are a set with
// bit t for type t, which the caller may change between two calls.
class CTextExtractionConflictsResolver {
public:
    CTextExtractionConflictsResolver(const CDocumentModelContext& context, const unsigned& objectTypes);
    ~CTextExtractionConflictsResolver();

    // Appends the words that are free to be joined to new lines. In thorough mode a word and a checkmark on it are
    // weighed against each other: the word is cut, or the checkmark goes.
    void Resolve(CTextExtractionObjects& objects, Kst::CArray<Kst::CPtr<CLineFragment>>& lines,
        Kst::CArray<Kst::CPtr<CWordFragment>>& freedWords) const;

private:
    using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;

    const unsigned& objectTypes;
    const CProbabilityImage* checkmarksImage = nullptr; // null: checkmarks are not weighed

    bool isInConflict(const CSRect& rect, const CSRect& kernel, const CTextExtractionObjects& objects) const;
    void weighCheckmarks(CWordFragment& word, CTextExtractionObjects& objects, CWordRefs& wordsWithCheckmark,
        CWordRefs& freedWords) const;
};

}
