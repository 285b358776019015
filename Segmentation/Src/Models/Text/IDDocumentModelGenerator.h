#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Text/TextOnlyArea.h"

namespace Folian {

struct CTextExtractionObjects;

// Reads an identity document: every line is a text of its own. There is one instance.
class CIDDocumentModelGenerator : public CDocumentModelGenerator {
public:
    ~CIDDocumentModelGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    using CWordRefs = CTextOnlyArea::CWordRefs;
    using CLineRefs = CTextOnlyArea::CLineRefs;

    bool isNewTextExtraction = false; // faces become pictures

    CWordRefs collectWords(const CTextOnlyArea& area) const;
    CAreas collectObstacles(const CTextOnlyArea& area, const CWordRefs& words) const;
    CLineRefs extractLines(const CTextOnlyArea& area, const CAreas& obstacles, const CWordRefs& words) const;
    Kst::CPtr<CDocumentModelInstance> createInstance(
        const CLineRefs& lines, const CTextExtractionObjects& objects) const;
};

}
