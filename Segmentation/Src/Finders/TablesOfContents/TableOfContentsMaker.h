#pragma once

#include "Finders/TablesOfContents/ContentsCandidates.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"

namespace Folian {

class CSeparatorVariant;
class CUnderlineExpert;

// Makes tables of contents of candidates: joins titles and numbers that stand in one row, with their leaders, and finds
// captions among the other lines.
class CTableOfContentsMaker {
public:
    using CTables = Kst::CArray<Kst::CPtr<CTableOfContentsDocumentModelObject>>;

    explicit CTableOfContentsMaker(const CContentsArea& area);

    // Appends the good ones. None overlaps a better one.
    void Make(const CContentsCandidatesBuilder::CCandidates& candidates, CTables& tables) const;

private:
    using CEntry = CTableOfContentsDocumentModelObject::CEntry;
    using CEntries = Kst::CArray<CEntry>;

    const CContentsArea& area;
    const IExtractedObjects& extractedObjects;

    Kst::CPtr<CTableOfContentsDocumentModelObject> makeTable(const CContentsCandidate& candidate) const;
    bool pairLines(const CContentsCandidate& candidate, CEntries& entries, CLineObjects& otherLines) const;
    CSeparatorVariant findLeader(const CUnderlineExpert& expert, const CLineDocumentModelObject& title,
        const CLineDocumentModelObject& number) const;
    void addSeparators(CTableOfContentsDocumentModelObject& table) const;
    void addCaptions(const CLineObjects (&captionLines)[2], CTableOfContentsDocumentModelObject& table) const;

    bool hasUnderlinedNumber(const CTableOfContentsDocumentModelObject& table) const;
    void dropForeignCaptions(CTables& tables) const;
};

}
