#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>

namespace Folian {

class CDocumentModelContext;
class CLineFragment;
class CWordFragment;
struct CTextExtractionObjects;

// Takes out the text lines that lie on pictures, tables and other objects. The object types that count are a set with
// bit t for type t, which the caller may change between two calls.
class CTextExtractionConflictsResolver : private CDebugInfoLogger {
public:
    CTextExtractionConflictsResolver(const CDocumentModelContext& context, const unsigned& objectTypes);
    ~CTextExtractionConflictsResolver() override;

    // Appends the words that are free to be joined to new lines.
    void Resolve(CTextExtractionObjects& objects, Kst::CArray<Kst::CPtr<CLineFragment>>& lines,
        Kst::CArray<Kst::CPtr<CWordFragment>>& freedWords) const;
};

}
