#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Text/FreeTexts.h"
#include "Models/Text/TextOnlyArea.h"

namespace Folian {

class CWhiteSeparator;

// Reads all text of a page, block by block, and what stands beside it. There is one instance.
class CTextExtractionGenerator : public CDocumentModelGenerator {
public:
    ~CTextExtractionGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }

private:
    using CWordRefs = CTextOnlyArea::CWordRefs;
    using CLineRefs = CTextOnlyArea::CLineRefs;

    // The separators of the page. Text blocks do not cross the sure ones, and lines cross none of them.
    struct CObstacles {
        CAreas Sure;
        CAreas All;
    };
    CObstacles collectObstacles(const CTextOnlyArea& area, const CWordRefs& words) const;
    CLineRefs extractLines(const CTextOnlyArea& area, const CAreas& obstacles, const CWordRefs& words,
        bool areCheckmarksAmongObstacles) const;
    void reextractConflictingLines(
        const CTextOnlyArea& area, CTextExtractionObjects& objects, CLineRefs& lines, CAreas& obstacles) const;
    void buildTextBlocks(const CLineRefs& lines, const CAreas& obstacles, const CTextExtractionObjects& objects,
        CTextBlocks& blocks) const;

    void findNonTextObjects(const CTextOnlyArea& area, const CLineRefs& lines, const CWordRefs& words,
        CTextExtractionObjects& objects) const;
    void findCheckmarks(const CTextOnlyArea& area, const CWordRefs& words, CTextExtractionObjects& objects) const;
    void findTables(CTextExtractionObjects& objects) const;
    void findCharts(CTextExtractionObjects& objects) const;
    void findPictures(const CLineRefs& lines, CTextExtractionObjects& objects) const;
};

}
