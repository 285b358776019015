/*
 * Supplies tests with words and calculated text lines made from bare rectangles, on a blank page.
 * Direction and inversion are set on the maker and apply to what it makes from then on, so a test
 * changes them before asking for a line.
 */
#pragma once

#include "Objects/Text/LineDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <initializer_list>
#include <PageInfo.h>
#include <WordFragment.h>

namespace Support {

// A page with the kinds that a test asks for.
class CTestPageInfo : public Scrivo::IPageInfo {
public:
    explicit CTestPageInfo(int languageKind = 0, int pageKind = 0) : languageKind(languageKind), pageKind(pageKind) {}

    // The cast lets a test choose a kind by its number.
    TLanguageKind GetLanguageKind() const override { return static_cast<TLanguageKind>(languageKind); }
    int GetPageKind() const override { return pageKind; }
    bool AreSeparatorsTrusted() const override { return false; }
    bool IsVerticalTextPage() const override { return false; }
    bool IsCleanPage() const override { return false; }

private:
    int languageKind;
    int pageKind;
};

// Makes text lines without reading a page. Words have the best quality:
//
//     CLineMaker maker;
//     const auto line = maker.MakeLine({{0, 90, 100, 125}, {110, 90, 200, 125}}, 100, 120);
class CLineMaker {
public:
    // The lines are created on this page, which is also open to tests that need one for other
    // objects.
    Kst::CPtr<Scrivo::IPageObjects> Page = CPageMaker(200, 200).Build();
    Kst::CPtr<Scrivo::IPageInfo> PageInfo = new CTestPageInfo;
    bool IsVertical = false;
    bool IsInverted = false;

    Kst::CPtr<Folian::CWordFragment> MakeWord(const CSRect& rect) const {
        const Kst::CPtr<Folian::CWordFragment> word = new Folian::CWordFragment(rect);
        word->SetVertical(IsVertical);
        word->SetInverted(IsInverted);
        word->SetQuality(Folian::CQuality::BestQuality);
        return word;
    }

    Kst::CPtr<Folian::CLineDocumentModelObject> MakeLine(
        std::initializer_list<CSRect> words, int upperLine, int baseLine) const {
        const Kst::CPtr<Folian::CLineDocumentModelObject> line = Folian::CLineDocumentModelObject::Create(Page.Ptr());
        // The line takes its flags before its words, because a word whose inversion differs from
        // the line's is refused.
        line->SetVertical(IsVertical);
        line->SetInverted(IsInverted);
        line->SetBaseLines(upperLine, baseLine);
        for (const CSRect& word : words)
            line->AddFragment(MakeWord(word).Ptr());
        // The line comes back ready to be measured; after adding more words, a test must calculate
        // it again.
        line->Calculate(PageInfo.Ptr(), false, false);
        return line;
    }

    // One word that is all kernel.
    Kst::CPtr<Folian::CLineDocumentModelObject> MakeLine(const CSRect& rect) const {
        // The kernel lies across the direction of the text, so it runs from left to right for
        // vertical lines and from top to bottom for the others.
        return IsVertical ? MakeLine({rect}, rect.Left, rect.Right) : MakeLine({rect}, rect.Top, rect.Bottom);
    }
};

}
