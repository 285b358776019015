#pragma once

#include <Array.h>
#include <Map.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class CFoundTableBlock;
class CRecognizedText;
class IPageRecognizer;
class IPageServicesSession;

// Makes text again of what only looks like a table. Lists that stand side by side, as at the foot of a web page, become a
// block each, and so do a menu and the text beside it, or the rows around a menu that stands alone.
// Preformatted text and fields that stand in text become one block, and each column of an index one.
class CFalseTablesMender {
public:
    // The recognizer may be null.
    CFalseTablesMender(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer);
    ~CFalseTablesMender();

    void Mend(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const Kst::CPtr<IPageServicesSession> pageServices;
    mutable Kst::CMap<CSRect, Kst::CPtr<CRecognizedText>> recognizedTexts; // by place

    int detectInversion(const CSRect& rect) const;
    Kst::CPtr<CRecognizedText> recognize(const CSRect& rect) const;
    bool isLetter(const CSRect& rect) const;
    Kst::CArray<CSRect> findIndexParts(const CFoundTableBlock& table) const;
    Kst::CArray<CSRect> findIndexColumns(const CFoundTableBlock& table) const;
    Kst::CArray<CSRect> findColumnsWithLinks(const CFoundTableBlock& table) const;
    bool isPreformatted(const CFoundTableBlock& table) const;
};

}
