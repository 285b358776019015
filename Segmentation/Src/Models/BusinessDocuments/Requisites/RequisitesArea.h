#pragma once

#include "Finders/Lines/ExtractedLines.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include <LineFragment.h>
#include <Region.h>

namespace Folian {

class IExtractedObjects;

// The part of a page where requisites are looked for, with its text lines.
class CRequisitesArea {
public:
    using CLineRefs = Kst::CArray<const CLineFragment*>;
    using CSeals = Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>>;

    explicit CRequisitesArea(const CDocumentModelContext& context);
    ~CRequisitesArea();

    const CDocumentModelContext& Context;
    const Image::IRegion& Region;
    const CSRect& Rect;
    IExtractedObjects& ExtractedObjects;

    // The lines of words that were read well, and below, by bottom, those of them that surely are text.
    const Kst::CPtr<CLineFragments>& GetAllLines() const { return allLines; }
    const CLineRefs& GetLines() const { return lines; }
    int GetTextHeight() const { return textHeight; } // in pixels, -1 when it cannot be measured

    // The lines of a region without the words that seals cover.
    CExtractedLines ExtractLines(const Image::IRegion& region, const CSeals& seals) const;

private:
    Kst::CPtr<CLineFragments> allLines;
    CLineRefs lines;
    int textHeight = -1;

    Kst::CPtr<CLineFragments> buildLines() const;
    Kst::CArray<Kst::CPtr<CWordFragment>> collectWords(const Image::IRegion& region, const CSeals& seals) const;
};

// Sorts things by their bottom edges.
template <class T> void SortByBottom(Kst::CArray<T>& objects) {
    objects.QuickSort([](const T& a, const T& b) { return a->GetBottom() < b->GetBottom(); });
}

}
