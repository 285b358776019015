#pragma once

#include "Models/BusinessDocuments/Letter/BusinessLetter.h"
#include "Models/BusinessDocuments/Letter/LetterSeals.h"
#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

// Reads a page as a letter: running text as its body, and what a letter has around it.
class CBusinessLetterDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CBusinessLetterDocumentModelGenerator();
    ~CBusinessLetterDocumentModelGenerator() override;

protected:
    void DoPrepare() override {}
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override; // the only one
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }

private:
    bool readLetter(CBusinessLetter& letter) const;
    bool areSealsExpected() const;
    void extractColumns(CHandwrittenMarkObjects& marks, CBusinessLetter& letter) const;
    Kst::CPtr<CTextColumnDocumentModelObject> extractColumn(const CSRect& rect, CHandwrittenMarkObjects& marks) const;
    CQuality calculateQuality(const CBusinessLetter& letter) const;
};

}
