#pragma once

#include "Models/BusinessDocuments/Letter/BusinessLetter.h"
#include "Models/BusinessDocuments/Letter/LetterBodyBuilder.h"
#include "Objects/Text/LineMeasures.h"

namespace Folian {

struct CExtractedLines;

// Finds the body of a letter: blocks of text on one left edge and of similar width.
class CLetterBodyFinder {
public:
    // Where seals and signatures are expected, words under them are rated more kindly.
    CLetterBodyFinder(const CDocumentModelContext& context, bool areSealsExpected)
        : context(context), areSealsExpected(areSealsExpected) {}

    // Sets the measures and the body of the letter. False when there is no body.
    bool Find(CBusinessLetter& letter) const;

private:
    using CParagraphObjects = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;
    struct CText {
        CLineObjects GoodLines;
        CLineObjects WeakLines;
        CLetterBodyBuilder::CWordRefs FreeWords;
        CParagraphObjects Paragraphs; // of the good lines
    };

    const CDocumentModelContext& context;
    const bool areSealsExpected;

    bool isHandwritingSearched() const;
    bool extractText(CText& text) const;
    CQuality calculateLineQuality(const CLineDocumentModelObject& line) const;
    CQuality getSealProbability(const CSRect& rect) const;
};

}
