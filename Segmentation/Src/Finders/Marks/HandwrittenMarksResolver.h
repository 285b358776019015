#pragma once

#include <Array.h>
#include <Object.h>
#include <PageInfo.h>
#include <Rect.h>

namespace Folian {

class CHandwrittenMarkDocumentModelObject;
class CParagraphDocumentModelObject;
class CTableDocumentModelObject;
class CUnconstrainedText;

// Moves marks of handwritten text out of `marks`, into the object that they are written in. Those that belong to none
// stay there, and so do signatures.
class CHandwrittenMarksResolver {
public:
    // A mark may stand so far above or below its paragraph, at least 1 pixel.
    CHandwrittenMarksResolver(int maxDistance, TLanguageKind languageKind, int resolution);
    ~CHandwrittenMarksResolver();

    void ResolveInParagraphs(Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks,
        const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs) const;
    void ResolveInFreeTexts(Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks,
        const Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts) const;
    void ResolveInTables(Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks,
        const Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables) const;

private:
    const int maxDistance;
    const TLanguageKind languageKind;

    int findParagraph(
        const CSRect& rect, const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs) const; // or -1
};

}
