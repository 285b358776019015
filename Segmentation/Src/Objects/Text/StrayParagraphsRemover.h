#pragma once

#include <Array.h>
#include <Object.h>
#include <PageInfo.h>
#include <Rect.h>

namespace Folian {

class CDocumentModelObject;
class CLineDocumentModelObject;
class CParagraphDocumentModelObject;
class IExtractedObjects;

// Takes doubtful paragraphs of one line out of a column: badly read or small ones, and those that stand apart from its
// text. Regular paragraphs always stay.
class CStrayParagraphsRemover {
public:
    // What is known of the column with these paragraphs; -1 where it has no text.
    struct CColumn {
        CSRect Rect;
        int KernelHeight;
        int InterlineDistance;
        int Left; // means over the text
        int Right;
        int Indent; // of first lines
    };

    // `keepSmallCjkLines`: on pages in such a language small lines stay near the text.
    CStrayParagraphsRemover(const CColumn& column, const IExtractedObjects& extractedObjects,
        const Scrivo::IPageInfo& pageInfo, bool keepSmallCjkLines);

    void Remove(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const;

private:
    enum TVerdict { V_Remove, V_KeepNearText, V_Keep };

    CColumn column;
    const IExtractedObjects& extractedObjects;
    TLanguageKind languageKind;
    bool keepSmallCjkLines;

    TVerdict judge(const CParagraphDocumentModelObject& paragraph,
        const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const;
    bool isSmallTextLine(const CParagraphDocumentModelObject& paragraph) const;
    bool isBesideText(const CParagraphDocumentModelObject& paragraph,
        const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const;
    bool isApart(const CParagraphDocumentModelObject& paragraph,
        const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const;
    bool isFarFromOthers(const CParagraphDocumentModelObject& paragraph,
        const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const;
    bool isConfidentTextLine(const CLineDocumentModelObject& line) const;
    bool hasSeparatorsInRect(const CSRect& rect) const;
    bool isInFrame(const CSRect& rect, const CSRect& textRect) const;
};

}
